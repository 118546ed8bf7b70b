/*
 * Checks a clip's way from authored data to sampled values. The first group covers reading:
 * defaults, bounds, dropping and order. The second covers the playback form, where muted items are
 * gone and camera work has been moved to its chosen targets. The last table samples one track at
 * several times. Clips without a duration get 3000, and many expected numbers follow from that.
 */
import { hostileInputFaults } from '@engine/testing/probes/hostile-input'
import { describe, expect, test } from 'vitest'
import { normalizeStageAnimationClip, parseStageAnimationClip } from './clip'
import {
  normalizeStageAnimationClipForPlayback,
  stageAnimationRequiresSceneSpriteMaterialization,
} from './clip-playback'
import { sampleStageAnimationTrack } from './clip-sampling'

const camera = { kind: 'camera' }
const scene = { kind: 'scene', sceneId: 'harbour' }
const layer = (sceneId: string, layerId: string) => ({ kind: 'sceneLayer', sceneId, layerId })
const character = (characterId: string) => ({ kind: 'character', characterId })
const keyframes = [{ id: 'k', time: 1000, value: 2 }]

describe('reading a clip', () => {
  // Leaves out ids and most fields on purpose, and uses padded and textual values, so that
  // defaults and generated ids take part in the tests that use it.
  const authored = {
    tracks: [{ target: character('mio'), property: ' x ', valueMode: 'cameraRelative', keyframes: [{ value: '3' }] }],
    events: [
      { type: 'sceneCue', sceneId: 'harbour', time: 40, layers: [{ uri: 'sea.png' }], lighting: {} },
      { type: 'particleCue', muted: true },
      { type: 'audioCue' },
      { type: 'objectShake', target: scene },
      { type: 'cameraPatch', patch: { speedLinesMode: 'vertical' } },
    ],
    cameraTarget: { targets: ['scene'] },
  }

  // Broken JSON, a list and a bare number must all end up like an empty record instead of
  // throwing.
  test.each([['{}'], ['{'], ['[]'], [7]])('an empty record gives the defaults: %s', (value) =>
    expect(parseStageAnimationClip(value)).toStrictEqual({ version: 1, duration: 3000, tracks: [], events: [] }),
  )

  test('normalising twice changes nothing', () => {
    const clip = normalizeStageAnimationClip(authored)
    // Without these counts, a reader that dropped everything would pass the next check too.
    expect([clip.tracks.length, clip.events.length]).toEqual([1, 5])
    // JSON loses undefined members and the strict comparison notices them, so this also proves
    // that a normalised clip has none. Ids generated by the first pass must survive the second.
    expect(normalizeStageAnimationClip(JSON.parse(JSON.stringify(clip)))).toStrictEqual(clip)
  })

  test('wrong types and hostile keys do no harm', () => {
    expect(hostileInputFaults(normalizeStageAnimationClip, normalizeStageAnimationClip(authored))).toEqual([])
  })

  // Null gives 1 and not the default, which is what unreadable text falls back to. The result is a
  // whole number, capped at 600000.
  test.each([
    ['5000', 5000],
    [null, 1],
    [700000, 600000],
    ['long', 3000],
    [2.5, 3],
  ])('a duration of %s is %d', (duration, expected) =>
    expect(normalizeStageAnimationClip({ duration }).duration).toBe(expected),
  )

  // The same property can be allowed for one kind and refused for another. `constructor` is there
  // because every plain object inherits that name, and it must not pass as a property.
  test.each([
    [camera, 'focalDistance', true],
    [camera, 'shakeOffsetX', false],
    [camera, 'x', false],
    [scene, 'scaleY', false],
    [scene, 'blurAmount', true],
    [character('mio'), 'zoom', false],
    [character('mio'), 'constructor', false],
  ])('%j may animate %s: %s', (target, property, isKept) =>
    expect(normalizeStageAnimationClip({ tracks: [{ target, property }] }).tracks).toHaveLength(isKept ? 1 : 0),
  )

  test('keyframes are bounded, sorted stably, and dropped without a value', () => {
    // The first entry is bounded to 3000 before sorting and therefore ends up last. The two at
    // time 5 must keep their order.
    const authored = [{ time: 9999, value: 1 }, { time: 5, value: 2 }, { time: 5, value: 3 }, { value: 'far' }]
    const [track] = normalizeStageAnimationClip({
      tracks: [{ target: camera, property: 'zoom', keyframes: authored }],
    }).tracks
    expect(track?.keyframes.map(({ time, value }) => [time, value])).toEqual([
      [5, 2],
      [5, 3],
      [3000, 1],
    ])
  })

  // In the second row the duplicate collapses and the scene is of the wrong kind, which leaves one
  // object and no list. In the third the list stands without `mio`, the track's own target.
  test.each([
    [[character('ren')], undefined],
    [[character('ren'), character('ren'), scene], undefined],
    [
      [character('ren'), character('aoi')],
      [character('ren'), character('aoi')],
    ],
  ])('a track keeps its list only for two objects: %j', (targets, expected) =>
    expect(
      normalizeStageAnimationClip({ tracks: [{ target: character('mio'), targets, property: 'x' }] }).tracks[0]
        ?.targets,
    ).toEqual(expected),
  )

  test('unusable events are dropped, and cues end with the clip or the next scene', () => {
    // The first three are unusable, and the rest are written in reverse order of time.
    const { events } = normalizeStageAnimationClip({
      events: [
        { type: 'cameraPatch', patch: { zoom: 2 } },
        { type: 'objectShake', target: camera },
        { type: 'sceneCue', sceneId: ' ' },
        { id: 'snow', type: 'particleCue', time: 2800 },
        { type: 'audioCue', time: 2000, soundType: 'BGS' },
        { type: 'sceneCue', sceneId: 'b', time: 1800, duration: 5000 },
        { type: 'sceneCue', sceneId: 'a', time: 1000, duration: 2000 },
      ],
    })
    // Matching an array also compares its length, so the three dropped events are covered. Stack
    // orders 3 and 4 are authored positions with dropped entries counted. The sound's default of
    // 1500 is cut to the 1000 left after 2000, and the particles' default of 1000 to the 200 left
    // after 2800.
    expect(events).toMatchObject([
      { sceneId: 'a', duration: 800 },
      { sceneId: 'b', duration: 1200 },
      { soundType: 'BGM', duration: 1000, stackOrder: 4 },
      { effectId: 'snow', duration: 200, fadeInDuration: 200, stackOrder: 3 },
    ])
  })
})

