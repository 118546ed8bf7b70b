import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { expect, test, vi } from 'vitest'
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
