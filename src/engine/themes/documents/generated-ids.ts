// Elements that an editor created are stored under a type, the time of creation in base 36 and a serial number.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { legacyVisualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'

const GENERATED_ID = /-m[tu][0-9a-z]{6}-\d+$/

/** The time and the serial number of a page's first template container, such as "mtxhmk13-2887". */
export type IdStamp = `${string}-${number}`

/** Names the template containers, and all that is in them, as the editor that stored the page did. */
export function stampTemplateIds(elements: readonly VisualUIElement[], first: IdStamp): VisualUIElement[] {
  const [time = '', serial] = first.split('-')
  let next = Number(serial)

  const stamp = ({ selectorId, ...element }: VisualUIElement): VisualUIElement => {
    const id = `${element.type}-${time}-${next++}`
    return { ...element, id, ...(element.children && { children: element.children.map(stamp) }) }
  }
  const visit = (element: VisualUIElement): VisualUIElement => {
    if (visualUISubTemplateKind(element)) return stamp(element)
    return element.children ? { ...element, children: element.children.map(visit) } : element
  }
  return elements.map(visit)
}

/**
 * Gives elements without a selector id the one that follows from their id. Ids of an editor may recur in other
 * pages, so theirs also follows from the page, which is the same for both modes of a message box.
 */
export function addSelectorIds(elements: readonly VisualUIElement[], page: string): VisualUIElement[] {
  return elements.map((element) => {
    const { id, children, selectorId = legacyVisualUISelectorId(id, GENERATED_ID.test(id) ? page : '') } = element
    return { ...element, selectorId, ...(children && { children: addSelectorIds(children, page) }) }
  })
}

export function withoutSelectorIds(elements: readonly VisualUIElement[]): VisualUIElement[] {
  return elements.map(({ selectorId, ...element }) => element)
}
