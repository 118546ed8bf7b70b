import { deepEqual } from '@engine/base/records'
import { presentMembers } from '@engine/content/members'
import type { VisualUIElement, VisualUIStylePreset } from '@engine/types/visual-ui'
import {
  VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP,
  VISUAL_UI_SUB_TEMPLATE_ROLE_PROP,
  VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP,
  visualUISubTemplateRole,
  visualUISubTemplateSchema,
} from '../../document/template-markers'
import { visualUISubTemplateDefinition } from '../catalogue'
import { defaultSubTemplateTree, type VisualUISubTemplateOptions } from '../sub-templates'
import { SAVE_SLOT_DELETE_ACTION } from '../trees/save'
import { upgradeSpringBookButtonCss } from './button-css'
import { inferVisualUISubTemplateAppearance } from './infer-appearance'
import { upgradeInputContent } from './input'
import { upgradeGeneratedMessageContentDefaults, upgradeMessageCanvas } from './message'
import { adoptValues, matchRoles, type Upgrade } from './step'
import { upgradeToolbarContent } from './toolbar'

function upgradeStyles(upgrade: Upgrade): void {
  for (const { child, source, target } of matchRoles(upgrade)) {
    const untouched = Object.keys(source.style).filter((key) => deepEqual(child.style?.[key], source.style[key]))
    adoptValues(child, target, 'style', untouched)
  }
}

/** Before schema 3 the delete button was known by a role. */
function upgradeSaveSlot({ container, storedSchema }: Upgrade): void {
  if (storedSchema >= 3) return
  for (const child of container.children ?? []) {
    if (visualUISubTemplateRole(child) !== 'slot-delete') continue
    child.props = presentMembers({ ...child.props, [VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]: undefined })
    child.events = { ...child.events, onClick: { ...SAVE_SLOT_DELETE_ACTION } }
  }
}

function runSteps(upgrade: Upgrade): void {
  const { kind } = upgrade.definition
  if (kind === 'message-content') {
    upgradeMessageCanvas(upgrade)
    upgradeGeneratedMessageContentDefaults(upgrade)
  }
  upgradeSpringBookButtonCss(upgrade)
  upgradeStyles(upgrade)
  if (kind === 'toolbar-content') upgradeToolbarContent(upgrade)
  if (kind === 'input-content') upgradeInputContent(upgrade)
  if (kind === 'save-slot') upgradeSaveSlot(upgrade)
}

/**
 * Brings every value that is still as some generator made it to the current tree of the target appearance, and keeps
 * the author's edits. Changes the container and its children IN PLACE, so pass a copy of a shared document's container.
 * Returns whether anything changed.
 */
export function upgradeDefaultVisualUISubTemplateAppearance(
  container: VisualUIElement,
  component: string,
  kind: string,
  to: VisualUIStylePreset,
  options: VisualUISubTemplateOptions = {},
): boolean {
  const definition = visualUISubTemplateDefinition(component, kind)
  const from = inferVisualUISubTemplateAppearance(container, component, kind)
  if (!definition || !from) return false
  const storedSchema = visualUISubTemplateSchema(container)
  const markedCurrent =
    container.props?.[VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP] === to && storedSchema >= definition.schema
  // A message content also depends on the message mode, which no marker records.
  if (markedCurrent && kind !== 'message-content') return false

  // The steps replace the fields of a child and never edit inside one, so shallow copies keep the earlier state.
  const before = { rect: container.rect, children: container.children?.map((child) => ({ ...child })) }
  runSteps({
    container,
    definition,
    storedSchema,
    from,
    fromTree: defaultSubTemplateTree(definition, from, options),
    to,
    toTree: defaultSubTemplateTree(definition, to, options),
  })
  container.props = {
    ...container.props,
    [VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP]: to,
    [VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP]: definition.schema,
  }
  return !markedCurrent || !deepEqual(before, { rect: container.rect, children: container.children })
}
