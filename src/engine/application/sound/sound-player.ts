import { clamp01, finiteOr, positiveOr } from '@engine/base/numbers'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayCallback, SoundPlayEvent, SoundTrack } from '@engine/types/sound'
import { awaitPreload, loadFile, VoiceLoad } from './file-load'
import type { AudioPlayer, AudioPlayerFailure } from './library/audio-library'
import { describeAudioError, log } from './log'
import { PerformancePlayback } from './performance-playback'
import { PlayerOutput } from './player-output'
import { type Fade, Settling } from './settling'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { Sounds } from './sounds'

/** How a playback is to begin. */
export interface PlayRequest {
  track: SoundTrack
  fadeDuration?: number
  startOffset?: number
  fadeFrom?: number
}

interface StartOptions {
  /** What the start event carries; by default the registration. */
  track?: SoundTrack
  /** The last step before the sound begins. It is given the target volume and may return a fade-in. */
  onStart?: (volume: number) => Fade | undefined
}

/** Plays one file for one sound. Whatever starts, holds, stops or unloads the library's player goes through here. */
export class SoundPlayer {
  readonly formattedId: string
  readonly type: QEVSoundType
  readonly id: string
  readonly output: PlayerOutput

  private currentGeneration = Symbol('playback')
  /** Changes with every command, so that a start which had to wait can tell that it was overtaken. */
  private startToken = Symbol('start')
  /** The start token under which the library was last told to play. */
  private issuedStartToken?: symbol
  /** The browser turned that start down. */
  private refused = false
  private engaged = false
  /** Until the sound is played again. */
  private unloadsOnceStopped = false
  /** What to start when the file has loaded. */
  private pendingPlay?: PlayRequest & { startToken: symbol }
  /** A stop arrived while the file was loading. */
  private stopRequested = false
  private readonly settling: Settling
  /** Present until a voice has loaded or was given up. */
  private voiceLoad?: VoiceLoad
  /** Present while the current playback belongs to a performance. */
  private performance?: PerformancePlayback
  private readonly reported = new Set<SoundPlayEvent>()

  constructor(
    private readonly sounds: Sounds,
    /** The resolved address of the file. */
    readonly address: string,
    readonly audio: AudioPlayer,
    { type, id }: SoundTrack,
    private readonly callback: SoundPlayCallback | undefined,
  ) {
    this.formattedId = FORMATTED_SOUND_ID(type, id)
    this.type = type
    this.id = id
    this.output = new PlayerOutput(this, sounds)
    this.settling = new Settling(audio, this.formattedId)
  }

  /** Names the current playback; every play and resume changes it. */
  get generation(): symbol {
    return this.currentGeneration
  }

  /** A playback runs, is paused, is held by a suspension, or is on its way to a start. */
  get isEngaged(): boolean {
    return this.engaged
  }

  /** The library was told to play, and nothing was commanded since. */
  get hasBegun(): boolean {
    return this.issuedStartToken === this.startToken
  }

  get isRefused(): boolean {
    return this.refused && this.hasBegun
  }

  get isPerforming(): boolean {
    return this.performance !== undefined
  }

  get isLongRunning(): boolean {
    return this.type === QEVSoundType.BGM || this.type === QEVSoundType.BGS
  }

  /** `preload` is that of an adopted library player. */
  playFirst(request: PlayRequest, preload?: Promise<void>): void {
    const { track } = request
    this.audio.setLoop(track.loop ?? false)
    this.beginPlayback()
    this.pendingPlay = { ...request, startToken: this.startToken }
    this.followPlayback(track)
    this.load(track, preload)
  }

  /** `playAnew` gives the same command once more, after a start that is still under way. */
  async playAgain(request: PlayRequest, playAnew: () => Promise<void>): Promise<void> {
    const { audio, formattedId } = this
    this.beginPlayback()
    this.stopRequested = false
    this.pendingPlay = undefined
    audio.setLoop(request.track.loop ?? false)
    if (!audio.loaded) {
      this.pendingPlay = { ...request, startToken: this.startToken }
      this.sounds.suspensions.defer(this)
      log.debug(`⏳ [音频系统] 音轨仍在解码，登记待播参数等待完成: ${formattedId}`)
    } else if (this.sounds.suspensions.defer(this)) {
      // A start that was being stopped is still under way: the suspension passed it over.
      audio.pause()
      if (request.startOffset) this.seekToOffset(request.startOffset)
      log.debug(`⏸️ [音频系统] 类型 ${this.type} 已暂停，延后播放: ${formattedId}`)
    } else if (audio.starting) {
      this.playOnceSettled(playAnew)
    } else {
      log.debug(`♻️ [音频系统] 复用已解码音轨直接播放: ${formattedId} (${request.track.uri ?? ''})`)
      audio.stop()
      await this.startAsRequested(request)
    }
  }

