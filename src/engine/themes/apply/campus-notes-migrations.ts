// Two pages that an earlier release of the campus-notes theme stored in projects.
import { deepEqual, ownValue } from '@engine/base/records'
import { readRecord, readText } from '@engine/content/read'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { type RectRow, rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { detectVisualUIThemePage } from '../data/page-kind'
import { byId } from '../merge/values'
import type { FinishedPages } from './finished-pages'

const LEGACY_TITLE_MENU_RECTS: Readonly<Record<string, RectRow>> = {
  'menu-start': [390, 485, 460, 72],
  'menu-load': [390, 571, 460, 72],
  'menu-gallery': [390, 657, 460, 72],
  'menu-settings': [390, 743, 460, 72],
  'menu-exit': [390, 829, 460, 72],
}
const LEGACY_MENU_CSS = [
  'justify-content: flex-start; padding-left: 30px;',
  'border-bottom: 2px dotted',
  'clip-path: polygon(1% 10%, 98% 0, 100% 90%, 3% 100%)',
  '&:hover { color:',
  'transform: translateX(8px)',
]

const LEGACY_SETTINGS_RECTS: Readonly<Record<string, RectRow>> = {
  'settings-tabs': [566, 124, 760, 68],
  'vol-card': [190, 305, 720, 208],
  'campus-vol-bgm-card': [970, 305, 720, 208],
  'campus-vol-se-card': [190, 555, 720, 208],
  'campus-vol-voice-card': [970, 555, 720, 208],
  'reset-btn': [330, 914, 330, 72],
  'button-mrvvgpma-1': [795, 914, 330, 72],
  'button-mrvvhi2h-2': [1260, 914, 330, 72],
}
const SETTINGS_BINDINGS = {
  'vol-master-slider': 'masterVolume',
  'vol-bgm-slider': 'bgmVolume',
  'vol-se-slider': 'seVolume',
  'vol-voice-slider': 'voiceVolume',
}
const SETTINGS_ACTIONS = {
  'reset-btn': 'config.reset',
  'button-mrvvgpma-1': 'system.exit',
  'button-mrvvhi2h-2': 'system.openSlot',
}

/** Brings a page of the theme's earlier release up to date. `stored` is the page before it was themed anew. */
export function migrateCampusNotesPage(
  document: VisualUIDocument,
  stored: VisualUIDocument,
  campusNotes: FinishedPages,
): VisualUIDocument {
  if (isLegacyOfficialCampusNotesSettings(stored)) {
    return { ...document, elements: campusNotes.getDocument('settings-screen').elements }
  }
  const isTitle = detectVisualUIThemePage(document.elements) === 'title'
  return isTitle ? migrateCampusNotesLegacyTitleMenu(document, campusNotes.getDocument('title-screen')) : document
}

/** Whether the settings page is the earlier release's, with every card in its place. */
function isLegacyOfficialCampusNotesSettings({ elements }: VisualUIDocument): boolean {
  const roots = byId(elements)
  return (
    !roots.has('campus-volume-master') &&
    Object.entries(LEGACY_SETTINGS_RECTS).every(([id, rect]) => standsAt(roots.get(id), rect)) &&
    Object.entries(SETTINGS_BINDINGS).every(([id, setting]) => roots.get(id)?.props?.bind === setting) &&
    Object.entries(SETTINGS_ACTIONS).every(([id, type]) => readRecord(roots.get(id)?.events?.onClick).type === type)
  )
}

/** Gives menu items in the earlier release's style the look of the current title page, and their place unless moved. */
function migrateCampusNotesLegacyTitleMenu(
  document: VisualUIDocument,
  currentTitle: VisualUIDocument,
): VisualUIDocument {
  const current = byId(currentTitle.elements)
  const elements = document.elements.map((element) => {
    const legacyRect = ownValue(LEGACY_TITLE_MENU_RECTS, element.id)
    const target = current.get(element.id)
    const css = readText(element.style?.customCss)
    if (!legacyRect || !target || !LEGACY_MENU_CSS.every((part) => css.includes(part))) return element
    const { style, rect, anchor, animation } = target
    return standsAt(element, legacyRect) ? { ...element, style, rect, anchor, animation } : { ...element, style }
  })
  return { ...document, elements }
}

function standsAt(element: VisualUIElement | undefined, rect: RectRow): boolean {
  return deepEqual(element?.rect, rectOf(rect))
}
