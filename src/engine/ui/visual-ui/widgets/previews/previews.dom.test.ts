/*
 * These tests mount single elements on a test page, mostly in editor mode, and read the resulting
 * DOM to check what an author sees in place of running dialogue. Each case feeds odd or boundary
 * props through the real widgets, so the expected values also record the fallbacks. The mounted
 * page can be redrawn with other renderer props, which is how a change of preview mode is tested.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import type { VisualUIRendererProps } from '../../renderer/renderer-props'

function mountEditor(elements: Parameters<typeof mountTestPage>[0], renderer: Partial<VisualUIRendererProps> = {}) {
  return mountTestPage(elements, { services: { mode: 'editor' }, renderer })
}

/**
 * Gives one string per sample row, in document order: state, style flag and age. A missing last
 * value leaves a trailing space, which the trim removes.
 */
const rowsOf = (container: HTMLElement) =>
  [...container.querySelectorAll<HTMLElement>('[data-paragraph-read-presentation]')].map(({ dataset }) =>
    [dataset.paragraphState, dataset.paragraphReadStyle, dataset.paragraphReadAge].join(' ').trim(),
  )

test.each([
  ['dim', ['read true 2', 'read true 1', 'current false']],
  ['keep', ['read false 2', 'read false 1', 'current false']],
  ['hide', ['hidden false 2', 'hidden false 1', 'current false']],
])('sample paragraphs of the read mode "%s"', (mode, expected) => {
  const { container } = mountEditor([element('page', 'paragraph', { props: { readBehavior: { mode } } })])
  expect(rowsOf(container)).toEqual(expected)
})

// Entries that are not text are dropped, so [1, 'a'] leaves one row. An empty list, or a value
// that is no list, falls back to the three built-in samples.
test.each([
  [[1, 'a'], 1],
  [[], 3],
  ['a', 3],
])('the sample texts %j make %i rows', (previewParagraphs, count) => {
  const { container } = mountEditor([element('page', 'paragraph', { props: { previewParagraphs } })])
  expect(rowsOf(container)).toHaveLength(count)
})

test('a paragraph element draws nothing in a game, and tints the page of its author', () => {
  // An opacity of 150 is capped at 100, and a blank colour counts as none, which gives black.
  const page = element('page', 'paragraph', { props: { backdropOpacity: 150, backdropColor: ' ' } })
  expect(mountTestPage([page]).container.textContent).toBe('')
  const backdrop = mountEditor([page]).find('[data-visual-ui-paragraph-backdrop]')
  expect([backdrop.dataset.visualUiParagraphBackdropOpacity, backdrop.style.backgroundColor]).toEqual([
    '100',
    'rgb(0, 0, 0)',
  ])
})

const inline = '[data-visual-ui-dialogue-inline-wait-cursor-visual]'

test('the wait cursor follows the sample text, until the author looks at the one of auto mode', () => {
  const cursor = element('cursor', 'dialogue-wait-cursor', {
    rect: { x: 0, y: 0, w: 30, h: 20 },
    props: { placement: 'text-end', animation: 'sway', auto: { text: 'AUTO' } },
  })
  const page = mountEditor([element('text', 'dialogue-text'), cursor])
  // The element is 30 by 20, and the inline cursor comes out 20 wide, not 30.
  expect(page.frame('text', inline).style.width).toBe('20px')
  expect(page.frame('cursor').textContent).toBe('')

  page.redraw({ editorDialogueWaitPreviewMode: 'auto' })
  expect(page.frame('text').querySelector(inline)).toBeNull()
  expect(page.frame('cursor').textContent).toBe('AUTO')
})

// An expected '' means that the attribute is present without a value, and undefined that it is
// absent. A fully transparent fill counts as unfilled, just like no fill at all.
test.each([
  [{}, '', true],
  [{ style: { fill: 'rgba(0, 0, 0, 0)' } }, '', true],
  [{ style: { fill: 'navy' } }, undefined, true],
  [{ props: { previewPortraitAsset: 'a.png' } }, undefined, false],
])('the preview of a portrait with %j', (fields, unfilled, hasPlaceholder) => {
  const { container } = mountEditor([element('face', 'dialogue-portrait', fields)])
  const placeholder = container.querySelector<HTMLElement>('[data-editor-only-preview]')
  expect([placeholder !== null, placeholder?.dataset.unfilled]).toEqual([hasPlaceholder, unfilled])
})
