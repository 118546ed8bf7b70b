import { createHighPass, createLowPass } from './filters.mjs'
import { aroundLoop, createNoise, ease, fade, hideSeam, mixInto, normalize, render } from './signal.mjs'

const LOOP_SECONDS = 14
const WAVE_SECONDS = 9

/** Unevenly spaced and sized, so that the ear does not find the loop. */
const WAVES = [
  { at: 0.4, riseSeconds: 2.3, size: 1 },
  { at: 5.9, riseSeconds: 1.6, size: 0.55 },
  { at: 8.7, riseSeconds: 2, size: 0.8 },
]

export function makeSea() {
  const noise = createNoise(11)
  const track = aroundLoop(render(LOOP_SECONDS, noise), (hiss) => {
    const [first, second] = [createLowPass(), createLowPass()]
    return hiss.map((sample) => 0.5 * second(first(sample, 260), 1400))
  })
  for (const { at, riseSeconds, size } of WAVES) mixInto(track, wave(noise, riseSeconds, size), at, size)
  const withoutRumble = aroundLoop(track, (signal) => {
    const highPass = createHighPass()
    return signal.map((sample) => highPass(sample, 70))
  })
  return hideSeam(normalize(withoutRumble, 0.45))
}

/**
 * The water swells and brightens until it breaks; then foam runs back over the sand.
 * @type {(noise: () => number, riseSeconds: number, size: number) => import('./signal.mjs').Signal}
 */
function wave(noise, riseSeconds, size) {
  const [body, softened, bubbling, foamTop] = [createLowPass(), createLowPass(), createLowPass(), createLowPass()]
  const foamBottom = createHighPass()
  const water = render(WAVE_SECONDS, (time) => {
    const sinceBreak = time - riseSeconds
    const surge = ease(time / riseSeconds) * Math.exp(-Math.max(0, sinceBreak) / 1.5)
    const cutoffHz = 280 + 1300 * size * surge ** 2
    const backwash = ease((sinceBreak + 0.4) / 1.3) * Math.exp(-Math.max(0, sinceBreak) / 1.9)
    const foam = foamTop(foamBottom(noise(), 1800), 3500) * (1 + 7 * bubbling(noise(), 25))
    return surge * softened(body(noise(), cutoffHz), cutoffHz * 2) + 0.4 * backwash * foam
  })
  return fade(water, 0.1, 2)
}
