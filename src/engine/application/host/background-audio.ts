import { QEVSoundType } from '@engine/types/kinds'
import type { SoundSystemApi } from '@engine/types/sound'

export interface VisibilityAudioOptions {
  enabled: boolean
  soundSystem: Pick<SoundSystemApi, 'stopDialogueVoiceBlips' | 'suspendSoundType'>
  visibilityTarget?: EventTarget & { readonly hidden: boolean }
}

/** Holds all sound while the page is hidden. The remover resumes nothing: it runs when the game is ending. */
export function installPlayerVisibilityAudioLifecycle(options: VisibilityAudioOptions): () => void {
  if (!options.enabled) return () => {}
  const { soundSystem, visibilityTarget = document } = options
  let resumers: (() => void)[] = []

  function onVisibilityChange(): void {
    if (!visibilityTarget.hidden) {
      for (const resume of resumers.splice(0)) resume()
    } else if (resumers.length === 0) {
      soundSystem.stopDialogueVoiceBlips()
      resumers = Object.values(QEVSoundType).map((type) => soundSystem.suspendSoundType(type))
    }
  }

  visibilityTarget.addEventListener('visibilitychange', onVisibilityChange)
  onVisibilityChange()
  return () => {
    visibilityTarget.removeEventListener('visibilitychange', onVisibilityChange)
    resumers = []
  }
}
