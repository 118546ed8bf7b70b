/*
 * Checks that jumping about in a story leaves the player with the same text, stage and sound as
 * playing up to that line. launch builds a game, playThrough walks a story to its end and records
 * what is perceived and saved at each line, and the tests compare those records with the outcome
 * of a seek, a reload or a load. Time is faked, so a jump is started without being awaited and
 * then given frames by pass.
 */
import { collectArchiveState } from '@engine/application/archive/archive-state'
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { QEVDialogueSystem } from '@engine/components/dialogue-box/dialogue-system'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { fake } from '@engine/testing/fakes/fake'
import { FakeAudio } from '@engine/testing/fakes/fake-audio'
import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import { call, ifEquals } from '@engine/testing/rigs/story-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { DEFAULT_PLAYER_SETTINGS } from '@engine/types/settings'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OPChangeCharacter } from '../../operations/character/change-character'
import { OPDestroyCharacter } from '../../operations/character/destroy-character'
import { OPDialogue } from '../../operations/dialogue/dialogue'
import { OPPlaySound } from '../../operations/sound/play-sound'
import { OPStopSound } from '../../operations/sound/stop-sound'
import { OPChangeScene } from '../../operations/stage/change-scene'
import { OPDestroyDialogue } from '../../operations/stage/destroy-dialogue'
import { snapshotArchiveForRestore } from '../restore/archive-snapshot'

const FRAME_MS = 16
/** Longer than any transition, fade or typing of these stories. */
const REST_MS = 2000
const CHAPTER = { fragmentId: 'chapter' }

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const say = (text: string, voice?: string) => new OPDialogue({ text, voice })
const scene = (uri: string) =>
  new OPChangeScene({ sceneId: uri, layers: [{ id: uri, uri }], animated: true, wait_for_complete: true })
const show = (id: string, uri: string, cameraBound = false) =>
  new OPChangeCharacter({ id, uri, cameraBound, position: '(30%,50%)' })
const leave = (id: string) => new OPDestroyCharacter({ id })
const music = (uri: string) => new OPPlaySound({ type: 'BGM', id: 'bgm', uri, loop: true })

/**
 * Built anew at each call, because nodes keep data of their last run and two games must not share
 * them. The branch at index 8 is taken, since nothing sets its variable.
 */
const story = () => [
  say('Dawn.'),
  scene('street'),
  music('theme'),
  show('ann', 'ann-calm'),
  say('She waits.'),
  show('bo', 'bo-calm', true),
  show('ann', 'ann-glad'),
  say('He comes.'),
  ifEquals('unset', undefined, [scene('shop'), leave('ann'), say('Inside.'), music('ending'), say('Quiet.')]),
  leave('bo'),
  new OPStopSound({ type: 'BGM', id: 'bgm' }),
  say('Night.'),
]
/**
 * Four lines at indices 0, 4, 7 and 11, plus two in the branch at index 8. So places[1] is index 4
 * and places[2] is index 7.
 */
const LINE_COUNT = 6
const LAST_INDEX = 11

/** Everything that takes part in a seek is real; only files, speakers and canvases are not. */
async function launch(nodes: OPNode[]) {
  const audio = new FakeAudio()
  const { Scene, ScriptingSystem, SceneSystem, DialogueSystem, CustomSlotSystem } = ENGINE_FACTORIES
  const { AnimationSystem, HistorySystem, VariableSystem } = ENGINE_FACTORIES
  const { engine, assets, director, picture } = await createCharacterStage({
    config: { autoShowSeekLoadingMask: false },
    parts: {
      ...{ Scene, ScriptingSystem, SceneSystem, DialogueSystem, CustomSlotSystem },
      ...{ AnimationSystem, HistorySystem, VariableSystem },
      SoundSystem: (owner) => new QEVSoundSystem(owner, audio),
      ConfigSystem: () => fake({ getAllSettings: () => DEFAULT_PLAYER_SETTINGS }),
      DeviceInputSystem: () => fake({ getActiveKeysForAction: () => [] }),
    },
  })
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const element = () => document.createElement('div')
  if (!(dialogue instanceof QEVDialogueSystem)) throw new Error('The dialogue system was replaced.')
  dialogue.controller.attachElements(element(), element(), element(), element(), element())

  /** As in the game, the tweens get no frames while the layers are in seek mode. */
  async function pass(ms = REST_MS): Promise<void> {
    // The default 2000 ms makes 125 steps of 16 ms. The async advance also lets pending promises
    // run between frames.
    for (let passed = 0; passed < ms; passed += FRAME_MS) {
      await vi.advanceTimersByTimeAsync(FRAME_MS)
      if (scripting.hasActiveSeekBoundary()) continue
      engine.sceneTweenGroup.update()
      engine.uiTweenGroup.update()
    }
  }

  // What two routes to the same line must agree on. The cursor is left out, so a story in a
  // fragment can be compared with the same story in the main list. Unreleased textures are
  // included, so a jump that leaks one fails as well.
  const perceived = () => ({
    line: dialogue.getCurrentLine()?.text,
    backgrounds: engine
      .getRenderLayer('Scene')
      .getSpriteList()
      .map(({ texture, alpha }) => [texture.label, alpha]),
    characters: picture(),
    directed: [director.getSnapshot().scene.id, ...director.getSnapshot().characters.map(({ id }) => id)],
    heard: audio.heard(),
    isSeeking: scripting.hasActiveSeekBoundary(),
    heldTextures: assets.unreleased(),
  })

  async function advance(): Promise<void> {
    await engine.continue()
    await pass()
  }

  void engine.run(nodes)
  await pass(FRAME_MS)
  return { engine, scripting, assets, audio, pass, advance, perceived }
}

