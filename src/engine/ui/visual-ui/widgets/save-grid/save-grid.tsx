/*
 * Draws the save and load screen's grid of slots, choosing between the layout of the worn shell
 * and one built from the element's templates. Either way the element's props are read into one
 * grid record, and useSaveSlots turns that into the state that cells, pager and error box share.
 * The template path bundles its inputs into a design object handed down to its parts. A grid that
 * scrolls shows its slots in one container, and one that pages gets a pager when there is more
 * than one page.
 */
import type { PageLook } from '@engine/themes/data/page-looks'
import type { ShellPalette } from '@engine/themes/data/shell-recipe'
import { useMemo, useRef } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { usePageLook } from '../../contexts'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { VisualUISmartScrollbar, visualUISmartScrollbarViewportClass } from '../../projection/scrollbar'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { type ShellLayouts, useWornShellLayout, type WornShellLayout } from '../../shell-layouts/page-layouts'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { GridDesign } from './card'
import { SlotCell } from './cell'
import { SaveGridPager } from './pager'
import { readSaveGrid, type SaveGrid } from './read-save-grid'
import { resolveSaveGridTemplates } from './templates'
import { type SaveSlots, useSaveSlots } from './use-save-slots'
import './save-grid.css'

type SaveLayout = ShellLayouts['SaveLayout']

export function VisualUISaveGrid(props: WidgetProps) {
  const { el, services } = props
  // Read again when the element object or the services change, so an edit must replace the element
  // and not alter it in place.
  const grid = useMemo(() => readSaveGrid(el, services.gridMode), [el, services])
  const shell = useWornShellLayout(el)
  // Nothing is drawn while the layouts load, which avoids showing the template grid first and then
  // swapping it. The return comes after the hooks, so their order holds.
  if (shell?.layouts === 'loading') return null
  return shell?.layouts && !shell.templateFallback ? (
    <ShellSaveGrid {...props} grid={grid} shell={shell} Layout={shell.layouts.SaveLayout} />
  ) : (
    <TemplateSaveGrid {...props} grid={grid} shell={shell} />
  )
}

interface Props extends WidgetProps {
  grid: SaveGrid
  shell: WornShellLayout | undefined
}

function TemplateSaveGrid({ el, services, renderTemplateElement, grid, shell }: Props) {
  const look = usePageLook()
  // Keeps its identity while its inputs do. A new save changes the slot state and leaves this
  // object alone, so cards that compare it need not draw again.
  const design = useMemo(
    (): GridDesign => ({ el, services, renderTemplateElement, grid, templates: resolveSaveGridTemplates(el, look.id) }),
    [el, services, renderTemplateElement, grid, look],
  )
  const rootRef = useRef<HTMLDivElement>(null)
  const state = useSaveSlots(grid, services, rootRef)
  return (
    <div
      ref={rootRef}
      tabIndex={-1}
      {...rootProps(grid, look, shell)}
      data-visual-ui-shell-template-fallback={shell?.templateFallback}
    >
      <SharedTemplateSheets>
        <SlotArea design={design} state={state} />
        {!grid.scrollMode && grid.totalPages > 1 && <SaveGridPager design={design} state={state} />}
        <ErrorBox state={state} />
      </SharedTemplateSheets>
    </div>
  )
}

/** The grid in the layout of its theme. */
function ShellSaveGrid({ services, grid, shell, Layout }: Props & { shell: WornShellLayout; Layout: SaveLayout }) {
  const look = usePageLook()
  // Handed to the layout, which has to attach it, whereas the template grid puts its ref on the
  // root element itself.
  const rootRef = useRef<HTMLDivElement>(null)
  const state = useSaveSlots(grid, services, rootRef)
  return (
    <div {...rootProps(grid, look, shell)}>
      <Layout themeId={shell.themeId} {...{ services, grid, state, rootRef }} />
      <ErrorBox state={state} />
    </div>
  )
}

