import { mapValues, presentMembers } from '@engine/content/members'
import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { createVisualUIElement } from '@engine/ui/visual-ui/elements/create-element'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, THEME_PAGE_FILES } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { ensureSubTemplates } from '../merge/sub-templates'
import { applyPersonalizationShellTheme } from './apply-theme'
import { loadFinishedPages } from './finished-pages'

const EVERY_PAGE = PERSONALIZATION_SHELL_THEME_IDS.flatMap((themeId) =>
  THEME_PAGE_FILES.map((file) => ({ themeId, file })),
)

const SAVE_PAGE = baseDocumentOfFile('save-screen')

/** What an element does, whatever it looks like. */
function behaviour({ events, refId, visibleIf, tab, props }: VisualUIElement) {
  return presentMembers({ events, refId, visibleIf, tab, bind: props?.bind, mode: props?.mode })
}

function behaviours(document: VisualUIDocument) {
  return mapValues(Object.fromEntries(collectElementsById(document.elements)), behaviour)
}

test.each(EVERY_PAGE)(
  '$file in $themeId keeps what it does, and theming it again changes nothing',
  ({ themeId, file }) => {
    const base = baseDocumentOfFile(file)
    const once = applyPersonalizationShellTheme(base, themeId, {})
    const twice = applyPersonalizationShellTheme(once, themeId, {})
    expect(twice.elements).toEqual(once.elements)
    expect(twice.themeOverrides).toBeUndefined()
    expect(behaviours(once)).toMatchObject(behaviours(base))
  },
)

test.each(['axis-original', 'scene-electric', 'travel', 'weave'] as const)(
  'what %s adds to a page leaves it with the theme',
  (themeId) => {
    const stored = parseVisualUIDocument(applyPersonalizationShellTheme(SAVE_PAGE, themeId, {})).document
    const next = applyPersonalizationShellTheme(stored, 'sharp', {})
    expect(next.elements).toEqual(applyPersonalizationShellTheme(SAVE_PAGE, 'sharp', {}).elements)
  },
)

test.each(['classic', 'campus-notes', 'sharp'] as const)(
  '%s keeps every element of several with one id',
  async (themeId) => {
    const themes = await loadFinishedPages([themeId])
    const note = (text: string): VisualUIElement => ({
      id: 'note',
      type: 'text',
      rect: { x: 0, y: 0, w: 9, h: 9 },
      props: { text },
    })
    const group: VisualUIElement = { ...note('group'), id: 'own', type: 'group', children: [note('a'), note('b')] }
    const page = { ...SAVE_PAGE, elements: [...SAVE_PAGE.elements, note('c'), note('d'), note('e'), group] }
    const once = applyPersonalizationShellTheme(page, themeId, themes)
    for (const { elements } of [once, applyPersonalizationShellTheme(once, themeId, themes)]) {
      expect(elements.filter(({ id }) => id.startsWith('note')).map(({ props }) => props?.text)).toEqual([
        'c',
        'd',
        'e',
      ])
      expect(elements.find(({ id }) => id === 'own')?.children?.map(({ props }) => props?.text)).toEqual(['a', 'b'])
    }
  },
)

/** A game maker's save page: a button moved, a colour changed, a text added and a decoration deleted. */
function edit(page: VisualUIDocument): VisualUIDocument {
  const note: VisualUIElement = {
    id: 'my-note',
    type: 'text',
    rect: { x: 700, y: 960, w: 300, h: 40 },
    style: { color: '#123456' },
    props: { text: 'Save often' },
  }
  const elements = page.elements.flatMap((element) => {
    if (element.id === 'title-accent') return []
    if (element.id === 'close-btn') return [{ ...element, rect: { ...element.rect, x: 1234 } }]
    if (element.id === 'title') return [{ ...element, style: { ...element.style, color: '#00c800' } }]
    return [element]
  })
  return { ...page, elements: [...elements, note] }
}

const AS_WRITTEN: readonly PersonalizationShellThemeId[] = [
  'classic',
  'scene-original',
  'axis-original',
  'scene-vivid',
  'scene-electric',
  'travel',
  'weave',
]

test.each(PERSONALIZATION_SHELL_THEME_IDS)(
  '%s keeps the edits of a plain page and of one from any theme',
  (themeId) => {
    const changed =
      themeId === 'spring-book' ? '#ff3ecf' : PERSONALIZATION_SHELL_THEME_RECIPES[themeId].palette.accentStrong
    const stored = PERSONALIZATION_SHELL_THEME_IDS.map((earlier) =>
      edit(applyPersonalizationShellTheme(SAVE_PAGE, earlier, {})),
    )
    for (const page of [edit(SAVE_PAGE), ...stored]) {
      const themed = applyPersonalizationShellTheme(page, themeId, {})
      const element = (id: string) => themed.elements.find((root) => root.id === id)
      expect(element('close-btn')?.rect.x).toBe(1234)
      expect(element('title')?.style?.color).toBe(AS_WRITTEN.includes(themeId) ? '#00c800' : changed)
      expect(element('my-note')).toMatchObject({ rect: { x: 700, y: 960 }, props: { text: 'Save often' } })
      expect(element('title-accent')).toBeUndefined()
      expect(applyPersonalizationShellTheme(themed, themeId, {}).elements).toEqual(themed.elements)
    }
  },
)

