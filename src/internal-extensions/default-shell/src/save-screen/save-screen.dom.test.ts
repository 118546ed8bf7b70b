/*
 * Checks the save screen's class without drawing its view: when it caches and clears the game's
 * snapshot, and what the quick keys report. `register` wires the real input system to a fake
 * archive and returns a function that presses a key.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { createEngineSDKContext } from '@engine/extension-host/context/create-context'
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { shownToasts } from '@engine/testing/probes/toasts'
import { createScreenHost } from '@engine/testing/rigs/screen-host'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ArchiveAPI } from '@qev-studio/sdk'
import { expect, test, vi } from 'vitest'
import { fakeContext } from '../testing/shell-context'
import { SaveScreen } from './save-screen'

/** The real keys, over an archive with these members. */
async function register(archive: Partial<ArchiveAPI>) {
  const { engine, root } = await createScreenHost()
  const { input } = createEngineSDKContext(engine, fake())
  SaveScreen.onRegister(fakeContext({ input, archive: fake(archive) }))
  engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).pushChannel('dialogue')
  return (key: string, repeat = false) =>
    root.dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true }))
}

// By default the screen captures and clears. Loading needs no new picture but still clears, and
// with `reuseSnapshot` both are left to the opener.
test.each([
  [{}, ['capture', 'shown', 'clear']],
  [{ mode: 'load' }, ['shown', 'clear']],
  [{ mode: 'save', reuseSnapshot: true }, ['shown']],
])('the class opened with %o: %o', async (payload, expected) => {
  const steps: string[] = []
  const archive = {
    // Records its step a turn late, as a real capture would. `onInit` starts it before the test
    // begins its own wait, so 'capture' still lands ahead of 'shown'.
    cacheGameSnapshot: () => yieldToEventLoop().then(() => void steps.push('capture')),
    clearGameSnapshot: () => void steps.push('clear'),
  }
  const screen = new SaveScreen(payload)
  screen.__attachHost({ id: 'shell', context: fakeContext({ archive: fake(archive) }), close() {} })
  screen.onInit()
  await yieldToEventLoop()
  steps.push('shown')
  screen.onClose()
  expect(steps).toEqual(expected)
})

const fail = () => Promise.reject(new Error('broken'))

// The sign before each toast text stands for its type: ✓ success, × error, ! warning. The last
// column lists the console messages without the error object that follows them.
test.each<[string, Partial<ArchiveAPI>, string[], string[]]>([
  ['F5', { quickSave: async () => {} }, ['✓已快速存档 (F5)'], []],
  ['F5', { quickSave: fail }, ['×快速存档失败'], ['[save-screen] quickSave failed']],
  ['F9', { quickLoad: async () => true }, [], []],
  ['F9', { quickLoad: async () => false }, ['!没有可读取的快速存档 (F5 创建)'], []],
  ['F9', { quickLoad: fail }, ['×快速读档失败'], ['[save-screen] quickLoad failed']],
])('%s reports its outcome (%#)', async (key, archive, toasts, logged) => {
  const errors = muteConsole('error')
  const press = await register(archive)
  press(key)
  // The toast appears only after the archive's promise has settled, so the test must give it a
  // turn first.
  await yieldToEventLoop()
  expect([shownToasts(), errors.mock.calls.map(([message]) => message)]).toEqual([toasts, logged])
})

test('a held key saves or loads once', async () => {
  const archive = { quickSave: vi.fn(async () => {}), quickLoad: vi.fn(async () => true) }
  const press = await register(archive)
  // Each key is pressed once and then repeated twice as if held, so three events per key must come
  // down to one call.
  for (const key of ['F5', 'F9']) for (const repeat of [false, true, true]) press(key, repeat)
  await yieldToEventLoop()
  expect([archive.quickSave.mock.calls.length, archive.quickLoad.mock.calls.length]).toEqual([1, 1])
})
