import { errorMessage } from '@engine/base/errors'
import type { DialogueSystemApi } from '@engine/types/dialogue'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayEvent } from '@engine/types/sound'
import { log } from './log'
import { FORMATTED_SOUND_ID } from './sound-id'
import type { Sounds } from './sounds'

type PlayingVoice = Pick<DialogueSystemApi, 'getPlayingVoiceId' | 'setPlayingVoiceId'>

/** The voice that the player may hear once more. */
export class RecentVoice {
  private id = ''

  constructor(private readonly sounds: Pick<Sounds, 'play' | 'stop'>) {}

  remember(id: string): void {
    this.id = id
    log.debug(`🎤 [音频系统] 记录最近播放的语音: ${FORMATTED_SOUND_ID(QEVSoundType.VOCAL, id)}`)
  }

  clear(): void {
    this.id = ''
    log.debug('🗑️ [音频系统] 清除最近播放的语音记录')
  }

  /** Returns the function that brings back what can be heard again now. */
  keep(): () => void {
    const { id } = this
    return () => {
      this.id = id
    }
  }

  replay(dialogue: PlayingVoice): void {
    const { id } = this
    if (!id) {
      log.debug('ℹ️ [音频系统] 没有最近播放的语音可重播')
      return
    }
    const type = QEVSoundType.VOCAL

    // Auto mode waits for this, so it must follow every way in which the voice can be over.
    function clearPlayingVoice(): void {
      if (dialogue.getPlayingVoiceId() === id) dialogue.setPlayingVoiceId('')
    }

    function callback(event: SoundPlayEvent): void {
      if (event === 'end') log.debug(`🎤 [音频系统] 语音 ${id} 播放结束`)
      clearPlayingVoice()
    }

    log.debug(`🔁 [音频系统] 重播最近的语音: ${id}`)
    this.sounds.stop(type, id)
    this.sounds.play({ type, id, callback }).catch((error: unknown) => {
      log.error(`❌ [音频系统] ${errorMessage(error)}`)
      clearPlayingVoice()
    })
    dialogue.setPlayingVoiceId(id)
  }
}
