// @vitest-environment jsdom
import { QEVEngineSubSystem } from '@engine/types/engine'
import { describe, expect, test } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { placeOf, playThrough, type Stop } from './playthrough'

const OPTION = 1
/** Longer than any wait, transition or line of the samples. */
const LONG_AFTER_MS = 20_000

/** How long after the press on a line the interruption comes; without a time, before the press. */
const DELAYS_MS = [undefined, 0, 60]

type Interruption = (game: Game, stops: Stop[], reached: number) => Promise<void>

async function expectToRestAt(game: Game, stop: Stop | undefined): Promise<void> {
  await game.settle()
  await game.pass(LONG_AFTER_MS)
  const { text, cursorIndex, execution } = await placeOf(game)
  expect(stop?.place).toMatchObject({ text, cursorIndex, execution })
  expect(game.waiting).toBe(1)
}

/** The mode carries the story to its next question or its end. A schedule's start switches it off on the way. */
function pacedBy(switchOn: (game: Game) => void): Interruption {
  return async (game, stops, reached) => {
    for (let attempts = 0; attempts < 3 && !game.isAsked && !game.isOver; attempts++) {
      switchOn(game)
      await game.settle()
    }
    const question = stops.slice(reached).find(({ isQuestion }) => isQuestion)
    if (!question) return expect([game.isOver, game.waiting]).toEqual([true, 0])
    await expectToRestAt(game, question)
    expect(await placeOf(game)).toEqual(question.place)
  }
}

const INTERRUPTIONS: Record<string, Interruption> = {
  async stop(game) {
    game.scripting.stop()
    await game.pass(LONG_AFTER_MS)
    expect([game.isOver, game.waiting, game.scripting.snapshotRuntimeFrames()]).toEqual([true, 0, []])
  },
  async restart(game, [first]) {
    // Outside a preview a restart loads the page anew.
    game.engine.setPreviewOptions({ isPreview: true })
    void game.scripting.restart()
    await expectToRestAt(game, first)
    game.engine.setPreviewOptions({ isPreview: false })
  },
  async jump(game, [, second]) {
    void game.engine.reload([...game.scripting.getNodes()], second?.place.cursorIndex)
    await expectToRestAt(game, second)
  },
  async load(game, stops) {
    const last = stops.at(-1)
    if (last) await game.load(last.save)
    await expectToRestAt(game, last)
  },
  skip: pacedBy(({ scripting }) => scripting.setSkipMode(true)),
  auto: pacedBy(({ scripting }) => scripting.setAutoMode(true)),
}

// The long sample is interrupted at every question, but not at every line.
describe.each([
  ['chapter-flow', 1],
  ['fragment-flow', 1],
  ['demo', 15],
])('%s', (project, stride) => {
  let stops: Stop[] | undefined

  test.each(Object.entries(INTERRUPTIONS))('%s at any moment leaves nothing waiting', async (_, interrupt) => {
    stops ??= await playThrough(project, OPTION)
    const game = await launch(project)
    await game.engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).updateOption('skipMode', 'all')
    for (const [index, { save, isQuestion }] of stops.entries()) {
      if (!isQuestion && index % stride !== 0) continue
      for (const delayMs of DELAYS_MS) {
        await game.load(save)
        if (delayMs !== undefined) {
          game.press(OPTION)
          await game.pass(delayMs)
        }
        await interrupt(game, stops, delayMs === undefined ? index : index + 1)
      }
    }
  })
})