/** What the player has before them at each line, and the save made there. */
async function playThrough(nodes: OPNode[]) {
  const game = await launch(nodes)
  await game.pass()
  const places = []
  // Each round stands on one line. The save is made before advance leaves that line; after the
  // last line the script ends, and the loop with it.
  while (game.scripting.isRunning()) {
    const save = snapshotArchiveForRestore(await collectArchiveState(game.engine))
    places.push({ perceived: game.perceived(), save })
    await game.advance()
  }
  return places
}

async function atTheEnd() {
  return (await playThrough(story())).at(-1)?.perceived
}

test.each([
  ['the main list', story],
  ['a fragment', () => [call('chapter', story())]],
])('every save of %s loads to what was played, over whatever stood before', async (_, nodes) => {
  const places = await playThrough(nodes())
  expect(places).toHaveLength(LINE_COUNT)
  // Checks the recording itself, against which the loads below are measured. At index 7 ann has
  // changed to ann-glad, and the director lists bo alone, the one character shown with
  // cameraBound.
  expect(places[2]?.perceived).toMatchObject({
    backgrounds: [['street', 1]],
    characters: { ann: { uri: 'ann-glad' }, bo: { uri: 'bo-calm' } },
    directed: ['street', 'bo'],
    heard: { theme: 1 },
  })
  const game = await launch(nodes())
  for (const { save, perceived } of [...places, ...[...places].reverse()]) {
    // Awaited only after pass, because the faked clock stands still while the test itself waits.
    const loaded = game.engine.reloadFromArchive(save)
    await game.pass()
    expect(game.perceived()).toEqual(perceived)
    expect(await loaded).toBe(true)
  }
})

type Game = Awaited<ReturnType<typeof launch>>

/**
 * The name, the nodes to launch and the jump. In the fragment case the main list holds a single
 * call node, so the index counts within the fragment.
 */
const JUMPS: [string, () => OPNode[], (game: Game, index: number) => unknown][] = [
  ['a forward seek', story, ({ engine }, index) => engine.seekTo(index)],
  ['a reload', story, ({ engine }, index) => engine.reload(story(), index)],
  ['a fragment seek', () => [call('chapter', story())], ({ engine }, i) => engine.seekRuntimeFragment(i, CHAPTER)],
]

test.each(JUMPS)('%s arrives from the middle of any typing, entry or transition', async (_, nodes, jump) => {
  const expected = await atTheEnd()
  // Sets out from each of the first five lines; on the sixth the story would already stand at the
  // target. After three continues the jump starts inside the branch.
  for (let linesLeft = 0; linesLeft < LINE_COUNT - 1; linesLeft++) {
    const game = await launch(nodes())
    for (let count = 0; count < linesLeft; count++) {
      await game.pass()
      await game.engine.continue()
    }
    await game.pass(3 * FRAME_MS)
    void jump(game, LAST_INDEX)
    await game.pass()
    expect(game.perceived(), `after ${linesLeft} lines`).toEqual(expected)
  }
})

