import { lerp } from '@engine/base/numbers'
import { gainNodeOf, mediaElementOf, type OpenHowl, OpenHowler } from './howler-internals'

/** Short enough that the steps of a media element's volume are not heard one by one. */
const STREAM_STEP_MS = 10

interface Ramp {
  from: number
  to: number
  startMs: number
  /** 0 for a volume that stands still. */
  durationMs: number
}

/**
 * The volume of one player. The library's own fades run a timer beside the ramp of the audio graph. It rounds, so it
 * reaches its end early while the page is busy, and cuts the ramp off there.
 */
export class PlayerVolume {
  private ramp: Ramp
  private stepTimer?: ReturnType<typeof setInterval>

  constructor(
    private readonly howl: OpenHowl,
    volume: number,
  ) {
    this.ramp = { from: volume, to: volume, startMs: 0, durationMs: 0 }
  }

  get value(): number {
    const { from, to, startMs, durationMs } = this.ramp
    return this.isFading() ? lerp(from, to, Math.max(0, this.nowMs() - startMs) / durationMs) : to
  }

  set(volume: number): void {
    this.fade(volume, volume, 0)
  }

  fade(from: number, to: number, durationMs: number): void {
    this.stopSteps()
    const gain = gainNodeOf(this.howl)?.gain
    const startMs = this.nowMs()
    if (gain) {
      this.endScheduledRamp(gain, startMs)
      gain.setValueAtTime(from, startMs / 1000)
      if (durationMs > 0) gain.linearRampToValueAtTime(to, (startMs + durationMs) / 1000)
    }
    this.ramp = { from, to, startMs, durationMs }
    this.tellLibrary()
    if (!gain && durationMs > 0) this.stepTimer = setInterval(() => this.step(), STREAM_STEP_MS)
  }

  isFading(): boolean {
    const { startMs, durationMs } = this.ramp
    return durationMs > 0 && this.nowMs() - startMs < durationMs
  }

  isFadingTo(volume: number): boolean {
    return this.ramp.to === volume && this.isFading()
  }

  /** The library starts a sound at the volume in its own records. A ramp that is scheduled goes on from there. */
  tellLibrary(): void {
    const { howl, value } = this
    howl._volume = value
    for (const instance of howl._sounds) instance._volume = value
    const element = mediaElementOf(howl)
    if (element) element.volume = value * OpenHowler.volume()
  }

  stopSteps(): void {
    clearInterval(this.stepTimer)
  }

  private step(): void {
    this.tellLibrary()
    if (!this.isFading()) this.stopSteps()
  }

  /** A ramp that is merely cancelled falls back to its beginning until the next value applies, which is heard as a tick. */
  private endScheduledRamp(gain: AudioParam, nowMs: number): void {
    if (!this.isFading()) return
    const endMs = this.ramp.startMs + this.ramp.durationMs
    gain.linearRampToValueAtTime(this.value, nowMs / 1000)
    gain.cancelScheduledValues((nowMs + endMs) / 2000)
  }

  /** A ramp stands still with the audio context that runs it. */
  private nowMs(): number {
    const gain = gainNodeOf(this.howl)
    return gain ? gain.context.currentTime * 1000 : performance.now()
  }
}
