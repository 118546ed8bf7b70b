import { uuid } from '@engine/base/uuid'
import type { ArchiveRecord } from '@engine/types/archive'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSpriteFilterType } from '@engine/types/kinds'
import type { StageSprite } from '@engine/types/sprite'
import { expect, vi } from 'vitest'
import type { Game } from '../game'
import { launch } from '../launch'
import { placeOf } from '../playthrough'
import { measureLenses } from './camera-statements'
import { measureCovers } from './cover-statements'
import { expectNoLineToWaitForMotions } from './delays'
import { Dice } from './dice'
import { measureEffects } from './effect-statements'
import { EXTENSIONS, listScreens } from './extension-statements'
import { filesOf, type RandomProject } from './project'
import { MISSING_PICTURES, PICTURES } from './stage-statements'
import { UNSAVED_NUMBERS } from './story-statements'
import { measureStyles } from './style-statements'

const MOST_STOPS = 30
const STOPS_AFTER_LOAD = 3
const MIXTURE_STEPS = 8
const DEEDS = ['read', 'hurry', 'hurry', 'skip', 'load', 'interrupt', 'interrupt']
const MOST_HURRIED_STOPS = 6
const MOTIONS_OVER_MS = 1000
/** So that it has dice of its own. */
const MIXTURE = 0x5eed
/** So that they have dice of their own too. */
const LATENESS = 0x1a7e
/** All are there by the time at which the stage is at rest. */
const LATE_BY_MS = [0, 0, 0, 400, 2500]
/** In the middle of a wait, a motion or a line. */
const INTERRUPTED_AFTER_MS = [0, 60, 150, 400, 1000]
/** Transitions queue up behind each other, and each needs a frame to end in. */
const SETTLING_FRAMES = 12
const SETTLING_FRAME_MS = 250
/** The real camera takes a longer frame for a hitch, and moves no further in it. */
const CAMERA_FRAME_MS = 33
const CAMERA_FRAMES = 100

type Sight = Awaited<ReturnType<typeof look>>

interface Stop {
  sight: Sight
  save: ArchiveRecord
  isQuestion: boolean
  option: number
}

/** Plays the project, then skips through it and loads each of its saves. Throws at the first difference. */
export async function expectPlayingSkippingAndLoadingToAgree(project: RandomProject): Promise<void> {
  await expectNoLineToWaitForMotions(project, (variant, use) => withGame(variant, {}, use))
  const dice = new Dice(project.seed ^ LATENESS)
  /** Each game gets other pictures late, which must not change where anything ends. */
  function inGame<Result>(use: (game: Game) => Promise<Result>, resumed?: ArchiveRecord): Promise<Result> {
    const slowPictures = Object.fromEntries(PICTURES.map((uri) => [uri, dice.pick(LATE_BY_MS)]))
    return withGame(project, { resumed, slowPictures }, use)
  }
  const stops = await inGame((game) => play(game, new Dice(-project.seed)))
  await inGame((game) => expectSkippingToAgree(game, stops))
  await inGame((game) => expectMixtureToAgree(game, stops, new Dice(project.seed ^ MIXTURE)))
  for (const [index, { save }] of stops.entries()) {
    const isNamedInAddress = index % 2 === 0
    await inGame(
      async (game) => {
        if (!isNamedInAddress) await game.load(save)
        await expectLoadToAgree(game, stops.slice(index, index + STOPS_AFTER_LOAD))
      },
      isNamedInAddress ? save : undefined,
    )
  }
}

async function withGame<Result>(
  project: RandomProject,
  { resumed, slowPictures }: { resumed?: ArchiveRecord; slowPictures?: Record<string, number> },
  use: (game: Game) => Promise<Result>,
): Promise<Result> {
  // An id of its own, so that no game finds the session variables of another.
  const options = { missingPictures: MISSING_PICTURES, slowPictures, extensions: EXTENSIONS }
  const game = await launch(filesOf(project, uuid()), resumed, options)
  try {
    return await use(game)
  } finally {
    game.quit()
  }
}

