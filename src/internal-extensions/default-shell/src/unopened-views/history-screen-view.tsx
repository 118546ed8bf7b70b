/*
 * Shows the newest part of the dialogue history, oldest row first, and scrolls to its end.
 * Settings limit the number of rows and decide whether voice lines can be replayed. The last
 * twelve rows enter one after another while earlier ones are drawn at once, so a long history does
 * not delay the rows in view. A press on a replay button goes from the row back to the screen,
 * which calls the history API.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import { useEffect, useRef, useState } from 'react'
import css from './history-screen-view.css?inline'
import { CloseButton, Icon, PressButton } from './screen-chrome/buttons'
import { designTokens } from './screen-chrome/design-tokens'
import { Entrance, ScreenHeader, ScreenOverlay } from './screen-chrome/screen'
import { hiddenAt, useClosePhase } from './screen-chrome/use-motion'
import { useMiddleClick } from './screen-chrome/use-window-event'

export const HISTORY_SCREEN_ID = 'history-screen'

const DEFAULT_MAX_ENTRIES = 200
/** About one screenful. The rows above are out of view, and appear at once. */
const ANIMATED_ROWS = 12
const FIRST_ROW_DELAY_MS = 140
/**
 * The first animated row enters after 140 ms, and the twelfth after 140 + 11 * 30 = 470 ms.
 */
const ROW_STAGGER_MS = 30
const SCROLL_DELAY_MS = 100

export function HistoryScreenView() {
  const context = useExtensionContext()
  const { phase, requestClose } = useClosePhase(context, HISTORY_SCREEN_ID)
  // Replay is allowed unless the setting holds a value that turns it off; only null and undefined
  // fall back to true.
  const allowVoiceReplay = context.settings.get('allowVoiceReplay') ?? true
  const stored = context.settings.get('maxEntries')
  // Text, NaN, zero and negative numbers give the default. Zero must not pass, because slice(-0)
  // below would return the whole history instead of nothing.
  const maxEntries = typeof stored === 'number' && stored >= 1 ? stored : DEFAULT_MAX_ENTRIES
  // A negative start counts from the end, so the newest entries are kept; a history shorter than
  // the limit is returned whole.
  const entries = context.history.useSnapshot().entries.slice(-maxEntries)
  // With 200 entries the animation starts at index 188. With twelve or fewer it starts at 0, and
  // every row is animated.
  const firstAnimated = Math.max(0, entries.length - ANIMATED_ROWS)
  const scrollArea = useScrollToEnd(entries.length)

  useMiddleClick(requestClose)

  // A failed replay is logged here and leaves the screen as it is; without the catch it would be
  // an unhandled rejection.
  function replay(voiceUri: string | undefined): void {
    context.history
      .replayVoice(voiceUri)
      .catch((error: unknown) => console.error('[history-screen] replayVoice failed', error))
  }

  return (
    <ScreenOverlay css={css} className="qev-history qev-screen-blur" phase={phase} onRequestClose={requestClose}>
      <ScreenHeader
        eyebrow="History"
        title="历史回顾"
        rightSlot={
          <>
            <span className="qev-header-count">{entries.length} 条</span>
            <CloseButton onClick={requestClose} />
          </>
        }
      />
      <div ref={scrollArea} className="qev-screen-scroll qev-shell-scrollbar">
        <div className="qev-screen-column">
          <Entrance
            className="qev-history-timeline"
            hidden={hiddenAt('scaleY(0)')}
            delay={120}
            duration={designTokens.durSlow + 80}
          />
          {entries.length === 0 && (
            <Entrance className="qev-history-empty" hidden={hiddenAt('translateY(14px)')} delay={180}>
              暂无历史记录
            </Entrance>
          )}
          {entries.map(({ uuid, name, text, voiceUri, isChoice = false }, index) => (
            <HistoryEntryRow
              // biome-ignore lint/suspicious/noArrayIndexKey: a line that is read twice has the same uuid twice
              key={`${index}:${uuid}`}
              speaker={name}
              text={text}
              voiceUri={allowVoiceReplay ? voiceUri : undefined}
              isChoice={isChoice}
              onReplay={() => replay(voiceUri)}
              shouldAnimate={index >= firstAnimated}
              animationDelay={FIRST_ROW_DELAY_MS + (index - firstAnimated) * ROW_STAGGER_MS}
            />
          ))}
        </div>
      </div>
    </ScreenOverlay>
  )
}

/**
 * Returns a ref that the caller must attach to the scrolling element. The jump runs once after
 * mounting and again whenever the number of rows changes.
 */
function useScrollToEnd(rowCount: number) {
  const area = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (rowCount === 0) return
    // The height is read when the timer fires, not when it is set, so the jump uses the layout of
    // that moment.
    const timer = setTimeout(() => {
      if (area.current) area.current.scrollTop = area.current.scrollHeight
    }, SCROLL_DELAY_MS)
    // Drops a pending jump when the row count changes first or the screen is unmounted.
    return () => clearTimeout(timer)
  }, [rowCount])
  return area
}

interface HistoryEntryRowProps {
  speaker: string | undefined
  text: string
  /**
   * Undefined when the line has no voice or when replay is turned off; the row then has no replay
   * button.
   */
  voiceUri: string | undefined
  isChoice: boolean
  onReplay(): void
  /**
   * Meaningful only for animated rows. For rows before the first animated one the sum can be
   * negative, and it is not used.
   */
  animationDelay: number
  shouldAnimate: boolean
}

function HistoryEntryRow({
  speaker,
  text,
  voiceUri,
  isChoice,
  onReplay,
  animationDelay,
  shouldAnimate,
}: HistoryEntryRowProps) {
  // Hover is tracked in state because it marks the row and also highlights the replay button
  // inside it.
  const [isHover, setHover] = useState(false)
  const row = (
    <div
      className="qev-history-row"
      data-choice={isChoice}
      data-hover={isHover}
      onPointerEnter={() => setHover(true)}
      onPointerLeave={() => setHover(false)}
    >
      <div className="qev-history-speaker">{isChoice ? '▸ 选择' : speaker}</div>
      <div className="qev-history-marker" />
      <div className="qev-history-text">{text}</div>
      {voiceUri && <VoiceReplayButton onClick={onReplay} highlight={isHover} />}
    </div>
  )
  // Both branches use the same row element, so animated and plain rows differ only in the wrapper.
  if (!shouldAnimate) return row
  return (
    <Entrance hidden={hiddenAt('translateY(12px) scale(0.98)')} delay={animationDelay}>
      {row}
    </Entrance>
  )
}

function VoiceReplayButton({ onClick, highlight }: { onClick(): void; highlight: boolean }) {
  return (
    <PressButton
      className="qev-button qev-history-replay"
      aria-label="重播语音"
      title="重播语音"
      data-highlight={highlight}
      onClick={onClick}
    >
      <Icon path="M5 3l8 5-8 5z" size={13} filled />
    </PressButton>
  )
}
