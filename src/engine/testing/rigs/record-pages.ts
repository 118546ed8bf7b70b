// Test pages of the two widgets that show records of the game: the data list and the glossary.
import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from './test-page'

type Widget = 'data-list' | 'glossary'

/** The widget scrolls all records in a page of 400 by 200 pixels. */
export function mountScrollingRecords(
  widget: Widget,
  count: number,
  { children, props: more }: { children?: UnknownRecord[]; props?: UnknownRecord } = {},
) {
  const items = Array.from({ length: count }, (_, index) => ({ id: `r${index}`, title: `record ${index}` }))
  const source = 'ext:items'
  const props = { source, sharedSource: source, navigationMode: 'scroll', cols: 3, rows: 2, gap: 4, ...more }
  const rect = { x: 0, y: 0, w: 400, h: 200 }
  const page = mountTestPage([element(widget, widget, { rect, props, children })], { variables: { items } })
  const box = page.find('[data-visual-ui-scroll-container]')
  const cells = [...box.children]
  return {
    ...page,
    box,
    cells,
    /** How many cells hold their content, and how many show at least an edge. */
    count() {
      const view = box.getBoundingClientRect()
      const isInView = (cell: Element) => {
        const { top, bottom } = cell.getBoundingClientRect()
        return bottom > view.top && top < view.bottom
      }
      return {
        mounted: cells.filter((cell) => cell.hasChildNodes()).length,
        inView: cells.filter(isInView).length,
        emptyInView: cells.filter((cell) => isInView(cell) && !cell.hasChildNodes()).length,
      }
    },
  }
}
