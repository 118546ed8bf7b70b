// @vitest-environment jsdom
import { muteConsole } from '@engine/testing/probes/console'
import type { ArchiveRecord } from '@engine/types/archive'
import { assert, expect, test, vi } from 'vitest'
import { launch } from './launch'
import { placeOf, placesOf, playOn, playThrough } from './playthrough'

const TO_THE_END = Number.POSITIVE_INFINITY

const realSetImmediate = setImmediate

/** Lets the script run up to its next timer, without moving the fake clock. */
const untilOnlyTimersAreLeft = () => new Promise((resolve) => realSetImmediate(resolve))

const WAYS_IN = {
  'named in the address': launch,
  async 'loaded over a new game'(project: string, save: ArchiveRecord) {
    const game = await launch(project)
    await game.load(save)
    return game
  },
}

test.each([
  ['chapter-flow', 'named in the address', 0, TO_THE_END],
  ['chapter-flow', 'loaded over a new game', 1, TO_THE_END],
  ['fragment-flow', 'named in the address', 0, TO_THE_END],
  ['fragment-flow', 'loaded over a new game', 1, TO_THE_END],
  ['demo', 'named in the address', 0, 2],
  ['demo', 'loaded over a new game', 1, 2],
] as const)('every save of %s, %s, goes on alike in a fresh engine', async (project, wayIn, option, stopsCompared) => {
  const stops = await playThrough(project, option)
  expect(stops.length).toBeGreaterThan(10)
  for (const [index, { save, place }] of stops.entries()) {
    const fresh = await WAYS_IN[wayIn](project, save)
    const resumed = await playOn(fresh, option, stopsCompared)
    expect(placesOf(resumed), `saved at ${place.text}`).toEqual(placesOf(stops.slice(index, index + stopsCompared)))
    fresh.quit()
  }
})

test.each(['chapter-flow', 'fragment-flow'])(
  'a save of %s made while the story moves on, as between two chapters, goes on from the next line',
  async (project) => {
    const stops = await playThrough(project, 1)
    const game = await launch(project)
    for (const [index, { save, place }] of stops.slice(0, -1).entries()) {
      await game.load(save)
      game.press(1)
      await untilOnlyTimersAreLeft()
      await game.load(await game.save())
      expect(await placeOf(game), `saved after ${place.text}`).toEqual(stops[index + 1]?.place)
    }
  },
)

test('a damaged save named in the address is reported, and a new game starts', async () => {
  muteConsole('error')
  const alert = vi.fn()
  vi.stubGlobal('alert', alert)
  const [first, second] = await playOn(await launch('chapter-flow'), 0, 2)
  assert(first && second)
  const game = await launch('chapter-flow', { ...second.save, cursorIndex: Number.NaN })
  expect(alert).toHaveBeenCalledExactlyOnceWith('Unable to load archived: 1.save')
  expect(await placeOf(game)).toEqual(first.place)
})
