import { deepEqual, ownValue } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../../document/template-markers'
import type { VisualUISubTemplateDefinition } from '../catalogue'
import { partWithRole, type RectRow, rectOf, type TemplatePart } from '../trees/part'

/** What every step of one container's upgrade is told. */
export interface Upgrade {
  readonly container: VisualUIElement
  readonly definition: VisualUISubTemplateDefinition
  readonly storedSchema: number
  /** The appearance that the container was generated for, and its current tree. */
  readonly from: VisualUIStylePreset
  readonly fromTree: readonly TemplatePart[]
  readonly to: VisualUIStylePreset
  readonly toTree: readonly TemplatePart[]
}

/** A stored child beside the generated parts of its role. */
export interface RoleMatch {
  child: VisualUIElement
  role: string
  source: TemplatePart
  target: TemplatePart
}

/** The children whose role both trees know. All others are the author's own. */
export function matchRoles({ container, fromTree, toTree }: Upgrade): RoleMatch[] {
  return (container.children ?? []).flatMap((child) => {
    const role = visualUISubTemplateRole(child)
    const source = partWithRole(fromTree, role)
    const target = partWithRole(toTree, role)
    return role !== null && source && target ? { child, role, source, target } : []
  })
}

/** Gives the child the target's values of these keys; a key that the target does not set is removed. */
export function adoptValues(
  child: VisualUIElement,
  target: TemplatePart,
  field: 'style' | 'props',
  keys: readonly string[],
): void {
  const differing = keys.filter((key) => !deepEqual(ownValue(child[field], key), target[field][key]))
  if (differing.length === 0) return
  const adopted = Object.fromEntries(differing.map((key) => [key, structuredClone(target[field][key])]))
  child[field] = presentMembers({ ...child[field], ...adopted })
}

export function adoptRect(child: VisualUIElement, target: TemplatePart): void {
  child.rect = { ...target.rect }
}

export function adoptHidden(child: VisualUIElement, target: TemplatePart): void {
  if (hiddenAlike(child, target)) return
  if (target.hidden) child.hidden = true
  else delete child.hidden
}

export function hiddenAlike(child: VisualUIElement, part: TemplatePart): boolean {
  return Boolean(child.hidden) === Boolean(part.hidden)
}

export function standsAt(child: VisualUIElement, ...rects: RectRow[]): boolean {
  return rects.some((rect) => deepEqual(child.rect, rectOf(rect)))
}