  /** For a play that keeps the running playback of the same file. */
  adjustInPlace(track: SoundTrack, startOffset?: number): void {
    const { audio } = this
    this.output.cancelFadeOut()
    this.keepEarlierStart()
    const adjust = () => {
      const volume = this.output.resolveVolume()
      audio.setLoop(track.loop ?? false)
      if (!audio.isFadingTo(volume)) audio.setVolume(volume)
      this.output.sync()
      if (startOffset === undefined) return
      this.seekToOffset(startOffset)
      this.performance?.anchorAnew()
    }
    // On a time-out too: this wait may have displaced that of a fade-in, which left the player at volume 0.
    if (this.settling.isUnderWay) this.settling.wait(adjust, adjust)
    else adjust()
    log.debug(`⏭️ [音频系统] 相同音轨正在播放，跳过重建: ${this.formattedId} (${track.uri ?? ''})`)
  }

  pause(): void {
    this.output.cancelFadeOut()
    this.sounds.suspensions.forget(this)
    this.interruptPlayback()
  }

  async resume(): Promise<void> {
    this.beginPlayback()
    if (this.audio.loaded) return this.start()
    if (this.pendingPlay) this.pendingPlay.startToken = this.startToken
    this.sounds.suspensions.defer(this)
  }

  /** Pauses the player if it sounds or is about to. Returns whether the suspension has to keep it. */
  suspend(): boolean {
    const { audio } = this
    if (this.sounds.isPaused(this.type, this.id) || this.stopRequested) return false
    if (!audio.loaded) return true
    if (!this.engaged || !(audio.playing || audio.starting)) return false
    this.interruptPlayback()
    return true
  }

  /** After a suspension of its type, or when the browser lets a refused start sound. */
  continueAfterHold(): void {
    // One that was fading out has only its stop ahead.
    if (!this.awaitsRestart || this.output.isFadingOut) return
    this.restart(() => {
      this.performance?.anchorAnew()
      this.performance?.dropFadeIn()
      return undefined
    })
  }

  /** After a pause of the performance clock: at the place, and with the rest of the fade-in, that the clock asks for. */
  continueWithClock(): void {
    if (this.awaitsRestart) this.restart((volume) => this.performance?.catchUp(volume))
  }

  leavePerformance(): void {
    this.performance = undefined
  }

  stop(fadeMs: number): void {
    this.cancelWaits()
    this.sounds.suspensions.forget(this)
    this.overtakeStarts()
    if (this.voiceLoad?.isHeld) {
      this.finishStop()
      this.report('stop')
    } else if (!this.audio.loaded) this.stopOnceLoaded()
    else if (this.audio.starting) this.stopOnceSettled()
    else if (fadeMs > 0) this.output.fadeOut(fadeMs, () => this.finishStop())
    else this.finishStop()
  }

  unloadOnceStopped(): void {
    this.unloadsOnceStopped = true
    if (!this.engaged) this.unload()
  }

  /** Gives up the wait for a start or for the end of a fade-out, and what was to follow it. */
  cancelWaits(): void {
    this.output.cancelFadeOut()
    this.settling.cancel()
  }

  /** Gives the player up with all that waits on it. Its track stays registered. */
  unload(): void {
    this.voiceLoad?.end()
    this.cancelWaits()
    this.settleSeek()
    this.sounds.suspensions.forget(this)
    this.sounds.forgetPlayer(this)
    this.output.disconnect()
    this.audio.unload()
  }

  /** Whether the end of a suspension starts this player. One that is loading starts by itself when it has loaded. */
  private get awaitsRestart(): boolean {
    return this.sounds.isCurrent(this) && !this.stopRequested && this.audio.loaded && !this.audio.playing
  }

  /** Whether a stop leaves the file loaded. Music and ambience come back, and decoding them takes long. */
  private get staysLoaded(): boolean {
    return this.isLongRunning && !this.unloadsOnceStopped
  }

  private overtakeStarts(): void {
    this.startToken = Symbol('start')
  }

  /** Makes what follows a playback of its own: late work of the one before no longer applies. */
  private beginPlayback(): void {
    this.settleSeek()
    this.currentGeneration = Symbol('playback')
    this.overtakeStarts()
    this.engaged = true
    this.unloadsOnceStopped = false
    const { suspensions, performanceClock } = this.sounds
    this.performance = suspensions.isPerforming ? new PerformancePlayback(this.audio, performanceClock) : undefined
  }

