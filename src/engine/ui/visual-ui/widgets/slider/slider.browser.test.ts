/*
 * Checks the slider in a real browser, where presses and drags become values through the measured
 * track. `mountSlider` waits for the page to report its assets ready before it hands out its
 * helpers. The tests then send pointer and key input and read the outcome from the visible text,
 * the host's settings or the thumb's position.
 */
import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'

const PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
const ARROWS = { decrementImage: PICTURE, incrementImage: PICTURE }

/** The track of a slider without arrows is 200 design pixels long. */
async function mountSlider(props: object, options?: Parameters<typeof mountTestPage>[1]) {
  // The width of 284 is the 200 of the track plus the default gap of 20 and value width of 64.
  const page = mountTestPage([element('slider', 'slider', { rect: { x: 20, y: 20, w: 284, h: 40 }, props })], options)
  await expect.poll(() => page.root.dataset.visualUiAssets).toBe('ready')
  // The name is pasted into an attribute selector, so a name may carry a value too, as in
  // `arrow="increment"`.
  const part = (name: string) => page.frame('slider', `[data-visual-ui-slider-${name}]`)
  return { ...page, part, shownValue: () => page.root.textContent }
}

test('a press sets the bound setting from where it lands on the scaled track, whatever the inset', async () => {
  const { part, host, shownValue } = await mountSlider(
    { bind: 'bgmVolume', valueSuffix: '%', thumbInsetPercent: 10 },
    { settings: { bgmVolume: 80 }, size: { width: 300, height: 150 } },
  )
  expect(shownValue()).toBe('80%')

  // The page is scaled down here: the track's 200 design pixels take 150 on screen, and 50 of
  // those are a third.
  await userEvent.click(part('hit-area'), { position: { x: 50, y: 5 } })
  const { bgmVolume } = host.readState().settings
  expect(bgmVolume).toBeCloseTo(100 / 3, 1)
  expect(shownValue()).toBe('33%')
  // With an inset of 10 the thumb travels over 80 percent of the track: 10 + 33.3 * 0.8 = 36.7.
  expect(Number.parseFloat(part('thumb').style.left)).toBeCloseTo(10 + Number(bgmVolume) * 0.8)
})

test('a drag that leaves the track stops at its end, and an unbound slider writes no setting', async () => {
  // `fullscreen` is not a number setting, so the slider keeps its own value, starting from 10.
  const { part, root, host, shownValue } = await mountSlider({ bind: 'fullscreen', value: 10 })
  await userEvent.dragAndDrop(part('hit-area'), root, { targetPosition: { x: 390, y: 150 } })
  expect(shownValue()).toBe('100')
  expect(host.readState()).toMatchObject({ settings: {}, fullscreen: false })
})

test('the arrows step by click and key, and stop at the ends', async () => {
  const { part, shownValue } = await mountSlider({ ...ARROWS, value: 95, arrowStep: 10 })
  await userEvent.click(part('arrow="increment"'))
  expect(shownValue()).toBe('100')
  part('arrow="decrement"').focus()
  await userEvent.keyboard('{Enter}')
  expect(shownValue()).toBe('90')
})

test.each([
  ['one arrow picture', { decrementImage: PICTURE }],
  ['the top-right layout', { ...ARROWS, valuePosition: 'top-right' }],
])('there are no arrows with %s', async (_, props) => {
  const { root } = await mountSlider(props)
  expect(root.querySelector('button')).toBeNull()
})

// The label index is the rounded share of the range: 0.24 * 2 = 0.48 gives 0, 0.25 * 2 = 0.5 gives
// 1, and 0.75 * 2 = 1.5 gives 2. With no label left, the rounded number shows.
test.each([
  [{ value: 24, valueLabels: ['慢', '中', '快'] }, '慢'],
  [{ value: 25, valueLabels: ['慢', '', '中', '快'] }, '中'],
  [{ value: 75, valueLabels: ['慢', '中', '快'] }, '快'],
  [{ value: 33.6, valueLabels: [''] }, '34'],
  [{ value: 'loud' }, '60'],
  [{ showValue: false }, ''],
])('%j reads "%s"', async (props, text) => {
  expect((await mountSlider(props)).shownValue()).toBe(text)
})

test('in the editor it shows its value and takes no input', async () => {
  const { part, click, shownValue } = await mountSlider({ ...ARROWS, value: 40 }, { services: { mode: 'editor' } })
  click(part('arrow="increment"'))
  expect(shownValue()).toBe('40')
})

test('Tab reaches a slider, and the arrow keys move it within its range', async () => {
  const { part, shownValue } = await mountSlider({ bind: 'bgmVolume' }, { settings: { bgmVolume: 93 } })
  expect(part('hit-area').tabIndex).toBe(0)
  part('hit-area').focus()
  // 93 goes to 98, is held at 100 instead of 103, and drops to 95. Without the limit it would end
  // at 98.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowLeft}')
  expect(shownValue()).toBe('95')
})
