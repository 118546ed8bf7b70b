/*
 * Checks the switches between the dark, light and spring-book presets, with dark as the form that
 * the others must lead back to. The tests build small frozen pages, switch them, sometimes edit
 * the result as an author would, and switch back. They cover what is restored by computing colours
 * backwards, what needs the stored base, and what happens to edits made in between.
 */
import { deepFreeze } from '@engine/base/records'
import { templateElement } from '@engine/testing/fixtures/templates'
import type { VisualUIDocument, VisualUIElement } from '@engine/types/visual-ui'
import { expect, test } from 'vitest'
import { applyVisualUIStylePreset } from './apply-preset'
import { insertSpringBookDecoration, SPRING_BOOK_DECORATION_ID } from './spring-book-decoration'

const SHADOWS = [{ blur: 2, color: '#000000' }]

/** Frozen, so that any change of the argument throws. */
function page(...elements: VisualUIElement[]): VisualUIDocument {
  // There is no stylePreset, which counts as dark. Strict comparisons with such a page therefore
  // also prove that a switch back leaves no preset fields behind.
  return deepFreeze({ version: 2, canvas: { width: 1280, height: 720 }, elements })
}

/**
 * The spring-book decoration depends on the ids of a page, so plain rectangles can stand in for
 * real widgets.
 */
const panel = (id: string, fill = '#000000') => templateElement('rect', { id, style: { fill } })

test('a document that has the preset is returned itself', () => {
  const dark = page(panel('mask'))
  const light = applyVisualUIStylePreset(dark, 'light')
  // The comparison is by identity: an equal copy would fail.
  expect(applyVisualUIStylePreset(dark, 'dark')).toBe(dark)
  expect(applyVisualUIStylePreset(light, 'light')).toBe(light)
})

test('a light page without dialogue shadows stores no base, and its edits come back inverted', () => {
  // A dark page may still carry a base from earlier. Had it been kept, the strict comparison below
  // would find the extra field.
  const stale = { ...page(panel('a')), stylePresetBase: { elements: [] } }
  const light = applyVisualUIStylePreset(stale, 'light')
  expect(light).toStrictEqual({ ...page(panel('a', '#ffffff')), stylePreset: 'light' })
  // Each channel is inverted on the way back: ff - ee = 11.
  const edited = { ...light, elements: [panel('a', '#eeeeee')] }
  expect(applyVisualUIStylePreset(edited, 'dark')).toStrictEqual(page(panel('a', '#111111')))
})

test('dialogue shadows are cleared in light and return in dark, at any depth', () => {
  // The group around the box makes the switch look below the top level.
  const box = (props: VisualUIElement['props']) =>
    templateElement('group', { children: [templateElement('dialogue-box', { props })] })
  const dark = page(
    box({ nameCard: { textShadows: SHADOWS } }),
    templateElement('text', { props: { textShadows: SHADOWS } }),
  )
  const light = applyVisualUIStylePreset(dark, 'light')
  // The box gets an empty list of its own although it had none, while the plain text element keeps
  // its shadows.
  expect(light.elements).toEqual([box({ textShadows: [], nameCard: { textShadows: [] } }), dark.elements[1]])

  // This element was added to the light page, so the base knows nothing of it. Its own shadows
  // must survive, and the restored box must lose the empty lists.
  const added = templateElement('dialogue-name', { props: { textShadows: SHADOWS } })
  const back = applyVisualUIStylePreset({ ...light, elements: [...light.elements, added] }, 'dark')
  expect(back).toStrictEqual(page(...dark.elements, added))
})

// In the first two rows a mask opens the page and the decoration follows it; in the third the mask
// comes second and the decoration goes before everything.
test.each([
  [['mask', 'save-grid'], 1, 'save-load-decor-overlay.png'],
  [['page-mask', 'history-list'], 1, 'gallery-decor-overlay.png'],
  [['save-grid', 'mask', 'menu-start'], 0, 'paper-panel.png'],
])('the spring-book decoration of %j stands at %i', (ids, index, file) => {
  const document = page(...ids.map((id) => panel(id)))
  const elements = insertSpringBookDecoration(document, document.elements)
  expect(elements[index]).toMatchObject({
    id: SPRING_BOOK_DECORATION_ID,
    rect: { x: 0, y: 0, w: 1280, h: 720 },
    props: { asset: `ui/presets/spring-book/${file}` },
  })
})

test('spring-book returns to its stored dark form, also on the way to light', () => {
  const dark = page(panel('mask'), templateElement('input-dialog', { props: { backgroundImage: 'own.png' } }))
  const spring = applyVisualUIStylePreset(dark, 'spring-book')
  // For arrays toMatchObject also compares the length, so this page must have received no
  // decoration.
  expect(spring.elements).toMatchObject([
    panel('mask', '#ebebeb'),
    templateElement('input-dialog', { props: { backgroundImage: 'ui/presets/spring-book/player-input-shell.png' } }),
  ])
  // The elements were emptied, yet the whole dark page returns, because the stored base wins over
  // any edit.
  expect(applyVisualUIStylePreset({ ...spring, elements: [] }, 'dark')).toStrictEqual(dark)
  expect(applyVisualUIStylePreset(spring, 'light')).toEqual(applyVisualUIStylePreset(dark, 'light'))
})

test("spring-book without a base is undone by arithmetic, and only an author's own background stays", () => {
  const dark = page(panel('save-grid'), templateElement('message-box', { props: {} }))
  // Without the base the way back has to invert the colours and remove the preset's backgrounds
  // itself.
  const { stylePresetBase: _base, ...spring } = applyVisualUIStylePreset(dark, 'spring-book')
  const own = templateElement('input-dialog', { props: { backgroundImage: 'own.png' } })
  const back = applyVisualUIStylePreset({ ...spring, elements: [...spring.elements, own] }, 'dark')
  const backgroundOf = (id: string) => back.elements.find((element) => element.id === id)?.props?.backgroundImage
  expect([backgroundOf('message-box'), backgroundOf('input-dialog')]).toEqual([undefined, 'own.png'])
  expect(back.elements.find(({ id }) => id === 'save-grid')?.style?.fill).toBe('#000000')
})

test('template containers are marked with the preset, and other groups are not', () => {
  // The two groups differ only in the template kind, so that property alone decides which one is
  // marked.
  const children = [{ __glossaryTemplateKind: 'item' }, {}].map((props) => templateElement('group', { props }))
  const { elements } = applyVisualUIStylePreset(page(templateElement('glossary', { children })), 'light')
  expect(elements[0]?.children?.map(({ props }) => props?.__smartTemplateAppearance)).toEqual(['light', undefined])
})
