/*
 * Checks how scene, destroyScene and curtain blocks compile, mostly through a small project with
 * one two-layer scene. The tests pin the defaults of a bare block, the limits on authored numbers,
 * the fallback to a plain picture, and the blocks that must compile to nothing.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { compileToData } from '@engine/testing/fixtures/project'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import { expect, test, vi } from 'vitest'
import { OPCurtain } from '../../../operations/effect/curtain'
import { convertBlocksToOPNodes } from '../../compile'

/**
 * The empty normalMapPath must not reach the compiled layer, and the particle layer must gain its
 * default preset.
 */
const layers = [
  { id: 'sky', assetPath: 'sky.png', distance: 2, normalMapPath: '' },
  { id: 'snow', assetPath: 'flake.png', distance: 0.5, kind: 'particle' },
]
/**
 * The blanks around the name check that the gallery receives it trimmed.
 */
const project: ChapterCompileContext = { dataSource: { getScenes: () => [{ id: 'gate', name: ' Gate ', layers }] } }
/**
 * Later props override the sceneId, so a case can point at another scene. The fixed block id "b1"
 * is what shows up in "legacy-scene:b1".
 */
const scene = (props: BlockProps) => compileToData(project, block('scene', { sceneId: 'gate', ...props }, 'b1'))[0]

test('a bare scene block takes every default and is recorded in the gallery', () => {
  expect(scene({})).toStrictEqual({
    sceneId: 'gate',
    layers: [
      { id: 'sky', uri: 'sky.png', distance: 2 },
      {
        id: 'snow',
        uri: 'flake.png',
        distance: 0.5,
        kind: 'particle',
        particle: { preset: 'LIGHT_SNOW', optionsJson: '' },
      },
    ],
    animated: true,
    transition_mode: 'cover',
    transition_duration: 500,
    wait_for_complete: false,
    reset_camera: false,
    display_type: 'cover',
    position: '(center,center)',
    anchor: { x: 0.5, y: 0.5 },
    on_display_method: {
      extensionBlockType: 'qev.internal.default-shell/add-to-gallery',
      params: { scene: 'gate', _sceneName: 'Gate', _sceneLayers: JSON.stringify(layers) },
    },
  })
})

// A negative duration falls back to 500 while "0" is kept. Numbers out of range are pulled to the
// limit: 100 strips become 64, and a centre of 150 percent becomes 1. A blank softness counts as
// not set and gives 5.5 percent, or 0.055.
test.each([
  [{ transitionDuration: '-5' }, { transition_duration: 500 }],
  [{ transitionDuration: '0' }, { transition_duration: 0 }],
  [
    { transitionMode: 'blinds', transitionStrips: '100' },
    { transition_options: { direction: 'vertical', strips: 64 } },
  ],
  [{ transitionMode: 'rule', transitionSoftness: ' ' }, { transition_options: { edge_softness: 0.055 } }],
  [{ transitionMode: 'iris', transitionCenterX: '150' }, { transition_options: { center_x: 1, center_y: 0.5 } }],
  [{ mouseParallaxEnabled: 'true', mouseParallaxAmplitude: '10' }, { mouse_parallax: { scale: 1.4 } }],
  [{ galleryCharacters: '"Ann"' }, { on_display_method: { params: { characters: 'Ann' } } }],
  [
    { sceneId: 'gone', uri: 'old.png' },
    {
      layers: [{ uri: 'old.png' }],
      on_display_method: { params: { scene: 'legacy-scene:b1', _sceneName: 'old.png' } },
    },
  ],
])('a scene with %j', (props, expected) => expect(scene(props)).toMatchObject(expected))

test('the text of a scene for the gallery is made once, however many blocks show it', () => {
  const toJSON = vi.fn(() => 'sky')
  const once: ChapterCompileContext = { dataSource: { getScenes: () => [shown] } }
  // JSON.stringify calls toJSON on the layer, so the mock counts how often the gallery text is
  // built. Both compiles must receive this same scene object for the count to stay at one.
  const shown = { id: 'gate', layers: [{ id: 'sky', assetPath: 'sky.png', distance: 1, toJSON }] }
  for (let chapter = 0; chapter < 2; chapter++) compileToData(once, block('scene', { sceneId: 'gate' }))
  expect(toJSON).toHaveBeenCalledOnce()
})

test('a scene that is gone is neither shown nor removed', () => {
  const blocks = [block('scene', { sceneId: 'gone' }), block('destroyScene', { sceneId: 'gone' })]
  // The unknown id yields no operation from either block. The last block names no scene, so it
  // means "all", and its empty animated text reads as false, unlike a missing prop.
  expect(compileToData(project, ...blocks, block('destroyScene', { animated: '' }))).toEqual([
    { sceneId: 'all', animated: false, wait_for_complete: false },
  ])
})

test.each([
  [{ op: '', effect: 'fadeIn', fadeInDuration: '500' }, ['close 1000']],
  [{ op: 'lift', duration: '0' }, ['open 0']],
  [{ op: '', effect: '' }, []],
  [{ effect: 'fadeInOut', fadeOutDuration: '200' }, ['close 500', 'open 200']],
  [{ effect: 'fadeInOut', holdDuration: '300' }, ['close 500', { time: 300 }, 'open 500']],
])('a curtain with %j', (props, expected) => {
  const nodes = convertBlocksToOPNodes([block('curtain', props)])
  // Curtain nodes are shortened to "op duration", and other nodes show their data, so a hold
  // appears as an object with its time between the two curtain moves.
  expect(nodes.map((node) => (node instanceof OPCurtain ? `${node.op} ${node.data.duration}` : node.data))).toEqual(
    expected,
  )
})
