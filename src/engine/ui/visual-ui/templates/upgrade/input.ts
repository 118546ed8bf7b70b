/*
 * Upgrades the children of a stored input container, role by role, and adds a background where an
 * old container lacks one. Values are handed over only where the child still matches something a
 * generator produced: the source tree's rectangle after a change of appearance, or a known older
 * place below a given schema. The rules for the title icon run in sequence on the same child, so
 * their order matters.
 */
import { deepEqual, ownValue } from '@engine/base/records'
import { VISUAL_UI_SUB_TEMPLATE_ROLE_PROP, visualUISubTemplateRole } from '../../document/template-markers'
import { createTemplateElement } from '../container'
import { partWithRole } from '../trees/part'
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

/** The rounded, outlined spring-book buttons of the schemas below 6. */
const OUTLINED_BUTTON_BORDERS: Readonly<Record<string, string>> = {
  'input-cancel': 'rgba(189,159,137,.55)',
  'input-confirm': 'rgba(239,127,112,.9)',
}

// The rectangles below are where older generators put the title and its icon. Any other place is the author's.

function upgradeTitle({ child, source, target }: RoleMatch, { storedSchema, from, to }: Upgrade): void {
  // The source rectangle counts only when the appearance changes; the fixed places count only
  // below their schema, since later a title standing there was put there by the author.
  const generated =
    (from !== to && deepEqual(child.rect, source.rect)) ||
    (storedSchema < 4 && standsAt(child, [390, 34, 716, 74], [438, 34, 620, 74])) ||
    (storedSchema < 5 && standsAt(child, [488, 34, 520, 74]))
  if (generated) adoptRect(child, target)
}

function upgradeTitleIcon({ child, source, target }: RoleMatch, { storedSchema, from, to }: Upgrade): void {
  if (from !== to && deepEqual(child.rect, source.rect)) adoptRect(child, target)
  if (from !== to && hiddenAlike(child, source)) adoptHidden(child, target)
  if (storedSchema < 4 && standsAt(child, [318, 49, 66, 48], [350, 49, 66, 48])) adoptRect(child, target)
  // Has to come before the rule for schemas below 7, which matches the same place and hands over
  // the rectangle this test relies on.
  if (storedSchema < 5 && child.props?.text === '≋' && standsAt(child, [400, 49, 66, 48])) adoptHidden(child, target)
  if (to !== 'spring-book') return
  if (storedSchema < 7 && standsAt(child, [400, 49, 66, 48])) adoptRect(child, target)
  if (storedSchema < 8 && standsAt(child, [549, 71, 66, 48])) adoptRect(child, target)
}

/**
 * Decides key by key: a button whose border width was changed to 3 keeps that width, while its
 * other untouched keys are still adopted.
 */
function upgradeOutlinedButton({ child, role, target }: RoleMatch): void {
  const borderColor = ownValue(OUTLINED_BUTTON_BORDERS, role)
  if (borderColor === undefined) return
  // `undefined` stands for a key the old generator did not set, so a stored button matches on it
  // only if it has no such value.
  const outlined = { borderColor, borderWidth: 1, radius: 30, fontWeight: undefined, customCss: undefined }
  const untouched = Object.entries(outlined).filter(([key, value]) => child.style?.[key] === value)
  adoptValues(
    child,
    target,
    'style',
    untouched.map(([key]) => key),
  )
}

function addMissingBackground({ container, toTree }: Upgrade): void {
  const { children = [] } = container
  const background = partWithRole(toTree, 'input-background')
  if (!background || children.some((child) => visualUISubTemplateRole(child) === background.role)) return
  // The background goes first in a new array, ahead of the existing children, whose order is kept.
  container.children = [createTemplateElement(background, VISUAL_UI_SUB_TEMPLATE_ROLE_PROP), ...children]
}

export function upgradeInputContent(upgrade: Upgrade): void {
  const { definition, storedSchema, to } = upgrade
  for (const match of matchRoles(upgrade)) {
    if (match.role === 'input-title') upgradeTitle(match, upgrade)
    if (match.role === 'input-title-icon') upgradeTitleIcon(match, upgrade)
    if (storedSchema < 6 && to === 'spring-book') upgradeOutlinedButton(match)
  }
  // Limited to older schemas so that a background deleted from a container of the current schema
  // does not come back.
  if (storedSchema < definition.schema) addMissingBackground(upgrade)
}
