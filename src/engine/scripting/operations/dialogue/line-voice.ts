import { createLogger } from '@engine/base/log'
import { uuid } from '@engine/base/uuid'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'

const log = createLogger('[OPDialogue]')
const { VOCAL } = QEVSoundType

/** The sound id of the newest voice that a line has started, so that a later line can stop it. */
const newestVoiceIds = new WeakMap<QEVEngine, string>()

/** Forgets the newest voice, and frees auto mode of waiting for it. For when the script starts anew. */
export function resetStaticState(engine: QEVEngine): void {
  newestVoiceIds.delete(engine)
  engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).setPlayingVoiceId('')
}

export function stopPreviousVoice(engine: QEVEngine): void {
  const id = newestVoiceIds.get(engine)
  if (!id) return
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  if (sound.hasLoaded(VOCAL, id)) sound.stop(VOCAL, id)
}

/** A line without a voice lets the previous one play on, but takes away the chance to hear it again. */
export function startLineVoice(engine: QEVEngine, uri: string | undefined): void {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  sound.clearRecentVoice()
  if (!uri) return
  if (engine.isPreview()) sound.stopAllSoundsByType(VOCAL)
  else stopPreviousVoice(engine)
  void playVoice(engine, uri)
}

/** Auto mode waits for the box's voice id to empty, so every way in which a voice can end has to empty it. */
async function playVoice(engine: QEVEngine, uri: string): Promise<void> {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const id = uuid()
  const release = () => {
    if (dialogue.getPlayingVoiceId() === id) dialogue.setPlayingVoiceId('')
  }
  newestVoiceIds.set(engine, id)
  try {
    sound.loadTrack({ type: VOCAL, id, uri })
    dialogue.setPlayingVoiceId(id)
    await sound.play(VOCAL, id, 0, release)
  } catch (error) {
    log.warn(`语音播放失败，已跳过: ${uri}`, error)
    release()
  }
}
