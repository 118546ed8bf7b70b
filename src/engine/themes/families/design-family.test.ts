/*
 * Checks what a theme's design does to the default pages, down to exact coordinates, styles and
 * props. Both tables take one path: `authoredPage` builds a frozen page from the default one and
 * an author's edits, `themedElement` applies the design and picks an element by id, and
 * `toMatchObject` compares the fields that the row names. The tests after them look at the
 * eyebrow's opacity, the order of element ids, a design applied twice, and a single widget without
 * a page.
 */
import { deepFreeze, keysOf } from '@engine/base/records'
import { childWithRole, templateElement } from '@engine/testing/fixtures/templates'
import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { createVisualUISubTemplateContainer } from '@engine/ui/visual-ui/templates/sub-templates'
import { expect, test } from 'vitest'
import { type BasePageKind, baseDocument, FILE_OF_PAGE } from '../data/base-documents'
import {
  applyPersonalizationShellThemePrototype,
  applyPersonalizationShellThemePrototypeToElement,
} from './design-family'

/**
 * Keyed by element id. An id that the default page lacks adds an element instead of changing one.
 */
type Edits = Readonly<Record<string, Partial<VisualUIElement>>>
type Expected = Partial<Omit<VisualUIElement, 'rect'>> & { rect?: Partial<VisualUIElement['rect']> }

/** The default page after its author changed or added elements. */
function authoredPage(page: BasePageKind, edits: Edits = {}): VisualUIDocument {
  const base = baseDocument(page)
  // The spread is shallow: an edit with `props: { text: 'Mine' }` replaces the element's whole
  // props, not just its text. Elements without an edit are merely copied, as spreading undefined
  // adds nothing.
  const known = base.elements.map((element) => ({ ...element, ...edits[element.id] }))
  // Ids unknown to the base page go to the end of the list as text elements. An edit may hold a
  // `type` too, which is how rows below ask for a button or a paragraph.
  const added = Object.entries(edits).filter(([id]) => !base.elements.some((element) => element.id === id))
  // Frozen, so a design that changed its input in place would throw instead of spoiling the
  // comparison.
  return deepFreeze({
    ...base,
    elements: [...known, ...added.map(([id, fields]) => templateElement('text', { id, ...fields }))],
  })
}

function box(x: number, y: number, w: number, h: number) {
  return { x, y, w, h }
}

function themedElement(page: VisualUIDocument, themeId: PersonalizationShellThemeId, id: string) {
  return applyPersonalizationShellThemePrototype(page, themeId).elements.find((element) => element.id === id)
}

// Stored pages hold these numbers, and an author's edit is whatever differs from them, so every digit counts.
test.each<[PersonalizationShellThemeId, BasePageKind, string, Expected]>([
  ['literary', 'settings', 'vol-card', { style: { fill: 'transparent' } }],
  ['literary', 'settings', 'language-card', { hidden: true }],
  ['literary', 'settings', 'vol-master-slider', { rect: box(900, 242, 890, 64) }],
  ['literary', 'settings', 'stopvoice-switch', { rect: box(900, 632, 88, 64) }],
  ['literary', 'paragraph', 'background-mask', { style: { fill: '#f4f3ef', opacity: 100 } }],
  ['cinematic', 'title', 'vignette', { style: { opacity: 0 } }],
  ['cinematic', 'save', 'save-grid', { rect: box(507, 180, 1317, 810), props: { gap: 32, cols: 3 } }],
  ['cinematic', 'dialogue', 'dialogue-text', { rect: box(164, 776, 1592, 222) }],
  [
    'scene-electric',
    'title',
    'menu-start',
    { style: { fill: '#1648ff', color: '#ffffff', fontWeight: 600, fontSize: 26.666666666666668 } },
  ],
  [
    'scene-electric',
    'title',
    'menu-load',
    { style: { fill: 'transparent', customCss: expect.stringContaining(' width: 21.333333333333332px;') } },
  ],
  ['scene-electric', 'title', 'selected-theme-color-spine', { rect: box(0, 0, 18.666666666666668, 1080) }],
  ['scene-original', 'title', 'menu-start', { rect: { y: 466.6666666666667 } }],
  [
    'axis-original',
    'save',
    'selected-theme-header-line',
    { rect: box(86.66666666666667, 161.33333333333334, 1746.6666666666667, 1) },
  ],
  ['axis-original', 'save', 'save-grid', { props: { shellPresentation: 'axis-grid', shellThemeId: 'axis-original' } }],
  ['axis-original', 'settings', 'vol-voice-slider', { rect: { x: (917 * 1920) / 1440, y: 608 } }],
  ['scene-original', 'dialogue', 'dialogue-text', { rect: box(201.33333333333334, 750, 1517.3333333333333, 206) }],
  [
    'travel',
    'save',
    'save-grid',
    {
      rect: box(301.3333333333333, 386.6666666666667, 1298.6666666666665, 461.3333333333333),
      props: { cols: 2, rows: 2 },
    },
  ],
  ['weave', 'save', 'save-grid', { props: { cols: 2, rows: 3 } }],
  ['weave', 'settings', 'display-card', { hidden: true }],
  ['weave', 'settings', 'display-title', { style: { fontSize: 32 } }],
  ['travel', 'settings', 'title', { anchor: 'c' }],
  ['travel', 'title', 'menu-start', { style: { fontSize: 33.33333333333333 } }],
  ['classic', 'dialogue', 'dialogue-frame', { style: { fill: 'rgba(0,0,0,.5)' }, rect: box(0, 880, 1920, 200) }],
])('%s, %s page: %s', (themeId, page, id, expected) => {
  // Numbers in `rect` and `style` are compared exactly, without a tolerance, while fields the row
  // leaves out may hold anything.
  expect(themedElement(authoredPage(page), themeId, id)).toMatchObject(expected)
})

