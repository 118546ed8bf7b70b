/*
 * Tests the toolbar rules on a page with one toolbar nested in a group, whose props, rect and
 * labels vary by case. Most cases pass the same page as the authored and the themed one, so what
 * differs in the result comes from the rules alone. The last test instead runs the default shell's
 * toolbar page through the full rule renderer.
 */
import { deepFreeze } from '@engine/base/records'
import { childWithRole, templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIRect } from '@engine/types/visual-ui'
import { createVisualUISubTemplateContainer } from '@engine/ui/visual-ui/templates/sub-templates'
import { expect, test } from 'vitest'
import { baseDocument } from '../data/base-documents'
import { CURATED_SHELL_RECIPES } from '../data/curated-shell-designs'
import { GALGAME_SYSTEM_RECIPES, SELECTED_SHELL_THEME_RECIPES, SPRING_BOOK_SHELL_RECIPE } from '../data/recipes'
import type { ShellRecipe } from '../data/shell-recipe'
import { applyCompactThemeToolbars } from './compact-toolbars'
import { renderLegacyCanonicalDocument } from './render-by-rule'

const { cinematic } = GALGAME_SYSTEM_RECIPES
/**
 * Nine entries of 74 px and 2 × 10 px of padding make the 686 px that the first case expects.
 */
const items = ['skip', 'auto', 'save', 'load', 'quickSave', 'quickLoad', 'history', 'settings', 'hide']

interface Toolbar {
  props?: VisualUIProps
  rect?: Partial<VisualUIRect>
  labels?: Record<string, string>
}

/**
 * The rect equals the rules' default toolbar rect, so each coordinate counts as untouched by the
 * author unless `rect` overrides it.
 */
function toolbarPage({ props, rect, labels = {} }: Toolbar = {}): VisualUIDocument {
  const content = createVisualUISubTemplateContainer('toolbar', 'toolbar-content')
  // The props are replaced as a whole, so the role has to be written again beside the text.
  for (const [key, text] of Object.entries(labels))
    childWithRole(content, `toolbar-label-${key}`).props = { text, __smartTemplateRole: `toolbar-label-${key}` }
  const toolbar = templateElement('toolbar', {
    rect: { x: 210, y: 1027, w: 1500, h: 48, ...rect },
    props: { items, ...props },
    children: [content],
  })
  // Frozen input makes a rule that writes to its argument throw instead of passing unnoticed.
  return deepFreeze({
    version: 2,
    canvas: { width: 1920, height: 1080 },
    elements: [templateElement('group', { children: [toolbar] })],
  })
}

function compacted(toolbar: Toolbar, recipe: ShellRecipe): VisualUIElement {
  const page = toolbarPage(toolbar)
  const compact = applyCompactThemeToolbars(page, page, recipe).elements[0]?.children?.[0]
  if (!compact) throw new Error('The toolbar is gone')
  return compact
}

// On the 1920 × 1080 canvas x is 1920 × 0.915 − 686 = 1070.8 and y is 1080 − 42 − 26 = 1012;
// centred, x is (1920 − 686) / 2 = 617. One remaining entry gives 74 + 20 = 94, and none gives the
// least width, 58. Six full-width characters take 6 × 56/3 + 24 = 136, while the two shorter
// labels are raised to 74.
test.each<[string, Toolbar, ShellRecipe, Partial<VisualUIRect>]>([
  ['at the right', {}, cinematic, { x: 1070.8000000000002, y: 1012, w: 686, h: 42 }],
  ['centred', {}, GALGAME_SYSTEM_RECIPES['cinematic-centered'], { x: 617 }],
  ['where its author put it', { rect: { y: 900 } }, cinematic, { x: 1070.8000000000002, y: 900, w: 686, h: 42 }],
  ['as wide as its icons', { props: { showLabels: false } }, cinematic, { w: 9 * 38 + 20 }],
  ['without doubles and unknown entries', { props: { items: ['auto', 'auto', 'x'] } }, cinematic, { w: 94 }],
  ['empty', { props: { items: [] } }, cinematic, { w: 58 }],
  [
    'as wide as its labels',
    { props: { items: ['skip', 'save', 'load'] }, labels: { skip: '跳到下个选项', save: '存档', load: 'Load' } },
    SELECTED_SHELL_THEME_RECIPES['scene-vivid'],
    { w: 136 + 74 + 74 + 20 },
  ],
])('a toolbar stands %s', (_, toolbar, recipe, expected) => {
  expect(compacted(toolbar, recipe).rect).toMatchObject(expected)
})

test('its captions fill the bar, and the lines and icons of the old one are gone', () => {
  const { children: [content = templateElement('none')] = [], rect } = compacted({}, cinematic)
  // Parts are placed in the coordinates of their container, so bar pixels have to be scaled.
  // `auto` comes second, after 10 px of padding and the 74 px of `skip`.
  const scale = content.rect.w / rect.w
  expect(childWithRole(content, 'toolbar-action-auto').rect.x).toBeCloseTo((10 + 74) * scale)
  // Icons only turn transparent while labels show, whereas the lines are hidden outright.
  expect(childWithRole(content, 'toolbar-icon-auto').style).toMatchObject({ opacity: 0 })
  expect(childWithRole(content, 'toolbar-accent').hidden).toBe(true)
  expect(childWithRole(content, 'toolbar-separator-auto').hidden).toBe(true)
})

test.each([
  ['travel', 'solid', 4],
  ['weave', 'dashed', 20],
] as const)('%s puts a %s line with corners of %i px around the bar', (id, line, radius) => {
  const { canvas, border } = CURATED_SHELL_RECIPES[id].palette
  expect(compacted({}, CURATED_SHELL_RECIPES[id]).style).toMatchObject({
    fill: `${canvas}e0`,
    customCss: expect.stringContaining(`border:1px ${line} ${border}; border-radius:${radius}px;`),
  })
})

// `toBe` asks for the same object, so an equal copy of an untouched page would fail.
test('vertical toolbars, those that only the theme has, and the spring-book page stay as they are', () => {
  const vertical = toolbarPage({ props: { direction: 'vertical' } })
  expect(applyCompactThemeToolbars(vertical, vertical, cinematic)).toBe(vertical)
  const page = toolbarPage()
  // Here the toolbar exists in the themed page only, so there is no authored one to take settings
  // from.
  expect(applyCompactThemeToolbars({ ...page, elements: [] }, page, cinematic)).toBe(page)
  expect(applyCompactThemeToolbars(page, page, SPRING_BOOK_SHELL_RECIPE)).toBe(page)
})

test('a toolbar of separate parts can be read over any scene, also in a light theme', () => {
  const base = baseDocument('toolbar')
  for (const [themeId, color, pointedAt] of [
    ['literary', '#e3e2df', '#ffffff'],
    ['scene-original', '#fffdf4', '#fffdf4'],
  ] as const) {
    const { elements } = renderLegacyCanonicalDocument(base, themeId)
    const texts = elements.flatMap(({ children = [] }) => children.filter(({ type }) => type === 'text'))
    expect(texts).toHaveLength(18)
    // Sets with one member show that all texts, and below all buttons, agree on a colour.
    expect(new Set(texts.map(({ style }) => style?.color))).toEqual(new Set([color]))
    const buttons = elements.filter(({ type }) => type === 'toolbar-button')
    expect(new Set(buttons.map(({ props }) => props?.hoverColor))).toEqual(new Set([pointedAt]))
  }
})
