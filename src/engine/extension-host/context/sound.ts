import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundAPI } from '../../../sdk/api/stage'

/** Extensions name a sound by its id alone, so stopping, pausing and resuming try each of these. */
const SDK_SOUND_TYPES: readonly QEVSoundType[] = Object.values(QEVSoundType)

export function createSoundAPI(engine: QEVEngine): SoundAPI {
  const sound = engine.getSubSystem(QEVEngineSubSystem.SoundSystem)

  async function resume(type: QEVSoundType, id: string): Promise<void> {
    if (sound.isSoundPaused(type, id)) await sound.resume(type, id)
    else if (sound.hasLoaded(type, id) && !sound.isSoundPlaying(type, id)) await sound.play(type, id)
  }

  /**
   * Returns the types for which the change has to act now. A replay records it for the others, whose sounds start and
   * stop together at its end. It cannot for ambience, which a replay does not bring back.
   */
  const unrecorded = (record: (type: QEVSoundType) => boolean) =>
    SDK_SOUND_TYPES.filter((type) => type === QEVSoundType.BGS || !record(type))

  return {
    async play(uri, { channel: type = QEVSoundType.SE, id = uri, loop, volume, fadeDuration } = {}) {
      const track = { type, id, uri, loop: Boolean(loop), volume }
      if (type !== QEVSoundType.BGS && sound.recordSeekSoundPlay(track, { fadeDuration })) return
      sound.loadTrack(track)
      await sound.play(type, id, fadeDuration)
    },
    async stop(id) {
      for (const type of unrecorded((each) => sound.recordSeekSoundStop(each, id))) sound.stop(type, id)
    },
    async pause(id) {
      const types = unrecorded((type) => sound.recordSeekSoundControl(type, id, 'pause'))
      await Promise.all(types.map((type) => sound.pause(type, id)))
    },
    async resume(id) {
      const types = unrecorded((type) => sound.recordSeekSoundRestart(type, id))
      await Promise.all(types.map((type) => resume(type, id)))
    },
  }
}
