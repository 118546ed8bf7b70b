/*
 * Drives the UI system inside a test engine whose device input is a fake that records pushed
 * channels and dropped keys. The tests build a fresh engine through setUp, open test screens, and
 * compare the node store and the channel stack with what should be left. Calls marked void leave
 * the modal's promise pending, because it settles only when the modal closes.
 */
import { fake } from '@engine/testing/fakes/fake'
import { TestScreen } from '@engine/testing/fakes/test-screen'
import { createTestEngine } from '@engine/testing/test-engine'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { DeviceInputSystemApi } from '@engine/types/input'
import { expect, test, vi } from 'vitest'
import { QEVUISystem } from './ui-system'

async function setUp() {
  // Starts with a channel that belongs to somebody else, so a missing pop and a pop too many both
  // show up as a difference from ['dialogue'].
  const channels: string[] = ['dialogue']
  const keysDropped: object[] = []
  const { engine, scripting } = createTestEngine({
    parts: {
      UISystem: (engine) => new QEVUISystem(engine),
      DeviceInputSystem: () =>
        fake<DeviceInputSystemApi>({
          pushChannel: (name) => channels.push(name),
          popChannel: () => channels.pop(),
          unregisterKeyForUI: (screen) => keysDropped.push(screen),
        }),
    },
  })
  await engine.initSubSystems()
  const ui = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  return { ui, channels, keysDropped, scripting, nodes: () => ui.controller.store.getState() }
}

const fail = () => {
  throw new Error('broken')
}

test('a modal holds the input and its caller until it closes, and hears of its first draw once', async () => {
  const { ui, channels, nodes } = await setUp()
  const screen = new TestScreen('a')
  const events: string[] = []
  for (const name of ['init', 'show', 'close'] as const) screen.on(name, () => events.push(name))
  const closed = ui
    .openModal(screen, { size: '(50%, 50%)', position: '(center,center)' })
    .then(() => events.push('end'))
  // The numbers follow from a 1920 by 1080 viewport: half of it is 960 by 540, and centring leaves
  // (1920 - 960) / 2 = 480 and (1080 - 540) / 2 = 270.
  expect(nodes().ui_list).toMatchObject([{ x: 480, y: 270, width: 960, height: 540 }])
  // Reports the draw twice. Only the first report announces the screen, which together with the
  // announcement made on opening gives the two "show" events expected below.
  for (const node of [...nodes().ui_list, ...nodes().ui_list]) ui.controller.onNodeChanged(node)
  await expect(ui.open(screen)).rejects.toThrow('容器 a 已经被注册')
  expect(channels).toEqual(['dialogue', 'modal'])
  screen.close()
  await closed
  expect(events).toEqual(['init', 'show', 'show', 'close', 'end'])
  expect(channels).toEqual(['dialogue'])
})

test('a screen that a load closes gives up its keys', async () => {
  const { ui, keysDropped } = await setUp()
  const screen = new TestScreen('a')
  await ui.open(screen)
  ui.closeAllContainers()
  expect(keysDropped).toEqual([screen])
})

test('a screen closed without destroying it shows when opened again', async () => {
  const { ui, nodes } = await setUp()
  const screen = new TestScreen('a')
  void ui.openModal(screen, { interactable: false })
  screen.close(false)
  // The node stays in the list but is no longer active, which is what lets the second opening
  // reuse it.
  expect(nodes()).toMatchObject({ ui_list: [{ id: 'a' }], activated_ui: [] })
  void ui.openModal(screen, { interactable: false })
  expect(nodes()).toMatchObject({ ui_list: [{ id: 'a' }], activated_ui: ['a'] })
  expect(ui.hasInteractiveModal()).toBe(false)
  ui.setInteractable('a', true)
  expect(ui.hasInteractiveModal()).toBe(true)
})

// The last two rows pin the rules for a missing sort order: it ranks above 999, and between equals
// the modal opened later wins.
test.each([
  [[150, 120], '0'],
  [[120, 150], '1'],
  [[undefined, undefined], '1'],
  [[undefined, 999], '0'],
])('of modals with the sort orders %j, number %s is on top', async (orders, top) => {
  const { ui } = await setUp()
  for (const [index, sortOrder] of orders.entries()) void ui.openModal(new TestScreen(`${index}`), { sortOrder })
  expect(ui.getTopModalUI()?.id).toBe(top)
})

test.each(['onInit', 'onShow'] as const)('a failing %s fails the call and leaves nothing behind', async (hook) => {
  const { ui, channels, nodes } = await setUp()
  const screen = Object.assign(new TestScreen('a'), { [hook]: fail })
  await expect(ui.openModal(screen)).rejects.toThrow('broken')
  expect([ui.isUIOpened('a'), screen.isActive(), channels, nodes().ui_list]).toEqual([false, false, ['dialogue'], []])
})

test.each(['init', 'show'] as const)('a modal that closes itself on "%s" leaves the input alone', async (event) => {
  const { ui, channels, nodes } = await setUp()
  const screen = new TestScreen('a')
  // The close runs before the modal has pushed its channel, so nothing may be popped; the awaited
  // promise must still resolve.
  screen.on(event, () => screen.close())
  await ui.openModal(screen)
  expect([channels, nodes().ui_list]).toEqual([['dialogue'], []])
})

test('a failing close hook keeps neither the input nor the other screens open', async () => {
  const { ui, channels, nodes } = await setUp()
  const warn = vi.spyOn(console, 'warn')
  const closed = [Object.assign(new TestScreen('a'), { onClose: fail }), new TestScreen('b')].map((screen) =>
    ui.openModal(screen),
  )
  ui.closeAllContainers()
  await Promise.all(closed)
  expect([channels, nodes().ui_list]).toEqual([['dialogue'], []])
  // One warning for the one failing hook: the error is logged, and the remaining steps of that
  // close and the close of screen b still run.
  expect(warn).toHaveBeenCalledOnce()
})

test.each([
  ['navigation', ['normal']],
  ['performance-terminal', ['normal', 'modal']],
] as const)('a %s seek leaves %j open', async (purpose, open) => {
  const { ui, scripting, nodes } = await setUp()
  // The seek handler asks for the purpose when the event arrives, so replacing the function after
  // start-up is enough.
  scripting.api.getActiveSeekPurpose = () => purpose
  await ui.open(new TestScreen('normal'))
  void ui.openModal(new TestScreen('modal'))
  scripting.events.emit('seek-start', 3)
  expect(nodes().activated_ui).toEqual(open)
})
