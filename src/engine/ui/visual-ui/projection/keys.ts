import { readRecord, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../document/template-markers'
import type { RoleReader } from './scrollbar-geometry'

/**
 * One React key for each element, hidden ones included. An element that keeps its role or click action keeps its key,
 * and with it its motion, when a regenerated template gives it a new id.
 */
export function visualUISmartTemplateProjectionKeys(
  elements: readonly VisualUIElement[],
  roleOf: RoleReader = visualUISubTemplateRole,
): string[] {
  const counts = new Map<string, number>()
  return elements.map((element) => {
    const semantic = semanticOf(element, roleOf)
    const name = semantic ? `semantic:${semantic}` : `element:${element.id}`
    const earlier = counts.get(name) ?? 0
    counts.set(name, earlier + 1)
    // The ids of children may repeat, and a list draws only one item for a key.
    return semantic || earlier > 0 ? `${name}:${earlier}` : name
  })
}

function semanticOf(element: VisualUIElement, roleOf: RoleReader): string | undefined {
  const role = roleOf(element)
  if (role) return `${element.type}:role:${role}`
  const actionType = readText(readRecord(element.events?.onClick).type)
  return actionType ? `${element.type}:action:${actionType}` : undefined
}