  /** A start has ended, whichever way: a seek that waited for it need not call it off any more. */
  private settleSeek(generation = this.generation): void {
    this.sounds.seek.settle(this, generation)
  }

  /** Keeps a loading player from starting, too. */
  private interruptPlayback(): void {
    this.overtakeStarts()
    this.audio.pause()
    this.sounds.emitter.emit('sound-track-play-pause', this.sounds.trackOf(this))
  }

  private load(track: SoundTrack, preload?: Promise<void>): void {
    const outcome = {
      onLoaded: () => this.completeLoad(track),
      onFailed: (failure: AudioPlayerFailure) => this.failLoad(track, failure),
    }
    if (preload) awaitPreload(this.audio, preload, outcome)
    else if (this.type === QEVSoundType.VOCAL) {
      this.voiceLoad = new VoiceLoad(this.sounds.voiceLoadSurroundings, () => loadFile(this.audio, outcome))
      this.voiceLoad.start()
    } else loadFile(this.audio, outcome)
  }

  private completeLoad(track: SoundTrack): void {
    const { formattedId, pendingPlay } = this
    this.voiceLoad?.end()
    log.debug(`✅ [音频系统] 音轨加载成功: ${track.uri ?? ''}`)
    if (!this.sounds.isCurrent(this)) {
      log.debug(`⚠️ [音频系统] 播放器 ${formattedId} 似乎被提前停止/卸载了`)
      return
    }
    this.pendingPlay = undefined
    if (pendingPlay?.startToken === this.startToken) {
      this.warnIfStartFails(this.startAsRequested(pendingPlay))
      return
    }
    // A later play may have found an adopted player loaded and started it already.
    if (!pendingPlay && !this.stopRequested) return
    this.settleSeek()
    if (!this.stopRequested) return
    this.stopRequested = false
    log.debug(`⏹️ [音频系统] 音轨 ${formattedId} 解码完成前已被停止，不开播`)
    if (this.staysLoaded) return
    this.unload()
    this.report('stop')
  }

  private failLoad(track: SoundTrack, failure: AudioPlayerFailure): void {
    // Unloading a file that is still being decoded makes the library report a failure.
    if (!this.sounds.isCurrent(this)) return
    log.error(`❌ [音频系统] 加载错误: ${this.formattedId}`, {
      音轨URI: track.uri ?? '',
      模式: this.audio.streaming ? 'HTML5 Audio' : 'Web Audio',
      错误: describeAudioError(failure.error),
      soundId: failure.soundId,
    })
    this.unload()
    this.report('loaderror')
  }

  private followPlayback(track: SoundTrack): void {
    const { audio, formattedId } = this
    audio.on('end', () => {
      if (!this.sounds.isCurrent(this) || audio.playing || audio.starting || !this.hasBegun) return
      this.engaged = false
      this.sounds.retireEndedPlayer(this)
    })
    const forgetFirstEnd = audio.on('end', () => {
      forgetFirstEnd()
      log.debug(`🏁 [音频系统] 音轨播放结束: ${formattedId}`)
      this.report('end')
      this.sounds.emitter.emit('sound-track-play-end', track)
    })
    audio.on('stop', () => {
      log.debug(`⏹️ [音频系统] 音轨停止播放: ${formattedId}`)
      this.report('stop')
    })
    audio.on('playerror', ({ soundId, error }) => {
      if (!this.sounds.isCurrent(this) || this.refused) return
      this.refused = true
      log.error(`❌ [音频系统] 播放错误: ${formattedId}`, {
        音轨URI: track.uri ?? '',
        错误: describeAudioError(error),
        soundId,
      })
      this.report('playerror')
    })
  }

  private report(event: SoundPlayEvent): void {
    // Callers know a sound only by its id: they would take the old player's stop for the end of its successor.
    if (this.sounds.isReplaced(this) || this.reported.has(event)) return
    this.reported.add(event)
    this.callback?.(event, this.id)
  }

  /** Every start of a loaded player goes through here, and gives way to whatever was commanded while it waited. */
  private async start(options: StartOptions = {}): Promise<void> {
    const { startToken, generation } = this
    const { suspensions } = this.sounds
    this.output.prepareStart()
    if (suspensions.defer(this)) return
    await this.audio.prepareOutput()
    if (this.startToken === startToken && this.sounds.isCurrent(this)) {
      if (suspensions.defer(this)) return
      this.startNow(options)
    }
    this.settleSeek(generation)
  }

