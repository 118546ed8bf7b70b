// @vitest-environment jsdom
import { block } from '@engine/testing/fixtures/blocks'
import { CAMERA, character, clipOf, layer, scene, track } from '@engine/testing/fixtures/clips'
import { muteConsole } from '@engine/testing/probes/console'
import type { ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { launch } from './launch'
import { expectPlayingSkippingAndLoadingToAgree } from './random/compare'
import { filesOf, type RandomProject } from './random/project'

const show = (characterId: string, position: string) =>
  block('showCharacter', { characterId, position, expression: 'calm', cameraBound: false })
const showScene = (sceneId: string) => block('scene', { sceneId, transitionMode: 'cut' })
const clip = (...items: object[]) => block('stageAnimation', { clipJson: JSON.stringify(clipOf(...items)) })
const call = block('callFragment', { fragmentId: 'called' })

const STREET = { type: 'sceneCue', time: 300, sceneId: 'street', transitionDuration: 100 }
const STEP_ASIDE = track(character('ann'), 'x', { 1000: -100 }, { valueMode: 'cameraRelative' })
const EVERYTHING = clip(
  track([character('ann'), character('bob')], 'x', { 1000: 700 }),
  track(character('cat'), 'alpha', { 0: 0, 1000: 0.8 }),
  track(CAMERA, 'zoom', { 1000: 1.5 }),
  track(layer('street', 'sky'), 'y', { 1000: 500 }),
  { ...STREET, resetCamera: true },
  { type: 'objectShake', time: 800, duration: 500, target: character('bob') },
  { type: 'audioCue', time: 100, uri: 'bell.ogg', loop: true },
)

function projectOf(blocks: ChapterBlock[], called: ChapterBlock[] = []): RandomProject {
  const main = [showScene('room'), show('ann', 'left'), show('bob', 'right'), ...blocks, block('systemMessage')]
  const fragments = Object.entries({ main, called }).map(([id, list]) => ({
    id,
    blocks: list.map((each, index) => ({ ...each, id: `${id}${index}` })),
  }))
  return { seed: 1, chapters: [{ id: 'c0', fragments }] }
}

test.each([
  ['moves characters, the camera and a layer of the scene it brings', projectOf([EVERYTHING])],
  ['pans over characters that a load has only recorded', projectOf([clip(track(CAMERA, 'offsetX', { 1000: 200 }))])],
  ['pans its scene and then leaves it', projectOf([clip(track(scene('room'), 'x', { 1000: 200 }), STREET)])],
  ['moves a character twice', projectOf([call, call], [clip(STEP_ASIDE)])],
  ['brings its scene twice', projectOf([call, showScene('room'), call], [clip(STREET)])],
])('a clip that %s ends the same played, skipped and loaded', { timeout: 60_000 }, (_, project) => {
  muteConsole('warn')
  return expectPlayingSkippingAndLoadingToAgree(project)
})

test('a clip block changes the stage as its author wrote it', { timeout: 60_000 }, async () => {
  const game = await launch(filesOf(projectOf([EVERYTHING]), 'clips'))
  const { engine, stage } = game
  expect(stage).toMatchObject({ scene: 'street', cameraBound: ['ann', 'bob', 'cat'] })
  const characters = engine.getRenderLayer('NormalCharacter')
  expect([characters.getSprite('ann')?.x, characters.getSprite('cat')?.alpha]).toEqual([700, 0.8])
  expect(game.loopingSounds).toEqual({})
})
