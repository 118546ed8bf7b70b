import { readRecord } from '@engine/content/read'
import type { MessageMode } from '@engine/types/system-slots'
import type { PersonalizationShellThemeId } from '@engine/types/theme'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { enforceVisualUIMessageMode } from '@engine/ui/visual-ui/document/message-variants'
import { visualUISubTemplateRole } from '@engine/ui/visual-ui/document/template-markers'
import { expect, test } from 'vitest'
import { baseDocumentOfFile, type ThemePageFile } from '../data/base-documents'
import { collectElementsById } from '../data/document-tools'
import { ensureSubTemplates } from '../merge/sub-templates'
import { byId, idsOf } from '../merge/values'
import { applyPersonalizationShellTheme } from './apply-theme'
import { type FinishedPages, loadFinishedPages, type PagesByTheme } from './finished-pages'
import { renderJsonShellTheme } from './render-finished-page'

const RED = '#cc0000'

function element(id: string, more: Partial<VisualUIElement> = {}): VisualUIElement {
  return { id, type: 'rect', rect: { x: 0, y: 0, w: 9, h: 9 }, ...more }
}

function changeElement(page: VisualUIDocument, id: string, change: Partial<VisualUIElement>): VisualUIDocument {
  return { ...page, elements: page.elements.map((root) => (root.id === id ? { ...root, ...change } : root)) }
}

/** A theme in which every element is red and a ribbon lies behind the page. Its page names tell where they are from. */
function redTheme(themeId: PersonalizationShellThemeId, change = (page: VisualUIDocument) => page): FinishedPages {
  const paint = (page: VisualUIDocument, label: string): VisualUIDocument => {
    const base = page.elements.map(ensureSubTemplates)
    const red = base.map((root) => ({ ...root, style: { ...root.style, color: RED } }))
    const ribbon = element('ribbon', { props: { label, follows: base.at(-1)?.children?.[0]?.id } })
    return change({ ...page, elements: [ribbon, ...red], themePreset: themeId, themeRecipeBase: { elements: base } })
  }
  return {
    getDocument: (file) => paint(baseDocumentOfFile(file), file),
    getMessageDocument: (mode) => paint(enforceVisualUIMessageMode(baseDocumentOfFile('message-box'), mode), mode),
  }
}

const THEMES: PagesByTheme = { classic: redTheme('classic'), mascot: redTheme('mascot') }

function themed(page: VisualUIDocument, themeId: PersonalizationShellThemeId = 'classic', themes = THEMES) {
  const { elements, themeOverrides } = applyPersonalizationShellTheme(page, themeId, themes)
  const roots = byId(elements)
  return { elements, themeOverrides, find: (id: string) => roots.get(id), ribbon: roots.get('ribbon')?.props }
}

test.each<[ThemePageFile, string]>([
  ['title-screen', 'title-screen'],
  ['dialogue-box', 'dialogue-layout'],
  ['paragraph-handwritten', 'paragraph-handwritten'],
  ['toolbar', 'toolbar'],
  ['loading-screen', 'loading-screen'],
])('%s is drawn from the page %s of the theme, and theming it again changes nothing', (file, source) => {
  const once = applyPersonalizationShellTheme(baseDocumentOfFile(file), 'classic', THEMES)
  expect(once.elements[0]?.props?.label).toBe(source)
  const twice = applyPersonalizationShellTheme(once, 'classic', THEMES)
  expect(twice).toEqual(once)
  expect(twice.themeOverrides).toBeUndefined()
})

test('a message box takes the page of its mode, and an alert is what it is without one', () => {
  const box = baseDocumentOfFile('message-box')
  const modeless = { ...box, elements: box.elements.map(({ props, ...root }) => root) }
  for (const [page, mode] of [
    [enforceVisualUIMessageMode(box, 'confirm'), 'confirm'],
    [modeless, 'alert'],
  ] as const) {
    const { ribbon, elements } = themed(page)
    expect(ribbon?.label).toBe(mode)
    expect(elements.find(({ type }) => type === 'message-box')?.props?.mode).toBe(mode)
  }
})

test.each(['campus-notes', 'spring-book', 'grassland'] as const)(
  'a message box that is stored in %s for one mode has the buttons of the other when it is used for that',
  async (themeId) => {
    const themes = await loadFinishedPages([themeId])
    const plain = (mode: MessageMode) => enforceVisualUIMessageMode(baseDocumentOfFile('message-box'), mode)
    for (const [from, to] of [
      ['alert', 'confirm'],
      ['confirm', 'alert'],
    ] as const) {
      const { themeRecipeBase, ...stored } = applyPersonalizationShellTheme(plain(from), themeId, themes)
      const used: VisualUIDocument = {
        ...enforceVisualUIMessageMode(stored, to),
        themeRecipeBase: themeRecipeBase && enforceVisualUIMessageMode(themeRecipeBase, to),
      }
      const elementsOf = (page: VisualUIDocument) => themed(page, themeId, themes).elements
      expect(elementsOf(used)).toEqual(elementsOf(plain(to)))
    }
  },
)

const title = baseDocumentOfFile('title-screen')

