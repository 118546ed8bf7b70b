import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord, PROTOTYPE_KEYS } from '@engine/base/records'
import { unlessEmpty } from '@engine/content/members'
import { optionalText } from '@engine/content/optional-fields'
import { isOneOf, readList } from '@engine/content/read'
import { VISUAL_UI_ANCHORS, type VisualUIThemeOverride } from '@engine/types/visual-ui'

const MAX_PATH_LENGTH = 32

/** Copies of the valid overrides, in order; nothing when there are none. */
export function normalizeVisualUIThemeOverrides(value: unknown): VisualUIThemeOverride[] | undefined {
  return unlessEmpty(readList(value).flatMap((entry) => normalizeOverride(entry) ?? []))
}

function normalizeOverride(entry: unknown): VisualUIThemeOverride | undefined {
  if (!isRecord(entry)) return undefined
  const { path, value } = entry
  const elementId = optionalText(entry.elementId)
  const removes = entry.remove === true
  if (!elementId || !isSafePath(path) || !fitsElement(path, removes, value)) return undefined
  if (removes) return { elementId, path: [...path], remove: true }
  return value === undefined ? undefined : { elementId, path: [...path], value: structuredClone(value) }
}

function isSafePath(path: unknown): path is string[] {
  return (
    Array.isArray(path) &&
    path.length <= MAX_PATH_LENGTH &&
    path.every((key) => typeof key === 'string' && !PROTOTYPE_KEYS.has(key))
  )
}

function fitsElement(path: readonly string[], removes: boolean, value: unknown): boolean {
  const [field, member] = path
  switch (field) {
    case 'style':
    case 'props':
      return true
    case 'rect':
      if (path.length !== 2 || removes || !isFiniteNumber(value)) return false
      return isOneOf(member, ['x', 'y']) || (isOneOf(member, ['w', 'h']) && value > 0)
    case 'anchor':
      return path.length === 1 && (removes || isOneOf(value, VISUAL_UI_ANCHORS))
    case 'hidden':
    case 'locked':
      return path.length === 1 && (removes || typeof value === 'boolean')
    default:
      return false
  }
}
