import { createLowPass, createResonator, reverb } from './filters.mjs'
import { strike } from './instruments.mjs'
import { createNoise, fade, mixInto, normalize, render, SAMPLE_RATE, silence } from './signal.mjs'

/** @typedef {import('./instruments.mjs').Overtone} Overtone */

const SECONDS = 2.4
const BELL_HZ = 1760

/**
 * No bell is quite round: its tones come in close pairs, which shimmer.
 * @type {Overtone[]}
 */
const BRASS = [
  [1, 0.7, 0.42],
  [1.004, 0.4, 0.5],
  [2.32, 0.45, 0.24],
  [2.329, 0.25, 0.26],
  [3.86, 0.25, 0.12],
  [5.21, 0.12, 0.06],
]

/** @type {Overtone[]} */
const WOOD = [
  [1, 1, 0.06],
  [1.9, 0.7, 0.04],
  [3.3, 0.45, 0.025],
  [5.7, 0.25, 0.015],
]

/** The clapper hits again and again as the bell swings out on its spring. */
const CLAPPER_HITS = [
  { at: 0.24, force: 1 },
  { at: 0.35, force: 0.6 },
  { at: 0.49, force: 0.8 },
  { at: 0.61, force: 0.4 },
  { at: 0.77, force: 0.42 },
  { at: 0.95, force: 0.2 },
]

/** A shop door: latch, hinge, the bell above it, and the door falling shut. */
export function makeDoor() {
  const track = silence(SECONDS)
  const noise = createNoise(3)
  mixInto(track, knock(noise, 620), 0.02, 0.35)
  mixInto(track, knock(noise, 410), 0.1, 0.45)
  mixInto(track, creak(noise), 0.14, 0.12)
  for (const { at, force } of CLAPPER_HITS) {
    mixInto(track, fade(strike(BELL_HZ, BRASS, SECONDS - at), 0.001, 0.3), at, 0.4 * force)
  }
  mixInto(track, knock(noise, 105), 1.38, 0.6)
  mixInto(track, knock(noise, 560), 1.42, 0.22)
  return normalize(fade(reverb(track, { decaySeconds: 0.6, wet: 0.5 }), 0.005, 0.4), 0.6)
}

/** @type {(noise: () => number, frequencyHz: number) => import('./signal.mjs').Signal} */
function knock(noise, frequencyHz) {
  const lowPass = createLowPass()
  const sound = strike(frequencyHz, WOOD, 0.3)
  const contact = render(0.1, (time) => 2 * Math.exp(-time / 0.012) * lowPass(noise(), frequencyHz * 5))
  mixInto(sound, contact, 0)
  return fade(sound, 0.001, 0.1)
}

/**
 * A hinge sticks and slips, faster as the door gathers speed.
 * @param {() => number} noise
 */
function creak(noise) {
  const [low, high] = [createResonator(), createResonator()]
  let tension = 0
  const slips = render(0.6, (time) => {
    tension += (70 + 220 * time + 300 * noise()) / SAMPLE_RATE
    const slip = tension >= 1 ? 1 : 0
    tension -= slip
    return low(slip, 640, 70) + 0.4 * high(slip, 1310, 110)
  })
  return normalize(fade(slips, 0.15, 0.3), 1)
}
