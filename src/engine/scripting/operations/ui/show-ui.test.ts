/*
 * Runs `OPShowUI` in a test runtime with a fake extension host whose `open` either never settles
 * or fails. A stop must get past the first, and the story past the second.
 */
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { UI_EXTENSION_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import { expect, test, vi } from 'vitest'
import { OPShowUI } from './show-ui'

test('a stop does not wait for the player to close a modal screen', async () => {
  const { engine, runtime, step, settle } = createTestRuntime()
  // Stands for a modal screen that the player leaves open: only the end of the run can release the
  // node.
  engine.registerExtension(UI_EXTENSION_HOST_KEY, fake<UIExtensionHostApi>({ open: () => new Promise(() => {}) }))
  void runtime.addOPNode([new OPShowUI({ extensionId: 'ui:map', modal: true }), step('after')]).run()
  await settle()
  expect(runtime.isRunning()).toBe(true)
  runtime.stop()
  // The empty list shows that the stop did not let the story run on to `after`.
  expect(await settle()).toEqual([])
  expect(runtime.isRunning()).toBe(false)
})

test.each([true, false])('a stop ends the opening of a screen (modal: %s)', async (modal) => {
  const { engine, runtime, settle } = createTestRuntime()
  const open = vi.fn<UIExtensionHostApi['open']>(() => new Promise(() => {}))
  engine.registerExtension(UI_EXTENSION_HOST_KEY, fake<UIExtensionHostApi>({ open }))
  void runtime.addOPNode([new OPShowUI({ extensionId: 'ui:map', modal })]).run()
  await settle()
  // The host gets the signal in the fifth argument of `open`. `ui:map` is no slot reference, so it
  // is passed along, and aborting it tells the host to give up the opening.
  const signal = open.mock.lastCall?.[4]?.signal
  expect(signal?.aborted).toBe(false)
  runtime.stop()
  expect(signal?.aborted).toBe(true)
})

// The node catches the rejection and logs it once, since the run is not over; the modal flag does
// not keep `after` from running.
test('the story goes on when the program of a screen throws', async () => {
  const error = muteConsole('error')
  const { engine, runtime, step, settle } = createTestRuntime()
  const open = () => Promise.reject(new Error('broken'))
  engine.registerExtension(UI_EXTENSION_HOST_KEY, fake<UIExtensionHostApi>({ open }))
  void runtime.addOPNode([new OPShowUI({ extensionId: 'town/map', modal: true }), step('after')]).run()
  expect(await settle()).toEqual(['run after'])
  expect(error).toHaveBeenCalledOnce()
})
