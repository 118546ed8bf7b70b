/*
 * Checks that pages stored by an earlier release are brought up to date when a theme is applied.
 * The old pages are rebuilt from today's finished page by putting back former rects, styles and
 * elements. They then go through the theme again, and the resulting elements are compared with
 * those of a page that never had the old state.
 */
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { rectOf } from '@engine/ui/visual-ui/templates/trees/part'
import { expect, test } from 'vitest'
import { applyPersonalizationShellTheme } from '../../apply/apply-theme'
import { loadFinishedPages } from '../../apply/finished-pages'
import { baseDocumentOfFile, type ThemePageFile } from '../../data/base-documents'
import { createFinishedPages } from '../theme-design'
import { campusNotes as design } from './campus-notes'

const campusNotes = createFinishedPages(design)

/**
 * Serves twice: it makes the page that the old one is derived from, and it later upgrades that old
 * page.
 */
const dress = (page: VisualUIDocument) =>
  applyPersonalizationShellTheme(page, 'campus-notes', { 'campus-notes': campusNotes })

/** A page that the earlier release stored: today's, but for these elements. */
function earlierPage(file: ThemePageFile, restyle: (element: VisualUIElement) => VisualUIElement[]): VisualUIDocument {
  const today = dress(baseDocumentOfFile(file))
  // flatMap lets restyle drop an element by returning an empty array.
  return { ...today, elements: today.elements.flatMap(restyle) }
}

/**
 * The order sets the height of an entry: menu-exit has index 4, so its y is 485 + 4 * 86 = 829,
 * the value the first test expects.
 */
const MENU = ['menu-start', 'menu-load', 'menu-gallery', 'menu-settings', 'menu-exit']
const MENU_CSS =
  'justify-content: flex-start; padding-left: 30px; border-bottom: 2px dotted #999; clip-path: polygon(1% 10%, 98% 0, 100% 90%, 3% 100%); &:hover { color: red; transform: translateX(8px); }'

function earlierTitle(exitX = 390): VisualUIDocument {
  return earlierPage('title-screen', (element) => {
    const index = MENU.indexOf(element.id)
    if (index === -1) return [element]
    const rect = rectOf([element.id === 'menu-exit' ? exitX : 390, 485 + index * 86, 460, 72])
    // The style is replaced, not merged, so nothing of today's look remains in the old entry.
    return [{ ...element, rect, style: { fontSize: 30, color: '#333333', customCss: MENU_CSS } }]
  })
}

function earlierSettings(): VisualUIDocument {
  const moved: Record<string, VisualUIElement['rect']> = {
    'settings-tabs': rectOf([566, 124, 760, 68]),
    'vol-card': rectOf([190, 305, 720, 208]),
    'reset-btn': rectOf([330, 914, 330, 72]),
    'button-mrvvgpma-1': rectOf([795, 914, 330, 72]),
  }
  const added: VisualUIElement[] = [
    { id: 'campus-vol-bgm-card', type: 'rect', rect: rectOf([970, 305, 720, 208]) },
    { id: 'campus-vol-se-card', type: 'rect', rect: rectOf([190, 555, 720, 208]) },
    { id: 'campus-vol-voice-card', type: 'rect', rect: rectOf([970, 555, 720, 208]) },
    {
      id: 'button-mrvvhi2h-2',
      type: 'button',
      rect: rectOf([1260, 914, 330, 72]),
      events: { onClick: { type: 'system.openSlot', slot: 'title' } },
    },
  ]
  // Today's own campus- elements go first. The old ones are appended afterwards because three of
  // their ids have the same prefix and would be filtered out here.
  const stored = earlierPage('settings-screen', (element) => {
    if (element.id.startsWith('campus-')) return []
    return [{ ...element, rect: moved[element.id] ?? element.rect }]
  })
  return { ...stored, elements: [...stored.elements, ...added] }
}

test('a title page of the earlier release comes out as the current one, and a moved entry stays where it is', () => {
  const current = dress(baseDocumentOfFile('title-screen')).elements
  // Just the x of 500 may survive, as a user's own move; the old style must not.
  expect(dress(earlierTitle(500)).elements).toEqual(
    current.map((element) =>
      element.id === 'menu-exit' ? { ...element, rect: rectOf([500, 829, 460, 72]) } : element,
    ),
  )
})

test('a settings page of the earlier release becomes the current one', () => {
  expect(dress(earlierSettings()).elements).toEqual(campusNotes.getDocument('settings-screen').elements)
})

test.each(PERSONALIZATION_SHELL_THEME_IDS)(
  'nothing of the pages that the earlier release stored is left in %s',
  async (themeId) => {
    const themes = await loadFinishedPages([themeId, 'campus-notes'])
    for (const [file, stored] of [
      ['title-screen', earlierTitle()],
      ['settings-screen', earlierSettings()],
    ] as const) {
      // The yardstick is the base page dressed directly in the target theme, so a leftover
      // campus-notes element or rect makes the comparison fail.
      const expected = applyPersonalizationShellTheme(baseDocumentOfFile(file), themeId, themes)
      expect(applyPersonalizationShellTheme(stored, themeId, themes).elements).toEqual(expected.elements)
    }
  },
)
