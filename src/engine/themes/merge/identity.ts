import { isFiniteNumber } from '@engine/base/numbers'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { isVisualUISaveSlotDeleteAction } from '@engine/ui/visual-ui/widgets/save-grid/templates'
import { mapShared, withChildren } from '../data/document-tools'
import { byId, idsOf } from './values'

/** Merges tell siblings apart by their ids. Where several share one, all but the first get another. */
export function withDistinctSiblingIds(elements: VisualUIElement[]): VisualUIElement[] {
  const taken = new Set(idsOf(elements))
  const seen = new Set<string>()
  return mapShared(elements, (original) => {
    const { id, children } = original
    const element = children ? withChildren(original, withDistinctSiblingIds(children)) : original
    if (!seen.has(id)) {
      seen.add(id)
      return element
    }
    let copy = 2
    while (taken.has(`${id}-${copy}`)) copy++
    taken.add(`${id}-${copy}`)
    return { ...element, id: `${id}-${copy}` }
  })
}

/** Gives the elements the ids of their counterparts in the reference, so that both can be compared by id. */
export function alignSelectedThemeReferenceIdentity(
  elements: readonly VisualUIElement[],
  reference: readonly VisualUIElement[],
): VisualUIElement[] {
  const referenceById = byId(reference)
  const ownKeys = elements.map(identityKey)
  const referenceKeys = reference.map(identityKey)

  /** Only a key that no sibling shares tells who is meant. */
  function counterpartByKey(key: string | undefined): VisualUIElement | undefined {
    if (key === undefined || !isUnique(ownKeys, key) || !isUnique(referenceKeys, key)) return undefined
    return reference[referenceKeys.indexOf(key)]
  }

  return elements.map((element, index) => {
    const counterpart = referenceById.get(element.id) ?? counterpartByKey(ownKeys[index])
    if (!counterpart || counterpart === element) return element
    const { id, selectorId, children = [] } = counterpart
    const aligned = { ...element, id, selectorId }
    if (element.children) aligned.children = alignSelectedThemeReferenceIdentity(element.children, children)
    return aligned
  })
}

function isUnique(keys: readonly unknown[], key: string): boolean {
  return keys.indexOf(key) === keys.lastIndexOf(key)
}

/** What an element is within its template, whatever its id. */
function identityKey(element: VisualUIElement): string | undefined {
  const { type, props } = element
  const kind = visualUISubTemplateKind(element)
  if (kind) return `${type}:kind:${kind}`
  const role = visualUISubTemplateRole(element)
  // The bars of a waveform share one role, and would all count as the author's without their number.
  if (role === 'player-waveform-bar' && isFiniteNumber(props?.waveformIndex)) {
    return `${type}:role:${role}:${props.waveformIndex}`
  }
  if (isVisualUISaveSlotDeleteAction(element)) return `${type}:action:archive.delete`
  return role ? `${type}:role:${role}` : undefined
}
