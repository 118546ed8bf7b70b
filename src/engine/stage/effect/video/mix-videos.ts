import { createLogger } from '@engine/base/log'
import type { ClockPauseEvent } from '@engine/base/performance-clock'
import { onAbort, untilAborted } from '@engine/base/signals'
import { IDENTITY_VIDEO_CAMERA_TRANSFORM, sameVideoCameraTransform } from '@engine/content/stage/follow-camera'
import type { VideoCameraTransform } from '@engine/types/effects'
import type { QEVEngine } from '@engine/types/engine'
import { type EffectChange, SeekLog, type SeekOperation } from '../seek-log'
import { ActiveVideoElement } from './active-video-element'
import { MixVideo, type VideoShow } from './mix-video'

const log = createLogger()

/** A video that is over by the seek's target is not started, but still ends the one that had its id. */
type ReplayedShow = VideoShow | { id: string; isOver: true }

/** The videos of one engine. A video is starting, then shown, then perhaps leaving; `live` has it all that time. */
export class MixVideos {
  readonly activeElement = new ActiveVideoElement()
  private readonly starting = new Map<string, MixVideo>()
  private readonly shown = new Map<string, MixVideo>()
  private readonly live = new Set<MixVideo>()
  /** The ids of films that were skipped or sought past. A film that was seen keeps its id, with its last picture. */
  private readonly passedOver = new Set<string>()
  private readonly pausedByClock = new Set<MixVideo>()
  private readonly stopFollowingClock: () => void
  private cameraTransform: VideoCameraTransform = IDENTITY_VIDEO_CAMERA_TRANSFORM
  private seek?: SeekLog<ReplayedShow>
  private isDestroyed = false

  constructor(private readonly engine: QEVEngine) {
    this.stopFollowingClock = engine.getPerformanceClock().subscribe((event) => this.followClock(event))
  }

  /** The signal calls off a video that is still starting. One that is shown plays on, and only the wait ends. */
  async create(show: VideoShow): Promise<void> {
    const { id, uri, options } = show
    const { signal, loop = true } = options
    if (this.isDestroyed || signal?.aborted) return
    log.debug(() => [`[createMixVideoEffect] id=${id} uri=${uri.slice(-30)}`, options])
    this.starting.get(id)?.cleanUp()
    const video = new MixVideo(this.engine, show, { replacesAnother: this.shown.has(id) })
    this.starting.set(id, video)
    this.passedOver.delete(id)
    this.live.add(video)
    video.onCleanedUp(() => this.forget(video))
    video.surface.setCameraTransform(this.cameraTransform)

    const activation = this.activate(video, signal)
    if (options.waitForFinished && !loop) await untilAborted(video.finished, signal)
    else if (options.waitForPresentedFrame) await activation
  }

  getShown(id: string): MixVideo | undefined {
    return this.shown.get(id)
  }

  /** Whether a video has the id: on stage, or, during a replay, at this point of it. */
  has(id: string): boolean {
    const change = this.seek?.lastChangeOf(id)
    if (change || this.seek?.clearsAll) return change?.kind === 'show'
    return this.starting.has(id) || this.shown.has(id) || this.passedOver.has(id)
  }

  /** Takes the film's place without playing it. */
  passOver(id: string): void {
    this.remove(id, 0)
    this.passedOver.add(id)
  }

  remove(id: string, fadeOutMs: number): void {
    if (this.shown.has(id)) log.debug(`[destroyDOMVideoEffect] id=${id} fadeOutMs=${fadeOutMs}`)
    this.starting.get(id)?.cleanUp()
    this.shown.delete(id)
    this.passedOver.delete(id)
    for (const video of this.live) if (video.id === id) video.fadeOut(fadeOutMs)
  }

  removeAll(fadeOutMs: number): void {
    for (const video of fadeOutMs > 0 ? this.starting.values() : this.live) video.cleanUp()
    for (const id of this.shown.keys()) this.remove(id, fadeOutMs)
    this.passedOver.clear()
  }

  setCameraTransform(transform: VideoCameraTransform): void {
    if (sameVideoCameraTransform(transform, this.cameraTransform)) return
    this.cameraTransform = transform
    for (const { surface } of this.live) surface.setCameraTransform(transform)
  }

  beginSeek(): void {
    this.seek = new SeekLog()
  }

  record(operation: SeekOperation<ReplayedShow>): boolean {
    this.seek?.record(operation)
    return this.seek !== undefined
  }

  /** The videos start one after another, each once the one before it has a picture. */
  async completeSeek(signal: AbortSignal): Promise<void> {
    const { seek } = this
    const isCurrent = () => this.seek === seek && !signal.aborted
    if (!seek || !isCurrent()) return
    if (seek.clearsAll) this.removeAll(0)
    const carryOut = async (change: EffectChange<ReplayedShow>): Promise<boolean> => {
      if ('isOver' in change) this.passOver(change.id)
      else if (change.kind === 'show') {
        const previous = this.shown.get(change.id)
        const options = { ...change.options, waitForFinished: false, waitForPresentedFrame: true, signal }
        await this.create({ ...change, options })
        return this.shown.get(change.id) !== previous
      } else this.remove(change.id, 0)
      return true
    }
    for (const last of seek.lastChanges()) {
      let change: EffectChange<ReplayedShow> | undefined = last
      // A video that cannot be played leaves the one before it on screen, as it does in play.
      while (change && !(await carryOut(change)) && isCurrent()) change = seek.takeBack(change)
      if (!isCurrent()) return
    }
    this.discardSeek()
  }

  discardSeek(): void {
    this.seek = undefined
  }

  destroy(): void {
    this.isDestroyed = true
    this.stopFollowingClock()
    this.discardSeek()
    this.removeAll(0)
  }

  /** The video that has the id is touched only once its successor has a picture, so no gap shows between them. */
  private async activate(video: MixVideo, signal: AbortSignal | undefined): Promise<void> {
    const stopListening = onAbort(signal, () => video.cleanUp())
    const hasPicture = await video.start()
    stopListening()
    if (!hasPicture || video.isCleanedUp) return video.cleanUp()

    const previous = this.shown.get(video.id)
    this.starting.delete(video.id)
    this.shown.set(video.id, video)
    video.reveal()
    this.activeElement.set(video.surface.video)
    previous?.giveWay(video.fadeInMs)
    if (this.engine.getPerformanceClock().isPaused()) this.pauseForClock(video)
  }

  private forget(video: MixVideo): void {
    if (this.starting.get(video.id) === video) this.starting.delete(video.id)
    if (this.shown.get(video.id) === video) this.shown.delete(video.id)
    this.live.delete(video)
    this.pausedByClock.delete(video)
    this.activeElement.clear(video.surface.video)
  }

  private followClock({ paused, released }: ClockPauseEvent): void {
    if (paused) {
      for (const video of this.shown.values()) this.pauseForClock(video)
      return
    }
    // A forced release ends a performance, and what the performance paused stays paused.
    for (const video of released ? [] : this.pausedByClock) {
      if (this.shown.get(video.id) === video) video.resume({ correctTime: true })
    }
    this.pausedByClock.clear()
  }

  private pauseForClock(video: MixVideo): void {
    if (video.pause()) this.pausedByClock.add(video)
  }
}
