/*
 * Moves a toolbar's part names and icon texts to the target appearance, and gives toolbars from
 * before schema 3 their action markers. Wording is replaced only while it equals generated
 * wording, that of the source tree or of the spring-book page look.
 */
import { ownValue } from '@engine/base/records'
import { PAGE_LOOKS } from '@engine/themes/data/page-looks'
import { VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP } from '../../document/template-markers'
import { visualUIToolbarTemplateAction } from '../bindings'
import { TOOLBAR_PART_NAMES } from '../trees/toolbar'
import { adoptValues, matchRoles, type RoleMatch, type Upgrade } from './step'

const ACTION_PART_ROLE = /^toolbar-(action|icon|label|separator)-(.+)$/

function adoptWording({ child, role, target }: RoleMatch, generated: { name: string; icon: unknown }): void {
  // Text and name are compared separately, so a renamed icon still gets the new text.
  if (role.startsWith('toolbar-icon-') && child.props?.text === generated.icon)
    adoptValues(child, target, 'props', ['text'])
  if (child.name === generated.name) child.name = target.name
}

/** The first schema wrote spring-book names and icons in every appearance. */
function dropSpringBookWording(match: RoleMatch): void {
  // The role 'toolbar-icon-save' gives the part 'icon' and the action 'save'.
  const [, part = '', action = ''] = ACTION_PART_ROLE.exec(match.role) ?? []
  const content = ownValue(PAGE_LOOKS['spring-book'].toolbar.wording, action)
  if (content)
    adoptWording(match, { name: `${content.label}${ownValue(TOOLBAR_PART_NAMES, part)}`, icon: content.icon })
}

export function upgradeToolbarContent(upgrade: Upgrade): void {
  const { container, storedSchema, from, to } = upgrade
  for (const match of matchRoles(upgrade)) {
    if (from !== to) adoptWording(match, { name: match.source.name, icon: match.source.props.text })
    if (storedSchema < 2) dropSpringBookWording(match)
  }
  if (storedSchema >= 3) return
  for (const child of container.children ?? []) {
    // This covers all direct children, not just the matched ones; one without an action keeps its
    // props.
    const action = visualUIToolbarTemplateAction(child)
    if (action) child.props = { ...child.props, [VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP]: action }
  }
}
