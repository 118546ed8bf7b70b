import { createLogger } from '@engine/base/log'
import { perEngine } from '@engine/base/per-engine'
import { uuid } from '@engine/base/uuid'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'

const log = createLogger('[OPDialogue]')
const { VOCAL } = QEVSoundType

interface LineVoices {
  /** The sound id of the newest voice, so that a later line can stop it. */
  newestId?: string
  /** The voice of the line that a replay has left on screen, until another line follows. */
  ofSeek?: { uri: string | undefined; isStarted: boolean }
}

const voicesOf = perEngine<LineVoices>(() => ({}))

/** Forgets the newest voice, and frees auto mode of waiting for it. For when the script starts anew. */
export function resetStaticState(engine: QEVEngine): void {
  voicesOf(engine).newestId = undefined
  voicesOf(engine).ofSeek = undefined
  engine.getSubSystem(QEVEngineSubSystem.DialogueSystem).setPlayingVoiceId('')
}

export function stopPreviousVoice(engine: QEVEngine): void {
  const id = voicesOf(engine).newestId
  if (!id) return
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  if (sound.hasLoaded(VOCAL, id)) sound.stop(VOCAL, id)
}

/** One voice speaks at a time: the one before falls silent, and the next line silences this one in turn. */
export function takeTurnToSpeak(engine: QEVEngine, id: string): void {
  stopPreviousVoice(engine)
  voicesOf(engine).newestId = id
}

/** A line without a voice lets the previous one play on, but takes away the chance to hear it again. */
export function startLineVoice(engine: QEVEngine, uri: string | undefined): void {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  sound.clearRecentVoice()
  if (!uri) return
  if (engine.isPreview()) sound.stopAllSoundsByType(VOCAL)
  void playVoice(engine, uri)
}

/** Every replayed list has a last line of its own. Only the one that still stands when the seek ends is heard. */
export function startLineVoiceAtSeekEnd(engine: QEVEngine, uri: string | undefined): void {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const isDeferred = scripting.registerSeekDeferredTransaction('line-voice', {
    async commit() {
      const voice = voicesOf(engine).ofSeek
      if (!voice) return
      voice.isStarted = true
      startLineVoice(engine, voice.uri)
    },
    discard() {
      voicesOf(engine).ofSeek = undefined
    },
  })
  if (isDeferred) voicesOf(engine).ofSeek = { uri, isStarted: false }
  else startLineVoice(engine, uri)
}

/** The saved line of a nested list follows the commit at once, before the voice has loaded. */
export function dropSeekVoice(engine: QEVEngine): void {
  if (voicesOf(engine).ofSeek?.isStarted) stopPreviousVoice(engine)
  voicesOf(engine).ofSeek = undefined
}

/** Auto mode waits for the box's voice id to empty, so every way in which a voice can end has to empty it. */
async function playVoice(engine: QEVEngine, uri: string): Promise<void> {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)
  const dialogue = engine.getSubSystem(QEVEngineSubSystem.DialogueSystem)
  const id = uuid()
  const release = () => {
    if (dialogue.getPlayingVoiceId() === id) dialogue.setPlayingVoiceId('')
  }
  takeTurnToSpeak(engine, id)
  try {
    sound.loadTrack({ type: VOCAL, id, uri })
    dialogue.setPlayingVoiceId(id)
    await sound.play(VOCAL, id, 0, release)
  } catch (error) {
    log.warn(`语音播放失败，已跳过: ${uri}`, error)
    release()
  }
}
