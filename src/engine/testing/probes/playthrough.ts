import type { OPNode } from '@engine/types/operation'
import { expect, vi } from 'vitest'
import type { createStoryGame } from '../rigs/story-game'

type StoryGame = ReturnType<typeof createStoryGame>

/** A fresh engine and the main list of its story. */
export interface Story {
  game: StoryGame
  nodes: OPNode[]
}

/** Like `waitsAt`, but also sits out the pauses between chapters. */
export async function nextWait(game: StoryGame): Promise<string | undefined> {
  let place = await game.waitsAt()
  while (!place && game.scripting.isRunning()) place = await game.waitsAt()
  return place
}

export async function start({ game, nodes }: Story): Promise<string | undefined> {
  return (await game.play(nodes)) ?? nextWait(game)
}

export async function advance(game: StoryGame, option = 0): Promise<string | undefined> {
  return (await game.advance(option)) ?? nextWait(game)
}

export async function load({ game, nodes }: Story, save: Awaited<ReturnType<StoryGame['save']>>): Promise<void> {
  const failed = vi.fn()
  await start({ game, nodes })
  game.engine.on('run_failed', failed)
  expect(await game.engine.reloadFromArchive(save)).toBe(true)
  expect(failed).not.toHaveBeenCalled()
}

/** Plays to the end, always taking the second option. Notes all that a load has to bring back at each wait. */
export async function playToEnd(game: StoryGame, observe: (game: StoryGame) => unknown = () => undefined) {
  const steps = []
  for (let place = await nextWait(game); place; place = await advance(game, 1)) {
    const seen = { place, frames: game.scripting.snapshotRuntimeFrames(), observed: observe(game) }
    steps.push({ seen, save: await game.save() })
  }
  return steps
}

/** Saves at every wait, and expects each save to go on alike in a fresh engine. Returns the places waited at. */
export async function expectEverySaveToResume(createStory: () => Story, observe?: (game: StoryGame) => unknown) {
  const original = createStory()
  await start(original)
  const steps = await playToEnd(original.game, observe)
  for (const [index, { seen, save }] of steps.entries()) {
    const fresh = createStory()
    await load(fresh, save)
    const resumed = await playToEnd(fresh.game, observe)
    expect(
      resumed.map((step) => step.seen),
      `saved at ${seen.place}`,
    ).toEqual(steps.slice(index).map((step) => step.seen))
  }
  return steps.map(({ seen }) => seen.place)
}