// Three jumps times two files make six cases. The file comes second in each row because the title
// fills its placeholders in order.
test.each(JUMPS.flatMap(([name, ...jump]) => ['street', 'ann-calm'].map((uri) => [name, uri, ...jump] as const)))(
  '%s arrives although "%s" was still downloading',
  async (_, uri, nodes, jump) => {
    const expected = (await playThrough(story()))[2]?.perceived
    const game = await launch(nodes())
    const arrive = game.assets.delay(uri)
    await game.pass()
    await game.advance()
    void jump(game, 7)
    await game.pass()
    // The file comes only after the jump has had its full rest. A late ann-calm must not replace
    // ann-glad, which index 6 has set since.
    arrive()
    await game.pass()
    expect(game.perceived()).toEqual(expected)
  },
)

test('a seek arrives while the script waits for the box to fade out', async () => {
  const game = await launch([say('Dawn.'), new OPDestroyDialogue({ animated: true }), say('Noon.'), say('Night.')])
  await game.pass()
  await game.engine.continue()
  await game.pass(FRAME_MS)
  game.engine.seekTo(3)
  await game.pass()
  expect(game.perceived()).toMatchObject({ line: 'Night.', isSeeking: false })
})

test('a fragment seek that turns back in mid-replay forgets what it had passed', async () => {
  const expected = (await playThrough(story()))[1]?.perceived
  let turnsBack = true
  const game = await launch([call('chapter', story())])
  game.scripting.on('runtimeContextChange', {
    callback: () => {
      // Turns back once, when the replay towards 8 has reached 7: bo and ann-glad, passed at 5 and
      // 6, must not show at index 4. The flag falls before the nested seek, which may raise this
      // same event again.
      if (!turnsBack || game.scripting.getRuntimeExecutionContext().fragments[0]?.cursorIndex !== 7) return
      turnsBack = false
      game.engine.seekRuntimeFragment(4, CHAPTER)
    },
  })
  await game.pass()
  game.engine.seekRuntimeFragment(8, CHAPTER)
  await game.pass()
  expect(game.perceived()).toEqual(expected)
})

test('a second seek does not silence the music that the first was still loading', async () => {
  const expected = (await playThrough(story()))[2]?.perceived
  const game = await launch(story())
  await game.pass()
  game.engine.seekTo(4)
  await game.pass(FRAME_MS)
  // The theme starts at index 2 and no music node lies between 4 and 7, so nothing would start it
  // again if this seek dropped it.
  game.engine.seekTo(7)
  await game.pass()
  expect(game.perceived()).toEqual(expected)
})

test('a load plays no voice of a line that lies behind the saved one', async () => {
  const nodes = () => [
    say('Before.', 'before'),
    ifEquals('a', undefined, [say('Passed.', 'passed')]),
    ifEquals('b', undefined, [scene('street'), say('Saved.')]),
  ]
  const [place] = (await playThrough(nodes())).slice(-1)
  const game = await launch(nodes())
  await game.pass()
  const arrive = game.assets.delay('street')
  // The launch has voiced its own first line, so the players made up to here do not count.
  const earlierPlayers = game.audio.players.length
  if (place) void game.engine.reloadFromArchive(place.save)
  await game.pass()
  arrive()
  await game.pass()
  expect(game.perceived().line).toBe('Saved.')
  // A player may have been created, but none may have started. The saved line has no voice of its
  // own, so the list must be empty.
  expect(
    game.audio.players
      .slice(earlierPlayers)
      .filter(({ starts }) => starts > 0)
      .map(({ file }) => file),
  ).toEqual([])
})

test('a stop during the commit abandons the load, which says so', async () => {
  const place = (await playThrough(story()))[2]
  const game = await launch(story())
  const events: string[] = []
  for (const name of ['seek-end', 'seek-abort'] as const) game.scripting.on(name, { callback: () => events.push(name) })
  const arrive = game.assets.delay('street')
  const loaded = place && game.engine.reloadFromArchive(place.save)
  await game.pass()
  // The street is still held back, so the load cannot have finished. Its arrival afterwards must
  // bring neither a seek-end nor a second abort.
  game.scripting.stop()
  arrive()
  await game.pass()
  expect(events).toEqual(['seek-abort'])
  expect(await loaded).toBe(false)
})

test('a load does not wait for the downloads of the load it replaces', async () => {
  const [first, , , , later] = await playThrough(story())
  const game = await launch(story())
  // The returned release is dropped, so this file never arrives and the load of the fifth line,
  // which lies behind the shop, stays stuck.
  game.assets.delay('shop')
  if (later) void game.engine.reloadFromArchive(later.save)
  await game.pass()
  if (first) void game.engine.reloadFromArchive(first.save)
  await game.pass(10 * FRAME_MS)
  expect(game.scripting.getCurrentCursorIndex()).toBe(0)
  expect(game.scripting.isRunning()).toBe(true)
})
