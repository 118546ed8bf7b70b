import { createDeferred } from '@engine/base/deferred'
import { createLogger } from '@engine/base/log'
import { finiteOr, isPositive, positiveOr } from '@engine/base/numbers'
import { onAbort } from '@engine/base/signals'
import { scheduleLongTimeout } from '@engine/base/timeouts'
import type { MixVideoOptions } from '@engine/types/effects'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { waitForFirstPresentedFrame, waitWithin } from './first-frame'
import { VideoSound } from './video-sound'
import { VideoSurface } from './video-surface'

const log = createLogger('[EffectSystem]')

const VIDEO_PLAY_START_TIMEOUT_MS = 15_000
const VIDEO_PERFORMANCE_DRIFT_TOLERANCE_MS = 50

export interface VideoShow {
  id: string
  uri: string
  options: MixVideoOptions
}

/** One video from its start to its clean-up. Media problems are logged and end it; none is thrown. */
export class MixVideo {
  readonly id: string
  readonly surface: VideoSurface
  readonly fadeInMs: number
  private readonly sound: VideoSound
  /** Aborts with the clean-up, which ends every wait. */
  private readonly life = new AbortController()
  private readonly end = createDeferred()
  /** The performance clock's time at the video's own time 0. */
  private clockAnchorMs = 0
  /** Stopped by `pause`, and not merely because the page is hidden. */
  private isHeld = false
  private cancelRemoval?: () => void

  /** @param replacesAnother The other video goes on sounding until this one is shown. */
  constructor(
    private readonly engine: QEVEngine,
    private readonly show: VideoShow,
    { replacesAnother }: { replacesAnother: boolean },
  ) {
    const { id, uri, options } = show
    this.id = id
    this.fadeInMs = Math.round(positiveOr(options.fadeInDuration, 0))
    this.surface = new VideoSurface(id, options, engine.getConfig())
    const { video } = this.surface
    const soundSystem = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    this.sound = new VideoSound(video, soundSystem, replacesAnother || (options.muted ?? true))
    video.onended = () => this.end.resolve()
    video.onerror = video.onabort = () => {
      log.error(`视频媒体中断: ${uri}`, video.error)
      this.cleanUp()
    }
  }

  /** Settles when the video has played to its end, fails, or begins to leave. */
  get finished(): Promise<void> {
    return this.end.promise
  }

  get isCleanedUp(): boolean {
    return this.life.signal.aborted
  }

  onCleanedUp(listener: () => void): void {
    onAbort(this.life.signal, listener)
  }

  /** Plays the video unseen. Returns true once it has a picture. */
  async start(): Promise<boolean> {
    const { uri } = this.show
    const { video } = this.surface
    try {
      this.surface.mount(this.engine.getRootContainerElement())
      video.src = this.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).getURL(uri)
      log.debug(() => `[VideoSrcSet] requested uri=${uri} resolved=${video.src}`)
      if (!(await this.waitForPlay())) return false
      this.followPage()
      return await waitForFirstPresentedFrame(video, this.life.signal)
    } catch (error) {
      if (!this.isCleanedUp) log.error(`视频激活异常: ${uri}`, error)
      return false
    }
  }

  reveal(): void {
    this.sound.setMuted(this.show.options.muted ?? true)
    this.surface.reveal(this.fadeInMs)
    this.anchorToPerformanceClock()
  }

  /** Returns whether it was playing. */
  pause(): boolean {
    const { video } = this.surface
    if (this.isCleanedUp || this.isHeld || video.ended) return false
    this.isHeld = true
    video.pause()
    return true
  }

  /** Returns whether it was paused. */
  resume({ correctTime }: { correctTime: boolean }): boolean {
    if (this.isCleanedUp || !this.isHeld || this.surface.video.ended) return false
    this.isHeld = false
    if (!document.hidden) this.playOn(() => correctTime && this.correctToPerformanceClock())
    return true
  }

  /** Leaves while its successor fades in. One that covers the stage stays whole, so the stage never shows through. */
  giveWay(durationMs: number): void {
    this.sound.setMuted(true)
    if (this.surface.isBlended) this.fadeOut(durationMs)
    else this.removeAfter(durationMs)
  }

  fadeOut(durationMs: number): void {
    if (durationMs > 0) this.surface.fadeTo(0, durationMs)
    this.removeAfter(durationMs)
  }

  cleanUp(): void {
    if (this.isCleanedUp) return
    const { video } = this.surface
    this.life.abort()
    this.end.resolve()
    this.cancelRemoval?.()
    video.onended = video.onerror = video.onabort = null
    this.sound.dispose()
    this.surface.remove()
  }

  private removeAfter(delayMs: number): void {
    this.end.resolve()
    this.cancelRemoval?.()
    if (delayMs > 0) this.cancelRemoval = scheduleLongTimeout(() => this.cleanUp(), delayMs)
    else this.cleanUp()
  }

  /** Stops with the page. A video that the browser itself stops in a hidden page may stand still for good. */
  private followPage(): void {
    const { video } = this.surface
    const update = () => {
      if (document.hidden) video.pause()
      // One that is stopped at its very end never tells of it.
      else if (video.ended) this.end.resolve()
      else if (video.paused && !this.isHeld) this.playOn(() => this.anchorToPerformanceClock())
    }
    document.addEventListener('visibilitychange', update, { signal: this.life.signal })
    update()
  }

  private playOn(onPlaying: () => void): void {
    this.sound
      .play()
      .then(onPlaying, (error) => this.isCleanedUp || log.error(`视频恢复播放失败: ${this.show.uri}`, error))
  }

  private async waitForPlay(): Promise<boolean> {
    const { uri } = this.show
    if (document.hidden) await untilPageChanges(this.life.signal)
    if (this.isCleanedUp) return false
    let wasHidden = false
    const isPlaying = await waitWithin<boolean>(VIDEO_PLAY_START_TIMEOUT_MS, this.life.signal, (report, over) => {
      const onPageChange = () => {
        wasHidden = true
      }
      document.addEventListener('visibilitychange', onPageChange, { signal: over })
      this.sound.play().then(
        () => report(true),
        (error) => {
          if (!over.aborted && !wasHidden) log.error(`视频播放失败: ${uri}`, error)
          report(false)
        },
      )
    })
    // Browsers refuse to play some videos whose page was hidden while they loaded.
    if (!isPlaying && wasHidden) return this.waitForPlay()
    if (isPlaying === undefined && !this.isCleanedUp)
      log.error(`视频启动超时(${VIDEO_PLAY_START_TIMEOUT_MS}ms): ${uri}`)
    return isPlaying === true
  }

  private anchorToPerformanceClock(): void {
    this.clockAnchorMs = this.engine.getPerformanceClock().now() - finiteOr(this.surface.video.currentTime, 0) * 1000
  }

  private correctToPerformanceClock(): void {
    const { video } = this.surface
    const durationMs = video.duration * 1000
    const elapsedMs = this.engine.getPerformanceClock().now() - this.clockAnchorMs
    if (this.isCleanedUp || !isPositive(durationMs) || elapsedMs < 0) return
    if (!video.loop && elapsedMs >= durationMs) return
    const expectedMs = elapsedMs % durationMs
    const driftMs = Math.abs(video.currentTime * 1000 - expectedMs)
    if (driftMs > VIDEO_PERFORMANCE_DRIFT_TOLERANCE_MS) video.currentTime = expectedMs / 1000
  }
}

function untilPageChanges(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    document.addEventListener('visibilitychange', () => resolve(), { once: true, signal })
    onAbort(signal, resolve)
  })
}
