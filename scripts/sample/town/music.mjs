import { playWaltz } from '../sounds/theme.mjs'

/** @import { Bar } from '../sounds/theme.mjs' */

/** @type {Bar[]} A morning with errands to run. */
const ERRANDS = [
  { root: 'G2', chord: 'B3 D4 G4', tune: 'B5:1.5 A5:.5 G5' },
  { root: 'E2', chord: 'G3 B3 E4', tune: 'G5:1.5 F#5:.5 E5' },
  { root: 'C3', chord: 'G3 C4 E4', tune: 'E5 G5 C6' },
  { root: 'D3', chord: 'F#3 A3 D4', tune: 'B5:.5 A5:2.5' },
  { root: 'G2', chord: 'B3 D4 G4', tune: 'B5:1.5 C6:.5 D6' },
  { root: 'E2', chord: 'G3 B3 E4', tune: 'B5:1.5 A5:.5 G5' },
  { root: 'A2', chord: 'A3 C4 E4', tune: 'A5 C6:.5 B5:.5 A5' },
  { root: 'D3', chord: 'F#3 C4 D4', tune: 'F#5 A5 D5' },
  { root: 'C3', chord: 'G3 C4 E4', tune: 'E6:1.5 D6:.5 C6', descant: 'G5:2 E5' },
  { root: 'B2', chord: 'G3 B3 D4', tune: 'D6:1.5 C6:.5 B5', descant: 'G5:2 D5' },
  { root: 'A2', chord: 'A3 C4 E4', tune: 'C6:1.5 B5:.5 A5', descant: 'E5:2 C5' },
  { root: 'G2', chord: 'G3 B3 D4', tune: 'B5 G5:2', descant: 'D5:3' },
  { root: 'C3', chord: 'G3 C4 E4', tune: 'G5 C6 E6', descant: 'E5:3' },
  { root: 'D3', chord: 'F#3 A3 C4', tune: 'F#6:1.5 E6:.5 D6', descant: 'A5:3' },
  { root: 'G2', chord: 'B3 D4 G4', tune: 'D6 B5 G5' },
  { root: 'G2', chord: 'B3 D4 G4', tune: 'G5:3' },
]

/** @type {Bar[]} Somebody has time for a talk. */
const COMPANY = [
  { root: 'F2', chord: 'A3 C4 F4', tune: 'A4:.5 C5:.5 F5:2' },
  { root: 'D3', chord: 'F3 A3 D4', tune: 'E5:.5 F5:.5 D5:2' },
  { root: 'A#2', chord: 'F3 A#3 D4', tune: 'D5 F5 A#5' },
  { root: 'C3', chord: 'E3 G3 C4', tune: 'A5:.5 G5:1.5 E5' },
  { root: 'F2', chord: 'A3 C4 F4', tune: 'A5:1.5 G5:.5 F5' },
  { root: 'A2', chord: 'A3 C4 E4', tune: 'E5 C5 A4' },
  { root: 'A#2', chord: 'A#3 D4 F4', tune: 'D5:1.5 F5:.5 G5' },
  { root: 'C3', chord: 'G3 A#3 E4', tune: 'E5:2 C5' },
  { root: 'D3', chord: 'A3 D4 F4', tune: 'F5 A5 D6', descant: 'D5:3' },
  { root: 'A#2', chord: 'A#3 D4 F4', tune: 'C6:1.5 A#5:.5 A5', descant: 'F5:2 D5' },
  { root: 'C3', chord: 'G3 A#3 E4', tune: 'G5 A#5 E5', descant: 'E5:2 C5' },
  { root: 'F2', chord: 'A3 C4 F4', tune: 'F5:3' },
]

/** @type {Bar[]} The lamp over the desk is on. */
const LATE_LAMP = [
  { root: 'C3', chord: 'G3 C4 E4', tune: 'E5 G5:2' },
  { root: 'A2', chord: 'A3 C4 E4', tune: 'C5 E5:2' },
  { root: 'F2', chord: 'A3 C4 F4', tune: 'A5 G5 F5' },
  { root: 'G2', chord: 'G3 B3 D4', tune: 'D5:3' },
  { root: 'C3', chord: 'G3 C4 E4', tune: 'E5:.5 F5:.5 G5 C6' },
  { root: 'E2', chord: 'G3 B3 E4', tune: 'B5 G5:2' },
  { root: 'F2', chord: 'A3 C4 F4', tune: 'A5:1.5 G5:.5 E5' },
  { root: 'G2', chord: 'G3 B3 F4', tune: 'D5:2 G4' },
  { root: 'A2', chord: 'A3 C4 E4', tune: 'C6:1.5 B5:.5 A5', descant: 'E5:3' },
  { root: 'F2', chord: 'A3 C4 F4', tune: 'F5 A5 G5', descant: 'C5:3' },
  { root: 'G2', chord: 'G3 B3 F4', tune: 'E5:.5 D5:1.5 B4' },
  { root: 'C3', chord: 'G3 C4 E4', tune: 'C5:3' },
]

/** By file, made when asked for. */
export const TRACKS = {
  'bgm/errands.wav': () => playWaltz(ERRANDS, 138),
  'bgm/company.wav': () => playWaltz(COMPANY, 104),
  'bgm/late-lamp.wav': () => playWaltz(LATE_LAMP, 92),
}
