/*
 * Lays out small segments and compares the result with times worked out by hand. For the timeline
 * cases, members are wrapped into a segment and timed together, then reduced to start-end spans or
 * to the object keys they share. Small builders supply usable blocks, whose props a case can
 * override. The fades within a lifetime are checked directly, without a timeline.
 */
import { resolvePerformanceSegments } from '@engine/content/performance/segment'
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { expect, test } from 'vitest'
import type { PerformanceTimingOptions } from './block-timing'
import { resolvePerformanceLifetimeEnvelope } from './lifetime'
import { computePerformanceSegmentTiming } from './timeline'

/**
 * The start and end blocks make the members a real segment, so the range comes from the same
 * resolver that feeds the timing. The throw separates a broken setup from a wrong time.
 */
function timingOf(members: ChapterBlock[], options: PerformanceTimingOptions = {}) {
  const blocks = [block('performanceStart'), ...members, block('performanceEnd')]
  const [range] = resolvePerformanceSegments(blocks).segments
  if (!range) throw new Error('The blocks hold no segment.')
  return computePerformanceSegmentTiming(blocks, range, options)
}

const spans = (members: ChapterBlock[], options?: PerformanceTimingOptions) =>
  timingOf(members, options).entries.map(({ start, end }) => `${start}-${end}`)

const enters = (ms: number, props: BlockProps = {}) =>
  block('showCharacter', { characterId: 'ann', motionPreset: 'fade', motionDuration: ms, ...props })
/**
 * Duration is text here and a number in enters, so the cases cover both forms of authored value.
 */
const camera = (duration: string, props: BlockProps = {}) => block('camera', { zoom: '2', duration, ...props })
const sound = (props: BlockProps = {}) =>
  block('sound', { uri: 'rain.ogg', soundType: 'SE', soundId: 'rain', ...props })
const mask = (props: BlockProps = {}) => block('stageMask', { maskId: 'veil', enterDuration: '400', ...props })
/**
 * Without words only the moves of the speaker take time: 300 ms to enter, and another 300 when
 * keepCharacter is false.
 */
const silent = (props: BlockProps = {}) => block('dialogue', { characterId: 'ann', showCharacter: true, ...props })

// A placed member resets the point from which later ones follow. The entrance ends at 3000, but
// the camera placed at 1000 ends at 1500, so the next starts at 1500. A start of 2 after a member
// at 900 is raised to 900. An open-ended member gets its end last: the floating text passes the
// removal of "sign" at 100 and ends at the general removal at 200.
test.each<[string, ChapterBlock[], string[]]>([
  ['members follow one another', [enters(3000), camera('500')], ['0-3000', '3000-3500']],
  [
    'a member placed early takes the later ones along',
    [enters(3000), camera('500', { segmentStart: '1000' }), camera('100')],
    ['0-3000', '1000-1500', '1500-1600'],
  ],
  [
    'none starts before the one above it',
    [enters(100, { segmentStart: 900 }), camera('5', { segmentStart: 2 })],
    ['900-1000', '900-905'],
  ],
  [
    'a move without duration holds up nobody',
    [enters(300), camera('0'), camera('10')],
    ['0-300', '300-300', '300-310'],
  ],
  ['a short line stays long enough to be read', [textBlock('narration', '雨。'), camera('0')], ['0-1500', '1500-1500']],
  [
    'a long line stays by its length, in which no tag counts',
    [textBlock('dialogue', `一二三${cameraTag('near', { zoom: '2' })}四五六七[b]八九十[/b]`)],
    ['0-1800'],
  ],
  [
    'a hold counts, also the automatic one',
    [textBlock('narration', '雨。', { segmentHold: '700', segmentHoldAuto: true })],
    ['0-700'],
  ],
  ['a speaker without words enters and leaves', [silent({ keepCharacter: false })], ['0-600']],
  ['a speaker without words who stays', [silent({ showCharacter: 'true' })], ['0-300']],
  [
    'a sound lasts until it is stopped',
    [sound(), enters(2000), block('stopSound', { soundType: 'SE', soundId: 'rain' })],
    ['0-2000', '0-2000', '2000-2000'],
  ],
  [
    'another sound does not stop it',
    [sound(), enters(2000), sound({ soundId: 'bell' })],
    ['0-2000', '0-2000', '2000-2000'],
  ],
  [
    'a mask holds up the others while it enters',
    [mask({ segmentStart: 1000 }), camera('0')],
    ['1000-1400', '1400-1400'],
  ],
  ['a disabled mask is a removal', [mask({ disabled: true, exitDuration: 250 })], ['0-250']],
  ['a limited sound ends by itself', [sound({ segmentLifetime: 800 }), enters(2000)], ['0-800', '0-2000']],
  [
    'a text without an id is only hidden with all',
    [
      block('floatingText', { infinite: 'true' }),
      camera('100'),
      block('hideFloatingText', { floatingTextId: 'sign' }),
      camera('100'),
      block('hideFloatingText'),
    ],
    ['0-200', '0-100', '100-100', '100-200', '200-200'],
  ],
  [
    'an endless loop lasts as long as the segment',
    [block('animateSprite', { x: '9', duration: '5', loop: 'Infinity' }), camera('70')],
    ['0-70', '0-70'],
  ],
  ['a block that may not be there takes no time', [block('wait', { time: 900 }), camera('1')], ['0-0', '0-1']],
])('%s', (_, members, expected) => expect(spans(members)).toEqual(expected))