test.each(AS_WRITTEN)("%s shows a colour that its author chose, even the default page's own", async (themeId) => {
  const themes = await loadFinishedPages([themeId])
  const chosen = SAVE_PAGE.elements.find(({ id }) => id === 'title')?.style?.color
  const page = applyPersonalizationShellTheme(SAVE_PAGE, themeId, themes)
  const elements = page.elements.map((element) =>
    element.id === 'title' ? { ...element, style: { ...element.style, color: chosen } } : element,
  )
  const shown = applyPersonalizationShellTheme({ ...page, elements }, themeId, themes)
  expect(shown.elements.find(({ id }) => id === 'title')?.style?.color).toBe(chosen)
})

test.each(PERSONALIZATION_SHELL_THEME_IDS)('%s themes the templates that an older stored page lacks', (themeId) => {
  const withoutTemplates = ({ children, ...element }: VisualUIElement) => element
  const gallery = baseDocumentOfFile('gallery-screen')
  const { elements, themeRecipeBase, ...stored } = applyPersonalizationShellTheme(gallery, 'literary', {})
  const older = {
    ...stored,
    elements: elements.map(withoutTemplates),
    themeRecipeBase: themeRecipeBase && { elements: themeRecipeBase.elements.map(withoutTemplates) },
  }
  const expected = applyPersonalizationShellTheme(gallery, themeId, {})
  expect(applyPersonalizationShellTheme(older, themeId, {}).elements).toEqual(expected.elements)
})

test.each(['history-screen', 'loading-screen', 'paragraph-sharp', 'dialogue-box'] as const)(
  'a %s page in an older style preset is themed from its dark form, and keeps no trace of the preset',
  async (file) => {
    const base = baseDocumentOfFile(file)
    const light = applyVisualUIStylePreset(base, 'light')
    const { stylePresetBase, ...unrecorded } = light
    const recorded: VisualUIDocument = { ...light, elements: [], stylePresetBase: { elements: base.elements } }
    const themeIds = ['classic', 'scene-original', 'scene-electric', 'spring-book', 'literary'] as const
    const themes = await loadFinishedPages(themeIds)
    for (const themeId of themeIds) {
      const expected = applyPersonalizationShellTheme(base, themeId, themes)
      expect(applyPersonalizationShellTheme(recorded, themeId, themes)).toEqual(expected)
      expect(applyPersonalizationShellTheme(unrecorded, themeId, themes)).toEqual(expected)
      expect(Object.keys(expected).filter((key) => key.startsWith('stylePreset'))).toEqual([])
    }
  },
)

test('the theme of a page that another program stored comes off, though it took tints for hues', () => {
  const elements = SAVE_PAGE.elements.map(ensureSubTemplates)
  const stored: VisualUIDocument = {
    ...renderLegacyCanonicalDocument({ ...SAVE_PAGE, elements }, 'grassland', { asOtherPrograms: true }),
    themePreset: 'grassland',
    themeRecipeBase: { elements },
  }
  const themed = applyPersonalizationShellTheme(stored, 'mascot', {})
  expect(themed.elements).toEqual(applyPersonalizationShellTheme(SAVE_PAGE, 'mascot', {}).elements)
})

test.each([
  ['weave', 'toolbar'],
  ['literary', 'toolbar'],
] as const)(
  'a page that another program stored by the rules of %s, the %s, takes on the next theme whole',
  async (themeId, file) => {
    const themes = await loadFinishedPages([themeId, 'classic'])
    const page = baseDocumentOfFile(file)
    const stored: VisualUIDocument = {
      ...renderLegacyCanonicalDocument(page, themeId, { asOtherPrograms: true }),
      themePreset: themeId,
      themeRecipeBase: { elements: page.elements },
    }
    const { elements } = applyPersonalizationShellTheme(stored, 'classic', themes)
    expect(elements).toEqual(applyPersonalizationShellTheme(page, 'classic', themes).elements)
  },
)

test.each(['cinematic', 'sharp', 'grassland'] as const)(
  'a toolbar that draws itself becomes the small bar of captions of %s',
  (themeId) => {
    const toolbar = {
      ...createVisualUIElement('toolbar', 0, 0),
      id: 'toolbar',
      rect: { x: 210, y: 1027, w: 1500, h: 48 },
    }
    const page = { ...SAVE_PAGE, elements: [toolbar] }
    for (const stored of [page, applyPersonalizationShellTheme(page, themeId, {})]) {
      expect(applyPersonalizationShellTheme(stored, themeId, {}).elements).toMatchObject([
        { rect: { y: 1012, h: 42 }, style: { fill: 'transparent' }, props: { showFill: false } },
      ])
    }
  },
)
