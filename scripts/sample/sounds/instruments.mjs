import { fade, render, SAMPLE_RATE, TAU } from './signal.mjs'

/** @typedef {import('./signal.mjs').Signal} Signal */
/** @typedef {[ratio: number, level: number, decaySeconds: number]} Overtone */
/** @typedef {(frequencyHz: number, seconds: number) => Signal} Instrument */

/**
 * A struck body: sine waves that each die away at a pace of their own.
 * @type {(frequencyHz: number, overtones: Overtone[], seconds: number) => Signal}
 */
export function strike(frequencyHz, overtones, seconds) {
  // One above half the sample rate would come back as a wrong note.
  const audible = overtones.filter(([ratio]) => ratio * frequencyHz < SAMPLE_RATE * 0.45)
  return render(seconds, (time) =>
    audible.reduce(
      (sum, [ratio, level, decay]) =>
        sum + level * Math.exp(-time / decay) * Math.sin(TAU * ratio * frequencyHz * time),
      0,
    ),
  )
}

/**
 * The short overtone at 6.27 is that of a steel tooth fixed at one end.
 * @type {Overtone[]}
 */
const TOOTH = [
  [1, 0.8, 0.85],
  [1.002, 0.2, 1.2],
  [2, 0.2, 0.45],
  [3, 0.07, 0.25],
  [4, 0.05, 0.16],
  [6.27, 0.1, 0.05],
]

/** @type {Instrument} */
export const musicBox = (frequencyHz, seconds) => fade(strike(frequencyHz, TOOTH, seconds + 1), 0.002, 1)

/**
 * Two strings, tuned a hair apart. Their stiffness stretches the overtones.
 * @type {Overtone[]}
 */
const STRINGS = [1, 2, 3, 4, 5, 6, 7].flatMap((order) => {
  const ratio = order * Math.sqrt(1 + 0.0003 * (order ** 2 - 1))
  const level = order ** -1.7
  return [
    [ratio, level * 0.65, 0.6 / Math.sqrt(order)],
    [ratio * 1.0009, level * 0.35, 2.2 / order],
  ]
})

/** @type {Instrument} */
export const softPiano = (frequencyHz, seconds) => fade(strike(frequencyHz, STRINGS, seconds + 0.3), 0.006, 0.35)

/** @type {Overtone[]} */
const CHOIR = [0.9965, 1, 1.003].flatMap((detune) => {
  const level = detune === 1 ? 0.5 : 0.25
  return [1, 2, 3, 4].map((order) => [order * detune, level / order ** 2, Infinity])
})

/** @type {Instrument} */
export const pad = (frequencyHz, seconds) => fade(strike(frequencyHz, CHOIR, seconds + 0.6), 0.8, 0.9)

/**
 * Small speakers play only the overtones.
 * @type {Overtone[]}
 */
const LOW_STRING = [
  [1, 1, 1.8],
  [2, 0.45, 1.1],
  [3, 0.16, 0.6],
]

/** @type {Instrument} */
export const bass = (frequencyHz, seconds) => fade(strike(frequencyHz, LOW_STRING, seconds + 0.1), 0.02, 0.3)
