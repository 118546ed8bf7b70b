import { isPositive } from '@engine/base/numbers'
import { getRandomNumber } from '@engine/base/random'
import type { ParticleEffectOptions } from '@engine/types/effects'

/** Calm and gusts in turns. Times count steps of 1/60 s. */
export class Gusts {
  private time = 0
  /** Of the gust that is blowing. */
  private peakForce?: number

  /** Returns the horizontal force after `dt` more steps. */
  advance(wind: ParticleEffectOptions['wind'], dt: number): number {
    this.time += dt
    const { random_wind_interval: interval, random_wind_duration: duration } = wind
    const intoGust = isPositive(interval + duration) ? (this.time % (interval + duration)) - interval : 0
    if (intoGust <= 0) {
      this.peakForce = undefined
      return 0
    }
    this.peakForce ??= getRandomNumber(wind.random_wind_force_x_min, wind.random_wind_force_x_max)
    const ramp = (duration / 2) * wind.smooth_wind_factor
    return this.peakForce * (ramp > 0 ? Math.min(1, intoGust / ramp, (duration - intoGust) / ramp) : 1)
  }
}
