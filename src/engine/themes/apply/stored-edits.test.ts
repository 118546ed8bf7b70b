import { readFileSync } from 'node:fs'
import { PERSONALIZATION_SHELL_THEME_IDS, type PersonalizationShellThemeId } from '@engine/types/theme'
import {
  VISUAL_UI_DOCUMENT_VERSION,
  type VisualUIDocument,
  type VisualUIElement,
  type VisualUIStyle,
} from '@engine/types/visual-ui'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { createVisualUIElement } from '@engine/ui/visual-ui/elements/create-element'
import { applyVisualUIStylePreset } from '@engine/ui/visual-ui/style-preset/apply-preset'
import { visualUIStylePresetColor } from '@engine/ui/visual-ui/style-preset/colors'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, THEME_PAGE_FILES, type ThemePageFile } from '../data/base-documents'
import { collectElementsById, mapThemeElementTree, TITLE_MENU_IDS } from '../data/document-tools'
import { PERSONALIZATION_SHELL_THEME_RECIPES } from '../data/theme-recipes'
import { renderLegacyCanonicalDocument } from '../families/render-by-rule'
import { ensureSubTemplates } from '../merge/sub-templates'
import { memberOf } from '../merge/values'
import { renderCanonicalThemeSemantics } from '../recolor/recolor-element'
import { applyPersonalizationShellTheme } from './apply-theme'
import { loadFinishedPages } from './finished-pages'

const AS_WRITTEN = ['classic', 'scene-original', 'axis-original', 'scene-vivid', 'scene-electric', 'travel', 'weave']
const themes = await loadFinishedPages(PERSONALIZATION_SHELL_THEME_IDS)

interface Edit {
  id: string
  field: 'rect' | 'props' | 'style'
  key: string
  value: string | number
}

/** As a project holds it. */
function stored(page: VisualUIDocument): VisualUIDocument {
  return parseVisualUIDocument(JSON.stringify(page)).document
}

/** The default page as a game with this canvas starts with it. */
function pageOfWidth(file: ThemePageFile, width: number): VisualUIDocument {
  const page = baseDocumentOfFile(file)
  const scale = width / page.canvas.width
  const length = (value: number) => Math.round(value * scale)
  const elements = page.elements.map((element): VisualUIElement => {
    const { rect, style } = element
    const { fontSize } = style ?? {}
    return {
      ...element,
      rect: { x: length(rect.x), y: length(rect.y), w: length(rect.w), h: length(rect.h) },
      ...(typeof fontSize === 'number' && { style: { ...style, fontSize: length(fontSize) } }),
    }
  })
  return { ...page, canvas: { width, height: length(page.canvas.height) }, elements }
}

function withEdit(elements: readonly VisualUIElement[], edit: Edit): VisualUIElement[] {
  const { id, field, key, value } = edit
  return elements.map((element) => {
    if (element.id === id) return { ...element, [field]: { ...element[field], [key]: value } }
    return element.children ? { ...element, children: withEdit(element.children, edit) } : element
  })
}

/** Some themes give a colour its counterpart in their palette. */
function counterpart(element: VisualUIElement, { key, value }: Edit, themeId: PersonalizationShellThemeId): unknown {
  if (themeId === 'spring-book') return visualUIStylePresetColor(String(value), themeId)
  const page = {
    version: VISUAL_UI_DOCUMENT_VERSION,
    canvas: { width: 1920, height: 1080 },
    elements: [{ ...element, children: [], style: { [key]: value } }],
  }
  const recipe = { ...PERSONALIZATION_SHELL_THEME_RECIPES[themeId], ignoresTints: true }
  return renderCanonicalThemeSemantics(page, recipe).elements[0]?.style?.[key]
}

function isShown(edit: Edit, page: VisualUIDocument, themeId: PersonalizationShellThemeId): boolean {
  const element = collectElementsById(page.elements).get(edit.id)
  if (!element) return false
  const shown = memberOf(element[edit.field], edit.key)
  if (shown === edit.value) return true
  return edit.field === 'style' && !AS_WRITTEN.includes(themeId) && shown === counterpart(element, edit, themeId)
}

/** Whole numbers below the limit, the same in every run. */
function numbersFrom(seed: number): (limit: number) => number {
  let state = seed
  return (limit) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * limit)
  }
}

