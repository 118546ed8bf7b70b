/*
 * Checks how a choice list behaves: picking, keys, hovering, delays, failures, images, templates
 * and the editor preview. A shared helper mounts a list with four options, the first of them
 * disabled, and returns ways to send events and spies on what the list reports. Many changes are
 * drawn later than the event, so tests wait for the focus or a state before they compare.
 */
import type { UnknownRecord } from '@engine/base/records'
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, onTestFinished, test, vi } from 'vitest'
import { dialogueContentParser } from '../../../text/markup'
import { VISUAL_UI_CHOICE_TEMPLATE_SCHEMA } from '../../document/template-markers'

/**
 * The original indices have gaps on purpose, so that a mix-up with the position shows: the option
 * at position 1 must report 2. The disabled one in front makes position 1 the first that can be
 * picked.
 */
const CHOICES = [
  { originalIndex: 0, text: '锁着', enabled: false },
  { originalIndex: 2, text: '[b]走[/b]吧', enabled: true },
  { originalIndex: 3, text: '留下', enabled: true },
  { originalIndex: 5, text: '回头', enabled: true },
]
const TEMPLATE_LOOK = { choiceTemplateSchema: VISUAL_UI_CHOICE_TEMPLATE_SCHEMA }

/**
 * The choiceListId ties a template to the list that the helper below mounts.
 */
function template(id: string, type: string, props: UnknownRecord = {}, style: UnknownRecord = {}) {
  return element(id, type, { props: { choiceListId: 'list', ...props }, style })
}

function open(props: UnknownRecord = {}, templates: UnknownRecord[] = [], mode: 'runtime' | 'editor' = 'runtime') {
  const onSelect = vi.fn()
  const page = mountTestPage([element('list', 'choice-list', { props }), ...templates], {
    services: { mode, invocationProps: { choices: CHOICES, onSelect } },
  })
  // Takes the position in the list, not the original index.
  const option = (index: number) => page.find(`[data-choice-index="${index}"]`)
  const send = (target: Element | null, event: Event) => page.act(() => target?.dispatchEvent(event))
  return {
    ...page,
    onSelect,
    option,
    send,
    all: (selector: string) => [...page.root.querySelectorAll<HTMLElement>(selector)],
    // Keys go to whatever has the focus, so a test should await the focus of an option first.
    key: (key: string) => send(document.activeElement, new KeyboardEvent('keydown', { key, bubbles: true })),
    // React derives its enter events from pointerover, which is why tests send that type to enter
    // an option.
    pointer: (index: number, type: string, pointerType = 'mouse') =>
      send(option(index), new PointerEvent(type, { pointerType, bubbles: true })),
    // The first focus lands on position 1, because position 0 is disabled.
    focused: () => expect.poll(() => document.activeElement).toBe(option(1)),
  }
}

test('a pick reports the authored index once, and the screen closes when the story has taken it', async () => {
  const { click, option, onSelect, host } = open({ clickSound: 'tick.wav' })
  // The number counts positions from one, disabled options included, and the bold markup leaves no
  // trace in the text.
  expect(option(1).textContent).toBe('02走吧')
  // The click on 0 hits the disabled option, the one on 1 picks, and the one on 2 comes after the
  // pick is made. That leaves one report and one sound, and the screen is not closed yet.
  for (const index of [0, 1, 2]) click(option(index))
  expect([onSelect.mock.calls, host.playSound.mock.calls.length, host.closeSelf.mock.calls]).toEqual([[[2]], 1, []])
  await expect.poll(() => host.closeSelf).toHaveBeenCalledOnce()
})

// Each digit is the focused position after a key, starting from 1. In the vertical list ArrowRight
// does nothing, hence 2 twice; ArrowDown from 3 passes over 0 to 1, and ArrowUp from 1 goes back
// to 3. In the horizontal list ArrowDown is the key without effect.
test.each([
  ['vertical', ['ArrowDown', 'ArrowRight', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'Home', 'End'], '2231313'],
  ['horizontal', ['ArrowDown', 'ArrowLeft', 'ArrowRight'], '131'],
])('the keys of a %s list wrap around and pass over a disabled option', async (direction, keys, visited) => {
  const { key, all, focused } = open({ direction })
  await focused()
  const after = (name: string) => {
    key(name)
    // The selector asks for the focus and the tab stop together, so a key that moved only one of
    // them would add nothing to the result.
    return all('[tabindex="0"]:focus')[0]?.dataset.choiceIndex
  }
  expect(keys.map(after).join('')).toBe(visited)
})

test.each(['Enter', ' '])('"%s" presses and picks the focused option', async (name) => {
  const { key, option, onSelect, focused } = open()
  await focused()
  key(name)
  expect([option(1).dataset.visualUiChoiceState, onSelect.mock.calls]).toEqual(['pressed', [[2]]])
})

test('an option that only has the focus keeps the colour of its text along with its fill', async () => {
  const text = template('text', 'choice-text', { hoverColor: 'rgb(0, 0, 1)' }, { color: 'rgb(0, 0, 2)' })
  const { option, focused, pointer, all } = open(TEMPLATE_LOOK, [template('item', 'choice-item'), text])
  await focused()
  const colors = () => all('.vui-choice-text').map((layer) => layer.style.color)
  pointer(2, 'pointerover')
  await expect.poll(() => option(2).dataset.visualUiChoiceState).toBe('hover')
  // Both options count as hovered, the first by its focus and the second by the pointer, but only
  // the second takes the hover colour of the template.
  expect([option(1).dataset.visualUiChoiceState, colors().slice(1, 3)]).toEqual([
    'hover',
    ['rgb(0, 0, 2)', 'rgb(0, 0, 1)'],
  ])
})

