/*
 * Plays small scripts under a lock that holds auto mode on, and checks what becomes of the modes
 * when skipping ends, the run stops or a question is asked. The skipping cases share a helper that
 * leaves the script waiting inside the lock with skip mode still on.
 */
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { expect, test } from 'vitest'
import { OPEnterAutoPlay } from '../operations/flow/auto-play'

const lock = (allowInterrupt = false) => new OPEnterAutoPlay({ allowInterrupt })

async function skippingIntoLock(allowInterrupt: boolean) {
  const test = createTestRuntime()
  const { runtime, line, settle } = test
  const locked = line('locked')
  // Without this, skip mode would run past the line, and no waiting point would be left inside the
  // lock.
  locked.isSkippable = () => false
  void runtime.addOPNode([line('before'), lock(allowInterrupt), locked]).run()
  runtime.setSkipMode(true)
  await runtime.continue()
  expect(await settle()).toEqual(['run before', 'run locked'])
  expect(runtime.isInSkipMode()).toBe(true)
  return test
}

test.each([
  ['takes over where the player has no press to go on with', false, true],
  ['stays off where the player may go on by hand', true, false],
])('when skipping ends in a locked stretch, auto mode %s', async (_, allowInterrupt, isAuto) => {
  const { runtime } = await skippingIntoLock(allowInterrupt)
  runtime.setSkipMode(false)
  expect(runtime.isInAutoMode()).toBe(isAuto)
})

test('a stop in a locked stretch leaves both modes off', async () => {
  const { runtime } = await skippingIntoLock(false)
  runtime.stop()
  expect([runtime.isInAutoMode(), runtime.isInSkipMode()]).toEqual([false, false])
})

test('a choice in a locked stretch ends auto mode only until it is answered', async () => {
  const { runtime, line, choice, settle } = createTestRuntime()
  const question = choice('way', [line('taken')])
  void runtime.addOPNode([lock(), question]).run()
  expect(await settle()).toEqual(['ask way'])
  // The lock is still set here; the open question alone keeps auto mode off until `choose(0)`
  // answers it.
  expect(runtime.isInAutoMode()).toBe(false)
  question.choose(0)
  expect(await settle()).toEqual(['run taken'])
  expect(runtime.isInAutoMode()).toBe(true)
})
