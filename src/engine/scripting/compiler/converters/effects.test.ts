/*
 * Checks how effect blocks become operations by running them through the real compile function and
 * comparing the resulting nodes. Three tables cover the bulk: loose props and the data they are
 * read as, blocks whose node must match in full, and blocks that make no node. Two longer tests
 * follow, for the targets of sprite animations and for the lookups a stage clip makes in the
 * project data. All of them go through the convert helper, so the id 'b' and the text 'Dawn' in
 * expectations come from there.
 */
import { fake } from '@engine/testing/fakes/fake'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterCompileContext } from '@engine/types/chapter'
import { QEVObjectType } from '@engine/types/kinds'
import type { ManifestDataSource } from '@engine/types/project'
import { expect, test } from 'vitest'
import { convertBlocksToOPNodes } from '../compile'

/**
 * The content is given to every block type; floating text needs it to make an operation at all.
 */
function convert(type: string, props: BlockProps, context?: ChapterCompileContext) {
  return convertBlocksToOPNodes([{ id: 'b', type, props, content: [{ type: 'text', text: 'Dawn' }] }], context)
}

/**
 * When targets is left out, its undefined value vanishes in JSON.stringify, so the clip then has a
 * target alone.
 */
const track = (target: object, targets?: object[]) => ({ target, targets, property: 'x', keyframes: [{ value: 1 }] })
/**
 * The helper's property 'x' is replaced by 'zoom', to give the camera track a property of its own.
 */
const clipJson = JSON.stringify({ tracks: [track({ kind: 'camera' })].map((t) => ({ ...t, property: 'zoom' })) })
/**
 * Mixes usable and unusable values: the duration 10.6 is expected as 11 and x as the text '5',
 * while the textual alpha and the second frame, which has no duration, are expected to disappear.
 */
const frames = JSON.stringify([
  { duration: 10.6, properties: { x: 5, alpha: '1', scaleX: 2 }, easing: 'inQuad' },
  { properties: { y: 1 } },
])

// The comparison is partial for data but strict about the number of nodes. The rows fix how odd
// input is read: a loop of 2.7 becomes 2 and -3 becomes 0, a playback rate of 0 becomes 1, and a
// texture opacity of '40' becomes 0.4. A floating text with duration -1 is infinite and therefore
// does not block, and unknown effects such as 'zoom' are dropped from the list, even if that
// leaves it empty.
test.each<[string, BlockProps, object]>([
  ['stageAnimation', { clipJson, loop: 'Infinity', playbackRate: 0 }, { id: 'b', loop: Infinity, playbackRate: 1 }],
  ['stageAnimation', { clipJson, loop: 2.7, playbackRate: '1.5' }, { loop: 2, playbackRate: 1.5 }],
  ['stageAnimation', { clipJson, loop: -3, waitForComplete: false }, { loop: 0, waitForComplete: true }],
  ['particle', { mode: 'hide' }, { id: '', duration: 500 }],
  ['particle', { mode: 'hide', effectId: 2 }, { id: '2' }],
  [
    'particle',
    { textureUri: 'drop.png', preset: 'HEAVY_RAIN', optionsJson: '{"mass":3}', placementMode: 'scene' },
    { id: 'b', options: { count: 1800, mass: 3 }, scene_placement: { sceneId: '', side: 'after' }, duration: 500 },
  ],
  [
    'floatingText',
    {},
    { text: 'Dawn', blocking: true, position: '(50%,50%)', animation: { duration: 2000, in: ['fade'] } },
  ],
  [
    'floatingText',
    { floatingTextId: ' t ', duration: -1, animIn: 'slide, zoom, fade', animOut: 'zoom', fontWeight: '600' },
    {
      id: 't',
      blocking: false,
      style: { fontWeight: 600 },
      animation: { infinite: true, in: ['slide', 'fade'], out: [] },
    },
  ],
  ['floatingText', { fontWeight: 'bolder', lineHeight: '2em' }, { style: { fontWeight: 'normal', lineHeight: '2em' } }],
  ['stageMask', {}, { id: 'mask', opacity: 1, enterDuration: 300 }],
  [
    'stageMask',
    { maskId: 'm', opacity: '', textureOpacity: '40', shape: 'ellipse', blurEnabled: true, blurAmount: 3 },
    { id: 'm', opacity: 0, textureOpacity: 0.4, shape: 'ellipse', effects: { blur: { enabled: true, amount: 3 } } },
  ],
])('%s %j', (type, props, data) => expect(convert(type, props)).toMatchObject([{ data }]))

