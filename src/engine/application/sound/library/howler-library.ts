import type { AudioLibrary } from './audio-library'
import { BoostContext } from './boost-context'
import { OpenHowler } from './howler-internals'
import { HowlerPlayer } from './howler-player'

/** A mouse counts as a gesture when it goes down, a finger only when it lifts. */
const GESTURES = ['pointerdown', 'pointerup', 'keydown']

const boost = new BoostContext(() => new AudioContext())

export function createHowlerLibrary(): AudioLibrary {
  // Its own unlocking unloads every sound on devices whose sample rate is not 44.1 kHz.
  OpenHowler.autoUnlock = false
  return {
    createPlayer: (options) => new HowlerPlayer(options, boost),
    setGlobalVolume: (volume) => void OpenHowler.volume(volume),
    getContext() {
      // Reading the volume makes the library create its context.
      OpenHowler.volume()
      return OpenHowler.ctx ?? undefined
    },
    isSafeHtml5BoostSource,
    unlockOnGestures,
  }
}

function isSafeHtml5BoostSource(address: string): boolean {
  try {
    const { protocol, origin } = new URL(address, document.baseURI)
    return protocol === 'data:' || (origin !== 'null' && origin === location.origin)
  } catch {
    return false
  }
}

function unlockOnGestures(listener: () => void): () => void {
  if (typeof window === 'undefined') return () => {}
  function unlock(): void {
    if (OpenHowler.ctx?.state === 'suspended') OpenHowler.ctx.resume().catch(() => {})
    boost.unlock()
    listener()
  }
  for (const gesture of GESTURES) window.addEventListener(gesture, unlock, true)
  return () => {
    for (const gesture of GESTURES) window.removeEventListener(gesture, unlock, true)
  }
}