async function play(game: Game, dice: Dice): Promise<Stop[]> {
  const stops: Stop[] = []
  while (!game.isOver && stops.length < MOST_STOPS) {
    const option = game.isAsked ? dice.roll(6) : 0
    stops.push({ sight: await look(game), save: await game.save(), isQuestion: game.isAsked, option })
    await game.advance(option)
  }
  return stops
}

async function allowSkipping(game: Game): Promise<void> {
  await game.engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).updateOption('skipMode', 'all')
  // That option leaves out performance segments: they are skipped only once they were read.
  vi.spyOn(game.engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem), 'isContentReadBefore').mockReturnValue(true)
}

async function skipToQuestion(game: Game): Promise<void> {
  // The start of a schedule ends skip mode too.
  while (!game.isAsked && !game.isOver) {
    game.scripting.setSkipMode(true)
    if (!game.scripting.isInSkipMode()) throw new Error(`Skip mode is refused at "${game.text}".`)
    await game.settle()
  }
}

async function expectSkippingToAgree(game: Game, stops: Stop[]): Promise<void> {
  await allowSkipping(game)
  for (const { sight, option } of stops.filter(({ isQuestion }) => isQuestion)) {
    await skipToQuestion(game)
    expect(await look(game), `skipped to "${sight.told.text}"`).toEqual(sight)
    await game.advance(option)
  }
}

/**
 * A load replays no finished chapter of a schedule or a fragment flow, nor the routing between them. What those left on
 * stage, in the speakers and in the history is gone by design.
 */
function isReplayedWhole({ internalSystemDatas }: ArchiveRecord): boolean {
  return !internalSystemDatas.scriptingSystem?.frames.some(({ kind }) => kind === 'schedule')
}

/** The replay has had to find its way without these. The story that follows may read them. */
function bringBackUnsaved(game: Game, { sight }: Stop): void {
  const variables = game.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  for (const [name, value] of Object.entries(sight.told.unsaved)) variables.setValue(name, value)
}

async function expectToSee(game: Game, { sight }: Stop, isWhole: boolean, where: string): Promise<void> {
  const seen = await look(game)
  if (isWhole) expect(seen, where).toEqual(sight)
  else expect(seen.told, where).toEqual(sight.told)
}

async function expectLoadToAgree(game: Game, stops: Stop[]): Promise<void> {
  const [saved] = stops
  if (!saved) return
  bringBackUnsaved(game, saved)
  for (const stop of stops) {
    const where = `at "${stop.sight.told.text}", loaded at "${saved.sight.told.text}"`
    await expectToSee(game, stop, isReplayedWhole(saved.save), where)
    await game.advance(stop.option)
  }
}

/**
 * One game in which the player reads on, presses before the stage is at rest, skips, and loads saves: old ones, later
 * ones, and one of this very moment.
 */
async function expectMixtureToAgree(game: Game, stops: Stop[], dice: Dice): Promise<void> {
  await allowSkipping(game)
  const deeds: string[] = []
  let isWhole = true
  let at = 0
  // Until what has begun before the first stop has ended, as when the stops were recorded.
  if (!game.isOver) await look(game)
  for (let step = 0; step < MIXTURE_STEPS; step++) {
    const stop = stops[at]
    const question = stops.findIndex(({ isQuestion }, index) => isQuestion && index > at)
    const deed = at + 1 < stops.length ? dice.pick(DEEDS) : 'load'
    if (!stop) return
    if (deed === 'load') {
      at = dice.roll(stops.length)
      const saved = stops[at]
      if (!saved) return
      await game.load(saved.save)
      bringBackUnsaved(game, saved)
      isWhole = isReplayedWhole(saved.save)
    } else if (deed === 'skip' && !stop.isQuestion && question > at) {
      await skipToQuestion(game)
      at = question
    } else if (deed === 'hurry') {
      const goal = Math.min(at + 2 + dice.roll(MOST_HURRIED_STOPS), stops.length - 1)
      for (; at < goal; at++) {
        // The stories ask where a motion has to end before they go on.
        if (stops[at]?.isQuestion) await game.pass(MOTIONS_OVER_MS)
        await game.hurry(stops[at]?.option)
      }
    } else {
      at++
      game.press(stop.option)
      if (deed === 'interrupt') {
        await game.pass(dice.pick(INTERRUPTED_AFTER_MS))
        // Between two chapters there is nothing to save.
        const save = await game.save().catch(() => undefined)
        if (save) await game.load(save)
        isWhole &&= !save || isReplayedWhole(save)
      }
      await game.settle()
    }
    const reached = stops[at]
    deeds.push(`${deed} to "${reached?.sight.told.text}"`)
    if (game.isOver) throw new Error(`The story is over after: ${deeds.join(', ')}`)
    if (reached) await expectToSee(game, reached, isWhole, deeds.join(', '))
  }
}

