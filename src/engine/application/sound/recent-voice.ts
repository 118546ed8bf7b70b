import { errorMessage } from '@engine/base/errors'
import type { DialogueSystemApi } from '@engine/types/dialogue'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundPlayEvent } from '@engine/types/sound'
import { log } from './log'
import { play } from './play'
import { SOUND_ID_WITHOUT_TYPE_PREFIX } from './sound-id'
import type { SoundState } from './state'
import { stop } from './stop'

type PlayingVoice = Pick<DialogueSystemApi, 'getPlayingVoiceId' | 'setPlayingVoiceId'>

export function clearRecentVoice(state: SoundState): void {
  state.recentPlayedVoiceId = ''
  log.debug('🗑️ [音频系统] 清除最近播放的语音记录')
}

export function replayRecentVoice(state: SoundState, dialogue: PlayingVoice): void {
  if (!state.recentPlayedVoiceId) {
    log.debug('ℹ️ [音频系统] 没有最近播放的语音可重播')
    return
  }
  const type = QEVSoundType.VOCAL
  const id = SOUND_ID_WITHOUT_TYPE_PREFIX(state.recentPlayedVoiceId, type)

  // Auto mode waits for this, so it must follow every way in which the voice can be over.
  function clearPlayingVoice(): void {
    if (dialogue.getPlayingVoiceId() === id) dialogue.setPlayingVoiceId('')
  }

  function callback(event: SoundPlayEvent): void {
    if (event === 'end') log.debug(`🎤 [音频系统] 语音 ${id} 播放结束`)
    clearPlayingVoice()
  }

  log.debug(`🔁 [音频系统] 重播最近的语音: ${id}`)
  stop(state, type, id)
  play(state, { type, id, callback }).catch((error: unknown) => {
    log.error(`❌ [音频系统] ${errorMessage(error)}`)
    clearPlayingVoice()
  })
  dialogue.setPlayingVoiceId(id)
}
