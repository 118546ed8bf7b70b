/*
 * Covers the reading of Spine portrait records and the search for a mouth. One complete set of
 * files serves as the base, to which the cases add faults, tracks or settings. Strict equality is
 * used where a member holding undefined must not pass for an absent one.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { expect, test } from 'vitest'
import { normalizeSpinePortrait } from './spine'
import { detectSpineLipSync, normalizeSpineLipSync } from './spine-lip-sync'

const files = {
  runtimeVersion: '4.3',
  skeletonAssetPath: 'a.skel',
  atlasAssetPath: 'a.atlas',
  textureAssetPaths: { p: 'p.png' },
}

/**
 * The blanks around "idle" and the track index 2.5 are there to be changed by the first pass; the
 * second must then find nothing to do.
 */
const authored = {
  ...files,
  animationName: ' idle ',
  skinName: 'coat',
  defaultMixDuration: 0.3,
  additionalTracks: [{ animationName: 'blink', trackIndex: 2.5, loopDelay: 3 }],
  lipSync: { mode: 'slot', slotName: 'mouth', attachments: { a: 'mouth_a' } },
}

test('an empty record gives the defaults, provided it names its files', () => {
  expect(normalizeSpinePortrait(files)).toStrictEqual({ ...files, animationName: '', loop: true })
})

test('normalising twice changes nothing', () => {
  const once = normalizeSpinePortrait(authored)
  // Without this, a refused record would pass, since undefined normalises to undefined again.
  expect(once).toBeDefined()
  expect(normalizeSpinePortrait(once)).toStrictEqual(once)
})

test('wrong types and hostile keys do no harm', () => {
  expect(hostileInputFaults(normalizeSpinePortrait, authored)).toEqual([])
})

// In the last case both textures drop out, one for a path that is no text and one for a blank page
// name, which leaves none.
test.each([{ runtimeVersion: '4.2' }, { atlasAssetPath: ' ' }, { textureAssetPaths: { p: 3, ' ': 'p.png' } }])(
  'a record with %j is refused',
  (fault) => expect(normalizeSpinePortrait({ ...files, ...fault })).toBeUndefined(),
)

test('tracks get distinct places beside the main animation', () => {
  // Track "a" gets 1 from its position, "b" is raised from 0 to 1 and collides with it, null has
  // no name, and "c" is lowered from 40 to 31. With 10 to 15 that makes eight, one more than the
  // seven places, so 15 is cut.
  const more = [10, 11, 12, 13, 14, 15].map((trackIndex) => ({ animationName: 'more', trackIndex }))
  const portrait = normalizeSpinePortrait({
    ...files,
    defaultMixDuration: 12,
    additionalTracks: [
      { animationName: 'a' },
      { animationName: 'b', trackIndex: 0 },
      null,
      { animationName: 'c', trackIndex: 40 },
      ...more,
    ],
  })
  expect(portrait?.additionalTracks?.map((track) => track.trackIndex)).toEqual([1, 31, 10, 11, 12, 13, 14])
  expect(portrait?.defaultMixDuration).toBe(10)
  expect(normalizeSpinePortrait(portrait)).toStrictEqual(portrait)
})

test.each([
  [{ mode: 'slot', slotName: 'mouth' }, undefined],
  [{ mode: 'slot', enabled: false }, { enabled: false }],
  [
    { mode: 'slot', slotName: ' m ', attachments: { a: ' x ', z: 'y' } },
    { mode: 'slot', slotName: 'm', attachments: { a: 'x' } },
  ],
  [
    { mode: 'animation', openAnimationName: 'talk' },
    { mode: 'animation', animations: {}, openAnimationName: 'talk' },
  ],
  [{ mode: 'animation' }, undefined],
])('lip sync %j', (raw, expected) => expect(normalizeSpineLipSync(raw)).toStrictEqual(expected))

test('the slot with most open shapes is the mouth; without one, animations are', () => {
  const animations = ['o', 'mouth/o', 'Mouth-Close', 'mouth_closed', 'eye_a']
  // "clip" passes as a mouth name because it contains "lip", but its one attachment is a closed
  // shape, so the slot cannot win.
  const shut = { name: 'clip', attachments: ['clip_shut'] }
  const slots = [
    shut,
    { name: 'lips', attachments: ['lips_open'] },
    { name: 'MouthA', attachments: ['m_A', 'm_い', 'm_closed'] },
  ]
  expect(detectSpineLipSync({ slots, animations })).toEqual({
    mode: 'slot',
    slotName: 'MouthA',
    attachments: { a: 'm_A', i: 'm_い', closed: 'm_closed' },
  })
  // "Mouth-Close" precedes "mouth_closed" and keeps the closed shape; "eye_a" has no mouth word,
  // and "o" has nothing before its shape.
  expect(detectSpineLipSync({ slots: [shut], animations })).toEqual({
    mode: 'animation',
    animations: { o: 'mouth/o', closed: 'Mouth-Close' },
  })
  expect(detectSpineLipSync({ slots: [shut], animations: ['o'] })).toBeUndefined()
})
