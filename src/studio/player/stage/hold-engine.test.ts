/*
 * Checks both orders of arrival and release for an engine handle, each time with a run that fails,
 * and counts the calls to destroy and to the failure callback.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { expect, test, vi } from 'vitest'
import { holdEngine } from './hold-engine'

test('an engine that arrives after the stage has gone is destroyed, and its failure is not shown', async () => {
  const [destroy, onFailure] = [vi.fn(), vi.fn()]
  // The trailing call lets go before any promise handler can run, so the handle arrives too late.
  holdEngine(Promise.resolve({ destroy, ended: Promise.reject(new Error('late')) }), onFailure)()
  await yieldToEventLoop()
  expect(destroy).toHaveBeenCalledOnce()
  expect(onFailure).not.toHaveBeenCalled()
})

test('a run that fails is reported, and letting go destroys the engine', async () => {
  const [destroy, onFailure] = [vi.fn(), vi.fn()]
  const release = holdEngine(Promise.resolve({ destroy, ended: Promise.reject(new Error('bad node')) }), onFailure)
  await yieldToEventLoop()
  expect(onFailure).toHaveBeenCalledExactlyOnceWith(new Error('bad node'), 'game')
  release()
  expect(destroy).toHaveBeenCalledOnce()
})