describe('the playback form', () => {
  // The patch carries both a scope and a colour tone, so the tests can tell that the scope is
  // removed and the rest stays.
  const cameraWork = {
    tracks: [{ id: 'z', target: camera, property: 'zoom', keyframes }],
    events: [
      { id: 's', type: 'cameraShake' },
      { id: 'p', type: 'cameraPatch', time: 100, patch: { targets: ['scene'], colorToneMode: 'sepia' } },
    ],
  }
  // Builds a new object per call, since playback forms are remembered by object.
  const aimedAt = (cameraTarget: object) => normalizeStageAnimationClipForPlayback({ ...cameraWork, cameraTarget })

  test('is made once per clip, and muted cues cut nothing short', () => {
    // If the muted cue at 100 took part, it would cut the first one from 900 to 100.
    const clip = {
      events: [
        { type: 'sceneCue', sceneId: 'a', duration: 900 },
        { type: 'sceneCue', sceneId: 'b', time: 100, muted: true },
      ],
    }
    const form = normalizeStageAnimationClipForPlayback(clip)
    expect(form.events).toMatchObject([{ duration: 900 }])
    // Identity, not equality: the second call must return the remembered object.
    expect(normalizeStageAnimationClipForPlayback(clip)).toBe(form)
  })

  // The second setting does name a scene, but a pending selection outranks it.
  test.each([{ targets: [] }, { targets: ['scene'], objectTargets: [scene], selectionPending: true }])(
    '%j keeps no camera work',
    (setting) => expect(aimedAt(setting)).toMatchObject({ tracks: [], events: [] }),
  )

  test('camera work on characters becomes relative work on them, without their portraits', () => {
    const targets = [character('mio'), character('ren')]
    const { tracks, events } = aimedAt({
      objectTargets: [{ ...character('mio'), assetPath: 'mio.png' }, character('ren')],
    })
    // Both characters share one group, hence index 0 throughout, and a zoom needs one track per
    // scale axis.
    expect(tracks).toMatchObject(
      ['scaleX', 'scaleY'].map((property) => ({
        id: `z-object-0-${property}`,
        property,
        valueMode: 'cameraRelative',
        keyframes: [{ id: `k-object-0-${property}` }],
      })),
    )
    // The amplitude is the reading default, which shows that events are normalised before they are
    // redirected.
    expect(events[0]).toMatchObject({ id: 's-object-0', type: 'objectShake', amplitude: 8, targets })
    expect(events[1]).toStrictEqual({
      id: 'p-object-0',
      type: 'objectCameraPatch',
      time: 100,
      target: targets[0],
      targets,
      patch: { colorToneMode: 'sepia' },
    })
  })

  test('scene layers are grouped by scene, and a scene zooms by one track', () => {
    const { tracks } = aimedAt({ objectTargets: [layer('a', '1'), scene, layer('b', '1'), layer('a', '2')] })
    // Groups are numbered by first appearance: the two layers of `a`, then the scene, then `b`. A
    // group of one has no list, which the fallback counts as 1.
    expect(tracks.map(({ id, targets }) => `${id} ${targets?.length ?? 1}`)).toEqual([
      'z-object-0-scaleX 2',
      'z-object-0-scaleY 2',
      'z-object-1-scaleX 1',
      'z-object-2-scaleX 1',
      'z-object-2-scaleY 1',
    ])
    // Work on a scene is never camera-relative, and the member must be absent, not merely
    // undefined.
    expect(tracks[2]).not.toHaveProperty('valueMode')
  })

  test('stage layers become the scope of the opening patch, which is added when there is none', () => {
    const { events } = aimedAt({ targets: ['characters'] })
    // The shake and the added patch are both at 0; the patch is appended before the stable sort
    // and so comes second.
    expect(events.map((event) => [event.id, 'patch' in event && event.patch])).toEqual([
      ['s', false],
      ['camera-target-scope', { targets: ['characters'] }],
      ['p', { colorToneMode: 'sepia' }],
    ])
    // At time 0 the patch itself opens the clip, so its scope is replaced and no event is added.
    const opened = { events: [{ ...cameraWork.events[1], time: 0 }], cameraTarget: { targets: ['characters'] } }
    expect(normalizeStageAnimationClipForPlayback(opened).events).toMatchObject([
      { id: 'p', patch: { targets: ['characters'] } },
    ])
  })

  // The default shake lasts 300. Begun at 2900 it is still running at 3000, but begun at 2700 it
  // has just ended, as the end is exclusive.
  test.each([
    [{ tracks: [{ target: layer('a', '1'), property: 'x', keyframes }] }, true],
    [{ tracks: [{ target: layer('a', '1'), property: 'blurAmount', keyframes }] }, false],
    [{ events: [{ type: 'objectShake', target: scene, time: 2900 }] }, true],
    [{ events: [{ type: 'objectShake', target: scene, time: 2700 }] }, false],
    [{ events: [{ type: 'objectShake', target: character('mio'), time: 2900 }] }, false],
  ])('%j needs scene sprites at its end: %s', (clip, expected) =>
    expect(stageAnimationRequiresSceneSpriteMaterialization(normalizeStageAnimationClip(clip), 3000)).toBe(expected),
  )
})

// The base value is 0. At 900, a track live since 800 is halfway to the keyframe at 1000, giving
// 5; one live since 1200 started after that keyframe and takes its 10 at once. At 700, before its
// start at 800, it still has the base value.
test.each([
  [0, 0, 0],
  [500, 0, 5],
  [1000, 0, 10],
  [1500, 0, 12.5],
  [2500, 0, 20],
  [700, 800, 0],
  [900, 800, 5],
  [900, 1200, 10],
])('at %d a track live since %d is %d', (time, startTime, expected) => {
  // A keyframe's easing shapes the way towards it: at 1500 the second one's ease-in has covered a
  // quarter of the step from 10 to 20, giving 12.5.
  const frames = [
    { id: 'a', time: 1000, value: 10, easing: 'linear' } as const,
    { id: 'b', time: 2000, value: 20, easing: 'easeIn' } as const,
  ]
  expect(sampleStageAnimationTrack({ keyframes: frames }, time, 0, startTime)).toBeCloseTo(expected)
})
