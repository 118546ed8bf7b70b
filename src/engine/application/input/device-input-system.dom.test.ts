import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine, type TestEngineOptions } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction, IN_MOTION_ATTRIBUTE, KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { UIContainer, UIObject } from '@engine/types/ui'
import { afterEach, expect, test, vi } from 'vitest'
import { QEVDeviceInputSystem } from './device-input-system'

const { Advance, AutoToggle } = BuiltinInputAction
const QUICK_SAVE = { id: 'x.save', channels: ['dialogue'], label: '', default_keys: ['F5'], multi_bind: true } as const

afterEach(() => document.body.replaceChildren())

function element(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector)
  if (!found) throw new Error(`No ${selector}`)
  return found
}

function setUp(options: TestEngineOptions = {}) {
  document.body.innerHTML = `
    <div id="holder"><div id="game-view">
      <div class="layer-container dialogue"><p></p><button id="link" data-dialogue-hyperlink="x"></button></div>
      <div class="layer-container paragraph"></div>
      <div ${KEEPS_INPUT_ATTRIBUTE}>
        <button id="tool"></button><button id="toolbar-button" ${KEEPS_INPUT_ATTRIBUTE}="press"></button>
      </div>
      <div data-paragraph-visual-ui-supplemental><button id="beside"></button></div>
    </div></div>`
  const modal = fake<UIObject>()
  const hud = fake<UIObject>()
  const { engine } = createTestEngine({
    ...options,
    holderSelector: '#holder',
    parts: {
      DeviceInputSystem: (engine) => new QEVDeviceInputSystem(engine),
      UISystem: () =>
        fake({
          getTopModalUI: () => fake<UIContainer>({ ui: modal }),
          getAllNormalUI: () => [fake<UIContainer>({ ui: hud })],
        }),
    },
  })
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  void input.initialize()
  input.registerDialogueChannel()
  input.registerParagraphChannel()
  void input.initialize()
  input.registerEvents()

  const heard: string[] = []
  input.on('dialogue', 'mousedown', () => heard.push('dialogue press'))
  input.on('dialogue', 'contextmenu', () => heard.push('dialogue menu'))
  input.on('dialogue', 'keydown', (key) => heard.push(key))
  input.on('paragraph', 'mousedown', () => heard.push('paragraph press'))
  input.onAction(Advance, heard, () => heard.push('advance'))
  return { engine, input, heard, modal, hud }
}

function send(selector: string, event: Event): Event {
  if (event instanceof KeyboardEvent) element(selector).focus()
  element(selector).dispatchEvent(event)
  return event
}

const BUBBLING = { bubbles: true, cancelable: true }
const key = (key: string, type = 'keydown', repeat = false) =>
  new KeyboardEvent(type, { ...BUBBLING, key, code: key, repeat })
const mouse = (button = 0, type = 'mousedown') => new MouseEvent(type, { ...BUBBLING, button })
const wheel = (deltaY: number, timeStamp = 0) =>
  Object.defineProperty(new WheelEvent('wheel', { ...BUBBLING, deltaY }), 'timeStamp', { value: timeStamp })

