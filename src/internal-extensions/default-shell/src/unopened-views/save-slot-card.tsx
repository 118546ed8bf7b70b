/*
 * Draws one save slot as a card with a picture, a short summary, a main button and sometimes a
 * delete button. The mode and the presence of an archive entry decide the label, whether the card
 * can be used and which callback a press calls. The card changes nothing itself; the parent runs
 * the operations and passes busy back down to lock it.
 */
import type { SDKArchiveSlot } from '@qev-studio/sdk'
import { formatRelativeTime } from './relative-time'
import { CROSS_PATH, Icon } from './screen-chrome/buttons'
import { Entrance } from './screen-chrome/screen'
import { twoDigits } from './screen-chrome/two-digits'
import { hiddenAt } from './screen-chrome/use-motion'
import { usePressState } from './screen-chrome/use-press-state'

export type SaveScreenMode = 'save' | 'load'

/**
 * Chosen by mode and then by whether the slot is filled, with the number added: loading slot 2
 * when filled reads "读取存档 #02".
 */
const CARD_LABELS = {
  save: { empty: '保存到空槽位', filled: '覆盖存档' },
  load: { empty: '空槽位', filled: '读取存档' },
}

interface SaveSlotCardProps {
  id: number
  /** Undefined for an empty slot. */
  slot: SDKArchiveSlot | undefined
  /**
   * Without a picture address no image is drawn, and the gradient behind it stays visible.
   */
  snapshotUrl: string | undefined
  allowDelete: boolean
  mode: SaveScreenMode
  /**
   * Set while an operation runs on any slot, not just this one; it disables the main button and
   * removes the delete button.
   */
  busy: boolean
  onSave(): void
  onLoad(): void
  onDelete(): void
  animationDelay: number
}

export function SaveSlotCard(props: SaveSlotCardProps) {
  const { id, slot, snapshotUrl, mode, busy } = props
  const { pressed, handlers } = usePressState()
  // An empty slot can still be saved to, so it is dimmed and disabled only when loading.
  const hasNothingToLoad = mode === 'load' && !slot
  const enabled = !busy && !hasNothingToLoad
  const number = `#${twoDigits(id)}`

  // The main button and the delete button are siblings inside the card, since HTML does not allow
  // one button within another. A press on delete therefore does not also trigger a save or a load.
  return (
    <Entrance hidden={hiddenAt('translateY(18px) scale(0.97)')} delay={props.animationDelay}>
      <div className="qev-card" data-enabled={enabled} data-dimmed={hasNothingToLoad} data-pressed={pressed && enabled}>
        <div className="qev-card-picture" style={{ background: placeholderGradient(id) }}>
          {snapshotUrl && <img src={snapshotUrl} alt="" decoding="async" loading="lazy" draggable={false} />}
          <span className="qev-card-badge">{number}</span>
          {slot?.isQuickSave && <span className="qev-card-badge qev-card-quick">QUICK</span>}
          {!slot && <span className="qev-card-void">EMPTY</span>}
        </div>
        <div className="qev-card-summary">
          {slot ? <SlotSummary slot={slot} /> : <span className="qev-card-void">no data</span>}
        </div>
        <button
          type="button"
          className="qev-card-button"
          aria-label={`${CARD_LABELS[mode][slot ? 'filled' : 'empty']} ${number}`}
          disabled={!enabled}
          onClick={mode === 'save' ? props.onSave : props.onLoad}
          {...handlers}
        />
        {slot && props.allowDelete && !busy && (
          <button
            type="button"
            className="qev-card-delete"
            data-beside-badge={slot.isQuickSave}
            aria-label={`删除存档 ${number}`}
            onClick={props.onDelete}
          >
            <Icon path={CROSS_PATH} size={12} />
          </button>
        )}
      </div>
    </Entrance>
  )
}

/** Each slot has a hue of its own. */
function placeholderGradient(id: number): string {
  // Slot 1 gets hue 37 and slot 10 gets 370 % 360 = 10. As 37 and 360 have no common factor, a hue
  // repeats only after 360 slots. The second colour lies 50 degrees further on and wraps around in
  // the same way.
  const hue = (id * 37) % 360
  return `linear-gradient(135deg, hsl(${hue}, 12%, 22%), hsl(${(hue + 50) % 360}, 10%, 16%))`
}

/**
 * A line without a speaker leaves the name out, while missing dialogue shows a dash in its place.
 * The age is worked out on each render and does not advance by itself.
 */
function SlotSummary({ slot }: { slot: SDKArchiveSlot }) {
  return (
    <>
      {slot.currentSpeaker && <div className="qev-card-speaker">{slot.currentSpeaker}</div>}
      <div className="qev-card-line">{slot.currentDialogueText || '—'}</div>
      <div className="qev-card-time">{formatRelativeTime(slot.modifiedTime)}</div>
    </>
  )
}
