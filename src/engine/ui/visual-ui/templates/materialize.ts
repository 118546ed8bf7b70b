import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateRole } from '../document/template-markers'
import { contentPropOf, visualUISubTemplateContentBinding } from './bindings'
import { fillTemplateElement } from './tokens'

interface VisualUISubTemplateContext {
  /** Texts by token name, such as "slot.index". A token that is not a key here stays as typed. */
  tokens: Readonly<Record<string, string | undefined>>
  hiddenRoles?: ReadonlySet<string>
  /** Called for every element, with its tokens already filled in `style`. */
  roleStyle?: (role: string | null, style: VisualUIStyle, stored: VisualUIElement) => VisualUIStyle
}

/** The element and its subtree as one item shows them. Ids are kept, and the template is not changed. */
export function materializeVisualUISubTemplateElement(
  element: VisualUIElement,
  { tokens, hiddenRoles, roleStyle }: VisualUISubTemplateContext,
): VisualUIElement {
  const read = (name: string) => (Object.hasOwn(tokens, name) ? (tokens[name] ?? '') : undefined)
  return fillTemplateElement(element, read, (filled, stored) => {
    const role = visualUISubTemplateRole(stored)
    const binding = visualUISubTemplateContentBinding(stored)
    const content = binding === null ? undefined : read(binding)
    if (content !== undefined) filled.props = { ...filled.props, [contentPropOf(stored)]: content }
    if (role !== null && hiddenRoles?.has(role)) filled.hidden = true
    if (roleStyle) filled.style = roleStyle(role, filled.style ?? {}, stored)
  })
}

export function materializeVisualUISubTemplate(
  elements: readonly VisualUIElement[],
  context: VisualUISubTemplateContext,
): VisualUIElement[] {
  return elements.map((element) => materializeVisualUISubTemplateElement(element, context))
}
