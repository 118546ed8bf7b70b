/*
 * Brings a stored message container to the target appearance in two steps: first the container's
 * own rect, then its children with a known role. A child's value is taken for generated when it
 * equals the value that some candidate part of the same role holds, and only then is it replaced.
 * Which candidates count depends on whether the container is out of date.
 */
import { deepEqual, ownValue } from '@engine/base/records'
import { visualUISubTemplateAppearanceCanvas } from '../catalogue'
import { defaultSubTemplateTree } from '../sub-templates'
import type { TemplatePart } from '../trees/part'
import { MESSAGE_MODES, partsOfAllMessageGenerations } from './message-generations'
import {
  adoptHidden,
  adoptRect,
  adoptValues,
  hiddenAlike,
  matchRoles,
  type RoleMatch,
  standsAt,
  type Upgrade,
} from './step'

/** Spring-book messages have a larger canvas. A container that the author resized or moved keeps its size. */
export function upgradeMessageCanvas({ container, definition, from, to }: Upgrade): void {
  const generated = [visualUISubTemplateAppearanceCanvas(definition, from), definition.canvas]
  // Two sizes count as generated, the canvas of the old appearance and the definition's own, each
  // at 0, 0.
  if (!generated.some(({ width, height }) => standsAt(container, [0, 0, width, height]))) return
  const { width, height } = visualUISubTemplateAppearanceCanvas(definition, to)
  container.rect = { x: 0, y: 0, w: width, h: height }
}

function adoptGeneratedValues(
  { child, target }: RoleMatch,
  field: 'style' | 'props',
  candidates: readonly TemplatePart[],
): void {
  // The target's keys are included so that a property new there reaches the child: a child and a
  // candidate that both lack the key match.
  const keys = new Set([...candidates, target].flatMap((part) => Object.keys(part[field])))
  const isGenerated = (key: string) =>
    candidates.some((part) => deepEqual(ownValue(child[field], key), part[field][key]))
  adoptValues(child, target, field, [...keys].filter(isGenerated))
}

/** Replaces what some generation of the message content produced with the target's values. */
export function upgradeGeneratedMessageContentDefaults(upgrade: Upgrade): void {
  const { definition, storedSchema, from, to } = upgrade
  const matches = matchRoles(upgrade)
  const standsAsGenerated = ({ child, role }: RoleMatch, parts: readonly TemplatePart[]) =>
    parts.some((part) => part.role === role && deepEqual(child.rect, part.rect))

  const old = storedSchema < definition.schema
  // The markers do not record the message mode, so a change of mode shows only in where the parts stand.
  const moved =
    from === to &&
    matches.some(
      (match) =>
        !deepEqual(match.child.rect, match.target.rect) &&
        standsAsGenerated(match, partsOfAllMessageGenerations(definition)),
    )
  const outOfDate = old || moved
  if (!outOfDate && from === to) return

  // An out-of-date container may come from any generation. Otherwise only the old appearance is
  // compared, in each mode, because the stored mode is unknown.
  const parts = outOfDate
    ? partsOfAllMessageGenerations(definition)
    : MESSAGE_MODES.flatMap((mode) => defaultSubTemplateTree(definition, from, mode))
  for (const match of matches) {
    const { child, role, target } = match
    const candidates = parts.filter((part) => part.role === role)
    const firstDescription = old && role === 'message-description' && standsAt(child, [180, 292, 1104, 78])
    if (firstDescription || standsAsGenerated(match, candidates)) adoptRect(child, target)
    if (candidates.some((part) => hiddenAlike(child, part))) adoptHidden(child, target)
    adoptGeneratedValues(match, 'props', candidates)
    // Otherwise styles are left to upgradeStyles, which runs later and compares with the `from`
    // tree.
    if (outOfDate) adoptGeneratedValues(match, 'style', candidates)
  }
}