test.each([1920, 1280, 2560])(
  'no edit is lost, however often the theme of a page changes, on a canvas %i wide',
  (width) => {
    const below = numbersFrom(width)
    const anyOf = <Item>(items: readonly Item[]) => items.slice(below(items.length))[0]

    function anyEdit(page: VisualUIDocument, ids: readonly string[]): Edit | undefined {
      const elements = collectElementsById(page.elements)
      const element = elements.get(anyOf(ids.filter((id) => elements.has(id))) ?? '')
      if (!element) return undefined
      const { id, style, props } = element
      // No theme has such halves of a pixel.
      const size = below(90) + 10.5
      const color = `#e0${below(40) + 10}${below(40) + 10}`
      return anyOf<Edit>([
        { id, field: 'rect', key: 'x', value: size * 7 },
        { id, field: 'rect', key: 'h', value: size * 7 },
        ...(props?.text ? [{ id, field: 'props', key: 'text', value: `Mine ${size}` } as const] : []),
        ...(style?.fontSize ? [{ id, field: 'style', key: 'fontSize', value: size } as const] : []),
        ...(style?.color ? [{ id, field: 'style', key: 'color', value: color } as const] : []),
        ...(style?.fill ? [{ id, field: 'style', key: 'fill', value: color } as const] : []),
      ])
    }

    for (const file of THEME_PAGE_FILES) {
      let page = pageOfWidth(file, width)
      const ids = [...collectElementsById(page.elements.map(ensureSubTemplates)).keys()]
      const edits = new Map<string, Edit>()
      const editPage = () => {
        const edit = anyEdit(page, ids)
        if (!edit) return
        edits.set([edit.id, edit.field, edit.key].join(), edit)
        page = stored({ ...page, elements: withEdit(page.elements, edit) })
      }
      const history: string[] = []
      for (let change = 0; change < 4; change++) {
        editPage()
        const themeId = anyOf(PERSONALIZATION_SHELL_THEME_IDS) ?? 'classic'
        history.push(themeId)
        page = stored(applyPersonalizationShellTheme(page, themeId, themes))
        const lost = [...edits.values()].filter((edit) => !isShown(edit, page, themeId))
        expect({ file, history, lost }).toEqual({ file, history, lost: [] })
        expect(stored(applyPersonalizationShellTheme(page, themeId, themes)).elements).toEqual(page.elements)
      }
    }
  },
)

test.each(['cinematic', 'literary', 'sharp', 'handwritten'] as const)(
  'the title of a smaller game has the text sizes of %s, whatever theme it had before',
  (themeId) => {
    const sizesOf = ({ elements }: VisualUIDocument) =>
      TITLE_MENU_IDS.map((id) => elements.find((element) => element.id === id)?.style?.fontSize)
    const small = pageOfWidth('title-screen', 1280)
    const earlier = stored(applyPersonalizationShellTheme(small, 'scene-original', themes))
    const sizes = sizesOf(applyPersonalizationShellTheme(pageOfWidth('title-screen', 1920), themeId, themes))
    for (const page of [small, earlier]) {
      expect(sizesOf(applyPersonalizationShellTheme(page, themeId, themes))).toEqual(sizes)
    }
  },
)

const OWN_LOOK = parseVisualUIDocument(readFileSync('samples/demo/styles/dusk-dialogue.json', 'utf8')).document

test('a dialogue page in a look of its own keeps an edit through every further theme', () => {
  const edit = { id: 'dialogue-text', field: 'style', key: 'fontSize', value: 62 } as const
  let page = stored(applyPersonalizationShellTheme(OWN_LOOK, 'scene-original', themes))
  page = { ...page, elements: withEdit(page.elements, edit) }
  for (const themeId of ['cinematic-centered', 'literary', 'sharp', 'handwritten', 'cinematic'] as const) {
    page = stored(applyPersonalizationShellTheme(page, themeId, themes))
    expect([themeId, isShown(edit, page, themeId)]).toEqual([themeId, true])
  }
})

test('a dialogue page in a look of its own gets a colour back that another program has recoloured for a theme', () => {
  const page = applyPersonalizationShellTheme(OWN_LOOK, 'campus-notes', themes)
  const recolored: Edit = { id: 'dialogue-text', field: 'style', key: 'color', value: '#26313d' }
  const inTheme = stored({ ...page, elements: withEdit(page.elements, recolored) })
  const { elements } = applyPersonalizationShellTheme(inTheme, 'classic', themes)
  expect(elements).toEqual(applyPersonalizationShellTheme(OWN_LOOK, 'classic', themes).elements)
})