test.each([
  ['Enter', '#game-view', () => key('Enter'), ['Enter', 'advance']],
  ['a press on the dialogue layer', 'p', () => mouse(), ['dialogue press', 'advance']],
  ['a press on the layer of the other channel', '.paragraph', () => mouse(), ['advance']],
  ['the middle button', 'p', () => mouse(1), ['middleclick']],
  ['the secondary button', 'p', () => mouse(2, 'contextmenu'), ['dialogue menu']],
  ['the menu key', 'p', () => mouse(0, 'contextmenu'), []],
  ['a wheel step down', 'p', () => wheel(3), ['wheel', 'wheeldown', 'advance']],
  ['a wheel step up', 'p', () => wheel(-3), ['wheel', 'wheelup']],
  ['a pinch', 'p', () => new WheelEvent('wheel', { ...BUBBLING, deltaY: 3, ctrlKey: true }), []],
  ['a press on a hyperlink', '#link', () => mouse(), []],
  ['Enter on a hyperlink', '#link', () => key('Enter'), []],
  ['another key on a hyperlink', '#link', () => key('r'), ['r']],
  ['a press on a marked control', '#tool', () => mouse(), []],
  ['a key on a marked control', '#tool', () => key('r'), []],
  ['a press on a toolbar button', '#toolbar-button', () => mouse(), []],
  ['Space on a toolbar button', '#toolbar-button', () => key(' '), []],
  ['Shift on a toolbar button', '#toolbar-button', () => key('Shift'), []],
  ['another key on a toolbar button', '#toolbar-button', () => key('r'), ['r']],
  ['a wheel step on a marked control', '#tool', () => wheel(3), ['wheel', 'wheeldown', 'advance']],
  ["a wheel step on a control of the text's style", '#beside', () => wheel(3), []],
  ['a press beside the game view', '#holder', () => mouse(), []],
])('%s', (_, selector, event, expected) => {
  const { heard } = setUp()
  send(selector, event())
  expect(heard).toEqual(expected)
})

test.each([
  [[1000, 1150], 1],
  [[1000, 1150, 1200], 2],
  [[1000, 900], 2],
])('wheel steps at %j advance %i times', (times, count) => {
  const { heard } = setUp()
  for (const time of times) send('p', wheel(1, time))
  expect(heard.filter((name) => name === 'advance')).toHaveLength(count)
})

test.each([
  ['a list that the wheel scrolls', { scrollHeight: 300 }, []],
  ['a row that the wheel scrolls', { scrollWidth: 300 }, []],
  ['a list that scrolls by itself', { onwheel: (event: Event) => event.preventDefault() }, []],
  ['a list that is shown whole', {}, ['wheel', 'wheeldown', 'advance']],
])('a wheel step over %s', (_, size, expected) => {
  const { heard } = setUp()
  const list = element('#game-view').appendChild(document.createElement('ul'))
  list.style.overflowX = list.style.overflowY = 'auto'
  Object.assign(
    Object.defineProperties(list, { scrollHeight: { writable: true }, scrollWidth: { writable: true } }),
    size,
  )
  send('ul', wheel(3))
  expect(heard).toEqual(expected)
})

test('a modal screen takes all input, also the key that closes it', () => {
  const { input, heard, modal, hud } = setUp()
  input.registerKeyEvent(['Enter'], hud, () => heard.push('hud'))
  input.registerKeyEvent('Enter', modal, () => input.popChannel())
  input.pushChannel('modal')
  for (const event of [mouse(), wheel(1), key(' '), key('Enter')]) send('#game-view', event)
  expect(heard).toEqual([])

  send('#game-view', key('Enter'))
  expect(heard).toEqual(['Enter', 'hud', 'advance'])
})

test('a line that starts under modal screens owns the input once they have closed', () => {
  const { input } = setUp()
  const tops: string[] = []
  input.switchToParagraphChannel()
  input.onEventChannelChanged((top) => tops.push(top))
  input.pushChannel('modal')
  input.pushChannel('modal')
  input.switchToDialogueChannel()
  input.popChannel()
  input.popChannel()
  expect(tops).toEqual(['modal', 'modal', 'modal', 'modal', 'dialogue'])
})

test('a key held while a modal screen opens does nothing in it, but its release is still heard', () => {
  const { input, modal } = setUp()
  const pick = vi.fn()
  const release = vi.fn()
  input.registerKeyEvent('Enter', modal, pick)
  input.addEventListener('keyup', release)
  send('#game-view', key('Enter'))
  input.pushChannel('modal')

  const held = [key('Enter', 'keypress'), key('Enter', 'keydown', true), key('Enter', 'keyup')]
  expect(held.map((event) => send('#game-view', event).defaultPrevented)).toEqual([true, true, true])
  expect([pick.mock.calls.length, release.mock.calls.length]).toEqual([0, 1])

  expect(send('#game-view', key('Enter')).defaultPrevented).toBe(false)
  expect(pick).toHaveBeenCalledOnce()
})

