/*
 * Checks that a session turns a failed run into a rejected promise, once for an error from the run
 * itself and once for a runtime safety fault, and that progress is stored before the rejection.
 */
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import { expect, test, vi } from 'vitest'
import { EngineSession } from './engine-session'

const LIST = [line('one')]

test('an ending unlocked just before the run fails is there after the retry', async () => {
  const device = createDevice('browser')
  const { engine, archive, variables } = await launchGame(device)
  await archive.loadSharedProfile()
  vi.spyOn(engine, 'run').mockImplementation(async () => {
    variables.setValue('endings', 1)
    throw new Error('HTTP 503')
  })
  await expect(new EngineSession(engine).run(LIST, 0).ended).rejects.toThrow('503')
  // Rejection and destruction happen in the same step, after the pending writes.
  expect(engine.isDestroyed()).toBe(true)

  // A second game on the same device sees only what was stored.
  const retry = await launchGame(device)
  await retry.archive.loadSharedProfile()
  expect(retry.variables.getValue('endings')).toBe(1)
})

test('a tripped safety breaker ends the session as a failure', async () => {
  const { engine, scripting, waitsAt } = createStoryGame()
  const { ended } = new EngineSession(engine).run(LIST, 0)
  await waitsAt()
  scripting.tripRuntimeSafetyFault(new Error('too deep'), scripting.getRunSignal())
  await expect(ended).rejects.toThrow('too deep')
})
