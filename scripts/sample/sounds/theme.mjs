import { reverb } from './filters.mjs'
import { bass, musicBox, pad, softPiano } from './instruments.mjs'
import { aroundLoop, createNoise, hideSeam, mixInto, normalize, silence } from './signal.mjs'

const BEATS_PER_BAR = 3

/**
 * A slow waltz in D. A note lasts one beat unless its beats follow a colon.
 * @typedef {{ root: string, chord: string, tune: string, descant?: string }} Bar
 * @type {Bar[]}
 */
const SCORE = [
  // A question asked three times, over a bass that walks down the scale.
  { root: 'D3', chord: 'A3 D4 F#4', tune: 'A4:.5 D5:.5 F#5:1.5 G5:.5' },
  { root: 'C#3', chord: 'A3 E4 A4', tune: 'A5 E5:2' },
  { root: 'B2', chord: 'F#3 D4 F#4', tune: 'B4:.5 D5:.5 F#5:1.5 E5:.5' },
  { root: 'A2', chord: 'F#3 C#4 F#4', tune: 'F#5 C#5:2' },
  { root: 'G2', chord: 'G3 B3 D4', tune: 'B4:.5 D5:.5 B5:1.5 A5:.5' },
  { root: 'F#2', chord: 'A3 D4 F#4', tune: 'A5 F#5 D5' },
  { root: 'A2', chord: 'G3 A3 E4', tune: 'G5 F#5:.5 E5:.5 C#5' },
  { root: 'D3', chord: 'F#3 A3 D4', tune: 'D5:2 F#5:.5 A5:.5' },
  // The answer climbs, with a second voice below it; one minor chord is the light going.
  { root: 'G2', chord: 'G3 D4 F#4', tune: 'B5:1.5 C#6:.5 D6', descant: 'D5:2 B4' },
  { root: 'G2', chord: 'A3 C#4 E4', tune: 'C#6:1.5 B5:.5 A5', descant: 'E5:1.5 D5:.5 C#5' },
  { root: 'F#2', chord: 'A3 C#4 F#4', tune: 'A5 C#6 E6', descant: 'C#5 E5 A5' },
  { root: 'B2', chord: 'B3 D4 F#4', tune: 'D6:1.5 C#6:.5 B5', descant: 'F#5:1.5 E5:.5 D5' },
  { root: 'E2', chord: 'G3 B3 E4', tune: 'G5:.5 A5:.5 B5 D6', descant: 'B4 D5 E5' },
  { root: 'G2', chord: 'G3 A#3 D4', tune: 'A#5:1.5 A5:.5 G5', descant: 'D5:2 A#4' },
  { root: 'A2', chord: 'F#3 A3 D4', tune: 'F#5 A5 D5:.5 F#5:.5', descant: 'A4:3' },
  { root: 'A2', chord: 'G3 C#4 E4', tune: 'E5:3', descant: 'D5 C#5:2' },
]

/** Which note of the chord sounds on each half beat after the bass. */
const ARPEGGIO = [0, 1, 2, 1, 0]
const SCALE = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B']

export const makeTheme = () => playWaltz(SCORE, 80)

/** @type {(score: Bar[], beatsPerMinute: number) => import('./signal.mjs').Signal} As a loop. */
export function playWaltz(score, beatsPerMinute) {
  const beatSeconds = 60 / beatsPerMinute
  const barSeconds = beatSeconds * BEATS_PER_BAR
  const track = silence(score.length * barSeconds)
  const chance = createNoise(7)

  score.forEach(({ root, chord, tune, descant }, barIndex) => {
    const swell = 1 + 0.2 * Math.exp(-(((barIndex - 10.5) / 3) ** 2))

    /**
     * A little early or late, louder or softer, as a hand would play it.
     * @type {(instrument: import('./instruments.mjs').Instrument, note: string, beat: number, beats: number, gain: number) => void}
     */
    function play(instrument, note, beat, beats, gain) {
      const at = barIndex * barSeconds + beat * beatSeconds + 0.007 * (1 + chance())
      mixInto(track, instrument(frequencyOf(note), beats * beatSeconds), at, gain * swell * (1 + 0.08 * chance()))
    }

    const chordNotes = chord.split(' ')
    play(bass, root, 0, BEATS_PER_BAR, 0.42)
    for (const note of chordNotes) play(pad, note, 0, BEATS_PER_BAR, descant ? 0.11 : 0.08)
    ARPEGGIO.forEach((step, index) => {
      const beat = (index + 1) / 2
      play(softPiano, chordNotes[step] ?? root, beat, Math.min(1, BEATS_PER_BAR - beat), beat % 1 ? 0.22 : 0.28)
    })
    for (const { note, beat, beats } of readLine(tune)) play(musicBox, note, beat, beats, beats < 1 ? 0.62 : 0.78)
    for (const { note, beat, beats } of descant ? readLine(descant) : []) play(softPiano, note, beat, beats, 0.3)
  })

  const inHall = aroundLoop(track, (signal) => reverb(signal, { decaySeconds: 2.6, wet: 0.6 }))
  return hideSeam(normalize(inHall, 0.62))
}

/** @param {string} line */
function* readLine(line) {
  let beat = 0
  for (const entry of line.split(' ')) {
    const [note = '', beats = '1'] = entry.split(':')
    yield { note, beat, beats: Number(beats) }
    beat += Number(beats)
  }
}

/** @param {string} note Such as "F#5". */
function frequencyOf(note) {
  const semitonesFromA = SCALE.indexOf(note.slice(0, -1)) - SCALE.indexOf('A')
  return 440 * 2 ** (Number(note.at(-1)) - 4 + semitonesFromA / 12)
}
