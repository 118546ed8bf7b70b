/*
 * Compiles camera blocks, camera resets and camera tags in dialogue text, and compares the
 * resulting ops with tables of expected data. The shared constants hold the defaults that a
 * converter fills in, so a case spells out only what it changes. Cases that aim at objects build
 * their targets with the small helpers and look at one clip.
 */
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import type { BlockProps } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import { convertBlocksToOPNodes } from '../../compile'
import { convertInlineCameraCues } from './camera'

/**
 * The fixed block id 'b' is why the expected clip and track ids below begin with b.
 */
const convert = (type: string, props: BlockProps) =>
  convertBlocksToOPNodes([block(type, props, 'b')]).map((node) => [node.type, node.data])

/**
 * What a camera op carries when the block says nothing about timing or easing.
 */
const atOnce = { duration: 0, easing: 'linear', waitForComplete: true }
/**
 * Written as text to show that the numbers are parsed; the next constant is their result. A shake
 * does not wait by default, unlike a move.
 */
const shakeProps = { shakeAmplitude: '8', shakeFrequency: '18', shakeDuration: '300' }
const shake = { amplitude: 8, frequency: 18, duration: 300, waitForComplete: false }
const ann = { kind: 'character', characterId: 'ann' }
const bob = { kind: 'character', characterId: 'bob' }
const layer = (sceneId: string, layerId: string) => ({ kind: 'sceneLayer', sceneId, layerId })
/**
 * Targets reach the block as JSON text in a single prop, so spreading this into the props is what
 * turns a camera case into an object case.
 */
const on = (...objects: object[]) => ({ objectTargetsJson: JSON.stringify(objects) })

// An empty zoom counts as unset, and targets or a tone alone make no op. A pending target
// selection silences even the zoom and the real shot. Vertical speed lines turn into directional
// ones at 90 degrees. The row with both a zoom and a shake fixes the order of ops: camera, shake,
// real camera. The last row shows that an object with the tone 'none' gets no clip.
test.each<[BlockProps, unknown[]]>([
  [{ offsetX: '100', zoom: '', duration: '500' }, [['OP_Camera', { ...atOnce, offsetX: 100, duration: 500 }]]],
  [{ offsetX: 'abc', colorToneMode: 'sepia', targets: 'scene' }, []],
  [{ zoom: '2', realShot: 'true', targetSelectionPending: 'true' }, []],
  [{ speedLinesMode: 'vertical' }, [['OP_Camera', { ...atOnce, speedLinesMode: 'directional', speedLinesAngle: 90 }]]],
  [
    { uiEffects: 'false', targets: ' scene,, characters', easing: 'easeIn', waitForComplete: 'false' },
    [
      [
        'OP_Camera',
        { uiEffects: false, targets: ['scene', 'characters'], duration: 0, easing: 'easeIn', waitForComplete: false },
      ],
    ],
  ],
  [{ godrayParallel: false, targets: ',' }, [['OP_Camera', { ...atOnce, godrayParallel: false, targets: [] }]]],
  [
    { ...shakeProps, duration: '500', shakeAmplitudeRandomness: '150', shakeFrequencyRandomness: '25' },
    [['OP_ShakeCamera', { ...shake, duration: 500, amplitudeRandomness: 1, frequencyRandomness: 0.25 }]],
  ],
  [
    { ...shakeProps, zoom: 2, targets: 'scene', shakeWaitForComplete: 'true', realShot: true, realShotHold: 'line' },
    [
      ['OP_Camera', { ...atOnce, zoom: 2, targets: ['scene'] }],
      ['OP_ShakeCamera', { ...shake, targets: ['scene'], waitForComplete: true }],
      ['OP_RealCamera', { shot: { source: 'manual', holdAutoShots: 1 } }],
    ],
  ],
  [{ ...on(ann), colorToneMode: 'none' }, []],
])('a camera block with %j', (props, nodes) => expect(convert('camera', props)).toEqual(nodes))

