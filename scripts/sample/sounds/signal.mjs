/** Nothing in these sounds lies above 10 kHz, and the files stay small. */
export const SAMPLE_RATE = 22_050
export const TAU = 2 * Math.PI

/** @typedef {Float64Array} Signal Mono samples from -1 to 1. */

/** @type {(seconds: number) => number} */
export const toSamples = (seconds) => Math.round(seconds * SAMPLE_RATE)

/** @type {(seconds: number) => Signal} */
export const silence = (seconds) => new Float64Array(toSamples(seconds))

/** @type {(seconds: number, sampleAt: (time: number) => number) => Signal} */
export const render = (seconds, sampleAt) => silence(seconds).map((_, index) => sampleAt(index / SAMPLE_RATE))

/**
 * Adds a sound to a track. What runs past the track's end comes in at its start, which is what a loop needs.
 * @type {(track: Signal, sound: Signal, atSeconds: number, gain?: number) => void}
 */
export function mixInto(track, sound, atSeconds, gain = 1) {
  const start = toSamples(atSeconds) + track.length
  sound.forEach((sample, index) => {
    const position = (start + index) % track.length
    track[position] = (track[position] ?? 0) + sample * gain
  })
}

/**
 * Rises smoothly from 0 to 1 and stays there.
 * @type {(progress: number) => number}
 */
export const ease = (progress) => 0.5 - 0.5 * Math.cos(Math.PI * Math.min(1, Math.max(0, progress)))

/** @type {(signal: Signal, inSeconds: number, outSeconds: number) => Signal} */
export function fade(signal, inSeconds, outSeconds) {
  const [rise, fall] = [toSamples(inSeconds), toSamples(outSeconds)]
  return signal.map((sample, index) => sample * ease(index / rise) * ease((signal.length - 1 - index) / fall))
}

/** @type {(signal: Signal, peak: number) => Signal} */
export function normalize(signal, peak) {
  const gain = peak / signal.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0)
  return signal.map((sample) => sample * gain)
}

/**
 * Runs an effect twice round a loop and keeps the second pass, whose start already carries the tail of its end.
 * @type {(loop: Signal, effect: (signal: Signal) => Signal) => Signal}
 */
export function aroundLoop(loop, effect) {
  return effect(Float64Array.from([...loop, ...loop])).slice(loop.length)
}

/**
 * Moves a loop's seam back to the quietest spot nearby. Browsers resample a file as if silence surrounded it,
 * which would leave a tick where the seam is loud.
 * @type {(loop: Signal) => Signal}
 */
export function hideSeam(loop) {
  const loudnessAt = (/** @type {number} */ index) => Math.hypot(...loop.subarray(index - 3, index + 3))
  let seam = loop.length - 3
  for (let index = loop.length - toSamples(0.05); index < loop.length - 3; index++) {
    if (loudnessAt(index) < loudnessAt(seam)) seam = index
  }
  return Float64Array.from([...loop.subarray(seam), ...loop.subarray(0, seam)])
}

/**
 * Values from -1 to 1, the same for the same seed, so that making the sounds again changes no file.
 * @type {(seed: number) => () => number}
 */
export function createNoise(seed) {
  let state = seed
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) | 0
    return state / 2 ** 31
  }
}
