import { useMemo, useRef } from 'react'
import type { InlineStyle } from '../../../text/paint/css-values'
import { useVisualUIStylePreset } from '../../contexts'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { VisualUISmartScrollbar, visualUISmartScrollbarViewportClass } from '../../projection/scrollbar'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import { MONOSPACE_FONT, SPRING_BOOK_FONT_LATIN_SERIF } from '../../styles/font-stacks'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { GridDesign } from './card'
import { SlotCell } from './cell'
import { SaveGridPager } from './pager'
import { readSaveGrid } from './read-save-grid'
import { resolveSaveGridTemplates } from './templates'
import { type SaveSlots, useSaveSlots } from './use-save-slots'
import './save-grid.css'

export function VisualUISaveGrid({ el, services, renderTemplateElement }: WidgetProps) {
  const preset = useVisualUIStylePreset()
  const design = useMemo(
    (): GridDesign => ({
      el,
      services,
      renderTemplateElement,
      grid: readSaveGrid(el, services.gridMode),
      templates: resolveSaveGridTemplates(el, preset),
    }),
    [el, services, renderTemplateElement, preset],
  )
  const { grid } = design
  const rootRef = useRef<HTMLDivElement>(null)
  const state = useSaveSlots(grid, services, rootRef)

  const isSpringBook = preset === 'spring-book'
  const style: InlineStyle = {
    gap: Math.min(grid.gap, isSpringBook ? 24 : 16),
    '--vui-save-number-font': isSpringBook ? SPRING_BOOK_FONT_LATIN_SERIF : MONOSPACE_FONT,
  }
  return (
    <div
      ref={rootRef}
      tabIndex={-1}
      className={`vui-fill vui-save-grid vui-save-look-${preset} vui-save-shadowless`}
      data-visual-ui-navigation-mode={grid.scrollMode ? 'scroll' : 'pagination'}
      data-visual-ui-save-shadowless=""
      style={style}
    >
      <SharedTemplateSheets>
        <SlotArea design={design} state={state} />
        {!grid.scrollMode && grid.totalPages > 1 && <SaveGridPager design={design} state={state} />}
        {state.errorText && (
          <div role="alert" className="vui-save-error">
            {state.errorText}
          </div>
        )}
      </SharedTemplateSheets>
    </div>
  )
}

function SlotArea({ design, state }: { design: GridDesign; state: SaveSlots }) {
  const translate = useVisualUIInterfaceTranslator(design.services)
  const scrollRef = useRef<HTMLDivElement>(null)
  const { cols, rows, gap, pageSize, totalSlots, scrollMode } = design.grid
  const columns = { gap, gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))` }
  const cells = state.slots.map((slot, index) => (
    <SlotCell key={slot.id} {...{ slot, index, design, state, translate }} />
  ))

  if (!scrollMode) {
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