// Zoom splits into scaleX and scaleY, and two characters share each track. Layers of two scenes
// form separate groups numbered 1 and 2, with the scene group between them unnumbered. A duration
// of 0.4 becomes a keyframe at 1, while mirrorShatterSeed does not glide and stays at 0. With only
// a shake and a tone there are no tracks, and the shake's 300 sets the clip length.
test.each<[BlockProps, object]>([
  [
    { ...on({ ...ann, assetPath: 'ann.png' }, bob), zoom: '1.5', duration: '400' },
    {
      duration: 400,
      tracks: ['scaleX', 'scaleY'].map((property) => ({
        id: `b-object-character-${property}`,
        property,
        target: expect.not.objectContaining({ assetPath: 'ann.png' }),
        targets: [ann, bob],
        valueMode: 'cameraRelative',
        keyframes: [{ time: 400, value: 1.5 }],
      })),
    },
  ],
  [
    { ...on(layer('A', 'sky'), { kind: 'scene', sceneId: 'A' }, layer('B', 'sea')), offsetY: 5 },
    { duration: 1, tracks: ['sceneLayer-1', 'scene', 'sceneLayer-2'].map((name) => ({ id: `b-object-${name}-y` })) },
  ],
  [
    { ...on(ann), offsetX: 9, mirrorShatterSeed: 3, duration: '0.4' },
    { tracks: [{ keyframes: [{ time: 1 }] }, { property: 'mirrorShatterSeed', keyframes: [{ time: 0 }] }] },
  ],
  [
    { ...on(ann), ...shakeProps, colorToneMode: 'grayscale' },
    {
      duration: 300,
      tracks: [],
      events: [
        { type: 'objectCameraPatch', target: ann, patch: { colorToneMode: 'grayscale' } },
        { type: 'objectShake', target: ann, amplitude: 8, duration: 300, falloff: 'linear', axis: 'both' },
      ],
    },
  ],
])('a camera block on objects with %j is one clip', (props, clip) => {
  // toMatchObject lets objects have further members but compares array lengths, so the empty
  // tracks list really demands that there are none.
  expect(convert('camera', props)).toMatchObject([['OP_StageAnimation', { id: 'b', clip, waitForComplete: true }]])
})

// A plain reset ignores its duration. An animated one takes 500 when the duration is missing but 0
// when it is an empty string, and an easing of easeIn falls back to linear.
test.each<[BlockProps, object]>([
  [{ duration: '900' }, {}],
  [
    { resetMode: 'animated', easing: 'easeIn' },
    { ...atOnce, resetMode: 'animated', duration: 500 },
  ],
  [
    { resetMode: 'animated', duration: '' },
    { ...atOnce, resetMode: 'animated' },
  ],
])('a reset with %j', (props, data) => expect(convert('resetCamera', props)).toEqual([['OP_ResetCamera', data]]))

// The broken tag does not use up the key a, so the second tag supplies the cue and the third, with
// its zoom, is ignored. The hold 'line' gives 0 in a tag, against 1 for the block above. Tag b
// changes nothing and still gets a cue, with an empty command list.
test('the first readable tag of a key makes its cue, whose commands wait even where the line does not', () => {
  const text = [
    '[camera=a,broken]',
    cameraTag('a', { ...shakeProps, waitForComplete: 'false', realShot: 'true', realShotHold: 'line' }),
    cameraTag('a', { zoom: '3' }),
    cameraTag('b', { waitForComplete: 'true' }),
  ].join('')
  expect(convertInlineCameraCues(text, 'line')).toEqual({
    a: {
      wait: false,
      commands: [
        { kind: 'shake', data: { ...shake, waitForComplete: true } },
        { kind: 'realCamera', data: { shot: { source: 'manual', holdAutoShots: 0 } } },
      ],
    },
    b: { wait: true, commands: [] },
  })
  expect(convertInlineCameraCues('plain', 'line')).toBeUndefined()
})

// "Hi" takes up indices 0 and 1, so the tag starts at 2 and the id ends in 2.
test('the clip of a tag is named after its line and its place in the text', () => {
  const text = `Hi${cameraTag('a', { ...on(ann), zoom: '2' })}`
  const [line] = convertBlocksToOPNodes([{ id: 'l', type: 'narration', content: [{ type: 'text', text }] }])
  expect(line?.data).toMatchObject({ inlineCameraCues: { a: { commands: [{ data: { id: 'l-inline-camera-2' } }] } } })
})
