import { attempt } from '@engine/base/errors'
import { clamp01, finiteOr } from '@engine/base/numbers'
import { normalizeAuthorAudioBaseGains } from '@engine/content/author-audio'
import { QEVSoundType } from '@engine/types/kinds'
import type { AuthorAudioBaseGains, SoundTrack } from '@engine/types/sound'
import { log } from './log'
import { OutputSilence } from './silence'
import type { SoundPlayer } from './sound-player'
import type { Sounds } from './sounds'

export function normalizeVolume(volume: unknown): number {
  return clamp01(finiteOr(volume, 1))
}

/** The volumes that the player, the story and the author set, and what they make of each sound. */
export class Loudness {
  readonly silence = new OutputSilence(() => this.syncAllOutputs('[音频系统] 设置实例静音失败: '))

  private masterVolume = 1
  private readonly typeVolumes = new Map<QEVSoundType, number>()
  private readonly storyTypeVolumes = new Map<QEVSoundType, number>()
  private announcedOutputLevel = 1

  constructor(
    private readonly sounds: Sounds,
    private authorGains: AuthorAudioBaseGains,
  ) {}

  /** What the story has set. */
  get storyVolumes(): ReadonlyMap<QEVSoundType, number> {
    return this.storyTypeVolumes
  }

  get isSilenced(): boolean {
    return this.silence.isActive
  }

  get outputLevel(): number {
    return this.isSilenced ? 0 : this.masterVolume
  }

  /** Blips have one gain node for the whole chain, so it may exceed 1. */
  get voiceBlipGain(): number {
    const { VOCAL } = QEVSoundType
    return (
      this.outputLevel *
      (this.typeVolumes.get(VOCAL) ?? 1) *
      (this.storyTypeVolumes.get(VOCAL) ?? 1) *
      this.authorGainOf(VOCAL)
    )
  }

  authorGainOf(type: QEVSoundType): number {
    return authorGainOf(this.authorGains, type)
  }

  /** Every factor but the master volume and the author gain's share above 1, which come behind the player. */
  resolvePlayerVolume(track: SoundTrack, typeVolume = this.typeVolumes.get(track.type)): number {
    const storyVolumes = this.sounds.seek.volumesOfCommit ?? this.storyTypeVolumes
    return (
      normalizeVolume(track.volume) *
      normalizeVolume(typeVolume) *
      (storyVolumes.get(track.type) ?? 1) *
      Math.min(1, this.authorGainOf(track.type))
    )
  }

  /** What comes behind the player. A stream obeys the library's global volume, which is the master volume. */
  outputGainOf({ type, audio }: Pick<SoundPlayer, 'type' | 'audio'>): number {
    return (audio.streaming ? 1 : this.masterVolume) * Math.max(1, this.authorGainOf(type))
  }

  muteAll(muted: boolean): void {
    const wasMuted = this.silence.isMuted
    this.silence.setMuted(muted)
    if (this.silence.isMuted !== wasMuted) this.sounds.emitter.emit('global-mute-changed', this.silence.isMuted)
  }

  setMasterVolume(volume: number): void {
    this.masterVolume = normalizeVolume(volume)
    this.sounds.library.setGlobalVolume(this.masterVolume)
    this.syncAllOutputs('[音频系统] 设置主音量失败: ')
  }

  setTypeVolume(type: QEVSoundType, volume: number, fadeMs: number): void {
    const typeVolume = normalizeVolume(volume)
    this.typeVolumes.set(type, typeVolume)
    if (type === QEVSoundType.VOCAL) this.sounds.voiceBlips.sync()
    const players = this.sounds.playersOfType(type)
    log.debug('🎛️ [音频系统] 批量调节音量', {
      类型: type,
      目标音量: typeVolume,
      淡变时长: fadeMs,
      影响数量: players.length,
    })
    for (const player of players) this.setPlayerTypeVolume(player, typeVolume, fadeMs)
  }

  /** Gives one sound the volume it would have if its type's volume were this. */
  setPlayerTypeVolume(player: SoundPlayer, typeVolume: number, fadeMs: number): void {
    const track = this.sounds.trackOf(player)
    const target = this.resolvePlayerVolume(track, typeVolume)
    log.debug('🎚️ [音频系统] 调节音量', {
      音轨ID: player.formattedId,
      原始音量: normalizeVolume(track.volume),
      目标音量: target,
      百分比: normalizeVolume(typeVolume),
      淡变时长: fadeMs,
    })
    // Every change of a setting sets all volumes anew: one that stays the same must not cut a fade short.
    if (fadeMs > 0 || !player.audio.isFadingTo(target)) player.output.moveVolume(target, fadeMs)
  }

  setStoryTypeVolume(type: QEVSoundType, volume: number, fadeMs: number): void {
    this.storyTypeVolumes.set(type, volume)
    if (type === QEVSoundType.VOCAL) this.sounds.voiceBlips.sync()
    for (const player of this.sounds.playersOfType(type)) player.output.applyStoryVolume(fadeMs)
  }

  /** Leaves the players to the caller, and returns the types whose volume has changed. */
  replaceStoryVolumes(volumes: ReadonlyMap<QEVSoundType, number>): Set<QEVSoundType> {
    const types = new Set([...this.storyTypeVolumes.keys(), ...volumes.keys()])
    const changed = [...types].filter((type) => (this.storyTypeVolumes.get(type) ?? 1) !== (volumes.get(type) ?? 1))
    this.storyTypeVolumes.clear()
    for (const [type, volume] of volumes) this.storyTypeVolumes.set(type, volume)
    if (changed.includes(QEVSoundType.VOCAL)) this.sounds.voiceBlips.sync()
    return new Set(changed)
  }

  setAuthorGains(gains: Partial<AuthorAudioBaseGains>): void {
    const before = this.authorGains
    this.authorGains = normalizeAuthorAudioBaseGains({ ...before, ...gains })
    this.sounds.voiceBlips.sync()
    for (const { type, audio, output } of this.sounds.players.values()) {
      if (this.authorGainOf(type) === authorGainOf(before, type)) continue
      output.applyStoryVolume()
      // A stream that is still starting has passed the point where it would get its amplifier.
      if (audio.playing || audio.starting) {
        output.connect()
        void audio.prepareOutput()
      }
      output.sync()
    }
  }

  /** After a change of the master volume or of the silence. */
  private syncAllOutputs(failureMessage: string): void {
    this.sounds.voiceBlips.sync()
    for (const { formattedId, output } of this.sounds.players.values()) {
      attempt(
        () => output.sync(),
        (error) => log.warn(`${failureMessage}${formattedId}`, error),
      )
    }
    const level = this.outputLevel
    if (level === this.announcedOutputLevel) return
    this.announcedOutputLevel = level
    this.sounds.emitter.emit('output-level-changed', level)
  }
}

function authorGainOf(gains: AuthorAudioBaseGains, type: QEVSoundType): number {
  if (type === QEVSoundType.BGM) return gains.bgm
  return type === QEVSoundType.SE || type === QEVSoundType.BGS ? gains.se : gains.vocal
}
