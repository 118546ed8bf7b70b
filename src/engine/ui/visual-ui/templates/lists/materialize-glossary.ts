/*
 * Turns a stored glossary template into what one entry, category or page shows. Each exported
 * function builds a token reader from its data and hands it to fillTemplateElement together with a
 * callback for the filled elements. The callback takes the role from the stored element and then
 * changes the filled one: it hides parts, lays the colours of the state over the author's, or dims
 * a pager button. Tokens are filled before that, because hiding depends on whether a filled text
 * or picture is empty.
 */
import type { VisualUIElement, VisualUIStyle } from '@engine/types/visual-ui'
import { fadeColor } from '../../styles/fade-color'
import { fillTemplateElement, type TokenReader } from '../tokens'
import { IDLE_CATEGORY_LABEL, IDLE_CATEGORY_SURFACE, IDLE_ENTRY_SURFACE } from '../trees/glossary'
import { type VisualUIGlossaryTemplateRole, visualUIGlossaryTemplateRole } from './glossary'
import { idleCategoryColor, idleTitleColor, inkOn } from './glossary-colors'
import { dimPagerButton, fieldText, isEmptyProp, pagerTokens, type VisualUITemplatePager } from './list-values'

/**
 * The values that item tokens can read. An entry has them itself and may carry a second set in
 * `fetchable`.
 */
interface EntryContent {
  title: string
  subtitle: string
  category: string
  body: string
  image: string
  fields: unknown
}

export interface VisualUIGlossaryTemplateEntry extends EntryContent {
  /** What the page may fetch of the entry, if that is not all. */
  fetchable?: EntryContent
  /** Counted from 0. */
  index: number
  selected: boolean
  /**
   * The lock mark shows while this is false.
   */
  unlocked: boolean
  unread: boolean
  /**
   * Fills the marks and the accent line, colours the detail category and, faded, the border of a
   * selected entry.
   */
  accent: string
  textColor: string
}

interface VisualUIGlossaryTemplateCategory {
  label: string
  /** Counted from 0. */
  index: number
  selected: boolean
  accent: string
  textColor: string
}

/**
 * The namespace has to stand at the very start, so a name with a leading space is not matched. The
 * s flag lets a path contain line breaks.
 */
const GLOSSARY_TOKEN = /^(item|category|pagination)\.(.+)$/s

/** Empties every token of the glossary's three namespaces that has no value, and leaves other tokens alone. */
function tokenReader(tokens: Readonly<Record<string, string>>, fields?: unknown): TokenReader {
  return (name) => {
    // Fixed tokens come first, so an entry's title wins over a data field called "title". The
    // own-key check keeps inherited names such as "toString" from counting as tokens.
    if (Object.hasOwn(tokens, name)) return tokens[name] ?? ''
    const [, namespace, path] = GLOSSARY_TOKEN.exec(name) ?? []
    // Undefined leaves the token as typed, whereas an empty text would erase it.
    if (path === undefined) return undefined
    // Trimming lets "item. title" reach the data field "title", since it is not the fixed name
    // "item.title". A category or pagination name without a value becomes empty.
    return namespace === 'item' ? fieldText(fields, path.trim()) : ''
  }
}

/** The colours of a state replace the author's. */
function applyStateStyle(filled: VisualUIElement, state: VisualUIStyle | undefined): void {
  // An element without a style gets no state colours; otherwise the properties that the state does
  // not name are kept.
  if (filled.style && state) filled.style = { ...filled.style, ...state }
}

/**
 * Optional parts are judged by their filled content, not by the entry's value: a subtitle typed as
 * "Also: {{item.subtitle}}" stays visible when the subtitle is empty. Titles and bodies are not
 * hidden when empty.
 */
function isHiddenForEntry(
  role: VisualUIGlossaryTemplateRole | null,
  filled: VisualUIElement,
  entry: VisualUIGlossaryTemplateEntry,
): boolean {
  switch (role) {
    case 'selection':
      return !entry.selected
    case 'lock':
      return entry.unlocked
    case 'unread':
      return !entry.unread
    case 'subtitle':
    case 'detail-subtitle':
    case 'detail-category':
      return isEmptyProp(filled, 'text')
    case 'detail-image':
      return isEmptyProp(filled, 'asset')
    default:
      return false
  }
}

