import { type ReactNode, type RefObject, useMemo, useState } from 'react'
import { useVisualUIStylePreset } from '../../contexts'
import { visualUISubTemplateRole } from '../../document/template-markers'
import { VisualUITemplateList } from '../../presence/template-list'
import { VisualUISmartScrollbar, visualUISmartScrollbarViewportClass } from '../../projection/scrollbar'
import { resolvePresetVisualUISubTemplate } from '../../style-preset/containers'
import { GalleryPager } from '../gallery/pager'
import { ViewportWatch, ViewportWatchContext } from '../record-list/near-viewport'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import type { WidgetProps } from '../widget'
import type { GalleryGridShape, GalleryPageOfCells } from './cells'
import './gallery-grid.css'

/** What themes address, and the kinds of the templates, for each widget that is drawn as a grid. */
const KINDS = {
  'cg-gallery': {
    pagination: 'cg-pagination',
    scrollbar: 'cg-scrollbar',
    scrollbarLabel: 'CG 鉴赏滚动条',
    frameMarks: { 'data-visual-ui-gallery-grid-frame': '' },
    pagerMarks: { 'data-visual-ui-gallery-pager': '' },
  },
  'fragment-gallery': {
    pagination: 'fragment-pagination',
    scrollbar: 'fragment-scrollbar',
    scrollbarLabel: '片段鉴赏滚动条',
    frameMarks: {},
    pagerMarks: { 'data-visual-ui-fragment-pager': '' },
  },
} as const

interface Props extends Pick<WidgetProps, 'el' | 'services' | 'renderTemplateElement'> {
  kind: keyof typeof KINDS
  shape: GalleryGridShape
  cells: GalleryPageOfCells
  onPage(page: number): void
  accentColor: string
  pageNumbers?: boolean
  /** Pages then fill the whole element from `topPx` on, and the pager hangs below the element. */
  overlay?: { topPx: number; pagerBelowPx: number }
  /** The box that scrolls in scroll mode. */
  scrollRef: RefObject<HTMLDivElement | null>
  /** Shown under the grid, before its pager. */
  note?: ReactNode
  /** The cards of the visible cells, each with a key. They ask `useNearViewport` whether to hold their content. */
  children: ReactNode
}

/** The grid of cards with its scrollbar or its pager, for the flex column of a gallery. */
export function GalleryGrid(props: Props) {
  const { el, services, renderTemplateElement, kind, shape, cells, scrollRef } = props
  const { cols, rows, gap, columnGap, rowGap, scrollMode } = shape
  const preset = useVisualUIStylePreset()
  const translate = useVisualUIInterfaceTranslator(services)
  const names = KINDS[kind]
  const template = useMemo(
    () => resolvePresetVisualUISubTemplate(el, kind, scrollMode ? names.scrollbar : names.pagination, preset),
    [el, kind, scrollMode, names, preset],
  )
  const [viewport] = useState(() => new ViewportWatch(scrollRef))
  const overlay = scrollMode ? undefined : props.overlay

  const rowHeights = scrollMode
    ? { gridAutoRows: `calc((100% - ${(rows - 1) * rowGap}px) / ${rows})` }
    : { gridTemplateRows: `repeat(${rows}, minmax(0, 1fr))` }
  return (
    <>
      <div
        className={`vui-gallery-frame ${overlay ? 'vui-gallery-frame-overlay' : ''}`}
        {...names.frameMarks}
        style={{ top: overlay?.topPx }}
      >
        <div
          ref={scrollRef}
          className={[
            'vui-gallery-cells',
            scrollMode && 'vui-gallery-scrolling',
            scrollMode && template && visualUISmartScrollbarViewportClass,
          ]
            .filter(Boolean)
            .join(' ')}
          data-visual-ui-scroll-container={scrollMode ? 'true' : undefined}
          style={{ gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))`, ...rowHeights, columnGap, rowGap }}
        >
          <ViewportWatchContext value={scrollMode ? viewport : undefined}>
            <VisualUITemplateList>{props.children}</VisualUITemplateList>
          </ViewportWatchContext>
        </div>
        {scrollMode && template && (
          <VisualUISmartScrollbar
            {...template}
            scrollElementRef={scrollRef}
            contentKey={[cells.cellCount, cols, rows, gap].join(':')}
            roleOf={visualUISubTemplateRole}
            renderTemplateElement={renderTemplateElement}
            ariaLabel={translate(names.scrollbarLabel)}
          />
        )}
      </div>
      {overlay ? <div className="vui-gallery-note-below">{props.note}</div> : props.note}
      {!scrollMode && (
        <div
          className={overlay ? 'vui-gallery-pager-below' : undefined}
          {...names.pagerMarks}
          style={{
            top: overlay && `calc(100% + ${overlay.pagerBelowPx}px)`,
            // Page numbers take the colour around them, which a dark page does not set.
            color: preset === 'dark' ? 'rgba(222,226,213,0.66)' : undefined,
          }}
        >
          <GalleryPager
            of={props}
            page={cells.page}
            totalPages={cells.totalPages}
            onChange={props.onPage}
            accentColor={props.accentColor}
            showSinglePage={overlay !== undefined}
            presentation={props.pageNumbers ? 'numbers' : undefined}
            template={template}
            renderTemplateElement={renderTemplateElement}
          />
        </div>
      )}
    </>
  )
}