test('Enter and Space press only what has come in, and on which they went down', () => {
  const { input } = setUp()
  input.pushChannel('modal')
  const link = element('#link')
  const isTaken = (selector: string, event: Event) => !send(selector, event).defaultPrevented
  link.setAttribute(IN_MOTION_ATTRIBUTE, '')
  expect([isTaken('#link', key('Enter')), isTaken('#link', key('ArrowDown'))]).toEqual([false, true])
  link.removeAttribute(IN_MOTION_ATTRIBUTE)
  // Held on until the control has come in, and until another one has the focus.
  expect(isTaken('#link', key('Enter', 'keydown', true))).toBe(false)
  expect([isTaken('#link', key('Enter')), isTaken('#link', key('Enter', 'keydown', true))]).toEqual([true, true])
  expect([isTaken('#tool', key('Enter', 'keydown', true)), isTaken('#tool', key('Enter', 'keyup'))]).toEqual([
    false,
    false,
  ])
})

test('Enter counts in a field that is still coming in as soon as somebody has typed there', () => {
  const { input } = setUp()
  input.pushChannel('modal')
  const field = element('#game-view').appendChild(document.createElement('input'))
  field.setAttribute(IN_MOTION_ATTRIBUTE, '')
  const keys = ['Enter', 'x', 'Enter'].map((name) => send('input', key(name)).defaultPrevented)
  expect(keys).toEqual([true, false, false])
})

test('a function key bound to an action never reaches the browser', () => {
  const { input } = setUp()
  const save = vi.fn()
  input.registerAction(QUICK_SAVE)
  input.onAction(QUICK_SAVE.id, save, save)
  expect(send('#tool', key('F5')).defaultPrevented).toBe(true)
  expect(send('#game-view', key('F12')).defaultPrevented).toBe(false)
  input.pushChannel('modal')
  expect(send('#game-view', key('F5')).defaultPrevented).toBe(true)
  expect(save).toHaveBeenCalledOnce()
})

test("the player's keys go before the author's, and those before the defaults", () => {
  const { input } = setUp({ config: { actionBindings: { [Advance]: ['n'] } } })
  const keys = () => [input.getActiveKeysForAction(Advance), input.getActiveKeysForAction(AutoToggle)]
  input.loadUserBindings({ [Advance]: [], [AutoToggle]: ['z'], unknown: ['u'] })
  expect(input.serializeUserBindings()).toEqual({ [Advance]: [], [AutoToggle]: ['z'], unknown: ['u'] })
  input.registerAction({ id: 'unknown', label: '', default_keys: ['d'], channels: ['dialogue'], multi_bind: true })
  expect(input.getActiveKeysForAction('unknown')).toEqual(['u'])
  expect(keys()).toEqual([[], ['z']])
  input.resetActionBindings()
  expect(keys()).toEqual([['n'], ['a']])
  input.loadUserBindings(JSON.parse(`{ "${Advance}": [null, ""], "${AutoToggle}": [7, "z"] }`))
  expect(keys()).toEqual([['n'], ['z']])
})

test.each(['press', 'abort', 'unregister', 'destroy'] as const)('a wait ends by %s', async (ending) => {
  const { engine, input } = setUp()
  const run = new AbortController()
  input.onAction(Advance, run, () => {
    throw new Error('a failing subscriber stops nobody')
  })
  const ended = vi.fn()
  const waiting = input.waitForAction(Advance, run.signal).then(ended)
  send('#game-view', key('x'))
  await Promise.resolve()
  expect(ended).not.toHaveBeenCalled()

  if (ending === 'press') send('p', mouse())
  if (ending === 'abort') run.abort()
  if (ending === 'unregister') input.unregisterAction(Advance)
  if (ending === 'destroy') engine.destroy()
  await waiting
})

test('neither a preview engine nor a destroyed one hears the page', () => {
  const preview = setUp({ preview: true })
  send('p', mouse())
  const { input, heard } = setUp()
  input.addEventListener('mousedown', () => heard.push('listener'))
  input.destroy()
  send('p', mouse())
  expect([preview.heard, heard]).toEqual([[], []])
})
