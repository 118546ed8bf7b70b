import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { ExtensionMethodCall } from '@engine/types/extension'
import { QEVSoundType } from '@engine/types/kinds'
import { OPType, type PreloadResource } from '@engine/types/operation'
import type { SoundTrack } from '@engine/types/sound'
import { logFailure } from '../failures'
import { type FollowUpWording, startFollowUpMethod } from '../follow-up-method'
import { ReplayableNode } from '../replayable-node'

/** Long enough that music does not burst in after a load, short enough that its opening is heard. */
export const MIN_LOADING_SOUND_FADE_IN_DURATION = 500

const PLAY_METHOD: FollowUpWording = {
  prefix: '[SoundPlayMethod]',
  methodFailed: '扩展方法执行失败，音乐仍保持播放',
  unexpected: '播放后附加调用发生未预期错误，已隔离',
}

interface PlaySoundData extends SoundTrack {
  skipIfSame?: boolean
  /** Runs after the sound has started. */
  on_play_method?: ExtensionMethodCall
}

export class OPPlaySound extends ReplayableNode<PlaySoundData> {
  constructor(data: PlaySoundData) {
    super(OPType.OP_PlaySound, data)
  }

  run(engine: QEVEngine): void {
    this.start(engine, this.data.fadeDuration, this.data.skipIfSame)
    startFollowUpMethod(engine, this.data.on_play_method, PLAY_METHOD)
  }

  runImmediately(engine: QEVEngine): void {
    const track = this.data
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    const outlastsItsLine = track.type === QEVSoundType.BGM || (track.type === QEVSoundType.SE && track.loop === true)
    if (!outlastsItsLine) {
      if (sound.recordSeekSoundPlay(track)) return
      // Unheard, it still takes the place of what plays under its id, such as a looping ambience.
      if (sound.hasLoaded(track.type, track.id)) sound.stop(track.type, track.id)
      sound.loadTrack(track)
      return
    }
    const fadeDuration = MIN_LOADING_SOUND_FADE_IN_DURATION
    const skipIfSame = track.skipIfSame || engine.getPreviewOptions().skipDuplicateAudioOnSeek
    const options = skipIfSame ? { fadeDuration, skipIfSame } : { fadeDuration }
    if (!sound.recordSeekSoundPlay(track, options)) this.start(engine, fadeDuration, skipIfSame)
  }

  override getPreloadResources(): PreloadResource[] {
    const { uri, type, loop } = this.data
    return uri?.trim() ? [{ kind: 'audio', uri, usage: { type, loop } }] : []
  }

  private start(engine: QEVEngine, fadeDuration: number | undefined, skipIfSame: boolean | undefined): void {
    const { type, id } = this.data
    const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
    sound.loadTrack(this.data)
    const options = skipIfSame ? { skipIfSame } : undefined
    void logFailure('[OPPlaySound] 播放失败:', () => sound.play(type, id, fadeDuration, undefined, options))
  }
}
