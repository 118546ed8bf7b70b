// Elements that an editor created are stored under a type, the time of creation in base 36 and a serial number.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { legacyVisualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'

const GENERATED_ID = /-m[tu][0-9a-z]{6}-\d+$/

/** The time and the serial number of a page's first template container, such as "mtxhmk13-2887". */
export type IdStamp = `${string}-${number}`

/** The ids under which the editor stored the template containers, and all that is in them, by the ids that they have. */
export function storedTemplateIds(elements: readonly VisualUIElement[], first: IdStamp): Map<string, string> {
  const [time = '', serial] = first.split('-')
  const ids = new Map<string, string>()
  const visit = (siblings: readonly VisualUIElement[], isTemplate: boolean): void => {
    for (const element of siblings) {
      const isPart = isTemplate || visualUISubTemplateKind(element) !== null
      if (isPart) ids.set(element.id, `${element.type}-${time}-${Number(serial) + ids.size}`)
      if (element.children) visit(element.children, isPart)
    }
  }
  visit(elements, false)
  return ids
}

/** The selector id of a renamed element follows from its new id. */
export function renameElements(
  elements: readonly VisualUIElement[],
  ids: ReadonlyMap<string, string>,
): VisualUIElement[] {
  return elements.map((element) => {
    const id = ids.get(element.id)
    const { children, selectorId, ...fields } = element
    return {
      ...fields,
      ...(id ? { id } : selectorId !== undefined && { selectorId }),
      ...(children && { children: renameElements(children, ids) }),
    }
  })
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
