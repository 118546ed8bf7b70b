// Elements that an editor created are stored under a type, the time of creation in base 36 and a serial number.
import type { VisualUIElement } from '@engine/types/visual-ui'
import { legacyVisualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'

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

/**
 * Copies the tree under new ids. Renamed elements get selector ids that follow from their page too, as an editor would
 * have made up new ones for each page.
 */
export function renameElements(
  elements: readonly VisualUIElement[],
  ids: ReadonlyMap<string, string>,
  page: string,
): VisualUIElement[] {
  return elements.map((element) => {
    const id = ids.get(element.id)
    return {
      ...element,
      ...(id && { id, selectorId: legacyVisualUISelectorId(id, page) }),
      ...(element.children && { children: renameElements(element.children, ids, page) }),
    }
  })
}
