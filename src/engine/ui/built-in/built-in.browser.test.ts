import { fake } from '@engine/testing/fakes/fake'
import { mountTestGameView } from '@engine/testing/rigs/test-game-view'
import type { ChoiceV2Config, InputBoxV2Config, SlotBox, SlotStateStyle } from '@engine/types/slot-styles'
import type { CustomSlotSystemApi } from '@engine/types/slots'
import type { InputBoxContext } from '@engine/types/ui'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'

function look(css: string, color: string): SlotStateStyle {
  const font = { font_family_asset_id: '', font_size: 28, font_weight: 400, font_style: 'normal' } as const
  return { background: { css }, text: { ...font, color, line_height: 1.4, letter_spacing: 0, shadows: [] } }
}

const container: SlotBox = { size: ['100%', '100%'], position: ['0', '0'], anchor: 'center' }
const behavior = { animation: { enter_duration_ms: 0, exit_duration_ms: 0 } }
const plain = look('', 'black')
const usual = look('background: rgb(1, 2, 3); & b { color: rgb(4, 5, 6) }', 'white')
const states = { default: usual, highlight: usual, active: usual, disabled: look('background: gray', 'white') }
const choiceStyle: ChoiceV2Config = {
  layout: {
    container,
    arrangement: { centering: true },
    item: { size: ['50%', '10%'], spacing: 12 },
    text_padding: { top: 0, right: 0, bottom: 0, left: 0 },
  },
  appearance: { states },
  behavior,
}
const inputStyle: InputBoxV2Config = {
  layout: { container },
  appearance: {
    title: plain,
    description: plain,
    input: { states: { default: plain, focused: plain, disabled: plain }, placeholder: plain.text, caret_color: '' },
    button: { states },
  },
  behavior,
}

function setUp(useChoiceSlotV2 = async () => choiceStyle) {
  return mountTestGameView({
    parts: {
      CustomSlotSystem: () => fake<CustomSlotSystemApi>({ useChoiceSlotV2, useInputBoxSlotV2: async () => inputStyle }),
    },
  })
}

const expectFocusOn = (selector: string) => expect.poll(() => document.activeElement?.matches(selector)).toBe(true)
const uiScale = (item?: HTMLElement) => (item ? item.getBoundingClientRect().width / item.offsetWidth : Number.NaN)
const refusal = () => document.querySelector('[role="alert"]')?.textContent
const choices = [{ text: 'Locked' }, { text: '[b]Left[/b]' }, { text: 'Right' }]

test('a choice is laid out in UI pixels with its authored CSS, and only a valid option is taken', async () => {
  const { ui, root } = await setUp()
  const onChoiceSelected = vi.fn()
  const view = ui.createChoiceView({ id: 'fork', choices, isItemValid: (_id, _choice, at) => at > 0, onChoiceSelected })
  const closed = ui.openModal(view)
  await expectFocusOn('.choice-item:nth-child(2) button')
  const items = [...root.querySelectorAll('button')]
  expect(items.map((item) => getComputedStyle(item).backgroundColor)).toEqual([
    'rgb(128, 128, 128)',
    'rgb(1, 2, 3)',
    'rgb(1, 2, 3)',
  ])
  expect(items[0]).toMatchObject({ offsetWidth: 960, offsetHeight: 108 })
  expect(root.querySelector('b')).toHaveStyle({ color: 'rgb(4, 5, 6)', fontWeight: '800' })
  items[0]?.click()
  await userEvent.keyboard('{Escape}{Tab}{Enter}')
  await closed
  expect(onChoiceSelected.mock.calls).toEqual([['fork', choices[2], 2]])
})

test('a long option grows, and a long list scrolls from its first option on', async () => {
  const { ui, root } = await setUp()
  const many = Array.from({ length: 14 }, (_, at) => ({ text: at === 1 ? 'A long way round. '.repeat(20) : 'Short' }))
  void ui.openModal(ui.createChoiceView({ id: 'fork', choices: many }))
  await expectFocusOn('button')
  const [first, long, next] = root.querySelectorAll('button')
  const list = page.elementLocator(root.querySelector('.choice-container') ?? root)
  // The box cuts off what lies beyond its edge, also the focus ring.
  const { outlineOffset, outlineWidth } = getComputedStyle(first ?? root)
  const ringPx = (Number.parseFloat(outlineOffset) + Number.parseFloat(outlineWidth)) * uiScale(first)
  const edge = list.element().getBoundingClientRect().top
  expect(first?.getBoundingClientRect().top).toBeGreaterThanOrEqual(edge + ringPx - 0.01)
  expect(long?.offsetHeight).toBeGreaterThanOrEqual(long?.scrollHeight ?? Number.NaN)
  expect(long?.getBoundingClientRect().bottom).toBeLessThan(next?.getBoundingClientRect().top ?? Number.NaN)
  await userEvent.wheel(list, { delta: { y: 200 } })
  await expect.poll(() => list.element().scrollTop).toBeGreaterThan(0)
})

test.each(['Enter', 'Space'])('the held %s that opened a choice picks nothing', async (key) => {
  const { ui, root } = await setUp()
  const view = ui.createChoiceView({ id: 'fork', choices })
  root.addEventListener('keydown', () => void ui.openModal(view), { once: true })
  await userEvent.keyboard(`{${key}>20/}`)
  await expectFocusOn('button')
  expect(view.isActive()).toBe(true)
  await userEvent.keyboard(`{${key}}`)
  expect(view.isActive()).toBe(false)
})

test('a choice whose style cannot be had closes instead of holding the game', async () => {
  const { ui } = await setUp(() => Promise.reject(new Error('no style')))
  await ui.openModal(ui.createChoiceView({ id: 'fork', choices }))
  expect(ui.hasModalInScreen()).toBe(false)
})

test('the input view submits neither an invalid text nor a candidate, and shows a refusal', async () => {
  const { ui } = await setUp()
  const texts = { id: 'name', title: 'Name', description: '', placeholder: '', default_value: '', errorMessage: '' }
  const submitted: string[] = []
  const input: InputBoxContext = fake<InputBoxContext>({
    ...texts,
    buttonText: undefined,
    value: '',
    setValue: (value) => Object.assign(input, { value }),
    onInputValidated: () => input.value.length > 1,
    async onInputSubmitted() {
      submitted.push(input.value)
      input.errorMessage = 'Taken'
      return { status: false }
    },
  })
  void ui.openModal(ui.createInputView(input))
  await expectFocusOn('input')
  await userEvent.keyboard('a{Enter}b')
  document.activeElement?.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }),
  )
  await userEvent.keyboard('c{Enter}')
  await expect.poll(refusal).toBe('Taken')
  expect(submitted).toEqual(['abc'])
})
