// @vitest-environment jsdom
import { DEBUG_DECISION_PROVIDER_KEY } from '@engine/types/engine'
import { DECISION_WAIT } from '@engine/types/operation'
import { assert, describe, expect, test } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { placeOf, playOn, playThrough, type Stop } from './playthrough'

/** What a replay takes at a choice that nobody has decided. */
const FIRST_OPTION = 0

const framesOf = ({ place }: Stop) => place.execution?.frames ?? []
const isLineOfMainList = (stop: Stop) => !stop.isQuestion && framesOf(stop).length === 0

/** Names the pass through the list that a line stands in. A seek addresses the main list or a running fragment. */
function listOf(stop: Stop): string | undefined {
  if (isLineOfMainList(stop)) return 'main'
  const frames = framesOf(stop)
  const innermost = frames.at(-1)
  if (stop.isQuestion || innermost?.kind !== 'fragment') return undefined
  return JSON.stringify([stop.place.cursorIndex, frames.slice(0, -1), innermost.id])
}

function seek({ engine }: Game, target: Stop): boolean {
  const frame = framesOf(target).at(-1)
  if (frame?.kind !== 'fragment') return engine.seekTo(target.place.cursorIndex)
  return engine.seekRuntimeFragment(frame.cursorIndex, frame)
}

test('a seek out of a fragment flow replays the rest of its graph without asking', async () => {
  const stops = await playThrough('fragment-flow', FIRST_OPTION)
  const game = await launch('fragment-flow')
  const target = stops.at(-1)?.place
  for (const { save, isQuestion } of stops) {
    await game.load(save)
    expect(game.engine.seekTo(target?.cursorIndex ?? 0)).toBe(!isQuestion)
    if (isQuestion) continue
    await game.settle()
    expect(await placeOf(game)).toEqual(target)
  }
})

describe.each(['chapter-flow', 'fragment-flow', 'demo'])('%s', (project) => {
  test('a seek from the first line of a list to any other gives what playing there gives', async () => {
    const stops = await playThrough(project, FIRST_OPTION)
    const game = await launch(project)
    const origins = new Map<string, Stop>()
    for (const target of stops) {
      // No replay can know what the player would have typed.
      if (target.isQuestion && !target.place.text?.includes(' | ')) origins.clear()
      const list = listOf(target)
      if (!list) continue
      const origin = origins.get(list)
      if (!origin) {
        origins.set(list, target)
        continue
      }
      await game.load(origin.save)
      expect(seek(game, target)).toBe(true)
      await game.settle()
      expect(await placeOf(game)).toEqual(target.place)
    }
  })

  test('a jump back gives the same line and stage, along the route that the player took', async () => {
    const game = await launch(project)
    const nodes = [...game.scripting.getNodes()]
    const stops = await playOn(game, 1)
    for (const { place } of stops.filter(isLineOfMainList).reverse()) {
      void game.engine.reload(nodes, place.cursorIndex)
      await game.settle()
      expect(await placeOf(game)).toEqual(place)
      expect(game.waiting).toBe(1)
    }
  })
})

test('a seek that a host stops at a choice deep in a chapter leaves a game that can be saved and loaded', async () => {
  const stops = await playThrough('fragment-flow', 1)
  const game = await launch('fragment-flow')
  game.engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, () => DECISION_WAIT)
  const beforeChoice = stops.find(({ place }) => place.text?.includes('旧伞'))
  assert(beforeChoice)
  await game.load(beforeChoice.save)
  expect(game.engine.seekTo(game.scripting.getNodes().length - 1)).toBe(true)
  await game.settle()

  const fresh = await launch('fragment-flow', await game.save())
  expect(await placeOf(fresh)).toEqual(await placeOf(game))
})
