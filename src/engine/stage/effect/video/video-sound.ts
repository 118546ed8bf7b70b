import { onGestures } from '@engine/base/gestures'
import { isObject } from '@engine/base/records'
import type { SoundSystemApi } from '@engine/types/sound'

/** Keeps a video at the player's volume, and silent for as long as the browser refuses sound. */
export class VideoSound {
  /** Present while the browser refuses. */
  private stopWaitingForPress?: () => void
  private isDisposed = false

  constructor(
    private readonly video: HTMLVideoElement,
    private readonly sound: SoundSystemApi,
    private isMuted: boolean,
  ) {
    sound.on('output-level-changed', { key: this, callback: () => this.sync() })
    this.sync()
  }

  setMuted(muted: boolean): void {
    this.isMuted = muted
    this.sync()
  }

  /** Before the first press a browser refuses to play sound, but plays the same video muted. */
  async play(): Promise<void> {
    try {
      await this.video.play()
    } catch (error) {
      const isRefused = isObject(error) && 'name' in error && error.name === 'NotAllowedError'
      if (!isRefused || this.video.muted || this.isDisposed) throw error
      await this.playMutedUntilPress()
    }
  }

  dispose(): void {
    this.isDisposed = true
    this.sound.off('output-level-changed', this)
    this.stopWaitingForPress?.()
  }

  private sync(): void {
    const { video } = this
    const level = this.sound.getOutputLevel()
    const wasPlaying = !video.paused
    video.volume = level
    // Some phones ignore `volume`, but none ignores `muted`.
    video.muted = this.isMuted || level === 0 || this.stopWaitingForPress !== undefined
    // A browser refuses to unmute by pausing the video. A media error reaches the element's own listeners.
    if (wasPlaying && video.paused) this.playMutedUntilPress().catch(() => {})
  }

  private playMutedUntilPress(): Promise<void> {
    this.stopWaitingForPress ??= onGestures(() => {
      this.stopWaitingForPress?.()
      this.stopWaitingForPress = undefined
      this.sync()
    })
    this.video.muted = true
    return this.video.play()
  }
}
