/*
 * Plays compiled blocks on a real engine and checks what the player would see and hear at each
 * stop. The play helper builds the stage, runs the converted story and returns the state at its
 * first line; next then continues to the following line and reads the state again. Time is faked
 * and moved frame by frame, so a snapshot is taken after motions and fades have settled. The tests
 * cover dialogue groups, portraits, poses, removals, scenes and sounds, with attention to what
 * carries over from one line to the next.
 */
import { QEVSoundSystem } from '@engine/application/sound/sound-system'
import { QEVDialogueSystem } from '@engine/components/dialogue-box/dialogue-system'
import { ENGINE_FACTORIES } from '@engine/create-engine'
import { fake } from '@engine/testing/fakes/fake'
import { FakeAudio } from '@engine/testing/fakes/fake-audio'
import { block } from '@engine/testing/fixtures/blocks'
import { stillCharacter, textBlock } from '@engine/testing/fixtures/project'
import { createCharacterStage } from '@engine/testing/rigs/character-stage'
import type { BlockProps, ChapterBlock, ChapterCompileContext } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { DEFAULT_PLAYER_SETTINGS } from '@engine/types/settings'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { convertBlocksToOPNodes } from '../compile'

/**
 * The wait of 2000 ms is made of 125 such steps.
 */
const FRAME_MS = 16
/** Longer than any motion, fade or typing of these stories. */
const REST_MS = 2000

/**
 * Ann has a dialogue portrait and skins chosen by her outfit attribute; Bo has neither, and serves
 * as the second figure on stage.
 */
const characters = [
  stillCharacter({
    dialoguePortraitEnabled: true,
    portraitSkinConfig: { skins: ['summer', 'winter'], attributeName: 'outfit' },
  }),
  stillCharacter({ id: 'bo', name: 'Bo' }),
]
/**
 * Two layers named after their files, so that the background check can tell sky.png from wall.png.
 */
const scenes = [{ id: 'gate', layers: ['sky', 'wall'].map((id) => ({ id, assetPath: `${id}.png`, distance: 1 })) }]
const project: ChapterCompileContext = {
  dataSource: { getCharacters: () => characters, getScenes: () => scenes },
  voiceResolver: { resolve: (hash) => `${hash}.ogg` },
}

/**
 * A line without a speaker. The story waits at it, which lets a test look at the effect of the
 * blocks before it.
 */
const pause = () => textBlock('narration', 'Pause.')
/**
 * The props come last, so a test can override the speaker and the showing of the figure.
 */
const says = (text: string, props: BlockProps = {}) =>
  textBlock('dialogue', text, { characterId: 'ann', showCharacter: 'true', ...props })

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  // This page loads no images, and a line waits for its portrait.
  vi.spyOn(HTMLImageElement.prototype, 'complete', 'get').mockReturnValue(true)
  // A complete image with a natural width of 0 counts as broken, so the width has to be faked
  // along with the complete flag.
  vi.spyOn(HTMLImageElement.prototype, 'naturalWidth', 'get').mockReturnValue(100)
})
// Clock and spies are global, so both are put back lest they leak into the next test.
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

/** Plays the blocks on the real stage up to their first line; only files, speakers and canvases are not real. */
async function play(...blocks: ChapterBlock[]) {
  const audio = new FakeAudio()
  const { Scene, ScriptingSystem, SceneSystem, DialogueSystem, CustomSlotSystem } = ENGINE_FACTORIES
  const { AnimationSystem, HistorySystem, VariableSystem } = ENGINE_FACTORIES
  const { engine, picture } = await createCharacterStage({
    parts: {
      ...{ Scene, ScriptingSystem, SceneSystem, DialogueSystem, CustomSlotSystem },
      ...{ AnimationSystem, HistorySystem, VariableSystem },
      // The sound system itself is real; the fake sits below it and records what would be heard.
      SoundSystem: (owner) => new QEVSoundSystem(owner, audio),
      ConfigSystem: () => fake({ getAllSettings: () => DEFAULT_PLAYER_SETTINGS }),
      DeviceInputSystem: () => fake({ getActiveKeysForAction: () => [] }),
    },
  })
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  // Besides guarding the setup, the check narrows the type so that the controller can be reached
  // below.
  if (!(dialogue instanceof QEVDialogueSystem)) throw new Error('The dialogue system was replaced.')
  const element = () => document.createElement('div')
  // Detached elements are enough, since the tests read the controller and never the page.
  dialogue.controller.attachElements(element(), element(), element(), element(), element())

  async function rest() {
    // The clock moves first and the tween groups are updated after it, so a tween sees the new
    // time. Both groups need it: one drives the scene, the other the interface.
    for (let passed = 0; passed < REST_MS; passed += FRAME_MS) {
      await vi.advanceTimersByTimeAsync(FRAME_MS)
      engine.sceneTweenGroup.update()
      engine.uiTweenGroup.update()
    }
    const backgrounds = engine.getRenderLayer('Scene').getSpriteList()
    // One snapshot of stage, box, background and sound, so that a test can compare them at the
    // same moment.
    return {
      figures: picture(),
      portrait: dialogue.controller.getSpeakerPortrait()?.uri,
      backgrounds: backgrounds.map(({ texture }) => texture.label),
      heard: Object.keys(audio.heard()),
    }
  }

  // The run is not awaited, because it stops at the first line and needs the clock moved by rest
  // to get there.
  void engine.run(convertBlocksToOPNodes(blocks, project))
  return {
    variables: engine.getSubSystem(QEVEngineSubSystem.VariableSystem),
    opening: await rest(),
    // Continues past the current line, then lets the new state settle before it is read.
    async next() {
      await engine.continue()
      return rest()
    },
  }
}