async function look(game: Game) {
  const { engine } = game
  for (let frame = 0; frame < SETTLING_FRAMES; frame++) await game.pass(SETTLING_FRAME_MS)
  await letRealCameraArrive(game)
  const effects = measureEffects(engine)
  const { stage, sounds, ...place } = await placeOf(game)
  const { choiceDatas, ifStatmentDatas, inputBoxDatas } = await game.save()
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  const unsaved = Object.fromEntries(UNSAVED_NUMBERS.map((name) => [name, variables.getValue(name)]))
  const characters = engine.getRenderLayer('NormalCharacter')
  const drawn = characters.getOffscreenContainer()?.children ?? []
  return {
    told: { ...place, unsaved, choiceDatas, ifStatmentDatas, inputBoxDatas },
    line: engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).getCurrentLine()?.text,
    history: engine
      .getSubSystem(QEVEngineSubSystem.HistorySystem)
      .getHistoryData()
      .map(({ text }) => text),
    sounds,
    effects,
    styles: measureStyles(engine),
    ...measureCovers(engine),
    screens: listScreens(engine),
    scene: [
      stage.scene,
      ...engine
        .getRenderLayer('Scene')
        .getSpriteList()
        .filter((sprite) => !sprite.isEffect())
        .map(measure),
    ],
    characters: characters
      .getSpriteList()
      .toSorted((a, b) => drawn.indexOf(a.rawSprite) - drawn.indexOf(b.rawSprite))
      .map(measure),
    cameraBound: stage.cameraBound,
    camera: engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().camera,
    lenses: measureLenses(characters.getFilterContainer()),
    breath: describeBreath(engine),
  }
}

/** It moves on the render ticker, which gets no frames otherwise. */
async function letRealCameraArrive(game: Game): Promise<void> {
  const { engine } = game
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  for (let frame = 0; frame < CAMERA_FRAMES && director.getSnapshot().realCamera.active; frame++) {
    await game.pass(CAMERA_FRAME_MS)
    engine.getRenderTicker().update(performance.now())
  }
}

/** The sway itself depends on the moment. */
function describeBreath(engine: QEVEngine) {
  const { config, speaking } = engine.getStageBreath().getState()
  return config.enabled ? { config, speaking } : undefined
}

const round = (value: number) => Math.round(value * 100) / 100 || 0

function measure(sprite: StageSprite) {
  sprite.forceLoadTexture()
  const { id, texture, visible, tint } = sprite
  // Asking for the style snapshot would give the sprite a style base, which changes how later shows treat it.
  const brightness = round(Number(sprite.getFilter(QEVSpriteFilterType.Adjustment)?.getFilterData().brightness ?? 1))
  return {
    id,
    picture: texture.label,
    lenses: measureLenses(sprite.rawSprite),
    visible,
    tint,
    brightness,
    layers: sprite.getDifferentialPortraitState()?.selections,
    ...measurePlace(sprite),
  }
}

function measurePlace({ x, y, width, height, scaleX, rotation, alpha, anchor }: StageSprite) {
  return {
    alpha: round(alpha),
    place: [x, y, anchor.x, anchor.y, rotation].map(round).join(),
    size: [width * Math.sign(scaleX), height].map(round).join(),
  }
}
