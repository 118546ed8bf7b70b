/*
 * Works out which appearance a stored container was generated for. A valid marker settles it at
 * once; otherwise, for a few kinds, the default tree of each appearance is built and scored
 * against the styles of the stored children. Children are paired with tree parts by role, not by
 * position, so reordering them does not affect the result.
 */
import { deepEqual, ownValue } from '@engine/base/records'
import { isOneOf } from '@engine/content/read'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP, visualUISubTemplateRole } from '../../document/template-markers'
import { VISUAL_UI_SUB_TEMPLATE_APPEARANCES, visualUISubTemplateDefinition } from '../catalogue'
import { defaultSubTemplateTree } from '../sub-templates'
import { partWithRole } from '../trees/part'

/**
 * Kinds outside this list can be recognised by their marker alone.
 */
const INFERRED_KINDS = ['toolbar-content', 'input-content', 'message-content']

/**
 * The appearance that a stored container was generated for: its marker, else the one whose style values it still holds
 * most of. Null when nothing tells.
 */
export function inferVisualUISubTemplateAppearance(
  container: VisualUIElement,
  component: string,
  kind: string,
): VisualUIStylePreset | null {
  const marker = container.props?.[VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]
  if (isOneOf(marker, VISUAL_UI_SUB_TEMPLATE_APPEARANCES)) return marker
  const definition = visualUISubTemplateDefinition(component, kind)
  if (!definition || !INFERRED_KINDS.includes(kind)) return null

  const candidates = VISUAL_UI_SUB_TEMPLATE_APPEARANCES.map((appearance) => ({
    appearance,
    tree: defaultSubTemplateTree(definition, appearance),
    score: 0,
  }))
  for (const child of container.children ?? []) {
    const role = visualUISubTemplateRole(child)
    for (const [key, value] of Object.entries(child.style ?? {})) {
      // With three candidates, a value shared by two gives both a point, and a value found in one
      // tree gives a point to that one.
      const matching = candidates.filter(({ tree }) => deepEqual(ownValue(partWithRole(tree, role)?.style, key), value))
      // A value that every appearance generates tells nothing.
      if (matching.length < candidates.length) for (const candidate of matching) candidate.score++
    }
  }
  // The comparison is strict, so on a tie the appearance listed first wins.
  const best = candidates.reduce((leader, candidate) => (candidate.score > leader.score ? candidate : leader))
  // A score of zero means that no style value told the candidates apart, so no guess is made.
  return best.score > 0 ? best.appearance : null
}
