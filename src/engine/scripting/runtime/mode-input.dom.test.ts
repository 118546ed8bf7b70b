import { fake } from '@engine/testing/fakes/fake'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { BuiltinInputAction, type InputChannelType, KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import { UI_CONTAINER_ID_ATTRIBUTE, UI_MODAL_ID_ATTRIBUTE } from '@engine/types/ui'
import { expect, onTestFinished, test, vi } from 'vitest'

function readingALine(channel: InputChannelType = 'dialogue') {
  const { runtime, line } = createTestRuntime({
    DeviceInputSystem: () =>
      fake({
        getCurrentChannel: () => channel,
        getActiveKeysForAction: (action) => [action === BuiltinInputAction.Skip ? 'Control' : 'a'],
      }),
  })
  runtime.initialize()
  void runtime.addOPNode([line('a')]).run()
  return { runtime, mode: () => (runtime.isInSkipMode() ? 'skip' : runtime.isInAutoMode() ? 'auto' : 'off') }
}

const down = (key: string, repeat = false) => new KeyboardEvent('keydown', { key, repeat, bubbles: true })
const up = (key: string) => new KeyboardEvent('keyup', { key })
const press = () => new MouseEvent('mousedown', { bubbles: true })

test.each([
  ['a held skip key keeps skipping', [down('Control'), down('Control', true)], 'skip'],
  ['so does one held since before the line', [down('Control', true)], 'skip'],
  ['but not in place of auto mode', [down('a'), down('Control', true)], 'auto'],
  ['letting it go ends it', [down('Control'), up('Control')], 'off'],
  ['so does any other key', [down('Control'), down('x')], 'off'],
  ['a held auto key keeps auto on', [down('a'), down('a', true), up('a')], 'auto'],
  ['pressing it again ends it', [down('a'), down('a')], 'off'],
  ['so does the mouse', [down('a'), press()], 'off'],
])('%s', (_, events, expected) => {
  const { mode } = readingALine()
  for (const event of events) document.body.dispatchEvent(event)
  expect(mode()).toBe(expected)
})

test('a held skip key leaves a text alone that may not be skipped, where a press turns the page', () => {
  const { runtime, mode } = readingALine()
  const refused = vi.fn()
  runtime.on('breakSkipMode', { callback: refused })
  const node = runtime.getCurrentRunningNode()
  Object.assign(node ?? {}, { shouldBreakSkipMode: () => true })
  document.body.dispatchEvent(down('Control', true))
  expect([mode(), refused.mock.calls.length]).toEqual(['off', 0])
  document.body.dispatchEvent(down('Control'))
  expect([mode(), refused.mock.calls.length]).toEqual(['off', 1])
})

test('keys start no mode under a modal screen', () => {
  const { mode } = readingALine('modal')
  document.body.dispatchEvent(down('Control'))
  expect(mode()).toBe('off')
})

test('a press on a control that keeps its input leaves the mode alone', () => {
  const { runtime, mode } = readingALine()
  const button = document.body.appendChild(document.createElement('button'))
  onTestFinished(() => button.remove())
  button.setAttribute(KEEPS_INPUT_ATTRIBUTE, '')
  runtime.setAutoMode(true)
  button.dispatchEvent(press())
  expect(mode()).toBe('auto')
})

test.each([
  ['a modal screen', UI_MODAL_ID_ATTRIBUTE, 'modal'],
  ['a screen beside the story', UI_CONTAINER_ID_ATTRIBUTE, 'dialogue'],
] as const)('a mode switched on from %s outlives the press that closes it, and no other', (_, attribute, channel) => {
  const { runtime, mode } = readingALine(channel)
  const [menu, other] = ['menu', 'other'].map((id) => {
    const screen = document.body.appendChild(document.createElement('div'))
    onTestFinished(() => screen.remove())
    screen.setAttribute(id === 'menu' ? attribute : UI_CONTAINER_ID_ATTRIBUTE, id)
    return screen
  })
  for (const end of [document.body, other]) {
    menu?.dispatchEvent(press())
    runtime.setAutoMode(true)
    menu?.dispatchEvent(press())
    expect(mode()).toBe('auto')
    end?.dispatchEvent(press())
    expect(mode()).toBe('off')
  }
})

test('a press on a screen beside the story ends a mode that a key has switched on', () => {
  const { mode } = readingALine()
  const screen = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => screen.remove())
  screen.setAttribute(UI_CONTAINER_ID_ATTRIBUTE, 'hud')
  for (const event of [press(), down('a'), press()]) screen.dispatchEvent(event)
  expect(mode()).toBe('off')
})

test('losing the window ends auto mode, unless the script has locked it on', () => {
  const { runtime, mode } = readingALine()
  runtime.setAutoMode(true)
  runtime.unsafe_setScriptLockedAutoMode(true, false)
  for (const event of [down('Control'), press()]) document.body.dispatchEvent(event)
  window.dispatchEvent(new Event('blur'))
  expect(mode()).toBe('auto')

  runtime.unsafe_setScriptLockedAutoMode(true, true)
  window.dispatchEvent(new Event('blur'))
  expect(mode()).toBe('off')
})
