import type { PerformanceClock } from '@engine/base/performance-clock'
import type { AudioPlayer } from './library/audio-library'
import type { Fade } from './settling'

/** Less than this is not noticed against the picture, while the jump that corrects it would be heard. */
const PERFORMANCE_SOUND_DRIFT_TOLERANCE_MS = 80

/** Keeps a playback that belongs to a performance in step with the performance clock. */
export class PerformancePlayback {
  /** The clock time at which the file's beginning would have played. */
  private anchorMs?: number
  private fadeIn?: { durationMs: number; startedAtMs?: number }

  constructor(
    private readonly audio: AudioPlayer,
    private readonly clock: PerformanceClock,
  ) {}

  /** The first start counts; later ones only go on from there. */
  anchor(): void {
    if (this.anchorMs === undefined) this.anchorAnew()
  }

  anchorAnew(): void {
    this.anchorMs = this.clock.now() - (this.audio.positionMs ?? 0)
  }

  planFadeIn(durationMs: number): void {
    this.fadeIn = { durationMs }
  }

  beginFadeIn(durationMs: number): void {
    this.fadeIn = { durationMs, startedAtMs: this.clock.now() }
  }

  dropFadeIn(): void {
    this.fadeIn = undefined
  }

  /** Moves the file to where the clock is. Returns what is left of the fade-in to the volume. */
  catchUp(volume: number): Fade | undefined {
    const nowMs = this.clock.now()
    this.correctPosition(nowMs)
    return this.resolveFadeRest(volume, nowMs)
  }

  private correctPosition(nowMs: number): void {
    const { durationMs, positionMs, loop } = this.audio
    if (this.anchorMs === undefined || durationMs <= 0 || positionMs === undefined) return
    const elapsedMs = nowMs - this.anchorMs
    if (elapsedMs < 0 || (!loop && elapsedMs >= durationMs)) return
    const expectedMs = elapsedMs % durationMs
    if (Math.abs(positionMs - expectedMs) > PERFORMANCE_SOUND_DRIFT_TOLERANCE_MS) this.audio.seek(expectedMs)
  }

  /** The clock leaves paused time out, so the fade goes on where the pause stopped it. */
  private resolveFadeRest(to: number, nowMs: number): Fade | undefined {
    const { fadeIn } = this
    if (!fadeIn) return undefined
    fadeIn.startedAtMs ??= nowMs
    const elapsedMs = Math.max(0, nowMs - fadeIn.startedAtMs)
    if (elapsedMs >= fadeIn.durationMs) return undefined
    return { from: (to * elapsedMs) / fadeIn.durationMs, to, durationMs: fadeIn.durationMs - elapsedMs }
  }
}
