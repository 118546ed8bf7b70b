import { ownValue } from '@engine/base/records'
import { readOneOf, readTrimmed } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { VISUAL_UI_TOOLBAR_ACTIONS, type VisualUIToolbarAction } from '@engine/types/visual-ui-runtime'
import {
  VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP,
  VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP,
  visualUISubTemplateRole,
} from '../document/template-markers'

/** These roles show the caller's message even after an author has typed a literal text into them. */
const VISUAL_UI_MESSAGE_TEXT_BINDINGS: Readonly<Record<string, string>> = {
  'message-eyebrow': 'message.eyebrow',
  'message-title': 'message.title',
  'message-message': 'message.message',
  'message-description': 'message.description',
  'message-cancel': 'message.cancel',
  'message-confirm': 'message.confirm',
}

const SOLE_TOKEN = /^\{\{([A-Za-z][\w-]*\.[^{}]+)\}\}$/
const TOOLBAR_ACTION_ROLE = /^toolbar-action-(.+)$/

export function contentPropOf(element: VisualUIElement): 'asset' | 'text' {
  return element.type === 'image' ? 'asset' : 'text'
}

/** The name of the token whose value replaces the element's text, or an image's asset. */
export function visualUISubTemplateContentBinding(element: VisualUIElement): string | null {
  const { props = {} } = element
  if (Object.hasOwn(props, VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP)) {
    return readTrimmed(props[VISUAL_UI_SUB_TEMPLATE_CONTENT_BINDING_PROP]) || null
  }
  const soleToken = SOLE_TOKEN.exec(readTrimmed(props[contentPropOf(element)]))?.[1]
  if (soleToken) return soleToken
  if (element.type !== 'text' && element.type !== 'button') return null
  return ownValue(VISUAL_UI_MESSAGE_TEXT_BINDINGS, visualUISubTemplateRole(element) ?? '') ?? null
}

/** The action of a button in a toolbar template. The marker overrides the role, also when it names no action. */
export function visualUIToolbarTemplateAction(element: VisualUIElement): VisualUIToolbarAction | null {
  if (element.type !== 'button') return null
  const { props = {} } = element
  const action = Object.hasOwn(props, VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP)
    ? props[VISUAL_UI_TOOLBAR_TEMPLATE_ACTION_PROP]
    : TOOLBAR_ACTION_ROLE.exec(visualUISubTemplateRole(element) ?? '')?.[1]
  return readOneOf(action, VISUAL_UI_TOOLBAR_ACTIONS, null)
}
