// What holds for the finished pages of every theme. A theme joins by its record in `themes.ts`.
import { deepEqual, isRecord, keysOf } from '@engine/base/records'
import { visualUIDocumentHasUsableElement } from '@engine/extension-host/screens/usable-element'
import { PERSONALIZATION_SHELL_THEME_IDS } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { compileVisualUICustomCssReportForScope } from '@engine/ui/visual-ui/custom-css/compile'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { visualUISelectorId } from '@engine/ui/visual-ui/document/selector-id'
import { visualUISubTemplateKind } from '@engine/ui/visual-ui/document/template-markers'
import { describe, expect, test } from 'vitest'
import { applyPersonalizationShellTheme } from '../apply/apply-theme'
import { loadFinishedPages } from '../apply/finished-pages'
import { baseDocumentOfFile, THEME_PAGE_FILES, type ThemePageFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { SELECTED_SHELL_THEME_DESIGNS } from '../data/selected-shell-designs'
import { PERSONALIZATION_SHELL_THEME_RECIPES as RECIPES } from '../data/theme-recipes'

const themes = await loadFinishedPages(PERSONALIZATION_SHELL_THEME_IDS)
const themeIds = PERSONALIZATION_SHELL_THEME_IDS.filter((themeId) => themes[themeId])

/** The page of a project that never changed it, and what the theme has for it. */
function pagesOf(themeId: keyof typeof themes): [string, VisualUIDocument, VisualUIDocument][] {
  const theme = themes[themeId]
  if (!theme) return []
  const message = baseDocumentOfFile('message-box')
  return [
    ...THEME_PAGE_FILES.filter((file) => file !== 'message-box').map(
      (file): [string, VisualUIDocument, VisualUIDocument] => [file, baseDocumentOfFile(file), theme.getDocument(file)],
    ),
    ['alert', enforceVisualUIMessageMode(message, 'alert'), theme.getMessageDocument('alert')],
    ['confirm', enforceVisualUIMessageMode(message, 'confirm'), theme.getMessageDocument('confirm')],
  ]
}

/** Elements without which the page serves no purpose. */
const WIDGETS = [
  'choice-list',
  'input-dialog',
  'message-box',
  'save-grid',
  'history-list',
  'paragraph',
  'loading-progress',
  'tabs',
]

/** The ids in templates are the page's own, not the theme's. */
function withoutTemplateIds(elements: readonly VisualUIElement[], isTemplate = false): unknown[] {
  return elements.map(({ id, selectorId, children, ...element }) => {
    const isPart = isTemplate || visualUISubTemplateKind({ id, ...element }) !== null
    return { ...element, ...(!isPart && { id }), children: children && withoutTemplateIds(children, isPart) }
  })
}

function look({ name, transition, elements }: VisualUIDocument) {
  return { name, transition, elements: withoutTemplateIds(elements) }
}

function identities(elements: readonly VisualUIElement[]): unknown[] {
  return elements.map((element) => [element.id, visualUISelectorId(element), identities(element.children ?? [])])
}

function actionsAndBindings(elements: readonly VisualUIElement[]): Set<string> {
  const all = [...collectElementsById(elements).values()].flatMap(({ events = {}, props = {} }) => [
    ...Object.entries(events),
    ...['bind', 'toolbarAction', 'variable'].flatMap((key) => (key in props ? [[key, props[key]]] : [])),
  ])
  return new Set(all.map((entry) => JSON.stringify(entry)))
}

describe.each(themeIds)('%s', (themeId) => {
  const pages = pagesOf(themeId)
  const nextTheme = themeIds[(themeIds.indexOf(themeId) + 1) % themeIds.length] ?? themeId
  const nextPages = new Map(pagesOf(nextTheme).map(([name, , finished]) => [name, finished]))

  test.each(pages.filter(([name]) => name !== 'dialogue-box'))(
    'an untouched page becomes the finished one: %s',
    (_, untouched, finished) => {
      const page = applyPersonalizationShellTheme(untouched, themeId, themes)
      expect(look(page)).toEqual(look(finished))
      expect(page.themeOverrides).toBeUndefined()
    },
  )

  test.each(pages.filter(([name]) => name !== 'dialogue-box'))(
    'a project that stored the page in this theme keeps it, and can change to another: %s',
    (name, untouched, finished) => {
      const stored = parseVisualUIDocument(applyPersonalizationShellTheme(untouched, themeId, themes)).document
      for (const [theme, expected] of [
        [themeId, finished],
        [nextTheme, nextPages.get(name)],
      ] as const) {
        const page = applyPersonalizationShellTheme(stored, theme, themes)
        expect(look(page)).toEqual(expected && look(expected))
        expect(page.themeOverrides).toBeUndefined()
      }
    },
  )

  test.each(pages)(
    '%s parses whole and without a warning, and does all that the plain page does',
    (_, plain, finished) => {
      const { document, warnings } = parseVisualUIDocument(finished)
      expect(warnings).toEqual([])
      expect(identities(document.elements)).toEqual(identities(finished.elements))
      // What the parser changed would pass for an edit of the author's.
      expect(document.elements).toMatchObject(finished.elements)
      expect([...actionsAndBindings(finished.elements)]).toEqual(
        expect.arrayContaining([...actionsAndBindings(plain.elements)]),
      )
      for (const type of WIDGETS.filter((type) => visualUIDocumentHasUsableElement(plain, type))) {
        expect(visualUIDocumentHasUsableElement(finished, type), type).toBe(true)
      }
    },
  )
})

test.each(themeIds)("a game maker's own save page keeps its edits in %s", (themeId) => {
  const plain = baseDocumentOfFile('save-screen')
  const note: VisualUIElement = {
    id: 'my-note',
    type: 'text',
    rect: { x: 700, y: 960, w: 300, h: 40 },
    props: { text: 'Save often' },
  }
  const edited = plain.elements.flatMap((element) => {
    if (element.id === 'title-accent') return []
    if (element.id === 'close-btn') return [{ ...element, rect: { ...element.rect, x: 1234 } }]
    if (element.id === 'title') return [{ ...element, style: { ...element.style, color: '#00c800' } }]
    return [element]
  })
  const { elements } = applyPersonalizationShellTheme({ ...plain, elements: [...edited, note] }, themeId, themes)
  const element = (id: string) => elements.find((root) => root.id === id)
  expect(element('close-btn')?.rect.x).toBe(1234)
  expect(element('title')?.style?.color).toBe('#00c800')
  expect(element('my-note')).toMatchObject({ rect: note.rect, props: note.props })
  expect(element('title-accent')).toBeUndefined()
})

test.each(themeIds)('new texts in the parts that only %s has leave these as they look', (themeId) => {
  for (const [, plain] of pagesOf(themeId)) {
    const page = applyPersonalizationShellTheme(plain, themeId, themes)
    const elements = page.elements.map((element) => {
      const isOwnText = !plain.elements.some(({ id }) => id === element.id) && element.props?.text
      return isOwnText ? { ...element, props: { ...element.props, text: 'Mine' } } : element
    })
    const edited = { ...page, elements }
    for (const stored of [edited, applyPersonalizationShellTheme(edited, 'classic', themes)]) {
      expect(applyPersonalizationShellTheme(stored, themeId, themes).elements).toEqual(elements)
    }
  }
})

test('no rule of a page is refused, which would silently leave its look out', () => {
  const refused = themeIds.flatMap((themeId) =>
    pagesOf(themeId).flatMap(([name, , { elements }]) =>
      [...collectElementsById(elements).values()].flatMap(({ id, style }) => {
        const css = String(style?.customCss ?? '')
        const { issues } = compileVisualUICustomCssReportForScope('.element', css)
        return issues.map(({ code, start, end }) => [themeId, name, id, code, css.slice(start, end)])
      }),
    ),
  )
  expect(refused).toEqual([])
})

/** A record that both sides have counts member by member, and all else as one value. */
function countDifferences(a: unknown, b: unknown): number {
  if (deepEqual(a, b)) return 0
  if (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every(isRecord)) {
    return a.reduce<number>((sum, item, index) => sum + countDifferences(item, b[index]), 0)
  }
  if (!isRecord(a) || !isRecord(b)) return 1
  const keys = new Set([...Object.keys(a), ...Object.keys(b)])
  return [...keys].reduce((sum, key) => sum + countDifferences(a[key], b[key]), 0)
}

test.each<[keyof typeof themes, Exclude<ThemePageFile, 'message-box'>, number]>([
  ['classic', 'loading-screen', 0],
  ['classic', 'choice-dialog', 0],
  ['classic', 'title-screen', 8],
  ['classic', 'paragraph', 11],
  ['classic', 'paragraph-cinematic-centered', 4],
  ['classic', 'paragraph-handwritten', 12],
  ['classic', 'paragraph-literary', 11],
  ['classic', 'paragraph-sharp', 16],
  ['scene-vivid', 'paragraph', 44],
  ['scene-vivid', 'paragraph-cinematic-centered', 27],
  ['scene-vivid', 'paragraph-handwritten', 25],
  ['scene-vivid', 'paragraph-literary', 25],
  ['scene-vivid', 'paragraph-sharp', 25],
])('%s changes as many values of %s as its design does: %i', (themeId, file, count) => {
  const { elements, themeRecipeBase } = themes[themeId]?.getDocument(file) ?? {}
  expect(countDifferences(themeRecipeBase?.elements, elements)).toBe(count)
})

test.each(['loading-screen', 'choice-dialog', 'dialogue-box', 'dialogue-layout', 'history-screen'] as const)(
  'scene-electric has the %s of scene-vivid in its own colours',
  (file) => {
    const vivid = { ...RECIPES['scene-vivid'].palette, ...SELECTED_SHELL_THEME_DESIGNS['scene-vivid'] }
    const electric = { ...RECIPES['scene-electric'].palette, ...SELECTED_SHELL_THEME_DESIGNS['scene-electric'] }
    // Text on the accent colour has the colour of the canvas in one theme only.
    const roles = keysOf(vivid).filter((role) => vivid[role] !== vivid.canvas)
    const colors = new Map([...roles, 'canvas' as const].map((role) => [vivid[role], electric[role]]))
    const look = (themeId: 'scene-vivid' | 'scene-electric') => {
      const elements = themes[themeId]
        ?.getDocument(file)
        .elements.filter(({ id }) => id !== 'selected-theme-color-spine')
      return JSON.stringify(withoutTemplateIds(elements ?? []), null, 1)
    }
    const recolored = look('scene-vivid')
      .replaceAll(vivid.sceneWash, electric.sceneWash)
      .replaceAll('border-left: 1px', 'border-left: 4px')
      .replaceAll(/#[0-9a-f]{6}/g, (color) => colors.get(color) ?? color)
    expect(look('scene-electric')).toBe(recolored)
  },
)
