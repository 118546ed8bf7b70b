import { isFiniteNumber } from '@engine/base/numbers'
import { dropAbsent, isRecord, ownValue, PROTOTYPE_KEYS, type UnknownRecord } from '@engine/base/records'
import { unlessEmpty } from '@engine/content/members'
import { optionalText } from '@engine/content/optional-fields'
import { isOneOf, readList, readRecord } from '@engine/content/read'
import {
  VISUAL_UI_ANCHORS,
  type VisualUIDocument,
  type VisualUIElement,
  type VisualUIThemeOverride,
} from '@engine/types/visual-ui'

const MAX_PATH_LENGTH = 32

const OVERRIDABLE_FIELDS = ['style', 'props', 'rect', 'anchor', 'hidden', 'locked'] as const

/** Half of the author's gradient merged with half of a theme's would be neither, so these records are kept whole. */
const INDIVISIBLE_KEYS = ['textFill', 'textStroke']

/** Texts under these keys belong to the theme. */
const COLOR_KEY = /(?:color|fill)$/i

type EqualityTest = (baseline: unknown, edited: unknown) => boolean

/** Copies of the valid overrides, in order; undefined when there are none. */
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

/** The edits that turn the themed baseline into the edited elements, without those that should follow the theme. */
export function collectVisualUIThemeOverrides(
  baselineElements: readonly VisualUIElement[],
  editedElements: readonly VisualUIElement[],
  isEqual: EqualityTest,
  previous?: unknown,
): VisualUIThemeOverride[] | undefined {
  const baselines = indexById(baselineElements)
  const edits = indexById(editedElements)
  const overrides = new Map<string, VisualUIThemeOverride>()
  const keep = (override: VisualUIThemeOverride) =>
    overrides.set(JSON.stringify([override.elementId, ...override.path]), override)

  // An earlier edit that this theme happens to agree with must still be there under the next theme.
  for (const override of normalizeVisualUIThemeOverrides(previous) ?? []) {
    const edited = edits.get(override.elementId)
    if (edited && isEqual('value' in override ? override.value : undefined, valueAt(edited, override.path)))
      keep(override)
  }

  function compare(
    elementId: string,
    parentPath: readonly string[],
    key: string,
    baseline: unknown,
    edited: unknown,
  ): void {
    if (isEqual(baseline, edited)) return
    const path = [...parentPath, key]
    if (edited === undefined) {
      keep({ elementId, path, remove: true })
    } else if (isRecord(edited) && !INDIVISIBLE_KEYS.includes(key)) {
      const base = readRecord(baseline)
      for (const member of new Set([...Object.keys(base), ...Object.keys(edited)])) {
        if (!PROTOTYPE_KEYS.has(member))
          compare(elementId, path, member, ownValue(base, member), ownValue(edited, member))
      }
    } else if (!followsTheme(key, edited)) {
      keep({ elementId, path, value: structuredClone(edited) })
    }
  }

  for (const [id, edited] of edits) {
    const baseline = baselines.get(id)
    if (!baseline) continue
    for (const field of OVERRIDABLE_FIELDS) compare(id, [], field, baseline[field], edited[field])
  }
  return unlessEmpty([...overrides.values()])
}

/** Taking a colour away is an edit of the layout and is kept; choosing another colour is not. */
function followsTheme(key: string, value: unknown): boolean {
  if (typeof value !== 'string' || value === '' || value === 'transparent') return false
  return key === 'customCss' || COLOR_KEY.test(key)
}

/** A copy of the document whose elements carry its overrides; the same document when it has none. */
export function applyVisualUIThemeOverrides(document: VisualUIDocument): VisualUIDocument {
  const themeOverrides = normalizeVisualUIThemeOverrides(document.themeOverrides)
  if (!themeOverrides) return document
  // structuredClone would keep a style that two elements share shared, and one override would then change both.
  const elements = dropAbsent(document.elements)
  const byId = indexById(elements)
  for (const override of themeOverrides) {
    const element = byId.get(override.elementId)
    if (isRecord(element)) applyOverride(element, override.path, override)
  }
  return { ...document, elements, themeOverrides }
}

function applyOverride(holder: UnknownRecord, path: readonly string[], override: VisualUIThemeOverride): void {
  const [key, ...rest] = path
  if (key === undefined) return
  if (rest.length === 0) {
    if ('value' in override) holder[key] = structuredClone(override.value)
    else delete holder[key]
    return
  }
  if ('value' in override && !isRecord(ownValue(holder, key))) holder[key] = {}
  const inner = ownValue(holder, key)
  if (isRecord(inner)) applyOverride(inner, rest, override)
}

function valueAt(element: VisualUIElement, path: readonly string[]): unknown {
  return path.reduce<unknown>((holder, key) => ownValue(readRecord(holder), key), element)
}

/** Of several elements with one id, the first in the document is meant. */
function indexById(
  elements: readonly VisualUIElement[],
  index = new Map<string, VisualUIElement>(),
): Map<string, VisualUIElement> {
  for (const element of elements) {
    if (!index.has(element.id)) index.set(element.id, element)
    if (element.children) indexById(element.children, index)
  }
  return index
}