test.each<[string, VisualUIDocument]>([
  ['an unknown page', { ...title, elements: [element('own')] }],
  ['a page of another size', { ...title, canvas: { width: 1280, height: 720 } }],
  ['a toolbar that draws itself', { ...title, elements: [element('toolbar', { type: 'toolbar' })] }],
])('%s has no finished page', (_, page) => {
  expect(renderJsonShellTheme(page, 'classic', THEMES)).toBeUndefined()
})

test('a page without the elements that it was made from is refused', () => {
  const broken = redTheme('classic', ({ themeRecipeBase, ...page }) => page)
  expect(() => themed(title, 'classic', { classic: broken })).toThrow(
    '内置主题 JSON 缺少合并基线：classic/title-screen',
  )
})

test('a close button that the author moved stands there alone, in the look of a theme that brings its own', async () => {
  const themes = await loadFinishedPages(['campus-notes'])
  const page = baseDocumentOfFile('save-screen')
  const rect = { x: 1300, y: 130, w: 52, h: 52 }
  const closeButtons = (stored: VisualUIDocument) =>
    themed(stored, 'campus-notes', themes).elements.filter(
      ({ type, events }) => type === 'button' && readRecord(events?.onClick).type === 'ui.close',
    )
  const [original] = closeButtons(page)
  expect(closeButtons(changeElement(page, 'close-btn', { rect }))).toEqual([
    expect.objectContaining({ style: original?.style, rect: { ...original?.rect, x: 1300, y: 130 } }),
  ])
})

test("the author's edits of a page last from theme to theme, the theme's colours do not", () => {
  const note = element('note', { type: 'text', props: { text: 'Mine' } })
  const place = { x: 7, y: 8, w: 90, h: 10 }
  const moved = changeElement(title, 'menu-load', { rect: place })
  const elements = moved.elements.map((root) => (root.id === 'menu-exit' ? note : root)).toReversed()
  const edited = { ...moved, elements }
  const first = themed(edited)
  const stored = applyPersonalizationShellTheme(edited, 'classic', THEMES)
  const second = themed(stored, 'mascot')
  for (const page of [first, second, themed(stored, 'weave')]) {
    expect(page.find('menu-load')?.rect).toEqual(place)
    expect(page.find('menu-exit')).toBeUndefined()
    expect(page.find('note')?.props?.text).toBe('Mine')
  }
  expect(idsOf(first.elements).filter((id) => id !== 'ribbon')).toEqual(idsOf(elements))
  expect(second.find('menu-load')?.style?.color).toBe(RED)
  expect(themed(stored, 'weave').find('menu-load')?.style?.color).not.toBe(RED)
})

test.each(['campus-notes', 'spring-book', 'grassland'] as const)(
  'a part that the author deleted from a template stays away in %s, which draws its own',
  async (themeId) => {
    const page = baseDocumentOfFile('history-screen')
    const isVoice = (part: VisualUIElement) => visualUISubTemplateRole(part) === 'history-voice'
    const withoutVoice = ({ children, ...part }: VisualUIElement): VisualUIElement => ({
      ...part,
      ...(children && { children: children.filter((child) => !isVoice(child)).map(withoutVoice) }),
    })
    const themes = await loadFinishedPages([themeId])
    const voiceButtons = (elements: readonly VisualUIElement[]) =>
      [...collectElementsById(themed({ ...page, elements: [...elements] }, themeId, themes).elements).values()].filter(
        isVoice,
      )
    const elements = page.elements.map(ensureSubTemplates)
    expect(voiceButtons(elements)).toHaveLength(1)
    expect(voiceButtons(elements.map(withoutVoice))).toEqual([])
  },
)

test("a page stored in a theme keeps the author's arrangement of the theme's own parts", async () => {
  const themes = await loadFinishedPages(['campus-notes'])
  const outline = (elements: readonly VisualUIElement[] = []): unknown =>
    elements.map(({ id, children }) => [id, outline(children)])
  const page = applyPersonalizationShellTheme(baseDocumentOfFile('history-screen'), 'campus-notes', themes)
  const [background, ...others] = page.elements.map((root): VisualUIElement => {
    const [row, ...templates] = root.children ?? []
    const parts = row?.children?.filter(({ id }) => id !== 'campus-history-rule')
    return row && parts
      ? { ...root, children: [{ ...row, children: [element('panel'), ...parts] }, ...templates] }
      : root
  })
  // The list lies right above the background, which would else cover it.
  const elements = [background, ...others.reverse()].filter((root) => root !== undefined)
  expect(outline(themed({ ...page, elements }, 'campus-notes', themes).elements)).toEqual(outline(elements))
})

test("a theme's references follow the ids of the author's templates", () => {
  const save = baseDocumentOfFile('save-screen')
  const own = save.elements.map((root) => {
    const { children = [], ...grid } = ensureSubTemplates(root)
    return root.id === 'save-grid'
      ? { ...grid, children: children.map((child) => ({ ...child, id: `my-${child.id}` })) }
      : root
  })
  const { ribbon, find } = themed({ ...save, elements: own })
  expect(ribbon?.follows).toBe(find('save-grid')?.children?.[0]?.id)
  expect(ribbon?.follows).toMatch(/^my-/)
})