  private startNow({ track, onStart }: StartOptions): void {
    const { audio } = this
    const fade = onStart?.(this.output.resolveVolume())
    // Set before the start, or the first samples would slip out at full volume.
    if (fade) audio.setVolume(fade.from)
    this.output.sync()
    this.issuedStartToken = this.startToken
    this.refused = false
    this.engaged = true
    audio.play()
    this.performance?.anchor()
    if (fade) this.settling.fadeIn(fade, () => this.output.resolveVolume())
    this.sounds.emitter.emit('sound-track-play-start', track ?? this.sounds.trackOf(this))
  }

  /** Starts a loaded player that stands at its beginning the way a `play` asked. */
  private startAsRequested({ track, startOffset, fadeFrom, fadeDuration }: PlayRequest): Promise<void> {
    const durationMs = positiveOr(fadeDuration, 0)
    if (startOffset) this.seekToOffset(startOffset)
    if (durationMs > 0) this.performance?.planFadeIn(durationMs)
    return this.start({
      track,
      onStart: (volume) => {
        log.debug(`🔊 [音频系统] 音轨: ${track.uri ?? ''}, 目标音量: ${volume}`)
        if (durationMs === 0) return undefined
        this.performance?.beginFadeIn(durationMs)
        return { from: volume * clamp01(finiteOr(fadeFrom, 0)), to: volume, durationMs }
      },
    })
  }

  private playOnceSettled(playAnew: () => Promise<void>): void {
    const { startToken } = this
    this.output.silence()
    this.settling.wait(
      () => {
        if (this.startToken === startToken) this.warnIfStartFails(playAnew())
      },
      () => {
        // The earlier start stands in for this one, and its fade-in may have left it at volume 0.
        this.output.prepareStart()
        this.output.sync()
        if (this.startToken === startToken) this.keepEarlierStart()
        else this.settleSeek()
      },
    )
    log.debug(`⏳ [音频系统] 音轨 ${this.formattedId} 正在开播途中，等它稳定后按新的参数重新开播`)
  }

  /** Treats the start that was made earlier as that of the latest command, so that its end counts. */
  private keepEarlierStart(): void {
    this.issuedStartToken = this.startToken
    this.settleSeek()
  }

  /** Lets a player that was held go on from where it stands. */
  private restart(onStart: StartOptions['onStart']): void {
    this.overtakeStarts()
    this.warnIfStartFails(this.start({ onStart }))
  }

  /** For starts that nobody awaits. */
  private warnIfStartFails(start: Promise<void>): void {
    start.catch((error: unknown) => log.warn(`⚠️ [音频系统] 音轨 ${this.formattedId} 重新开播失败`, error))
  }

  /** For a loaded player. An offset beyond the file wraps in a loop and otherwise lands at the end. */
  private seekToOffset(offsetMs: number): void {
    const { durationMs, loop } = this.audio
    if (durationMs <= 0) return
    const requestedMs = positiveOr(offsetMs, 0)
    const positionMs = loop ? requestedMs % durationMs : Math.min(requestedMs, durationMs)
    this.audio.seek(positionMs)
    log.debug(() => {
      const [position, requested, duration] = [positionMs, requestedMs, durationMs].map((ms) => (ms / 1000).toFixed(2))
      return `⏩ [音频系统] 定位到文件内偏移 ${position}s (请求 ${requested}s, 文件时长 ${duration}s, 循环取模: ${loop})`
    })
  }

  /** Loading goes on, so that a play that follows finds the file ready. */
  private stopOnceLoaded(): void {
    this.stopRequested = true
    this.pendingPlay = undefined
    this.engaged = false
    this.voiceLoad?.end()
    log.debug(`⏳ [音频系统] 音轨 ${this.formattedId} 仍在解码，登记停止意图并保留解码任务`)
    this.sounds.emitter.emit('sound-track-play-stop', this.sounds.trackOf(this))
  }

  private stopOnceSettled(): void {
    const { startToken } = this
    this.output.silence()
    this.engaged = false
    const finish = () => {
      if (this.startToken !== startToken) return
      this.finishStop()
      if (this.sounds.isCurrent(this)) this.output.sync()
    }
    this.settling.wait(finish, finish)
  }

  private finishStop(): void {
    const { staysLoaded } = this
    this.engaged = false
    this.audio.stop()
    // A suspension that began during the fade-out would bring the sound back.
    this.sounds.suspensions.forget(this)
    this.settleSeek()
    if (!staysLoaded) this.unload()
    log.debug(`✅ [音频系统] 音轨 ${this.formattedId} 已停止${staysLoaded ? '（保留解码缓存备用）' : '并卸载'}`)
    this.sounds.emitter.emit('sound-track-play-stop', this.sounds.trackOf(this))
  }
}
