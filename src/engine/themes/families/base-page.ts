// The default shell's page that a themed one descends from, and the names of its elements that several families place.
import type { VisualUIDocument, VisualUIElement, VisualUIRect } from '@engine/types/visual-ui'
import { baseDocument, hasBaseDocument } from '../data/base-documents'
import { themeRectFromDefault } from '../data/document-tools'
import { detectVisualUIThemePage, type ThemePageKind } from '../data/page-kind'
import { followCanvas } from './follow-canvas'

const DECORATION_IDS = [
  'eyebrow',
  'hint',
  'status',
  'tab-hint',
  'footer-left',
  'footer-right',
  'studio-tag',
  'version-tag',
]

/** Small texts that only decorate the page. */
export function isTextDecoration(id: string): boolean {
  return DECORATION_IDS.includes(id) || id.startsWith('menu-num-')
}

/** The group title of each settings tab. */
export const SETTINGS_TITLE_IDS = ['vol-title', 'text-title', 'display-title']

/** The groups share their rows, since only one is shown at a time. */
const SETTINGS_ROWS = [
  /^(?:vol-master|speed|display)-/,
  /^(?:vol-bgm|auto-speed|language)-/,
  /^(?:vol-se|skip|voice)-/,
  /^(?:vol-voice|stopvoice)-/,
]

/** -1 for an element that stands in no row. */
export function settingsRow(id: string): number {
  return SETTINGS_ROWS.findIndex((row) => row.test(id))
}

/** The types that fill a page with repeated entries. */
export const COLLECTION_TYPES = ['save-grid', 'history-list', 'cg-gallery', 'music-gallery', 'fragment-gallery']

/** Returns undefined for loading pages and pages of no known kind. */
export function selectedThemeReferenceDocument(document: VisualUIDocument): VisualUIDocument | undefined {
  const page = detectVisualUIThemePage(document.elements)
  return hasBaseDocument(page) ? baseDocument(page) : undefined
}

export function baseElement(page: ThemePageKind, id: string): VisualUIElement | undefined {
  return hasBaseDocument(page) ? baseDocument(page).elements.find((root) => root.id === id) : undefined
}

/**
 * The coordinates that the author left as they are on the default page take the target's values. `scale` is that of the
 * page's canvas, for designs that follow it.
 */
export function moveFromBase(
  element: VisualUIElement,
  page: ThemePageKind,
  target: VisualUIRect,
  scale = 1,
): Partial<VisualUIRect> | undefined {
  const base = baseElement(page, element.id)
  return base && themeRectFromDefault(element, followCanvas(base.rect, element.rect, scale), target)
}
