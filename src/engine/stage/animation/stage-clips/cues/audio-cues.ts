import { attempt } from '@engine/base/errors'
import type { Mover } from '@engine/base/mover'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayOptions, SoundSystemApi } from '@engine/types/sound'
import type { StageAnimationAudioCue, StageAnimationClip, StageAnimationEvent } from '@engine/types/stage-clip'
import { log } from '../log'

/** The sounds of one playing clip. A failing sound is logged; no method throws or rejects. */
export class AudioCues {
  private readonly sounding = new Set<StageAnimationAudioCue>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly clipId: string,
    private readonly mover: Mover,
  ) {}

  start(cue: StageAnimationAudioCue): Promise<void> {
    return this.play(cue, cue.fadeInDuration)
  }

  /** For a clip that starts part-way: joins the sounds that would be playing by then, without fading in. */
  startUnderWay({ events }: StageAnimationClip, timeMs: number): void {
    for (const cue of events) {
      if (cue.type !== 'audioCue' || timeMs <= cue.time || timeMs >= cue.time + cue.duration) continue
      void this.play(cue, 0, { skipIfSame: true, startOffset: timeMs - cue.time })
    }
  }

  stop(cue: StageAnimationAudioCue, fadeOutMs = cue.fadeOutDuration): void {
    this.sounding.delete(cue)
    if (!this.takeControl(cue)) return
    attempt(
      () => this.sounds.stop(QEVSoundType[cue.soundType], this.soundIdOf(cue), fadeOutMs),
      (error) => log.warn(`声音块 ${cue.id} 停止失败:`, error),
    )
  }

  /** Stops at once whatever was started and not yet stopped. */
  clear(): void {
    for (const cue of this.sounding) this.stop(cue, 0)
  }

  /** The ids of the music that no other block can name. */
  ownMusicOf({ events }: StageAnimationClip): string[] {
    const isOwn = (cue: StageAnimationEvent) => cue.type === 'audioCue' && cue.soundType === 'BGM' && !cue.soundId
    return events.filter(isOwn).map(({ id }) => this.ownIdOf(id))
  }

  private get sounds(): SoundSystemApi {
    return this.engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  }

  /** A later clip may have a sound of the same type and id. */
  private takeControl(cue: StageAnimationAudioCue): boolean {
    const sound = `${cue.soundType}:${this.soundIdOf(cue)}`
    this.mover.take(this.sounds, [sound])
    return this.mover.moves(this.sounds, sound)
  }

  private soundIdOf(cue: StageAnimationAudioCue): string {
    return cue.soundId ?? this.ownIdOf(cue.id)
  }

  private ownIdOf(cueId: string): string {
    return `${this.clipId}:${cueId}`
  }

  private async play(cue: StageAnimationAudioCue, fadeInMs: number, options?: SoundPlayOptions): Promise<void> {
    const { uri, volume, loop } = cue
    if (!uri) return log.warn(`声音块 ${cue.id} 缺少音频资源，已跳过。`)
    const type = QEVSoundType[cue.soundType]
    const id = this.soundIdOf(cue)
    if (!this.takeControl(cue)) return
    try {
      this.sounds.loadTrack({ type, id, uri, volume, loop, fadeDuration: cue.fadeInDuration })
      this.sounding.add(cue)
      await this.sounds.play(type, id, fadeInMs, undefined, options)
    } catch (error) {
      log.warn(`声音块 ${cue.id} 播放失败:`, error)
    }
  }
}
