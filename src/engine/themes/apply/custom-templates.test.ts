import type { VisualUIDocument, VisualUIElement, VisualUIProps, VisualUIStyle } from '@engine/types/visual-ui'
import { visualUISubTemplateKind, visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { createVisualUIElement } from '@engine/ui/visual-ui/elements/create-element'
import { type ShellLayoutThemeId, selectedShellLayoutTheme } from '@engine/ui/visual-ui/shell-layouts/layout-theme'
import { createDefaultVisualUISubTemplate } from '@engine/ui/visual-ui/templates/sub-templates'
import { isVisualUISaveSlotDeleteAction } from '@engine/ui/visual-ui/widgets/save-grid/templates'
import { expect, test, vi } from 'vitest'
import { baseDocument } from '../data/base-documents'
import { mapThemeDocument } from '../data/document-tools'
import { applyPersonalizationShellTheme } from './apply-theme'
import { selectedShellCustomTemplateKinds } from './custom-templates'
import { loadFinishedPages } from './finished-pages'

const THEMES = ['scene-original', 'axis-original', 'scene-vivid', 'scene-electric', 'travel', 'weave'] as const

type Change = (element: VisualUIElement) => Partial<VisualUIElement> | undefined

function changed(document: VisualUIDocument, change: Change): VisualUIDocument {
  return mapThemeDocument(document, (element) => ({ ...element, ...change(element) }))
}

const withProps = (type: string, props: VisualUIProps) => (element: VisualUIElement) =>
  element.type === type ? { props: { ...element.props, ...props } } : undefined

/** Of these themes, some bring finished pages and some only rules. */
const pagesByTheme = await loadFinishedPages(THEMES)

/** The templates that keep the page's component from being drawn in the theme's layout. */
function customKinds(document: VisualUIDocument, themeId: ShellLayoutThemeId) {
  const { elements } = applyPersonalizationShellTheme(document, themeId, pagesByTheme)
  const component = elements.find(selectedShellLayoutTheme)
  return component && selectedShellCustomTemplateKinds(component, themeId, pagesByTheme)
}

test.each(THEMES)('pages that no author changed show the layout of %s', (themeId) => {
  for (const page of [baseDocument('save'), baseDocument('gallery')]) {
    expect(customKinds(page, themeId)).toEqual([])
    expect(customKinds({ ...page, canvas: { width: 1280, height: 720 } }, themeId)).toEqual([])
    expect(customKinds(applyPersonalizationShellTheme(page, 'classic', pagesByTheme), themeId)).toEqual([])
  }
})

test.each(THEMES)('the delete button that comes with management leaves the layout of %s', (themeId) => {
  const plain = baseDocument('save')
  const manage = withProps('save-grid', { allowManagement: true })
  expect(customKinds(changed(plain, manage), themeId)).toEqual([])

  const [deleteButton] = createDefaultVisualUISubTemplate('save-grid', 'save-slot').filter(
    isVisualUISaveSlotDeleteAction,
  )
  const stored = changed(applyPersonalizationShellTheme(plain, themeId, pagesByTheme), (element) =>
    deleteButton && visualUISubTemplateKind(element) === 'save-slot'
      ? { children: [...(element.children ?? []), deleteButton] }
      : manage(element),
  )
  expect(customKinds(stored, themeId)).toEqual([])
  const red = { style: { ...deleteButton?.style, fill: '#ff0000' } }
  const colored = changed(stored, (element) => (isVisualUISaveSlotDeleteAction(element) ? red : undefined))
  expect(customKinds(colored, themeId)).toEqual(['save-slot'])
})

type StoredPart = [
  type: string,
  role: string,
  name: string,
  rect: [x: number, y: number, w: number, h: number],
  style: VisualUIStyle,
  props?: VisualUIProps,
]

/** The card of a used slot, as released games hold it in their save pages. */
function storedSlotTemplate(color: string, mutedColor: string): VisualUIElement {
  const clearCss = 'background-image: none; box-shadow: none; filter: none; text-shadow: none;'
  const oneLineCss = `${clearCss} white-space: nowrap; overflow: hidden; text-overflow: ellipsis; & [data-visual-ui-text-paint] { display: block; overflow: hidden; white-space: nowrap !important; text-overflow: ellipsis; }`
  const bare = { fill: 'transparent', borderWidth: 0, radius: 0, backdropBlur: 0, opacity: 100, customCss: clearCss }
  const plain = {
    ...bare,
    fontFamily: "'PingFang SC', 'Microsoft YaHei', 'Noto Sans CJK SC', sans-serif",
    fontWeight: 400,
    letterSpacing: 0,
    italic: false,
    rotation: 0,
    textAlign: 'left',
    color,
    borderColor: 'transparent',
    textFill: { type: 'solid' },
    textStroke: { width: 0 },
    textShadows: [],
  }
  const small = { fontSize: 18, color: mutedColor }
  const parts: StoredPart[] = [
    ['rect', 'surface', '格子背景', [0, 0, 360, 220], {}],
    ['image', 'slot-image', '存档截图', [0, 0, 360, 148], { radius: 4 }, { asset: '{{slot.image}}', fit: 'cover' }],
    [
      'text',
      'slot-index',
      '槽位编号',
      [302, 158, 58, 28],
      { ...small, textAlign: 'right' },
      { text: '#{{slot.index}}' },
    ],
    [
      'text',
      'slot-time',
      '存档时间',
      [0, 194, 360, 24],
      { ...small, customCss: oneLineCss },
      { text: '{{slot.time}}' },
    ],
    [
      'text',
      'slot-text',
      '存档文本',
      [0, 158, 290, 28],
      { fontSize: 22, customCss: oneLineCss },
      { text: '{{slot.text}}' },
    ],
  ]
  return {
    id: 'group-mtxhmjzb-1835',
    type: 'group',
    name: '已有存档模板',
    rect: { x: 0, y: 0, w: 360, h: 220 },
    anchor: 'c',
    style: bare,
    props: { __smartTemplateKind: 'save-slot', __smartTemplateAppearance: 'dark', __smartTemplateSchema: 1 },
    events: {},
    children: parts.map(([type, role, name, [x, y, w, h], style, props]) => ({
      id: `stored-${role}`,
      type,
      name,
      rect: { x, y, w, h },
      anchor: 'c',
      style: { ...plain, ...style },
      props: { ...props, __smartTemplateRole: role },
      events: {},
    })),
  }
}

test.each([
  ['scene-electric', '#15171c', '#585e69'],
  ['weave', '#544c44', '#776c5f'],
] as const)(
  'a save page that a game stored in %s is drawn as it is, in the layout of the theme',
  (themeId, color, mutedColor) => {
    const grid = { ...createVisualUIElement('save-grid', 0, 0), children: [storedSlotTemplate(color, mutedColor)] }
    expect(selectedShellCustomTemplateKinds(grid, themeId, pagesByTheme)).toEqual([])
  },
)

test('one colour makes a template the author’s, if the page uses it', () => {
  const recolor = (role: string) => (element: VisualUIElement) =>
    visualUISubTemplateRole(element) === role ? { style: { ...element.style, color: '#123456' } } : undefined
  const gallery = applyPersonalizationShellTheme(baseDocument('gallery'), 'weave', pagesByTheme)
  const save = applyPersonalizationShellTheme(baseDocument('save'), 'scene-vivid', pagesByTheme)
  expect(customKinds(changed(gallery, recolor('cg-title')), 'weave')).toEqual(['cg-item'])

  const pager = changed(save, recolor('pagination-next'))
  expect(customKinds(pager, 'scene-vivid')).toEqual(['save-pagination'])
  expect(customKinds(changed(pager, withProps('save-grid', { navigationMode: 'scroll' })), 'scene-vivid')).toEqual([])
})

test('an element is compared once, however often it is drawn', () => {
  const element = applyPersonalizationShellTheme(baseDocument('save'), 'weave', pagesByTheme).elements.find(
    selectedShellLayoutTheme,
  )
  if (!element) throw new Error('The save page has no grid in the layout of weave.')
  selectedShellCustomTemplateKinds(element, 'weave', pagesByTheme)
  const stringify = vi.spyOn(JSON, 'stringify')
  selectedShellCustomTemplateKinds(element, 'weave', pagesByTheme)
  expect(stringify).not.toHaveBeenCalled()
})

test.each([
  ['save-grid', 'scene-vivid', 'scene-focus', 'scene-vivid'],
  ['save-grid', 'scene-vivid', 'axis-grid', undefined],
  ['cg-gallery', 'axis-original', 'axis-grid', 'axis-original'],
  ['cg-gallery', 'weave', 'curated', 'weave'],
  ['cg-gallery', 'weave', undefined, undefined],
  ['save-grid', 'constructor', 'scene-focus', undefined],
  ['music-gallery', 'weave', 'curated', undefined],
] as const)('a %s with %s and %s has the layout of %s', (type, shellThemeId, shellPresentation, themeId) => {
  const element = { ...createVisualUIElement(type, 0, 0), props: { shellThemeId, shellPresentation } }
  expect(selectedShellLayoutTheme(element)).toBe(themeId)
})
