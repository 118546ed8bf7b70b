import { isFilledText } from '@engine/content/members'
import { readLooseNumber } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'

// Props of a template container, a "group" child of the widget that draws it.
export const VISUAL_UI_SUB_TEMPLATE_KIND_PROP = '__smartTemplateKind'
export const VISUAL_UI_SUB_TEMPLATE_APPEARANCE_PROP = '__smartTemplateAppearance'
export const VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP = '__smartTemplateSchema'
export const VISUAL_UI_DATA_LIST_TEMPLATE_KIND_PROP = '__dataListTemplateKind'
export const VISUAL_UI_GLOSSARY_TEMPLATE_KIND_PROP = '__glossaryTemplateKind'

// Props of the elements inside a template.
export const VISUAL_UI_SUB_TEMPLATE_ROLE_PROP = '__smartTemplateRole'
export const VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP = '__smartTemplateContentBinding'
export const VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP = '__smartTemplateAction'
export const VISUAL_UI_DATA_LIST_TEMPLATE_ROLE_PROP = '__dataListTemplateRole'
export const VISUAL_UI_GLOSSARY_TEMPLATE_ROLE_PROP = '__glossaryTemplateRole'

/** The colours and font that a theme last gave the CG character tabs. A value that differs is the author's. */
export const CG_CHARACTER_TABS_THEME_BASE_PROP = '__cgCharacterTabsThemeBase'
export const CG_CHARACTER_TABS_THEME_STYLE_KEYS = ['color', 'fontFamily'] as const
export const CG_CHARACTER_TABS_THEME_PROP_KEYS = [
  'inactiveColor',
  'hoverColor',
  'inactiveFill',
  'activeFill',
  'hoverFill',
  'containerBorderColor',
] as const

/** The `choiceTemplateSchema` of a choice list that is drawn from its layers. */
export const VISUAL_UI_CHOICE_TEMPLATE_SCHEMA = 'qev.visual-ui.choice/v1'

export const TOOLBAR_BUTTON_ROLE = 'toolbar-button'

export function visualUISubTemplateKind(element: VisualUIElement): string | null {
  const kind = element.props?.[VISUAL_UI_SUB_TEMPLATE_KIND_PROP]
  return isFilledText(kind) ? kind : null
}

export function visualUISubTemplateRole(element: VisualUIElement): string | null {
  const role = element.props?.[VISUAL_UI_SUB_TEMPLATE_ROLE_PROP]
  return isFilledText(role) ? role : null
}

/** The schema of the generator that made the container's tree. Containers older than the marker count as 1. */
export function visualUISubTemplateSchema(container: VisualUIElement): number {
  return readLooseNumber(container.props?.[VISUAL_UI_SUB_TEMPLATE_SCHEMA_PROP], 0) || 1
}