function entryStateStyle(
  role: VisualUIGlossaryTemplateRole | null,
  { selected, accent, textColor }: VisualUIGlossaryTemplateEntry,
): VisualUIStyle | undefined {
  switch (role) {
    case 'selection':
    case 'unread':
    case 'detail-accent':
      return { fill: accent }
    case 'surface':
      // The accent is faded to 0.4 for the border, so #7fd4c8 becomes #7fd4c866.
      return selected ? { fill: 'rgba(120, 150, 180, 0.14)', borderColor: fadeColor(accent, 0.4) } : IDLE_ENTRY_SURFACE
    case 'title':
      // Both branches set the weight, so an idle title does not keep a bold weight from the stored
      // style.
      return selected ? { color: textColor, fontWeight: 600 } : { color: idleTitleColor(textColor), fontWeight: 400 }
    case 'detail-title':
    case 'detail-body':
      return { color: textColor }
    case 'detail-category':
      return { color: accent }
    default:
      return undefined
  }
}

function categoryStateStyle(
  role: VisualUIGlossaryTemplateRole | null,
  { selected, accent, textColor }: VisualUIGlossaryTemplateCategory,
): VisualUIStyle | undefined {
  if (role === 'category-surface')
    return selected ? { fill: accent, borderColor: 'transparent' } : IDLE_CATEGORY_SURFACE
  if (role === 'category-label') {
    // A selected label lies on the accent fill, so its colour is picked by contrast with the
    // accent and not taken from the page's text colour.
    return selected
      ? { color: inkOn(accent), fontWeight: 600 }
      : { ...IDLE_CATEGORY_LABEL, color: idleCategoryColor(textColor) }
  }
  return undefined
}

/**
 * The index is counted from 0 but shown from 1, so index 4 reads as "5".
 */
function entryReader({ title, subtitle, category, body, image, fields }: EntryContent, index: number): TokenReader {
  const tokens = {
    'item.title': title,
    'item.subtitle': subtitle,
    'item.category': category,
    'item.body': body,
    'item.image': image,
    'item.index': String(index + 1),
  }
  return tokenReader(tokens, fields)
}

/** For the elements of the item template and of the detail template. */
export function materializeVisualUIGlossaryTemplateElement(
  element: VisualUIElement,
  entry: VisualUIGlossaryTemplateEntry,
): VisualUIElement {
  const readWords = entryReader(entry, entry.index)
  const readFetchable = entryReader(entry.fetchable ?? entry, entry.index)
  // Tokens that are asked for as words read the whole entry, and the rest read `fetchable`.
  // Without `fetchable` both readers give the same values.
  const read: TokenReader = (name, isWords) => (isWords ? readWords : readFetchable)(name, isWords)
  return fillTemplateElement(element, read, (filled, stored) => {
    const role = visualUIGlossaryTemplateRole(stored)
    // Hidden is only ever switched on here, so an entry's state can't reveal a part that is
    // already hidden.
    if (isHiddenForEntry(role, filled, entry)) filled.hidden = true
    applyStateStyle(filled, entryStateStyle(role, entry))
  })
}

export function materializeVisualUIGlossaryCategoryTemplateElement(
  element: VisualUIElement,
  category: VisualUIGlossaryTemplateCategory,
): VisualUIElement {
  const tokens = { 'category.label': category.label, 'category.index': String(category.index + 1) }
  // No data fields are passed, so an item token inside a category template becomes empty.
  return fillTemplateElement(element, tokenReader(tokens), (filled, stored) =>
    applyStateStyle(filled, categoryStateStyle(visualUIGlossaryTemplateRole(stored), category)),
  )
}

export function materializeVisualUIGlossaryPaginationTemplateElement(
  element: VisualUIElement,
  pager: VisualUITemplatePager,
): VisualUIElement {
  return fillTemplateElement(element, tokenReader(pagerTokens(pager)), (filled, stored) =>
    dimPagerButton(filled, visualUIGlossaryTemplateRole(stored), pager),
  )
}
