import { isRecord } from '@engine/base/records'
import { mapValues } from '@engine/content/members'
import type { VisualUIElement } from '@engine/types/visual-ui'

/**
 * The text for the name between a token's braces. `undefined` leaves the token as typed: it may name a variable.
 * `isWords` is true in the text that the element shows, and false where it may name a file.
 */
export type TokenReader = (name: string, isWords: boolean) => string | undefined

const TOKEN = /\{\{([^{}]+)\}\}/g

/** One pass, so that a token inside a filled-in value stays text. */
function fillValue(value: unknown, read: TokenReader, isWords = false): unknown {
  if (typeof value === 'string') return value.replace(TOKEN, (token, name: string) => read(name, isWords) ?? token)
  if (Array.isArray(value)) return value.map((item) => fillValue(item, read))
  return isRecord(value) ? mapValues(value, (member) => fillValue(member, read)) : value
}

/**
 * A copy of the element and its subtree with the tokens in `style` and `props` filled. `finish` receives each copy,
 * which it may change, and the stored element behind it.
 */
export function fillTemplateElement(
  stored: VisualUIElement,
  read: TokenReader,
  finish: (filled: VisualUIElement, stored: VisualUIElement) => void,
): VisualUIElement {
  const { hidden, ...fields } = stored
  const filled: VisualUIElement = hidden ? { ...fields, hidden } : fields
  if (stored.style) filled.style = mapValues(stored.style, (value) => fillValue(value, read))
  if (stored.props) filled.props = mapValues(stored.props, (value, prop) => fillValue(value, read, prop === 'text'))
  finish(filled, stored)
  if (stored.children) filled.children = stored.children.map((child) => fillTemplateElement(child, read, finish))
  return filled
}
