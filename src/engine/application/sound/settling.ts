import { lerp } from '@engine/base/numbers'
import type { AudioPlayer } from './library/audio-library'
import { log } from './log'

export const PLAYER_SETTLE_TIMEOUT_MS = 3000
export const PLAYER_SETTLE_POLL_MS = 20

export interface Fade {
  from: number
  to: number
  durationMs: number
}

/** A player that is loading or starting cannot be told everything yet. What has to wait for it waits here. */
export class Settling {
  private timer?: ReturnType<typeof setInterval>

  constructor(
    private readonly audio: AudioPlayer,
    private readonly formattedId: string,
  ) {}

  get isUnderWay(): boolean {
    return !this.audio.loaded || this.audio.starting
  }

  /** There is one wait: a newer one, or `cancel`, drops the older without a call. */
  wait(onSettled: () => void, onTimeout: () => void): void {
    this.cancel()
    const deadline = performance.now() + PLAYER_SETTLE_TIMEOUT_MS
    this.timer = setInterval(() => {
      if (!this.isUnderWay) {
        this.cancel()
        onSettled()
      } else if (performance.now() > deadline) {
        this.cancel()
        log.warn(`⚠️ [音频系统] 音轨 ${this.formattedId} 迟迟没有开始播放，放弃等待中的操作`)
        onTimeout()
      }
    }, PLAYER_SETTLE_POLL_MS)
  }

  cancel(): void {
    clearInterval(this.timer)
    this.timer = undefined
  }

  /** The time a start takes counts as part of the fade, so that the fade ends when the author meant it to. */
  fadeIn({ from, to, durationMs }: Fade, getTarget: () => number): void {
    const { audio } = this
    if (!this.isUnderWay) {
      audio.fade(from, to, durationMs)
      return
    }
    const askedAt = performance.now()
    this.wait(
      () => {
        const elapsedMs = performance.now() - askedAt
        if (elapsedMs >= durationMs) audio.setVolume(getTarget())
        else audio.fade(lerp(from, to, elapsedMs / durationMs), getTarget(), durationMs - elapsedMs)
      },
      () => audio.setVolume(getTarget()),
    )
  }
}