// The first two rows show the choice between the forms of a sprite animation: an empty frame list
// falls back to a single target state built from the props, whereas usable frames win and the prop
// y: 9 is ignored. For floating text, the id 0 is a real id, '0', but blanks alone mean hiding all
// texts.
test.each<[string, BlockProps, string, object]>([
  [
    'animateSprite',
    { x: '10%', alpha: 'abc', scaleX: '2', duration: '300', easing: 'wobble', loop: -1, frames: '[]' },
    'OP_AnimateSprite',
    { to: { duration: 300, properties: { x: '10%', scaleX: 2 } }, loop: -1, waitForComplete: true },
  ],
  [
    'animateSprite',
    { frames, y: 9, loop: 'Infinity', waitForComplete: 'false' },
    'OP_AnimateSprite',
    {
      frames: [{ duration: 11, properties: { x: '5', scaleX: 2 }, easing: 'inQuad' }],
      loop: Infinity,
      waitForComplete: false,
    },
  ],
  ['hideFloatingText', { floatingTextId: ' t ' }, 'OP_HideFloatingText', { id: 't' }],
  ['hideFloatingText', { floatingTextId: 0 }, 'OP_HideFloatingText', { id: '0' }],
  ['hideFloatingText', { floatingTextId: '  ' }, 'OP_HideAllFloatingText', {}],
  ['stageMask', { maskId: 'm', disabled: true, exitDuration: 50 }, 'OP_HideStageMask', { id: 'm', exitDuration: 50 }],
  ['hideStageMask', { maskId: '  ' }, 'OP_HideStageMask', { exitDuration: 300 }],
  [
    'switchDialogueStyle',
    { showWaitForIcon: 'false' },
    'OP_SwitchDialogueStyle',
    { source: '', targetId: '', showWaitForIcon: false },
  ],
  [
    'switchParagraphStyle',
    { source: 'extension', targetId: 'a', readMode: 'x' },
    'OP_SwitchParagraphStyle',
    { source: 'extension', targetId: 'a' },
  ],
])('%s %j is exactly one %s', (type, props, nodeType, data) => {
  // toEqual, unlike the partial match above, fails on a surplus member that has a value, so
  // unknown props such as readMode: 'x' are shown not to get through.
  expect(convert(type, props).map((node) => [node.type, node.data])).toEqual([[nodeType, data]])
})

// The number is part of the contract: a broken clip or an empty animation is skipped silently,
// while an unsupported target type, a scene layer without an id and particles without settings
// each warn once. In the third row the frame has no properties, and x: 1 does not step in for it.
test.each<[string, BlockProps, number]>([
  ['stageAnimation', { clipJson: '{' }, 0],
  ['animateSprite', { alpha: 'abc' }, 0],
  ['animateSprite', { frames: '[{"duration":5}]', x: 1 }, 0],
  ['animateSprite', { targetType: 'video', x: 1 }, 1],
  ['animateSprite', { targetType: 'sceneLayer', x: 1 }, 1],
  ['particle', {}, 1],
  ['switchDialogueStyle', { source: 'extension', targetId: 'a', textSpeed: '30' }, 0],
  ['switchParagraphStyle', { source: 'system', targetId: 'a' }, 0],
])('%s %j makes no operation, with %i warnings', (type, props, count) => {
  // Has to be installed before convert runs, or the warnings would be neither caught nor counted.
  const warnings = muteConsole('warn')
  expect(convert(type, props)).toEqual([])
  expect(warnings).toHaveBeenCalledTimes(count)
})

// The ids are compared on the node itself, not in its data. Writing sceneId: undefined makes the
// match insist that a character animation has no scene.
test('a sprite animation addresses the main character or the main scene unless it names another', () => {
  expect([
    ...convert('animateSprite', { x: 1 }),
    ...convert('animateSprite', { x: 1, targetType: 'sceneLayer', targetId: 'sky' }),
  ]).toMatchObject([
    { spriteIDs: ['qev_main_character'], spriteType: QEVObjectType.Character, sceneId: undefined },
    { spriteIDs: ['sky'], spriteType: QEVObjectType.SceneLayer, sceneId: 'qev_scene_main' },
  ])
})

test('a clip carries the portraits, scenes and particle options that it names, and preloads their pictures', () => {
  // Just the two lookups that this clip needs are given.
  const dataSource = fake<ManifestDataSource>({
    getCharacters: () => [
      { id: 'ann', name: 'Ann', expressions: [{ name: 'calm', assetPath: 'calm.png', portraitFlipX: true }] },
    ],
    getScenes: () => [
      { id: 'hall', name: 'Hall', layers: [{ id: 'wall', name: '', assetPath: 'wall.png', distance: 2 }] },
    ],
  })
  // Names an expression that Ann does not have; the expected result is her one existing
  // expression, 'calm'.
  const ann = { kind: 'character', characterId: 'ann', expressionName: 'gone' }
  // Has no record, so it is expected to stay in the clip without a portrait instead of being
  // removed.
  const stranger = { kind: 'character', characterId: 'stranger' }
  const events = [
    { type: 'sceneCue', time: 0, sceneId: 'hall' },
    { type: 'particleCue', time: 10, preset: 'FIREFLY', textureUri: 'glow.png' },
  ]
  // Ann appears twice among the targets to show that duplicates are merged: three entries go in,
  // and two are expected.
  const props = { clipJson: JSON.stringify({ tracks: [track(ann, [ann, ann, stranger])], events }) }
  const [node] = convert('stageAnimation', props, { dataSource })
  const shown = { expressionName: 'calm', assetPath: 'calm.png', flipX: true }
  expect(node?.data).toMatchObject({
    clip: {
      tracks: [{ target: shown, targets: [shown, stranger] }],
      events: [{ sceneName: 'Hall', layers: [{ id: 'wall', uri: 'wall.png' }] }, { options: { count: 100 } }],
    },
  })
  // Fixes the order, tracks before events, and that calm.png is listed once although both target
  // and targets use it.
  expect(node?.getPreloadURIs()).toEqual(['calm.png', 'wall.png', 'glow.png'])
})
