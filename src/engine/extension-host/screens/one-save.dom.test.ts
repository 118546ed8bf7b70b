/*
 * Checks that impatient presses on a save control lead to one question and one save, whether they
 * come from one grid, from two screens or from an author's button. `launch` builds the game and
 * fills slot 2, and each case then presses twice in one synchronous go. The counts are read only
 * after the archive queue has drained.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { mountSaveGrid } from '@engine/testing/rigs/list-pages'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import type { MessageInvocation } from '@engine/types/system-slots'
import { expect, test, vi } from 'vitest'
import { archiveQueueOf } from '../context/archive-queue'
import { createEngineSDKContext } from '../context/create-context'
import { createVisualUIServices } from './visual-ui-host'

async function launch() {
  const game = await launchGame(createDevice('browser'))
  // Says yes at once, so a second question would show up in the call count and not leave the test
  // hanging.
  const ask = vi.fn(async (_slot: string, question: MessageInvocation) => question.onResolve?.(true))
  game.engine.getInternalSystemSlotHost().invoke = ask
  game.engine.getInternalSystemSlotHost().isOpened = () => false
  const context = createEngineSDKContext(game.engine, fake())
  const options = fake<Parameters<typeof createVisualUIServices>[1]>({
    engine: game.engine,
    contextProvider: () => context,
  })
  /** A screen of its own, as a menu and the save screen over it are. */
  function openScreen() {
    // Every screen gets its own services and shares only the game and the context, so state kept
    // inside one set of services could not stop the second screen's press.
    const services = createVisualUIServices(fake(), options, { close: async () => {} })
    const { saveToSlot, dispatch } = services
    return { dispatch, page: mountSaveGrid([], { services: { saveToSlot } }) }
  }
  // Slot 2 is now occupied. The log is emptied in place so that this first save is not counted
  // below.
  await game.archive.save(2)
  game.events.length = 0
  return { ...game, ask, openScreen }
}

test.each<[string, (open: Awaited<ReturnType<typeof launch>>['openScreen']) => void]>([
  [
    'a slot, twice',
    (open) => {
      const { page } = open()
      page.click(page.button(2))
      page.click(page.button(2))
    },
  ],
  [
    'a slot on two screens',
    (open) => {
      for (const { page } of [open(), open()]) page.click(page.button(2))
    },
  ],
  [
    "an author's button, twice",
    (open) => {
      const { dispatch } = open()
      for (const _ of [1, 2]) dispatch({ type: 'archive.save', slotId: 2 })
    },
  ],
])('pressing %s asks once and saves once', async (_, press) => {
  const { engine, ask, events, openScreen } = await launch()
  press(openScreen)
  // Gives the presses a turn to get as far as the queue before its draining is awaited.
  await yieldToEventLoop()
  await archiveQueueOf(engine).drained()
  expect([ask.mock.calls.length, events]).toEqual([1, ['saved 2']])
})
