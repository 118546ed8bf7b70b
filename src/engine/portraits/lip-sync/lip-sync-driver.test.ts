/*
 * Checks how glyphs become mouth shapes and how a driver times them, first one glyph and one
 * phrase at a time, then through LipSyncDriver. Typed lines run on a hand-set clock, voiced lines
 * on sketched envelopes. The Han readings live in one module-wide table, so they are fetched
 * before any case runs.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { LipSyncEnvelope } from './envelope'
import { lipSyncGlyphShape, lipSyncPhrases } from './glyph-shapes'
import { fetchHanShapes } from './han-shapes'
import { LipSyncDriver } from './lip-sync-driver'

beforeAll(() => fetchHanShapes())

// The rejection is caught before the table is assigned, so the readings from beforeAll stay in
// place for the cases below.
test('readings that cannot be fetched keep no portrait from showing', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await fetchHanShapes(() => Promise.reject(new Error('offline')))
  expect(warn).toHaveBeenCalledOnce()
})

/** One character of the sketch is 100 ms: "#" voiced, "." silent. */
function voice(sketch: string): LipSyncEnvelope {
  const values = Float32Array.from({ length: sketch.length * 10 }, (_, at) =>
    Number(sketch[Math.floor(at / 10)] === '#'),
  )
  return { frameMs: 10, values }
}

test.each([
  ['かキｸげぽ', true, 'a i u e o'],
  ['んッー、♪ ', true, 'closed closed hold pause pause pause'],
  ['好你书的我水六女', false, 'a i u e o i u u'],
  ['好x한𠮷', true, 'open open open open'],
  ['x한𠮷', false, 'open open open'],
])('the shapes of %s', (text, japaneseLine, shapes) => {
  expect([...text].map((glyph) => lipSyncGlyphShape(glyph, { japaneseLine })).join(' ')).toBe(shapes)
})

// The "le" of "little" keeps its e and gives two syllables, while "time" loses its e and gives
// one. "hm" has no vowel group but still counts as one, and resets the held shape, so the hold
// after it is open.
test.each([
  [[...'「はい、そう……」'], ['a i', 'o u']],
  [[...'あんー'], ['a closed a']],
  [['あ', '', ' ', 'い'], ['a i']],
  [[...'Hello time, little café'], ['open open open', 'open open open open']],
  [[...'あhmー'], ['a open open']],
])('the phrases of %j', (glyphs, phrases) => {
  expect(lipSyncPhrases(glyphs, true).map((phrase) => phrase.join(' '))).toEqual(phrases)
})

// With 220 ms beats and a ratio of 0.6 the mouth is open for the first 132 ms. Glyphs typed within
// a beat compete for one queued place, where the latest wins unless a pause is there already. An
// undefined shape means that no beat runs.
test.each<[string, Record<number, string>, Record<number, string | undefined>]>([
  ['one glyph is one beat', { 0: 'あ' }, { 0: 'a', 131: 'a', 132: 'closed', 219: 'closed', 220: undefined }],
  ['the last glyph of a beat makes the next', { 0: 'あ', 50: 'い', 90: 'う' }, { 100: 'a', 220: 'u', 440: undefined }],
  ['a pause is not displaced', { 0: 'あ', 50: '、', 90: 'う' }, { 220: 'closed', 440: undefined }],
  ['a picture is a pause', { 0: '' }, { 0: 'closed' }],
  ['a hold outlasts a pause', { 0: 'お', 300: '、', 600: 'ー' }, { 600: 'o' }],
  ['a hold repeats a closed mouth', { 0: 'あ', 300: 'ん', 600: 'ー' }, { 600: 'closed' }],
  ['a glyph after a rest starts a beat of its own', { 0: 'あ', 500: 'え' }, { 499: undefined, 630: 'e' }],
])('typing: %s', (_, typed, shapes) => {
  let nowMs = 0
  const driver = new LipSyncDriver(() => nowMs)
  for (const [time, glyph] of Object.entries(typed)) {
    nowMs = Number(time)
    driver.recordGlyph(glyph)
  }
  // All glyphs are recorded by now, but events later than the clock are ignored, so it may be set
  // back to sample earlier moments.
  for (const [time, shape] of Object.entries(shapes)) {
    nowMs = Number(time)
    const expected = shape ? { shape, openness: shape === 'closed' ? 0 : 1 } : null
    expect(driver.sample({ beatMs: 220, openRatio: 0.6 }), `at ${time} ms`).toEqual(expected)
  }
})

// Equal counts pair each phrase with a segment; otherwise syllables are shared out by voiced time.
// In "###..#" four syllables over 400 voiced ms put three in the first 300 ms and one at 500.
test.each([
  ['a phrase for each segment', 'あ、いうえ', '##..###', '0a 400i 500u 600e'],
  ['two phrases in one breath', 'あ、いうえ', '.####', '100a 200i 300u 400e'],
  ['a consonant is no pause', 'あ、いうえ', '#.##', '0a 100i 200u 300e'],
  ['more segments than phrases', 'あいうえ', '###..#', '0a 100i 200u 500e'],
  ['a segment without a syllable', 'あ', '#..#', '0a 300closed'],
  ['a silent voice', 'あ', '...', undefined],
  ['a line without syllables', '……', '###', undefined],
])('aligning %s', (_, text, sketch, expected) => {
  const driver = new LipSyncDriver()
  driver.setLineGlyphs([...text])
  const track = driver.voiceTrack('voice.ogg', voice(sketch))
  expect(track?.events.map(({ timeMs, shape }) => timeMs + shape).join(' ')).toBe(expected)
})

test('a voice is aligned once for a line, and anew for the next', () => {
  const driver = new LipSyncDriver()
  const envelope = voice('##..')
  // beginLine clears the glyphs, so they must be set after it.
  const say = (text: string) => {
    driver.beginLine(text)
    driver.setLineGlyphs([...text])
    return [50, 150, 300].map((positionMs) => driver.sampleVoice('voice.ogg', envelope, positionMs))
  }
  expect(say('你好')).toEqual([
    { openness: 1, shape: 'i' },
    { openness: 1, shape: 'a' },
    { openness: 0, shape: 'a' },
  ])
  expect(driver.voiceTrack('voice.ogg', envelope)).toBe(driver.voiceTrack('voice.ogg', envelope))
  expect(say('好き').map(({ shape }) => shape)).toEqual(['open', 'i', 'i'])
  expect(say('……')[0]).toEqual({ openness: 1, shape: 'open' })
})
