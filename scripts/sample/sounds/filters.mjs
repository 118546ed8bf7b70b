import { SAMPLE_RATE, TAU, toSamples } from './signal.mjs'

/** @typedef {import('./signal.mjs').Signal} Signal */

/** @type {() => (sample: number, cutoffHz: number) => number} */
export function createLowPass() {
  let level = 0
  return (sample, cutoffHz) => {
    level += (sample - level) * (1 - Math.exp((-TAU * cutoffHz) / SAMPLE_RATE))
    return level
  }
}

/** @type {() => (sample: number, cutoffHz: number) => number} */
export function createHighPass() {
  const lowPass = createLowPass()
  return (sample, cutoffHz) => sample - lowPass(sample, cutoffHz)
}

/**
 * Rings at one frequency and lets lower ones pass unchanged, as a cavity of the mouth does.
 * @type {() => (sample: number, frequencyHz: number, bandwidthHz: number) => number}
 */
export function createResonator() {
  let last = 0
  let beforeLast = 0
  return (sample, frequencyHz, bandwidthHz) => {
    const radius = Math.exp((-Math.PI * bandwidthHz) / SAMPLE_RATE)
    const feedback = 2 * radius * Math.cos((TAU * frequencyHz) / SAMPLE_RATE)
    const output = (1 - feedback + radius ** 2) * sample + feedback * last - radius ** 2 * beforeLast
    beforeLast = last
    last = output
    return output
  }
}

/** No two share a rhythm, or the echoes would ring at a pitch. */
const ECHO_SECONDS = [0.0297, 0.0371, 0.0411, 0.0437, 0.0503, 0.0569, 0.0631, 0.0719]
const DIFFUSION_SECONDS = [0.0126, 0.0101, 0.0077, 0.0051]
const WALL_CUTOFF_HZ = 3800

/**
 * Adds a room whose echo falls by 60 dB in `decaySeconds`.
 * @type {(signal: Signal, room: { decaySeconds: number, wet: number }) => Signal}
 */
export function reverb(signal, { decaySeconds, wet }) {
  const echoes = ECHO_SECONDS.map((seconds) => createEcho(seconds, 0.001 ** (seconds / decaySeconds)))
  const diffusers = DIFFUSION_SECONDS.map(createDiffuser)
  const highPass = createHighPass()
  return signal.map((dry) => {
    // Bass in the echo only muddies it.
    const sent = highPass(dry, 220)
    const echoed = echoes.reduce((sum, echo) => sum + echo(sent), 0) / echoes.length
    return dry + wet * diffusers.reduce((sample, diffuse) => diffuse(sample), echoed)
  })
}

/** @type {(seconds: number, feedback: number) => (sample: number) => number} */
function createEcho(seconds, feedback) {
  const lowPass = createLowPass()
  const line = createDelayLine(seconds)
  return (sample) => {
    const delayed = line.read()
    line.write(sample + lowPass(delayed, WALL_CUTOFF_HZ) * feedback)
    return delayed
  }
}

/** @type {(seconds: number) => (sample: number) => number} */
function createDiffuser(seconds) {
  const line = createDelayLine(seconds)
  return (sample) => {
    const delayed = line.read()
    const fed = sample + delayed * 0.6
    line.write(fed)
    return delayed - fed * 0.6
  }
}

/** @type {(seconds: number) => { read(): number, write(sample: number): void }} */
function createDelayLine(seconds) {
  const samples = new Float64Array(toSamples(seconds))
  let position = 0
  return {
    read: () => samples[position] ?? 0,
    write(sample) {
      samples[position] = sample
      position = (position + 1) % samples.length
    },
  }
}
