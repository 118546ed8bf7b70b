// @vitest-environment jsdom
import { block } from '@engine/testing/fixtures/blocks'
import { CAMERA, character, clipOf, layer, scene, track } from '@engine/testing/fixtures/clips'
import { muteConsole } from '@engine/testing/probes/console'
import type { ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { launch } from './launch'
import { expectPlayingSkippingAndLoadingToAgree } from './random/compare'
import { filesOf, oneChapter } from './random/project'

/**
 * The character starts out unbound from the camera, so the bindings that the last test finds come
 * from the clip and not from here.
 */
const show = (characterId: string, position: string) =>
  block('showCharacter', { characterId, position, expression: 'calm', cameraBound: false })
const showScene = (sceneId: string) => block('scene', { sceneId, transitionMode: 'cut' })
const clip = (...items: object[]) => block('stageAnimation', { clipJson: JSON.stringify(clipOf(...items)) })
const call = block('callFragment', { fragmentId: 'called' })

const STREET = { type: 'sceneCue', time: 300, sceneId: 'street', transitionDuration: 100 }
/**
 * Run twice by one of the stories below, so the second run starts from the state that the first
 * one left.
 */
const STEP_ASIDE = track(character('ann'), 'x', { 1000: -100 }, { valueMode: 'cameraRelative' })
/**
 * The scene is still 'room' when this starts. The sky belongs to 'street', which the cue brings at
 * 300, so its track spans the change of scene. The shake runs from 800 to 1300, beyond the last
 * keyframes at 1000. Nothing in storyOf shows cat, so she reaches the stage through her track
 * here.
 */
const EVERYTHING = clip(
  track([character('ann'), character('bob')], 'x', { 1000: 700 }),
  track(character('cat'), 'alpha', { 0: 0, 1000: 0.8 }),
  track(CAMERA, 'zoom', { 1000: 1.5 }),
  track(layer('street', 'sky'), 'y', { 1000: 500 }),
  { ...STREET, resetCamera: true },
  { type: 'objectShake', time: 800, duration: 500, target: character('bob') },
  { type: 'audioCue', time: 100, uri: 'bell.ogg', loop: true },
)

const storyOf = (blocks: ChapterBlock[], called?: ChapterBlock[]) =>
  oneChapter([showScene('room'), show('ann', 'left'), show('bob', 'right'), ...blocks, block('systemMessage')], called)

test.each([
  ['moves characters, the camera and a layer of the scene it brings', storyOf([EVERYTHING])],
  ['pans over characters that a load has only recorded', storyOf([clip(track(CAMERA, 'offsetX', { 1000: 200 }))])],
  ['pans its scene and then leaves it', storyOf([clip(track(scene('room'), 'x', { 1000: 200 }), STREET)])],
  ['moves a character twice', storyOf([call, call], [clip(STEP_ASIDE)])],
  ['brings its scene twice', storyOf([call, showScene('room'), call], [clip(STREET)])],
])('a clip that %s ends the same played, skipped and loaded', (_, project) => {
  // Warnings are silenced, so a story is judged by its end state alone.
  muteConsole('warn')
  // The promise has to be returned, or the test would end before the comparison does.
  return expectPlayingSkippingAndLoadingToAgree(project)
})

test('of the music of clips, what the story can name stays loaded, and the latest', async () => {
  const cue = { type: 'audioCue', uri: 'bell.ogg', time: 100, duration: 300 }
  // The same sound is cued twice, once without a soundId and once as 'theme'.
  const music = clip(cue, { ...cue, soundId: 'theme' })
  const wait = block('wait', { duration: 1000 })
  const { engine } = await launch(filesOf(storyOf([music, wait, clip({ ...cue, id: 'latest' }), wait]), 'clips'))
  const { tracks } = engine.getSubSystem(QEVEngineSubSystem.SoundSystem).getInspectionSnapshot()
  // The exact list also proves that the first cue, which has no soundId, was unloaded. The later
  // clip's track is matched by the end of its id, as more may stand before 'latest'.
  expect(tracks.filter(({ loaded }) => loaded).map(({ id }) => id)).toEqual(['theme', expect.stringMatching(/latest$/)])
})

test('a clip block changes the stage as its author wrote it', async () => {
  const game = await launch(filesOf(storyOf([EVERYTHING]), 'clips'))
  const { engine, stage } = game
  expect(stage).toMatchObject({ scene: 'street', cameraBound: ['ann', 'bob', 'cat'] })
  const characters = engine.getRenderLayer('NormalCharacter')
  expect([characters.getSprite('ann')?.x, characters.getSprite('cat')?.alpha]).toEqual([700, 0.8])
  // The bell was cued with loop set, yet nothing may still be looping once the clip has ended.
  expect(game.loopingSounds).toEqual({})
})
