/*
 * Synthesises one thunderclap from seeded noise: a sharp crack and a slower rumble are summed for
 * each sample.
 */
import { createLowPass, reverb } from './filters.mjs'
import { createNoise, fade, normalize, render } from './signal.mjs'

const SECONDS = 3.2

/** A crack, and the rumble that rolls away from it. */
export function makeThunder() {
  const noise = createNoise(23)
  const [crackle, rumble, rolling] = [createLowPass(), createLowPass(), createLowPass()]
  const thunder = render(SECONDS, (time) => {
    const crack = Math.exp(-time / 0.07) * crackle(noise(), 3200)
    // After 0.2 s the crack has decayed to about 6%, the roll only to 80%.
    const roll = Math.exp(-time / 0.9) * (0.6 + 4 * Math.abs(rolling(noise(), 5)))
    return 0.8 * crack + 3 * roll * rumble(noise(), 130)
  })
  // Normalizing comes last, since reverb and fade change the peak.
  return normalize(fade(reverb(thunder, { decaySeconds: 1.2, wet: 0.4 }), 0.002, 0.8), 0.7)
}
