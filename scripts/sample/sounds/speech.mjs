import { createHighPass, createLowPass, createResonator, reverb } from './filters.mjs'
import { createNoise, ease, fade, normalize, render, SAMPLE_RATE, TAU } from './signal.mjs'

/** @typedef {{ f1: number, f2: number, f3: number, voice: number, breath: number }} Mouth */

/** The three lowest resonances of a young woman's mouth in Hz, and how much tone and air pass through it. */
const MOUTHS = {
  a: { f1: 920, f2: 1450, f3: 2950, voice: 1, breath: 0.05 },
  e: { f1: 600, f2: 1380, f3: 2950, voice: 0.95, breath: 0.05 },
  i: { f1: 350, f2: 2750, f3: 3400, voice: 0.75, breath: 0.05 },
  o: { f1: 560, f2: 950, f3: 2900, voice: 0.85, breath: 0.05 },
  u: { f1: 390, f2: 800, f3: 2800, voice: 0.7, breath: 0.04 },
  ê: { f1: 560, f2: 2250, f3: 3050, voice: 0.9, breath: 0.05 },
  l: { f1: 380, f2: 1600, f3: 3100, voice: 0.45, breath: 0.02 },
  n: { f1: 280, f2: 1750, f3: 2900, voice: 0.35, breath: 0 },
  ng: { f1: 290, f2: 1200, f3: 2800, voice: 0.35, breath: 0 },
  h: { f1: 650, f2: 1300, f3: 2800, voice: 0, breath: 0.3 },
  d: { f1: 350, f2: 1900, f3: 3100, voice: 0, breath: 0.9 },
  rest: { f1: 500, f2: 1500, f3: 2900, voice: 0, breath: 0 },
}

/** @typedef {[sound: keyof typeof MOUTHS, ms: number, pitchAtEndHz: number]} Phone */

/** How quickly the mouth follows: its slowness is what joins the sounds into syllables. */
const GLIDE_HZ = 9
const ONSET_HZ = 22
const TAIL_SECONDS = 0.22

/** @type {(phones: Phone[]) => import('./signal.mjs').Signal} */
export function speak(phones) {
  const seconds = phones.reduce((sum, [, ms]) => sum + ms / 1000, TAIL_SECONDS)
  const noise = createNoise(5)
  const throat = createThroat(noise)
  const [glide1, glide2, glide3] = [createLowPass(), createLowPass(), createLowPass()]
  const [voiceOnset, breathOnset] = [createLowPass(), createLowPass()]
  const [first, second, third, fourth] = [createResonator(), createResonator(), createResonator(), createResonator()]
  const lips = createHighPass()
  const { rest } = MOUTHS

  const speech = render(seconds, (time) => {
    const { mouth, pitchHz } = articulationAt(phones, time)
    const source =
      throat(pitchHz) * voiceOnset(mouth.voice, ONSET_HZ) + 0.3 * noise() * breathOnset(mouth.breath, ONSET_HZ)
    // The glides start from 0, so they follow the distance from the mouth at rest.
    let sample = first(source, rest.f1 + glide1(mouth.f1 - rest.f1, GLIDE_HZ), 130)
    sample = second(sample, rest.f2 + glide2(mouth.f2 - rest.f2, GLIDE_HZ), 150)
    sample = third(sample, rest.f3 + glide3(mouth.f3 - rest.f3, GLIDE_HZ), 240)
    return lips(fourth(sample, 4300, 400), 120)
  })
  return normalize(fade(reverb(speech, { decaySeconds: 0.35, wet: 0.25 }), 0.01, 0.1), 0.7)
}

/** @type {(phones: Phone[], time: number) => { mouth: Mouth, pitchHz: number }} */
function articulationAt(phones, time) {
  let remainingMs = time * 1000
  let pitchHz = phones[0]?.[2] ?? 0
  for (const [sound, ms, pitchAtEndHz] of phones) {
    if (remainingMs < ms)
      return { mouth: MOUTHS[sound], pitchHz: pitchHz + (pitchAtEndHz - pitchHz) * ease(remainingMs / ms) }
    remainingMs -= ms
    pitchHz = pitchAtEndHz
  }
  return { mouth: MOUTHS.rest, pitchHz }
}

/**
 * The buzz of the vocal folds. Its pitch trembles a little; a steady one sounds like a machine.
 * @type {(noise: () => number) => (pitchHz: number) => number}
 */
function createThroat(noise) {
  const tremble = createLowPass()
  let phase = 0
  return (pitchHz) => {
    phase += (TAU * pitchHz * (1 + 0.25 * tremble(noise(), 14))) / SAMPLE_RATE
    let buzz = 0
    for (let order = 1; order <= 20; order++) buzz += Math.sin(order * phase) / order ** 1.4
    return buzz
  }
}
