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

  return {
    play(uri, { channel: type = QEVSoundType.SE, id = uri, loop, volume, fadeDuration } = {}) {
      sound.loadTrack({ type, id, uri, loop: Boolean(loop), volume })
      return sound.play(type, id, fadeDuration)
    },
    async stop(id) {
      for (const type of SDK_SOUND_TYPES) sound.stop(type, id)
    },
    pause: async (id) => void (await Promise.all(SDK_SOUND_TYPES.map((type) => sound.pause(type, id)))),
    resume: async (id) => void (await Promise.all(SDK_SOUND_TYPES.map((type) => resume(type, id)))),
  }
}