test.each([
  ['campus-notes', 'save-screen'],
  ['spring-book', 'history-screen'],
] as const)('nothing of %s stays in the next theme when a stored %s has its CSS in other lines', (themeId, file) => {
  const withLines = (elements: readonly VisualUIElement[]): VisualUIElement[] =>
    elements.map(({ style, children, ...element }) => {
      const css = style?.customCss
      const customCss = typeof css === 'string' ? css.replace(/([;}]) /g, '$1\n  ') : css
      return { ...element, style: { ...style, customCss }, ...(children && { children: withLines(children) }) }
    })
  const plain = baseDocumentOfFile(file)
  const page = applyPersonalizationShellTheme(plain, themeId, themes)
  const next = applyPersonalizationShellTheme(
    stored({ ...page, elements: withLines(page.elements) }),
    'classic',
    themes,
  )
  const ids = ({ elements }: VisualUIDocument) => elements.map(({ id }) => id)
  expect(ids(next)).toEqual(ids(applyPersonalizationShellTheme(plain, 'classic', themes)))
})

test.each(['scene-original', 'travel', 'cinematic', 'literary'] as const)(
  'a gallery of %s looks as it was stored, though its author deleted the pictures that it is known by',
  (themeId) => {
    const withoutPictures = (page: VisualUIDocument): VisualUIDocument => ({
      ...page,
      elements: page.elements.filter(({ id }) => id !== 'cg-gallery').map(ensureSubTemplates),
    })
    const gallery = baseDocumentOfFile('gallery-screen')
    const plain = withoutPictures(gallery)
    const storedAgain = {
      ...renderLegacyCanonicalDocument(plain, themeId, { asOtherPrograms: true }),
      themePreset: themeId,
      themeRecipeBase: { elements: plain.elements },
    }
    const edited = withoutPictures(applyPersonalizationShellTheme(gallery, themeId, themes))
    for (const page of [edited, storedAgain].map(stored)) {
      const { elements } = applyPersonalizationShellTheme(page, themeId, themes)
      expect(elements).toEqual(page.elements)
    }
  },
)

test('a page of a smaller game, which another program stored in spring-book, keeps the colours of the theme', () => {
  const page = pageOfWidth('history-screen', 1280)
  const plain = { ...page, elements: page.elements.map(ensureSubTemplates) }
  const inTheme: VisualUIDocument = {
    ...plain,
    elements: applyVisualUIStylePreset(plain, 'spring-book').elements,
    themePreset: 'spring-book',
    themeRecipeBase: { elements: plain.elements },
  }
  for (const next of ['spring-book', 'classic'] as const) {
    const themed = applyPersonalizationShellTheme(inTheme, next, themes)
    expect(themed.elements).toEqual(applyPersonalizationShellTheme(page, next, themes).elements)
  }
})

test.each(['cinematic', 'literary', 'sharp', 'handwritten'] as const)(
  'a title that another program stored in %s looks as it was stored, though its author had edited it before',
  (themeId) => {
    const title = baseDocumentOfFile('title-screen')
    const larger = withEdit(title.elements, { id: 'menu-start', field: 'style', key: 'fontSize', value: 72 })
    const plain = { ...title, elements: larger.map(ensureSubTemplates) }
    const page = stored({
      ...renderLegacyCanonicalDocument(plain, themeId, { asOtherPrograms: true }),
      themePreset: themeId,
      themeRecipeBase: { elements: plain.elements },
    })
    expect(applyPersonalizationShellTheme(page, themeId, themes).elements).toEqual(page.elements)
  },
)

test('the colours in the CSS of campus-notes stay where another program stored it in other words', () => {
  const page = applyPersonalizationShellTheme(baseDocumentOfFile('choice-dialog'), 'campus-notes', themes)
  const id = 'choice-dialog-number'
  const css = String(collectElementsById(page.elements).get(id)?.style?.customCss)
  const value = css.replaceAll(' !important', '!important')
  const elements = withEdit(page.elements, { id, field: 'style', key: 'customCss', value })
  const shown = applyPersonalizationShellTheme(stored({ ...page, elements }), 'campus-notes', themes)
  expect(collectElementsById(shown.elements).get(id)?.style?.customCss).toBe(value)
})

