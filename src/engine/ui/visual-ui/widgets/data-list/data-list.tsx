/*
 * Draws the items of one data source as a grid, either page by page or in one scrolling area. A
 * memoised design built from the element gives both branches their grid size, gap and templates,
 * and both fill the grid with the same kind of cell. The chosen page is the only state: the pager
 * sets it, and each render limits it to the pages that exist before the items are sliced. An empty
 * source ends the render early with just the empty text.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { useVisualUIStylePreset } from '../../contexts'
import { VisualUITemplateList } from '../../presence/template-list'
import { SharedTemplateSheets } from '../../projection/shared-sheets'
import {
  materializeVisualUIDataListPaginationTemplateElement,
  visualUIDataListTemplateRole,
} from '../../templates/lists/data-list'
import { RecordPager } from '../record-list/pager'
import { computeDataListPages, safePageIndex } from '../record-list/records'
import { RecordScrollArea } from '../record-list/scroll-area'
import { RoleText } from '../text/role-text'
import type { WidgetProps } from '../widget'
import { createDataListDesign, type DataListDesign } from './design'
import { DataListCell } from './item-cell'
import './data-list.css'

/**
 * Limits the space between grid and pager only; the cells keep the full authored gap.
 */
const MAX_PAGER_GAP_PX = 16
const HOVER_ROOM_PX = 8

type Items = ReturnType<WidgetProps['services']['useDataList']>

export function VisualUIDataList({ el, services, renderTemplateElement, onItemAction }: WidgetProps) {
  const preset = useVisualUIStylePreset()
  // `services`, the callbacks and the preset are dependencies too, since the design carries them
  // to the cells.
  const design = useMemo(
    () => createDataListDesign({ el, services, renderTemplateElement, onItemAction }, preset),
    [el, services, renderTemplateElement, onItemAction, preset],
  )
  const { list } = design
  const items = services.useDataList(list.source)
  const [chosenPage, setPage] = useState(0)

  if (items.length === 0) {
    return (
      <div className={`vui-fill vui-data-list-empty vui-data-list-on-${preset}`} style={{ borderRadius: list.radius }}>
        <RoleText of={design} textRole="empty" pale color="rgba(245,245,247,0.5)" text={list.emptyText} />
      </div>
    )
  }
  const pageCount = computeDataListPages(items.length, list.cols, list.rows)
  // The limited page is used for drawing but not stored, so a list that shrinks and grows again
  // returns to the page the player chose.
  const page = safePageIndex(chosenPage, pageCount)
  return (
    <div
      className={`vui-fill vui-data-list vui-data-list-on-${preset}`}
      data-visual-ui-navigation-mode={list.navigationMode}
      style={{ gap: Math.min(list.gap, MAX_PAGER_GAP_PX) }}
    >
      <SharedTemplateSheets>
        {list.navigationMode === 'scroll' ? (
          <ScrollingItems design={design} items={items} />
        ) : (
          <>
            <ItemPage design={design} items={items} page={page} />
            <RecordPager
              of={design}
              template={design.templates.pagination}
              roleOf={visualUIDataListTemplateRole}
              fill={materializeVisualUIDataListPaginationTemplateElement}
              {...{ page, pageCount }}
              onPage={setPage}
            />
          </>
        )}
      </SharedTemplateSheets>
    </div>
  )
}

/** `start` is the place of the first item in the whole list. */
function cellsOf(design: DataListDesign, items: Items, start: number): ReactNode[] {
  return items.map((item, offset) => {
    // The key is the place in the whole list, so a page turn brings new keys: old cells leave and
    // new ones enter instead of one cell changing its item.
    const index = start + offset
    return <DataListCell key={index} design={design} item={item} index={index} />
  })
}

function ItemPage({ design, items, page }: { design: DataListDesign; items: Items; page: number }) {
  const { cols, rows, gap } = design.list
  // With 3 columns, 2 rows and 7 items, page 1 starts at item 6, shows one item and needs 5
  // ghosts. Those hold the remaining places of the grid.
  const start = page * cols * rows
  const shown = items.slice(start, start + cols * rows)
  const ghosts = Array.from({ length: cols * rows - shown.length }, (_, index) => shown.length + index)
  return (
    <div
      className="vui-data-list-grid"
      style={{
        gap,
        gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))`,
        gridTemplateRows: `repeat(${rows}, minmax(0, 1fr))`,
      }}
    >
      <VisualUITemplateList>{cellsOf(design, shown, start)}</VisualUITemplateList>
      {ghosts.map((place) => (
        <div key={`ghost-${place}`} className="vui-data-list-ghost" />
      ))}
    </div>
  )
}

function ScrollingItems({ design, items }: { design: DataListDesign; items: Items }) {
  const { cols, rows, gap } = design.list
  // Room for a cell that rises under the pointer, which the edge of the box would cut off.
  const room = Math.min(gap, HOVER_ROOM_PX)
  // The negative margin takes back what the padding adds, so the cells stay where they would be
  // without the extra room. Row height is a share of the visible box: 3 rows with a gap of 10 give
  // (100% - 20px) / 3, so exactly 3 rows fit before scrolling starts. `contentKey` changes with
  // the item count and the grid's measures.
  return (
    <RecordScrollArea
      of={design}
      scrollbar={design.templates.scrollbar}
      roleOf={visualUIDataListTemplateRole}
      contentKey={[items.length, cols, rows, gap].join(':')}
      label="数据列表滚动条"
      className="vui-data-list-grid"
      style={{
        gap,
        padding: room,
        margin: -room,
        gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))`,
        gridAutoRows: `calc((100% - ${(rows - 1) * gap}px) / ${rows})`,
      }}
    >
      <VisualUITemplateList>{cellsOf(design, items, 0)}</VisualUITemplateList>
    </RecordScrollArea>
  )
}
