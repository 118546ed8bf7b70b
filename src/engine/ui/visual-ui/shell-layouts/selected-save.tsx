/*
 * Draws the save and load page of a shell theme around one selected slot. Curated themes have
 * their own layout; the others get the axis or the scene composition that their design names. A
 * click on a slot only selects it, and the separate action button then saves to it or loads from
 * it. The selection lives in the root component and is passed down, so the grid or strip, the
 * details and the button refer to the same slot.
 */
import { isCuratedShellThemeId } from '@engine/themes/data/curated-shell-designs'
import { SELECTED_SHELL_THEME_DESIGNS, type SelectedShellThemeId } from '@engine/themes/data/selected-shell-designs'
import { pad2 } from '../widgets/save-grid/formats'
import type { SaveSlot } from '../widgets/save-grid/slots'
import { scrollSideways } from '../widgets/scroll-sideways'
import { type InterfaceTranslator, useVisualUIInterfaceTranslator } from '../widgets/use-interface-translator'
import { CuratedShellSaveLayout } from './curated-save'
import { LayoutPager } from './pager'
import { selectedLayoutRoot } from './selected-style'
import { emptyPictureText, type SaveLayoutProps, SlotAction, SlotChoice, slotTitle, useChosenSlot } from './slots'

export function SelectedShellSaveLayout({ themeId, ...props }: SaveLayoutProps) {
  return isCuratedShellThemeId(themeId) ? (
    <CuratedShellSaveLayout {...props} themeId={themeId} />
  ) : (
    <DesignSaveLayout {...props} themeId={themeId} />
  )
}

/**
 * Here the slot is known to exist; choose takes the id of a slot, not its index.
 */
interface CompositionProps extends SaveLayoutProps {
  selected: SaveSlot
  choose(slot: number): void
}

function DesignSaveLayout(props: SaveLayoutProps<SelectedShellThemeId>) {
  const { themeId, grid, state, rootRef } = props
  // The chosen id outlives a change of the slots. When the new page lacks that slot, its first
  // slot is selected instead, and the old choice shows again once its page returns.
  const { selected, choose } = useChosenSlot(state.slots)
  // Since the selection falls back to the first slot, this happens only when there are no slots.
  // The root is then not drawn, and rootRef has no element.
  if (!selected) return null
  const Composition = SELECTED_SHELL_THEME_DESIGNS[themeId].composition === 'axis' ? AxisComposition : SceneComposition
  // The tabIndex of -1 lets code move the focus to the root while the Tab key passes it by.
  return (
    <div
      ref={rootRef}
      tabIndex={-1}
      {...selectedLayoutRoot(themeId)}
      data-visual-ui-navigation-mode={grid.scrollMode ? 'scroll' : 'pagination'}
    >
      <Composition {...props} selected={selected} choose={choose} />
    </div>
  )
}

function AxisComposition(props: CompositionProps) {
  const { services, grid, state, selected, choose } = props
  const translate = useVisualUIInterfaceTranslator(services)
  const { cols, rows, scrollMode, showTime } = grid
  // Both forms fit the given number of rows into the box. In scroll mode further rows follow, so
  // the height is set for automatic rows: with 3 rows it is a third of what remains after two gaps
  // of 2.4cqw, that is (100% - 4.8cqw) / 3. Paged slots share the height evenly.
  const rowHeights = scrollMode
    ? { gridAutoRows: `calc((100% - ${(rows - 1) * 2.4}cqw) / ${rows})` }
    : { gridTemplateRows: `repeat(${rows}, minmax(0, 1fr))` }
  // The caption keeps only the part of the time before its first space, to fit under a small
  // picture. In the bottom line the filter drops a missing speaker or duration, so that no
  // separator is left hanging.
  return (
    <>
      <div
        className={`shell-axis-grid ${scrollMode ? 'shell-scrolling' : ''}`}
        data-visual-ui-scroll-container={scrollMode || undefined}
        style={{ gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))`, ...rowHeights }}
      >
        {state.slots.map((slot) => (
          <SlotChoice
            key={slot.id}
            {...{ services, state, slot }}
            className="shell-axis-cell"
            isSelected={slot === selected}
            onChoose={choose}
          >
            <SlotPicture slot={slot} translate={translate} />
            <span className="shell-axis-caption">
              <span>{pad2(slot.id)}</span>
              <span>{slotTitle(slot, grid, translate)}</span>
              {showTime && slot.occupied && <time>{slot.time.split(' ')[0]}</time>}
            </span>
          </SlotChoice>
        ))}
      </div>
      <div className="shell-axis-bottom">
        <ShellPager {...props} />
        <span>
          {selected.occupied
            ? [selected.speaker, selected.duration].filter(Boolean).join('\u3000/\u3000')
            : translate('空槽位')}
        </span>
        <SlotAction {...{ services, grid, state }} slot={selected} className="shell-action" />
      </div>
    </>
  )
}

function SceneComposition(props: CompositionProps) {
  const { services, grid, state, selected, choose } = props
  const translate = useVisualUIInterfaceTranslator(services)
  const { occupied, duration, speaker, text, time } = selected
  // An empty slot still fills the details: a dash for the duration and the time, and the
  // empty-slot label as heading. In the strip only slots with a picture carry their number.
  return (
    <>
      <div className="shell-detail" data-visual-ui-selected-save-detail="">
        <div className="shell-index">{pad2(selected.id)}</div>
        <div className="shell-kicker">{occupied ? duration : '—'}</div>
        <h2>{occupied ? speaker : translate('空槽位')}</h2>
        {grid.showText && <p>{text}</p>}
        {grid.showTime && <time>{time || '—'}</time>}
        <SlotAction {...{ services, grid, state }} slot={selected} className="shell-action" />
      </div>
      <div className="shell-preview">
        <SlotPicture slot={selected} translate={translate} />
      </div>
      <div
        className="shell-strip"
        data-visual-ui-scroll-container={grid.scrollMode || undefined}
        onWheel={scrollSideways}
      >
        {state.slots.map((slot) => (
          <SlotChoice
            key={slot.id}
            {...{ services, state, slot }}
            className="shell-thumbnail"
            isSelected={slot === selected}
            onChoose={choose}
          >
            <SlotPicture slot={slot} translate={translate} />
            {slot.image && <span className="shell-slot-number">{pad2(slot.id)}</span>}
          </SlotChoice>
        ))}
      </div>
      <ShellPager {...props} />
    </>
  )
}

function ShellPager({ services, grid, state }: CompositionProps) {
  const { totalPages, scrollMode } = grid
  if (scrollMode || totalPages <= 1) return null
  // The page, its setter and the busy flag come from the spread state. It stands last, so a field
  // of the same name there would win over those before it.
  return <LayoutPager className="shell-pages" {...{ services, totalPages }} {...state} />
}

/**
 * The empty alt text hides the picture from screen readers; the slot buttons have labels of their
 * own. Turning off draggable keeps the browser from starting an image drag when the player pulls
 * at a slot.
 */
function SlotPicture({ slot, translate }: { slot: SaveSlot; translate: InterfaceTranslator }) {
  if (slot.image) return <img className="shell-image" src={slot.image} alt="" draggable={false} />
  return <span className="shell-empty-image">{emptyPictureText(slot, translate)}</span>
}