test.each([
  ['save-screen', 'campus-notes-save-load-background'],
  ['gallery-screen', 'campus-notes-gallery-background'],
] as const)(
  'a %s from before campus-notes had a paper gets it, whatever has been added to the page since',
  (file, paper) => {
    const base = baseDocumentOfFile(file)
    const added = { ...createVisualUIElement('history-list', 0, 0), id: 'history-list-mu2dfbh7-12' }
    const elements = [...base.elements, added].map(ensureSubTemplates)
    const themeRecipeBase = { elements: base.elements }
    const page = stored({ ...base, elements, themePreset: 'campus-notes', themeRecipeBase })
    expect(applyPersonalizationShellTheme(page, 'campus-notes', themes).elements[0]?.id).toBe(paper)
  },
)

test.each([
  { file: 'title-screen', hidesDefaults: false },
  { file: 'title-screen', hidesDefaults: true },
  { file: 'settings-screen', hidesDefaults: false },
  { file: 'settings-screen', hidesDefaults: true },
  { file: 'gallery-screen', hidesDefaults: false },
  { file: 'gallery-screen', hidesDefaults: true },
] as const)(
  'a page that another program has drawn in campus-notes stays as it is, until the theme changes: %o',
  ({ file, hidesDefaults }) => {
    const base = stored(baseDocumentOfFile(file))
    const recorded = base.elements.map(ensureSubTemplates)
    const paper = { ...createVisualUIElement('rect', 0, 0), id: 'campus-paper' }
    const renamed = (element: VisualUIElement) => ({ ...element, id: `campus-${element.id}` })
    const redrawn = (element: VisualUIElement) => ({
      ...element,
      ...(hidesDefaults && { tab: undefined, hidden: element.id === 'gallery-tabs' ? true : undefined }),
      rect: { ...element.rect, x: element.rect.x + 24 },
      style: { color: '#f7ead3', fill: '#17304d', fontSize: 31 },
      props: { ...element.props, hoverColor: '#ffffff' },
      children: element.children?.map((template) => ({ ...template, children: template.children?.map(renamed) })),
    })
    const replaced = ['menu-exit', 'close-btn', 'vol-master-slider', ...(hidesDefaults ? ['settings-tabs'] : [])]
    const drawn = recorded.flatMap((element) => {
      if (!replaced.includes(element.id)) return [redrawn(element)]
      return [...(hidesDefaults ? [{ ...element, hidden: true }] : []), redrawn(renamed(element))]
    })
    const page = stored({
      ...base,
      elements: [paper, ...drawn],
      themePreset: 'campus-notes',
      themeRecipeBase: { elements: recorded },
    })
    expect(applyPersonalizationShellTheme(page, 'campus-notes', themes)).toEqual(page)
    for (const next of ['classic', 'scene-original'] as const) {
      const { elements } = applyPersonalizationShellTheme(page, next, themes)
      expect(elements).toEqual(applyPersonalizationShellTheme(base, next, themes).elements)
    }
  },
)

test('a title page from here keeps its edits in the next theme, though its author moved and recoloured all of it', () => {
  const drawn = applyPersonalizationShellTheme(baseDocumentOfFile('title-screen'), 'campus-notes', themes)
  const elements = drawn.elements.map(({ rect, style, ...element }) => ({
    ...element,
    rect: { ...rect, x: rect.x + 24 },
    style: { ...style, color: '#a1b2c3' },
  }))
  const shown = applyPersonalizationShellTheme(stored({ ...drawn, elements }), 'classic', themes)
  const start = collectElementsById(shown.elements).get('menu-start')
  expect([start?.rect.x, start?.style?.color]).toEqual([312, '#a1b2c3'])
})

