import { unlessFailing } from '@engine/base/errors'

const MAX_CLASS_NAMES = 6
const MAX_NAME_LENGTH = 80

/** The short text of a platform object that JSON would show as "{}" or at great length. Undefined for all others. */
export function formatSpecialObject(value: object): string | undefined {
  if (value instanceof Error) return String(value.stack || value.message)
  if (typeof Node !== 'undefined' && value instanceof Node) return formatDomNode(value)
  if (typeof window !== 'undefined' && value === window) return '[Window]'
  if (value instanceof Event) return `[Event ${value.type || 'unknown'}]`
  if (value instanceof Date) return Number.isNaN(value.getTime()) ? 'Invalid Date' : value.toISOString()
  if (value instanceof RegExp) return String(value)
  if (value instanceof Map) return `[Map size=${value.size}]`
  if (value instanceof Set) return `[Set size=${value.size}]`
  if (value instanceof ArrayBuffer) return `[ArrayBuffer byteLength=${value.byteLength}]`
  if (ArrayBuffer.isView(value))
    return `[${value.constructor?.name || 'ArrayBufferView'} byteLength=${value.byteLength}]`
  return undefined
}

function formatDomNode(node: Node): string {
  if (node instanceof Element) return formatElement(node)
  if (node.nodeType === Node.DOCUMENT_NODE) return '#document'
  if (node.nodeType === Node.TEXT_NODE) return '#text'
  if (node.nodeType === Node.COMMENT_NODE) return '#comment'
  return `[DOM ${node.nodeName || 'Node'}]`
}

function formatElement(element: Element): string {
  const attribute = (name: string) => unlessFailing(() => element.getAttribute(name)) ?? ''
  const marked = (mark: string, name: string) => (name ? mark + name.slice(0, MAX_NAME_LENGTH) : '')
  const classes = attribute('class')
    .trim()
    .split(/\s+/, MAX_CLASS_NAMES)
    .map((name) => marked('.', name))
  return `<${element.tagName.toLowerCase()}${marked('#', attribute('id'))}${classes.join('')}>`
}
