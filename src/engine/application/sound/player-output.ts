import type { OutputGain } from './library/audio-library'
import { log } from './log'
import type { Loudness } from './loudness'
import { PLAYER_SETTLE_POLL_MS } from './settling'
import type { SoundPlayer } from './sound-player'
import type { Sounds } from './sounds'

/** How loud one player is: its volume and fade-out, its mute, and the gain node behind it where it has one. */
export class PlayerOutput {
  private isMuted = false
  /** Whether it gets a gain node has been decided. */
  private isResolved = false
  private gain?: OutputGain
  private fadeOutTimer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly player: SoundPlayer,
    private readonly sounds: Sounds,
  ) {}

  get isFadingOut(): boolean {
    return this.fadeOutTimer !== undefined
  }

  /** What the player's volume should be now. */
  resolveVolume(): number {
    return this.loudness.resolvePlayerVolume(this.sounds.trackOf(this.player))
  }

  /** Brings a loaded player to the loudness it should start with. */
  prepareStart(): void {
    this.player.audio.setVolume(this.resolveVolume())
    this.connect()
  }

  /** A player that is still loading takes its volume from the registration when it starts. */
  applyStoryVolume(fadeMs = 0): void {
    const { audio } = this.player
    if (audio.loaded) this.moveVolume(this.resolveVolume(), audio.playing ? fadeMs : 0)
  }

  moveVolume(target: number, fadeMs: number): void {
    const { audio } = this.player
    // A sound on its way out would come back at full volume and then be cut off.
    if (this.isFadingOut) return
    if (fadeMs > 0) audio.fade(audio.volume, target, fadeMs)
    else audio.setVolume(target)
  }

  fadeOut(fadeMs: number, onSilent: () => void): void {
    const { audio } = this.player
    log.debug(`🔉 [音频系统] 开始淡出，原始音量: ${audio.volume}, 淡出时长: ${fadeMs}ms`)
    audio.fade(audio.volume, 0, fadeMs)
    const finishWhenSilent = () => {
      // The audio device's clock may lag behind the page's, and the rest of the fade would be cut off. While nothing
      // plays the device may sleep, and its clock stands still.
      if (audio.playing && audio.isFadingTo(0)) {
        this.fadeOutTimer = setTimeout(finishWhenSilent, PLAYER_SETTLE_POLL_MS)
        return
      }
      this.fadeOutTimer = undefined
      onSilent()
    }
    this.fadeOutTimer = setTimeout(finishWhenSilent, fadeMs)
  }

  /** Leaves the volume where the fade-out has brought it. */
  cancelFadeOut(): void {
    clearTimeout(this.fadeOutTimer)
    this.fadeOutTimer = undefined
  }

  /** Every decoded player gets a gain node; a stream stays off the audio graph until its author gain is above 1. */
  connect(): void {
    const { audio, formattedId, type, address } = this.player
    if (this.isResolved || (audio.streaming && this.loudness.authorGainOf(type) <= 1)) return
    this.isResolved = true
    if (audio.streaming && !audio.corsPrimed && !this.sounds.library.isSafeHtml5BoostSource(address)) {
      log.warn(`[音频系统] ${formattedId} 的跨域 HTML5 fallback 不支持超过 100% 的作者增益`)
      return
    }
    try {
      this.gain = audio.connectOutput()
      this.sync()
      log.debug(`🎚️ [音频系统] 音频增益调整完毕 (gain=${this.resolveGain()})`)
    } catch (error) {
      log.warn(`[音频系统] ${formattedId} 无法接入作者增益，已按最高 100% 播放`, error)
    }
  }

  /** A sound with a gain node is silenced there; only a stream without one has its media element muted. */
  sync(): void {
    this.player.audio.muteMediaElement(!this.gain && this.isSilenced)
    this.gain?.set(this.resolveGain())
  }

  /** Keeps a start that can no longer be called off from being heard. The next sync undoes it. */
  silence(): void {
    this.gain?.set(0)
    this.player.audio.muteMediaElement(true)
  }

  setMuted(muted: boolean): void {
    this.isMuted = muted
    this.sync()
  }

  disconnect(): void {
    this.gain?.disconnect()
  }

  private get loudness(): Loudness {
    return this.sounds.loudness
  }

  private get isSilenced(): boolean {
    return this.isMuted || this.loudness.isSilenced
  }

  private resolveGain(): number {
    return this.isSilenced ? 0 : this.loudness.outputGainOf(this.player)
  }
}