/** The default gallery, where every program has its own values for what is only described in words. */
function galleryOfAnotherProgram(): VisualUIDocument {
  const lines = 'repeating-linear-gradient(#ffffff05 0 1px, transparent 1px 5px)'
  const ground = `background-image: ${lines}, radial-gradient(circle at 90% 0%, #e3a64b1f, transparent 40%);`
  const values: Readonly<Record<string, VisualUIStyle>> = {
    mask: { customCss: ground },
    'grid-overlay': { customCss: 'background: linear-gradient(#e3a64b08 1px, transparent 1px) 0 0 / 64px 64px;' },
    eyebrow: { fontFamily: "'JetBrains Mono', monospace" },
    status: { color: '#e6e6da80', letterSpacing: 2 },
    'close-btn': { customCss: 'transition: transform 160ms; &:hover { transform: rotate(90deg); }' },
    'gallery-tabs': { customCss: 'border-bottom: 1px solid rgba(227, 166, 75, 0.2);' },
  }
  const gallery = baseDocumentOfFile('gallery-screen')
  const elements = gallery.elements.map(({ style: { opacity, ...style } = {}, ...element }) => ({
    ...element,
    style: { ...style, ...values[element.id] },
  }))
  return stored({ ...gallery, elements })
}

test('a gallery that another program has stored gets the whole look of a theme, and keeps what its author changed', () => {
  const page = galleryOfAnotherProgram()
  const recorded = page.elements.map(ensureSubTemplates)
  const inTheme = (gallery: VisualUIDocument, theme: PersonalizationShellThemeId) =>
    applyPersonalizationShellTheme(gallery, theme, themes).elements
  for (const theme of PERSONALIZATION_SHELL_THEME_IDS) {
    const inWordsFromHere = inTheme(baseDocumentOfFile('gallery-screen'), theme)
    expect(inTheme(page, theme)).toEqual(inWordsFromHere)
    const earlier = theme === 'classic' ? 'sharp' : 'classic'
    const drawn = renderLegacyCanonicalDocument({ ...page, elements: recorded }, earlier, { asOtherPrograms: true })
    const themed = stored({ ...drawn, themePreset: earlier, themeRecipeBase: { elements: recorded } })
    expect(inTheme(themed, theme)).toEqual(inWordsFromHere)

    const edit: Edit = { id: 'mask', field: 'style', key: 'customCss', value: 'background: url(own.png) 5px #e3a64b;' }
    const edited = inTheme({ ...page, elements: withEdit(page.elements, edit) }, theme)
    expect(collectElementsById(edited).get('mask')?.style?.customCss).toContain('own.png')
  }
})

test('a gallery from here whose author has made its amber blue keeps the blue', () => {
  const blue = JSON.stringify(baseDocumentOfFile('gallery-screen')).replaceAll('227,166,75', '90,160,220')
  const { elements } = applyPersonalizationShellTheme(parseVisualUIDocument(blue).document, 'scene-original', themes)
  expect(collectElementsById(elements).get('close-btn')?.style?.customCss).toContain('90,160,220')
})

test('a title page whose CSS says the same in another order gets the whole look of a theme', () => {
  const turned = (css: string) => css.replace(/^[^&]+/, (own) => `${own.split(';').reverse().join(';')};`)
  const plain = baseDocumentOfFile('title-screen')
  const elements = plain.elements.map(({ style, ...element }) => ({
    ...element,
    style: { ...style, ...(typeof style?.customCss === 'string' && { customCss: turned(style.customCss) }) },
  }))
  for (const theme of ['scene-original', 'axis-original', 'campus-notes'] as const) {
    const inTheme = (page: VisualUIDocument) => applyPersonalizationShellTheme(page, theme, themes).elements
    expect(inTheme(stored({ ...plain, elements }))).toEqual(inTheme(plain))
  }
})

test.each(['grassland', 'mascot'] as const)(
  'a toolbar whose places another program has rounded looks like %s',
  (theme) => {
    const toolbar = baseDocumentOfFile('toolbar')
    const round = (value: number) => Number(value.toFixed(2))
    const withRoundedRect = ({ rect: { x, y, w, h }, ...element }: VisualUIElement) => ({
      ...element,
      rect: { x: round(x), y: round(y), w: round(w), h: round(h) },
    })
    const rounded = toolbar.elements.map((element) => mapThemeElementTree(element, withRoundedRect))
    const placesIn = (page: VisualUIDocument) =>
      [...collectElementsById(applyPersonalizationShellTheme(page, theme, themes).elements)].map(([id, { rect }]) => [
        id,
        Math.round(rect.x),
        Math.round(rect.w),
      ])
    expect(placesIn(stored({ ...toolbar, elements: rounded }))).toEqual(placesIn(toolbar))
  },
)
