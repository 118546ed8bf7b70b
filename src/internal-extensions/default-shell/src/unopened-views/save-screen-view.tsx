/*
 * Shows the numbered save slots six to a page, for saving or for loading. The settings give the
 * slot count and from it the pages; arrows, dots and the left and right keys all turn pages
 * through turnTo. Each card joins a slot number with its archive entry, if there is one, and sends
 * save, load and delete to the shared slot operations. Their busy flag locks all the cards while
 * one operation runs.
 */
import { useExtensionContext } from '@qev-studio/sdk'
import { useMemo, useState } from 'react'
import css from './save-screen-view.css?inline'
import { type SaveScreenMode, SaveSlotCard } from './save-slot-card'
import { CloseButton, Icon, PressButton } from './screen-chrome/buttons'
import { Entrance, ScreenHeader, ScreenOverlay } from './screen-chrome/screen'
import { twoDigits } from './screen-chrome/two-digits'
import { hiddenAt, useClosePhase } from './screen-chrome/use-motion'
import { useWindowEvent } from './screen-chrome/use-window-event'
import { useSlotOperations } from './use-slot-operations'

export const SAVE_SCREEN_ID = 'save-screen'

const SAVE_SLOTS_PER_PAGE = 6
const DEFAULT_SLOT_COUNT = 30
const FIRST_CARD_DELAY_MS = 120
const CARD_STAGGER_MS = 40
const RISE = hiddenAt('translateY(14px)')

type Direction = 'left' | 'right'

export interface SaveScreenViewProps {
  mode?: SaveScreenMode
  /** Loading from the title loses no progress, and so asks nothing. */
  source?: 'title' | 'game'
}

/**
 * Counts up from the first number: numbersFrom(7, 6) gives 7 to 12.
 */
const numbersFrom = (first: number, length: number) => Array.from({ length }, (_, index) => first + index)

export function SaveScreenView({ mode = 'save', source = 'game' }: SaveScreenViewProps) {
  const context = useExtensionContext()
  const { phase, requestClose } = useClosePhase(context, SAVE_SCREEN_ID)
  const operations = useSlotOperations(context, { asksBeforeLoad: source !== 'title' })
  // Only a missing setting means true; other values count by their truthiness, so 0 also hides the
  // delete buttons.
  const allowDelete = Boolean(context.settings.get('allowDelete') ?? true)
  const stored = context.settings.get('slotCount')
  // NaN and infinite counts are refused as well, since the dots are built from an array whose
  // length is the page count.
  const slotCount = typeof stored === 'number' && Number.isFinite(stored) ? stored : DEFAULT_SLOT_COUNT
  // Rounds up so that a part-filled last page counts: 8 slots give 2 pages and 30 give 5. The
  // minimum of 1 keeps the counter at "01 / 01" when there are no slots.
  const pageCount = Math.max(1, Math.ceil(slotCount / SAVE_SLOTS_PER_PAGE))
  // Page and direction share one state, so the grid never shows a new page with the direction of
  // the previous turn.
  const [{ page, direction }, setPaging] = useState<{ page: number; direction: Direction }>({
    page: 0,
    direction: 'right',
  })

  const slots = context.archive.useSlots()
  // Pages count from 0 and slots from 1. Page 1 asks for slots 7 to 12, and with 8 slots only 7
  // and 8 remain. An id without an archive entry keeps an undefined slot and is drawn as an empty
  // card.
  const cards = useMemo(
    () =>
      numbersFrom(page * SAVE_SLOTS_PER_PAGE + 1, SAVE_SLOTS_PER_PAGE)
        .filter((id) => id <= slotCount)
        .map((id) => ({ id, slot: slots.find((summary) => summary.id === id) })),
    [page, slots, slotCount],
  )

  function turnTo(target: number): void {
    // Guards every way of turning. The keys can point past either end, and a dot can name the
    // current page, which must not change the direction.
    if (target === page || target < 0 || target >= pageCount) return
    // The grid is keyed by page, so this update makes React build a new grid, and its entrance can
    // play again from the given side.
    setPaging({ page: target, direction: target > page ? 'right' : 'left' })
  }

  useWindowEvent('keydown', ({ key }) => {
    if (key === 'ArrowLeft') turnTo(page - 1)
    if (key === 'ArrowRight') turnTo(page + 1)
  })

  return (
    <ScreenOverlay css={css} className="qev-screen-blur" phase={phase} onRequestClose={requestClose}>
      <ScreenHeader
        eyebrow={mode === 'load' ? 'Load' : 'Save'}
        title={mode === 'load' ? '读取存档' : '保存存档'}
        rightSlot={
          <>
            <span className="qev-header-count">{`${twoDigits(page + 1)} / ${twoDigits(pageCount)}`}</span>
            <CloseButton onClick={requestClose} />
          </>
        }
      />
      <div className="qev-saves">
        <PageArrowButton dir="left" disabled={page === 0} onClick={() => turnTo(page - 1)} delay={160} />
        <div key={page} className="qev-saves-grid qev-anim" data-direction={direction} aria-busy={operations.busy}>
          {cards.map(({ id, slot }, index) => (
            <SaveSlotCard
              key={id}
              id={id}
              slot={slot}
              snapshotUrl={slot?.snapshotDataUri}
              allowDelete={allowDelete}
              mode={mode}
              busy={operations.busy}
              onSave={() => operations.save(id)}
              onLoad={() => operations.load(id)}
              onDelete={() => operations.remove(id)}
              animationDelay={FIRST_CARD_DELAY_MS + index * CARD_STAGGER_MS}
            />
          ))}
        </div>
        <PageArrowButton dir="right" disabled={page >= pageCount - 1} onClick={() => turnTo(page + 1)} delay={160} />
      </div>
      <Entrance className="qev-saves-dots" hidden={RISE} delay={280}>
        {numbersFrom(0, pageCount).map((dot) => (
          <PageDotButton key={dot} active={dot === page} label={`第 ${dot + 1} 页`} onClick={() => turnTo(dot)} />
        ))}
      </Entrance>
    </ScreenOverlay>
  )
}

/**
 * Each arrow's spoken label and icon path, looked up by direction.
 */
const ARROWS = {
  left: { label: '上一页', path: 'M10 3L5 8l5 5' },
  right: { label: '下一页', path: 'M6 3l5 5-5 5' },
}

/**
 * Takes out dir and delay for its own use and passes the rest, disabled and onClick, straight to
 * the button.
 */
function PageArrowButton({
  dir,
  delay,
  ...button
}: {
  dir: Direction
  disabled: boolean
  onClick(): void
  delay: number
}) {
  return (
    <Entrance hidden={RISE} delay={delay}>
      <PressButton
        className="qev-button qev-saves-arrow"
        data-direction={dir}
        aria-label={ARROWS[dir].label}
        {...button}
      >
        <Icon path={ARROWS[dir].path} size={20} />
      </PressButton>
    </Entrance>
  )
}

/**
 * The dot has no text, so the label is its only name, and aria-current tells assistive technology
 * which page is shown.
 */
function PageDotButton({ active, onClick, label }: { active: boolean; onClick(): void; label: string }) {
  return <PressButton className="qev-saves-dot" aria-label={label} aria-current={active} onClick={onClick} />
}
