import { type EventSource, listenTo } from '@engine/base/event-emitter'
import { QEVSoundType } from '@engine/types/kinds'
import type { SoundEvents, SoundSystemApi } from '@engine/types/sound'

interface VisibilityAudioOptions {
  enabled: boolean
  soundSystem: Pick<SoundSystemApi, 'stopDialogueVoiceBlips' | 'suspendSoundType'> & EventSource<SoundEvents>
  visibilityTarget?: EventTarget & { readonly hidden: boolean }
}

/** Holds all sound while the page is hidden. The remover resumes nothing: it runs when the game is ending. */
export function installPlayerVisibilityAudioLifecycle(options: VisibilityAudioOptions): () => void {
  if (!options.enabled) return () => {}
  const { soundSystem, visibilityTarget = document } = options
  let resumers: (() => void)[] = []

  function suspend(): void {
    soundSystem.stopDialogueVoiceBlips()
    const earlier = resumers
    resumers = Object.values(QEVSoundType).map((type) => soundSystem.suspendSoundType(type))
    // Suspensions are counted, and some of the earlier ones may still hold.
    for (const resume of earlier) resume()
  }

  function onVisibilityChange(): void {
    if (!visibilityTarget.hidden) {
      for (const resume of resumers.splice(0)) resume()
    } else if (resumers.length === 0) {
      suspend()
    }
  }

  // Loading a save forgets all suspensions, and it may end only after the player has left the page.
  const stopWatchingStarts = listenTo(soundSystem, 'sound-track-play-start', () => {
    if (visibilityTarget.hidden) suspend()
  })
  visibilityTarget.addEventListener('visibilitychange', onVisibilityChange)
  onVisibilityChange()
  return () => {
    stopWatchingStarts()
    visibilityTarget.removeEventListener('visibilitychange', onVisibilityChange)
    resumers = []
  }
}