function ErrorBox({ state: { errorText } }: { state: SaveSlots }) {
  if (!errorText) return null
  return (
    <div role="alert" className="vui-save-error">
      {errorText}
    </div>
  )
}

function rootProps(grid: SaveGrid, look: PageLook, shell: WornShellLayout | undefined) {
  // The look caps this gap between slots area, pager and error box. The gap between the cells is
  // set in SlotArea from the uncapped value. Without a shell no palette variables are written, and
  // the style sheet's own values apply.
  const style: InlineStyle = {
    gap: Math.min(grid.gap, look.saveGrid.maxGap),
    '--vui-save-number-font': look.saveGrid.numberFont,
    ...(shell && paletteStyle(shell.palette)),
  }
  return {
    className: `vui-fill vui-save-grid vui-save-look-${shell?.templateLook ?? look.id} vui-save-shadowless`,
    'data-visual-ui-navigation-mode': grid.scrollMode ? 'scroll' : 'pagination',
    'data-visual-ui-save-shadowless': '',
    style,
  }
}

/**
 * Start and end of the cell background get the same colour, so a gradient between them comes out
 * flat.
 */
function paletteStyle({ border, surface, accent, accentMuted }: ShellPalette): InlineStyle {
  return {
    '--vui-save-cell-border': border,
    '--vui-save-cell-background-start': surface,
    '--vui-save-cell-background-end': surface,
    '--vui-save-focus': accent,
    '--vui-save-hover-border': accent,
    '--vui-save-pager-hover-background': accentMuted,
    '--vui-save-pager-hover-color': accent,
  }
}

function SlotArea({ design, state }: { design: GridDesign; state: SaveSlots }) {
  const translate = useVisualUIInterfaceTranslator(design.services)
  const scrollRef = useRef<HTMLDivElement>(null)
  const { cols, rows, gap, pageSize, totalSlots, scrollMode } = design.grid
  // The minimum of 0 lets a column shrink below the width of its content, so a long title cannot
  // widen it.
  const columns = { gap, gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))` }
  const cells = state.slots.map((slot, index) => (
    <SlotCell key={slot.id} {...{ slot, index, design, state, translate }} />
  ))

  if (!scrollMode) {
    // Fills the last page up to pageSize so that its grid keeps its shape. With one cell on a page
    // of four, the places are 1, 2 and 3.
    const placeholders = Array.from({ length: pageSize - cells.length }, (_, index) => cells.length + index)
    return (
      <div className="vui-save-slots" style={{ ...columns, gridTemplateRows: `repeat(${rows}, minmax(0, 1fr))` }}>
        {cells}
        {placeholders.map((place) => (
          <div key={place} className="vui-save-placeholder" />
        ))}
      </div>
    )
  }

  // Rows are sized so that exactly `rows` of them fill the visible height, and further ones
  // scroll. With 2 rows, a gap of 10 and a height of 210 px, each is (210 - 10) / 2 = 100 px high.
  // The scrollbar's contentKey joins the values that change the height of the content.
  const { scrollbar } = design.templates
  return (
    <div className="vui-save-scroll-row">
      <div
        ref={scrollRef}
        className={`vui-save-slots vui-save-scrolling ${scrollbar ? visualUISmartScrollbarViewportClass : ''}`}
        data-visual-ui-scroll-container="true"
        style={{ ...columns, gridAutoRows: `calc((100% - ${(rows - 1) * gap}px) / ${rows})` }}
      >
        {cells}
      </div>
      {scrollbar && (
        <VisualUISmartScrollbar
          {...scrollbar}
          scrollElementRef={scrollRef}
          contentKey={[totalSlots, cols, rows, gap].join(':')}
          roleOf={visualUISubTemplateRole}
          renderTemplateElement={design.renderTemplateElement}
          ariaLabel={translate('存档格子滚动条')}
        />
      )}
    </div>
  )
}