test.each([
  ['mouse', 'hover', 1],
  ['touch', 'normal', 0],
])('a %s that enters an option leaves it in the state "%s"', async (pointerType, state, sounds) => {
  const { pointer, option, host } = open({ hoverSound: 'tick.wav' })
  pointer(2, 'pointerover', pointerType)
  // The sound is played during the event itself, so it needs no waiting.
  expect(host.playSound).toHaveBeenCalledTimes(sounds)
  // React draws hovers later, in one go: once the second shows, so does the first.
  pointer(3, 'pointerover')
  await expect.poll(() => option(3).dataset.visualUiChoiceState).toBe('hover')
  expect(option(2).dataset.visualUiChoiceState).toBe(state)
})

test.each([
  ['stays', [[3]]],
  ['goes', []],
])('a delayed pick shows as confirmed and blocks others, and then the list %s', (fate, reported) => {
  const { click, option, onSelect, unmount } = open({ confirmDelayMs: 410 })
  // The real timers must come back even if an expectation fails, since later tests poll with them.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  click(option(2))
  click(option(3))
  // At 409 ms nothing is reported yet, and the one further millisecond below completes the delay
  // of 410. Unmounting in between has to cancel the report.
  vi.advanceTimersByTime(409)
  expect([option(2).dataset.choiceConfirmed, onSelect.mock.calls]).toEqual(['true', []])
  if (fate === 'goes') unmount()
  vi.advanceTimersByTime(1)
  expect(onSelect.mock.calls).toEqual(reported)
})

test.each([
  ['选项列表提交选择失败', 'onSelect', () => JSON.parse('')],
  ['选项列表关闭失败', 'onSelect', () => Promise.reject(new Error('no'))],
  ['选项列表关闭失败', 'closeSelf', () => Promise.reject(new Error('no'))],
])('after "%s" from %s the player can pick again', async (message, failing, failure) => {
  const logged = vi.spyOn(console, 'error')
  const { click, option, onSelect, host } = open()
  const spy = failing === 'onSelect' ? onSelect : host.closeSelf
  // Only the first call fails, so the second pick shows whether the list has been released again.
  spy.mockImplementationOnce(failure)
  click(option(1))
  await expect.poll(() => logged.mock.calls.join()).toContain(message)
  click(option(2))
  expect(onSelect.mock.calls).toEqual([[2], [3]])
})

// A light fill alone turns the default text black, while a text colour set by the author is kept
// on the same fill.
test.each([
  [{}, 'rgb(232, 241, 240)'],
  [{ normalFill: '#eef2f4' }, 'rgb(0, 0, 0)'],
  [{ normalFill: '#eef2f4', normalTextColor: '#ff0000' }, 'rgb(255, 0, 0)'],
])('the text of options with %j is %s', (props, color) => {
  expect(getComputedStyle(open(props).option(1)).color).toBe(color)
})

test('an image that fails gives its states to the next best', () => {
  const { option, send } = open({ itemImage: 'a.png', itemHoverImage: 'b.png' })
  const images = () => [...option(1).querySelectorAll('img')]
  const layers = () => images().map((image) => `${image.getAttribute('src')}: ${image.dataset.choiceImageStates}`)
  // The base image also covers the disabled state and the hover image the pressed one, as neither
  // has an image of its own. Once the hover image fails, the base image takes over all four
  // states.
  expect(layers()).toEqual(['a.png: normal disabled', 'b.png: hover pressed'])
  send(images()[1] ?? null, new Event('error'))
  expect(layers()).toEqual(['a.png: normal hover pressed disabled'])
})

test('the first template of a slot is drawn in every option, under one sheet, and the second nowhere', () => {
  const texts = ['first', 'second'].map((id) => template(id, 'choice-text', {}, { customCss: 'color: red;' }))
  const { mountedIds, all, option } = open(TEMPLATE_LOOK, texts)
  // The template is mounted once for each of the four options, yet its CSS must stand in the page
  // only once.
  expect(mountedIds()).toEqual(['list', 'first', 'first', 'first', 'first'])
  expect(all('[data-visual-ui-choice-template-css]')).toHaveLength(1)
  expect(option(1).getAttribute('aria-label')).toBe('走吧')
})

test('an option compiles its markup once, however its paint layers come and go', async () => {
  const parse = vi.spyOn(dialogueContentParser, 'parse')
  const textFill = { type: 'linear-gradient', stops: [{ color: 'red' }, { color: 'blue' }] }
  const textAppearances = { hover: { textFill, textStroke: { width: 2, color: 'black' } } }
  const { pointer, option } = open(TEMPLATE_LOOK, [template('text', 'choice-text', { textAppearances })])
  // The hover look has a gradient and a stroke, which need two layers, so the text appears twice.
  // Pressing leaves one layer, and releasing returns to the two of the hover.
  for (const [type, drawn] of Object.entries({ pointerover: '留下留下', pointerdown: '留下', pointerup: '留下留下' })) {
    pointer(2, type)
    await expect.poll(() => option(2).textContent).toBe(drawn)
  }
  // Other options are parsed too, so only the calls with this option's text count.
  expect(parse.mock.calls.filter(([text]) => text === '留下')).toHaveLength(1)
})

test('the preview shows the authored options and reports nothing', () => {
  const props = { previewChoices: ['甲', '乙', '丙'], previewDisabledIndex: 0, previewSelectedIndex: 2 }
  const { all, click, option, onSelect } = open(props, [], 'editor')
  click(option(1))
  // The first match is the disabled option and the second the one marked as selected.
  expect(all('[data-choice-active="true"], [aria-disabled]').map((one) => one.textContent)).toEqual(['01甲', '03丙'])
  // In the editor no option can be reached by Tab, and none is disabled natively.
  expect([all('[tabindex="0"], :disabled'), onSelect.mock.calls]).toEqual([[], []])
})
