import type { ArchiveRecord } from '@engine/types/archive'
import { LOAD_COUNT_VARIABLE, PLAY_TIME_VARIABLE } from '@engine/types/variables'
import type { Game } from './game'
import { launch } from './launch'

/** These count loads and seconds, so they differ from one engine to the next. */
const COUNTERS = [PLAY_TIME_VARIABLE, LOAD_COUNT_VARIABLE]

/** By then a sound has loaded, and whatever was leaving has gone. */
const FADES_OVER_MS = 2000

/** All that must be the same however the player came to a place. */
export async function placeOf(game: Game) {
  await game.pass(FADES_OVER_MS)
  const { cursorIndex, variableSystemDatas, internalSystemDatas } = await game.save()
  const variables = Object.entries(variableSystemDatas).filter(([name]) => !COUNTERS.includes(name))
  return {
    text: game.text,
    cursorIndex,
    execution: internalSystemDatas.scriptingSystem,
    variables: Object.fromEntries(variables),
    stage: game.stage,
    sounds: game.loopingSounds,
  }
}

export interface Stop {
  place: Awaited<ReturnType<typeof placeOf>>
  save: ArchiveRecord
  isQuestion: boolean
}

/** Plays on, taking the same option at every choice, and notes each line and question that the story waits at. */
export async function playOn(game: Game, option: number, mostStops = Number.POSITIVE_INFINITY): Promise<Stop[]> {
  const stops: Stop[] = []
  while (!game.isOver && stops.length < mostStops) {
    stops.push({ place: await placeOf(game), save: await game.save(), isQuestion: game.isAsked })
    await game.advance(option)
  }
  return stops
}

/** The whole story, played by an engine of its own. */
export async function playThrough(project: string, option: number): Promise<Stop[]> {
  const game = await launch(project)
  const stops = await playOn(game, option)
  game.quit()
  return stops
}

export const placesOf = (stops: Stop[]) => stops.map(({ place }) => place)
