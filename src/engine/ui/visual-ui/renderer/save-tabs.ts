import { readOneOf, readRecord } from '@engine/content/read'
import { detectVisualUIThemePage } from '@engine/themes/data/page-kind'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'

type SaveTabs = ReadonlyMap<string, VisualUIGridMode>

const NO_TABS: SaveTabs = new Map()

/** Saving and loading share one page. By id, the buttons that open it for the one or the other. */
export function saveTabsOf({ elements }: VisualUIDocument): SaveTabs {
  if (detectVisualUIThemePage(elements) !== 'save') return NO_TABS
  return new Map(
    elements.flatMap(({ id, events }) => {
      const { type, slot } = readRecord(events?.onClick)
      const mode = type === 'system.openSlot' && readOneOf(slot, ['save', 'load'], undefined)
      return mode ? [[id, mode]] : []
    }),
  )
}

/**
 * The pages of themes and of the look "spring-book" store one of their two tabs as the open one, coloured and underlined.
 * Where it is the other that is open, they exchange their looks.
 */
export function withOpenSaveTab(document: VisualUIDocument, gridMode: VisualUIGridMode): VisualUIDocument {
  if (!document.themePreset && document.stylePreset !== 'spring-book') return document
  const tabs = saveTabsOf(document)
  const [first, second] = document.elements.filter(({ id }) => tabs.has(id))
  if (tabs.size !== 2 || !first || !second) return document
  const isMarked = ({ id, props }: VisualUIElement) => props?.pressSelected === true && tabs.has(id)
  const marked = document.elements.find(isMarked)
  if ((marked ? tabs.get(marked.id) : 'load') === gridMode) return document
  const styles = new Map([
    [first.id, second.style],
    [second.id, first.style],
  ])
  const exchanged = (element: VisualUIElement) =>
    styles.has(element.id) ? { ...element, style: styles.get(element.id) } : element
  return { ...document, elements: document.elements.map(exchanged) }
}
