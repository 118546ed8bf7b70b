import { isRecord, PROTOTYPE_KEYS } from '@engine/base/records'
import { readLooseNumber, readText } from '@engine/content/read'
import type { VisualUIElement } from '@engine/types/visual-ui'

export interface VisualUITemplatePager {
  /** Counted from 1. */
  currentPage: number
  totalPages: number
}

const DIMMED_OPACITY_PERCENT = 28

export function pagerTokens({ currentPage, totalPages }: VisualUITemplatePager): Record<string, string> {
  return { 'pagination.current': String(currentPage), 'pagination.total': String(totalPages) }
}

/** Dims a pager button that has no page to go to. */
export function dimPagerButton(filled: VisualUIElement, role: string | null, pager: VisualUITemplatePager): void {
  const leadsNowhere =
    (role === 'pagination-previous' && pager.currentPage <= 1) ||
    (role === 'pagination-next' && pager.currentPage >= pager.totalPages)
  if (!leadsNowhere || !filled.style) return
  const opacity = readLooseNumber(filled.style.opacity ?? 100, 100)
  filled.style = { ...filled.style, opacity: Math.min(opacity, DIMMED_OPACITY_PERCENT) }
}

export function isEmptyProp(element: VisualUIElement, prop: 'text' | 'asset'): boolean {
  return readText(element.props?.[prop]) === ''
}

/** What an item holds at a dotted path of own members. `canEnter` says which values have members to name. */
export function valueAtPath(item: unknown, path: string, canEnter: (value: unknown) => value is object): unknown {
  let value = item
  for (const key of path.split('.')) {
    if (key === '' || PROTOTYPE_KEYS.has(key) || !canEnter(value) || !Object.hasOwn(value, key)) return undefined
    value = Reflect.get(value, key)
  }
  return value
}

/** A value inside a text: JSON for a list or a record, and an empty text for null. */
export function valueText(value: unknown): string {
  if (value === undefined || value === null) return ''
  if (typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean') return String(value)
  try {
    return JSON.stringify(value) ?? ''
  } catch {
    return ''
  }
}

/** The text of an item's data field at a dotted path; empty when there is none. */
export function fieldText(fields: unknown, path: string): string {
  return valueText(valueAtPath(fields, path, isRecord))
}