test('a group changes face and skin on stage and in the box together, moves, and leaves', async () => {
  // The isFirst and isLast flags bind the three lines into one group. The pause after it shows
  // whether the figure has left.
  const { opening, variables, next } = await play(
    says('One.', { position: 'left', isLast: false, voiceHash: 'one' }),
    says('Two.[expression=smile] More.', { isFirst: false, isLast: false }),
    says('Three.', { isFirst: false, position: 'right', keepCharacter: false }),
    pause(),
  )
  expect(opening).toMatchObject({
    figures: { ann: { uri: 'calm.png', x: 480, y: 540, alpha: 1 } },
    portrait: 'calm.png',
    heard: ['one.ogg'],
  })
  // The blocks are already compiled at this point, so the winter files prove that the skin is
  // looked up while the story runs.
  variables.setValue('ann.outfit', 'winter')
  const smiling = (x: number) => ({ figures: { ann: { uri: 'winter-smile.png', x } }, portrait: 'winter-smile.png' })
  expect(await next()).toMatchObject(smiling(480))
  // The third line names no expression, yet the smile stays; just the position changes, from x 480
  // on the left to 1440 on the right.
  expect(await next()).toMatchObject(smiling(1440))
  // With keepCharacter false on the last line of the group, Ann is gone by the pause.
  expect((await next()).figures).toEqual({})
})

test('a figure hides while its portrait speaks, and is back afterwards', async () => {
  const { opening, next } = await play(
    block('showCharacter', { characterId: 'ann' }),
    says('Hi.', { dialoguePortraitOnly: 'true', expression: 'smile' }),
    pause(),
  )
  // The figure stays on the stage but invisible, while the line's smile goes to the box.
  expect(opening).toMatchObject({ figures: { ann: { visible: false } }, portrait: 'smile.png' })
  // The figure returns with its own calm face: the expression of a portrait-only line does not
  // reach the stage.
  expect((await next()).figures).toMatchObject({ ann: { uri: 'calm.png', visible: true } })
})

// Both forms of removal must clear the same stage: the word 'all', and a list that names Ann by id
// and Bo by name.
test.each([[{ characterId: 'all' }], [{ characterTargetsJson: '[{"id":"ann"},{"name":"Bo"}]' }]])(
  'a pose outlasts a line that names no place, and %j clears the stage',
  async (removal) => {
    // The update moves Ann from the left to a pose of her own. The line after it shows her again
    // without a position, which must not reset that pose.
    const { opening, next } = await play(
      block('showCharacter', { characterId: 'ann', position: 'left' }),
      block('showCharacter', { characterName: 'Bo', position: 'right', distance: 'far' }),
      block('updateCharacter', { characterId: 'ann', placementMode: 'custom', poseX: '10', poseAlpha: '50' }),
      says('Here.'),
      block('removeCharacter', removal),
      pause(),
    )
    // A poseX of 10 puts Ann at x 192, and a poseAlpha of 50 is a percentage that gives 0.5.
    expect(opening.figures).toMatchObject({ ann: { x: 192, alpha: 0.5 }, bo: { x: 1440 } })
    // Compares the two scales, so the test depends on how much smaller 'far' is and not on the
    // absolute size. A figure that is not there gives 0, infinity or NaN, and fails.
    expect((opening.figures.bo?.scaleY ?? 0) / (opening.figures.ann?.scaleY ?? 0)).toBeCloseTo(0.72)
    expect((await next()).figures).toEqual({})
  },
)

test('scenes and sounds come and go under the ids that their blocks leave unsaid', async () => {
  // Turns the gallery calls off, since this story is about what is on stage and audible.
  const quiet = { autoAddToGallery: 'false' }
  // No block here names a soundId, so a stop has to find its sound by the default id of its type.
  // The scene blocks likewise leave their ids out, and the destroy must still hit the scene that
  // is shown.
  const { opening, next } = await play(
    block('scene', { ...quiet, sceneId: 'gate', transitionMode: 'crossfade' }),
    block('sound', { ...quiet, uri: 'theme.ogg', loop: 'true' }),
    block('sound', { soundType: 'SE', uri: 'rain.ogg', loop: 'true' }),
    pause(),
    block('scene', { ...quiet, uri: 'old.png', transitionMode: 'crossfade' }),
    block('stopSound', { fadeDuration: '300' }),
    pause(),
    block('destroyScene'),
    block('stopSound', { soundType: 'SE' }),
    pause(),
  )
  expect(opening).toMatchObject({ backgrounds: ['sky.png', 'wall.png'], heard: ['theme.ogg', 'rain.ogg'] })
  // The new scene has replaced both layers of the old one. The stop without a soundType ended the
  // music and left the rain, which plays as SE.
  expect(await next()).toMatchObject({ backgrounds: ['old.png'], heard: ['rain.ogg'] })
  expect(await next()).toMatchObject({ backgrounds: [], heard: [] })
})