// The file length of 500 cuts the first sound short of its lifetime of 800. The second loops, so
// its file length is ignored and it runs to the end of the segment at 900, set by the entrance.
test('known media end when the file does, and then nothing else needs to end them', () => {
  const options = { getMediaDuration: () => 500 }
  const members = [sound({ segmentLifetime: 800 }), sound({ soundId: 'long', loop: true }), enters(900)]
  expect(spans(members, options)).toEqual(['0-500', '0-900', '0-900'])
  // The file ends at 500, before the lifetime would at 800, so autoEnd is false.
  expect(timingOf(members, options).entries[0]?.lifetime).toEqual({ autoEnd: false })
})

// Neither member takes part, yet both keep a start time, so memberStartTimes still lines up with
// the members. The duration stays 0 because the maximum over no entries starts from 0.
test('an empty segment takes no time, and every member has a place', () => {
  expect(timingOf([block('cmdDraft'), block('comment', { disabled: true })])).toMatchObject({
    entries: [],
    duration: 0,
    memberStartTimes: [0, 0],
  })
})

// Fades of 800 and 400 do not fit into 1000, so both shrink by 1000/1200 to 667 and 333, leaving
// no hold. A fade of 100 fits and leaves 900. Without a lifetime there is no envelope.
test.each([
  [
    { segmentLifetime: 1000, fadeDuration: '800', fadeOutDuration: '400' },
    { fadeIn: 667, hold: 0, fadeOut: 333 },
  ],
  [
    { segmentLifetime: 1000, fadeDuration: '100' },
    { fadeIn: 100, hold: 900, fadeOut: 0 },
  ],
  [{ fadeDuration: '100' }, null],
])('the fades of %j', (props, expected) => {
  const envelope = resolvePerformanceLifetimeEnvelope(sound(props))
  if (expected) expect(envelope).toMatchObject(expected)
  else expect(envelope).toBeNull()
})

/** The keys that the last member shares with each one before it. */
function sharedKeys(members: ChapterBlock[]): number[] {
  // Works on entries, not members, so every block passed in has to take part or the counts shift.
  const keys = timingOf(members).entries.map(({ objectKeys }) => objectKeys)
  const last = new Set(keys.at(-1))
  return keys.slice(0, -1).map((others) => others.filter((key) => last.has(key)).length)
}

// A shared key is what makes one member wait for another. The particle and the video are both
// called "snow", yet hiding the particles shares a key with the particle alone, so an id counts
// only within its kind.
test.each<[string, ChapterBlock[], number[]]>([
  [
    'a camera on a character waits for its entrance',
    [enters(1), camera('1', { objectTargetsJson: '[{"kind":"character","characterId":"ann"}]' })],
    [1],
  ],
  [
    'removing everybody waits for each of them',
    [enters(1), enters(1, { characterId: 'bob' }), block('removeCharacter', { characterId: 'all' })],
    [1, 1],
  ],
  [
    'hiding all effects waits for each of them',
    [
      block('particle', { effectId: 'snow', textureUri: 'a.png' }),
      block('video', { videoId: 'snow', uri: 'a.webm' }),
      block('particle', { mode: 'hide' }),
    ],
    [1, 0],
  ],
  [
    'the volume of a type waits for its sounds',
    [sound(), sound({ soundType: 'BGM', soundId: 'song' }), block('adjustVolume', { scope: 'type', soundType: 'SE' })],
    [1, 0],
  ],
  [
    'a mask over chosen objects',
    [
      enters(1),
      block('scene', {}),
      mask({ mode: 'clip', scope: 'selected', targetsJson: '[{"kind":"character","characterId":"ann"}]' }),
    ],
    [1, 0],
  ],
])('%s', (_, members, expected) => expect(sharedKeys(members)).toEqual(expected))
