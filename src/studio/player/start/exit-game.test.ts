/*
 * Proves that leaving the game loses no progress. Both tests change a shared variable around
 * `exitGame`, then launch a second game on the same device and load its shared profile, so the
 * value read back has to come from what the device kept.
 */
import { sleep } from '@engine/base/signals'
import { createEngineSDKContext } from '@engine/extension-host/context/create-context'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { expect, onTestFinished, test, vi } from 'vitest'
import { exitGame } from './exit-game'

test('a shared variable changed just before the exit is on disk when the window closes', async () => {
  const device = createDevice('desktop')
  const { engine, archive, variables } = await launchGame(device)
  await archive.loadSharedProfile()
  variables.setValue('endings', 2)
  const close = vi.fn(() => engine.destroy())
  await exitGame(engine, close)
  expect(close).toHaveBeenCalledOnce()

  const next = await launchGame(device)
  await next.archive.loadSharedProfile()
  expect(next.variables.getValue('endings')).toBe(2)
})

test('the window closes only when the queued saves are written, and what was played meanwhile', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const device = createDevice('desktop')
  const game = await launchGame(device)
  const { engine, events, thumbnail, variables } = game
  await game.archive.loadSharedProfile()
  thumbnail.mockImplementation(() => sleep(3000).then(() => ''))
  const { archive } = createEngineSDKContext(engine, {})
  void archive.save(1)
  void archive.save(2)
  void exitGame(engine, () => events.push('closed'))
  // Each save waits 3000 ms for its picture, one after the other, so at 5800 ms the second is
  // still under way. The variable set now missed the first write of gathered data; the one after
  // the queue drains at 6000 ms must catch it, before `closed`.
  await vi.advanceTimersByTimeAsync(5800)
  variables.setValue('endings', 2)
  await vi.advanceTimersByTimeAsync(200)
  expect(events).toEqual(['saved 1', 'saved 2', 'closed'])

  const next = await launchGame(device)
  await next.archive.loadSharedProfile()
  expect(next.variables.getValue('endings')).toBe(2)
})