// The author's values win coordinate by coordinate. The moved button keeps its x of 300, but its y
// and height are still the default ones and become the design's 556 and 64. In the same way the
// grid keeps 5 columns and gets 3 rows. A dialogue box moved from 880 to 870 keeps 870, whereas
// 879.9995 is off by just 0.0005, counts as unmoved and goes to 650.
test.each<[string, PersonalizationShellThemeId, BasePageKind, string, Partial<VisualUIElement>, Expected]>([
  [
    'a moved button',
    'literary',
    'title',
    'menu-load',
    { rect: box(300, 496, 520, 80) },
    { rect: box(300, 556, 520, 64) },
  ],
  [
    'tabs that stay a row',
    'literary',
    'settings',
    'settings-tabs',
    { rect: box(140, 176, 1000, 27) },
    { rect: box(140, 176, 1000, 27), style: { customCss: expect.not.stringContaining('column') } },
  ],
  ['a text of his own', 'sharp', 'save', 'eyebrow', { props: { text: 'Mine' } }, { style: { color: '#25333b' } }],
  [
    'a text that a design has no room for',
    'travel',
    'save',
    'eyebrow',
    { props: { text: 'Mine' } },
    { style: { opacity: 0 } },
  ],
  [
    'an added text',
    'scene-vivid',
    'save',
    'mine',
    { rect: box(1, 2, 3, 4) },
    { rect: box(1, 2, 3, 4), style: { fontSize: 24 } },
  ],
  ['more columns', 'weave', 'save', 'save-grid', { props: { cols: 5, rows: 2 } }, { props: { cols: 5, rows: 3 } }],
  [
    'a moved dialogue box',
    'scene-original',
    'dialogue',
    'dialogue-frame',
    { rect: box(0, 870, 1920, 200) },
    { rect: box(0, 870, 1920, 430) },
  ],
  [
    'a rounding error',
    'scene-original',
    'dialogue',
    'dialogue-frame',
    { rect: box(0, 879.9995, 1920, 200) },
    { rect: box(0, 650, 1920, 430) },
  ],
  [
    'an added button whose id begins like the menu',
    'travel',
    'title',
    'menu-extra',
    { type: 'button', rect: box(1, 2, 3, 4) },
    { rect: box(1, 2, 3, 4), style: { customCss: expect.stringContaining('hover:not(:disabled)') } },
  ],
  [
    'a paragraph on another page',
    'axis-original',
    'save',
    'mine',
    { type: 'paragraph' },
    { props: { inactiveColor: '#cbd9d6' } },
  ],
])('the author has %s', (_, themeId, page, id, edit, expected) => {
  expect(themedElement(authoredPage(page, { [id]: edit }), themeId, id)).toMatchObject(expected)
})

test("an author's own eyebrow is seen, and the default one is not", () => {
  const opacityOf = (edits?: Edits) => themedElement(authoredPage('save', edits), 'sharp', 'eyebrow')?.style?.opacity
  expect(opacityOf()).toBe(0)
  // An undefined opacity passes too, as the design need not set one for a text it leaves visible.
  expect(opacityOf({ eyebrow: { props: { text: 'Mine' } } })).not.toBe(0)
})

test('pages keep their order and size, and a design adds its own elements once', () => {
  for (const themeId of PERSONALIZATION_SHELL_THEME_IDS) {
    for (const page of keysOf(FILE_OF_PAGE)) {
      const base = baseDocument(page)
      const ids = (document: VisualUIDocument) => document.elements.map(({ id }) => id)
      const themed = applyPersonalizationShellThemePrototype(base, themeId)
      // These id prefixes tell a design's own elements from the page's, so an added element with
      // another prefix would fail the next check.
      const added = ids(themed).filter((id) => /^(?:selected-theme|curated-shell)-/.test(id))
      expect(ids(themed).filter((id) => !added.includes(id))).toEqual(ids(base))
      // The themed page goes through the same design again. A design that added its line or
      // picture without looking for the one already there would double the id.
      expect(ids(applyPersonalizationShellThemePrototype(themed, themeId))).toEqual(ids(themed))
    }
  }
})

test("the travel folio lies right above the page's backdrop", () => {
  const { elements } = applyPersonalizationShellThemePrototype(baseDocument('save'), 'travel')
  expect(elements.slice(0, 2).map(({ id }) => id)).toEqual(['mask', 'curated-shell-material'])
})

test.each(PERSONALIZATION_SHELL_THEME_IDS)('%s dresses a widget that stands alone', (themeId) => {
  const slot = createVisualUISubTemplateContainer('save-grid', 'save-slot')
  const grid = deepFreeze(templateElement('save-grid', { children: [slot] }))
  const themed = applyPersonalizationShellThemePrototypeToElement(grid, themeId)
  expect(themed.id).toBe('save-grid')
  // Without children the original slot is used, which counts as not moved and fails the test for
  // the themes that should move it.
  const [themedSlot = slot] = themed.children ?? []
  const isMoved = childWithRole(themedSlot, 'slot-text').rect.y !== childWithRole(slot, 'slot-text').rect.y
  // The themes named here leave the slot's text at its height. The others have to move it
  // vertically, as `y` alone is compared.
  expect(isMoved).toBe(!['classic', 'spring-book', 'campus-notes', 'grassland', 'mascot'].includes(themeId))
})
