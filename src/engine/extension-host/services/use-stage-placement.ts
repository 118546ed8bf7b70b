import { Listeners } from '@engine/base/listeners'
import type { QEVEngine } from '@engine/types/engine'
import { useMemo, useSyncExternalStore } from 'react'
import type { CharacterPlacementAPI, CharacterStagePlacement } from '../../../sdk/api/placement'
import { CHARACTER_RENDER_LAYERS, readCharacterStagePlacement, samePlacement } from './stage-placement'

/** Reads placements, and tells all labels together when to read again. It asks for no animation frame of its own. */
class StagePlacementReader {
  private readonly listeners = new Listeners('[stage-placement] listener error:')
  private engineSubscriptions: (() => void)[] = []
  private isNoticeDue = false

  constructor(private readonly engine: QEVEngine) {}

  read(reference: string): CharacterStagePlacement | null {
    return this.engine.isDestroyed() ? null : readCharacterStagePlacement(this.engine, reference)
  }

  /** Calls the listener after each frame in which characters were drawn, and after a resize. */
  onStageChanged(listener: () => void): () => void {
    if (this.listeners.isEmpty) this.engineSubscriptions = this.listenToEngine()
    const stopListening = this.listeners.add(listener)
    return () => {
      stopListening()
      if (!this.listeners.isEmpty) return
      for (const unsubscribe of this.engineSubscriptions.splice(0)) unsubscribe()
    }
  }

  private listenToEngine(): (() => void)[] {
    if (this.engine.isDestroyed()) return []
    const layers = Object.values(CHARACTER_RENDER_LAYERS).map((key) => this.engine.getRenderLayer(key))
    return [
      ...layers.map((layer) => layer.onPresented(this.scheduleNotice)),
      this.engine.on('resolution_changed', this.scheduleNotice),
    ]
  }

  /** The microtask runs after both layers have drawn and before the page is painted, so labels do not lag. */
  private readonly scheduleNotice = (): void => {
    if (this.isNoticeDue) return
    this.isNoticeDue = true
    queueMicrotask(this.notify)
  }

  private readonly notify = (): void => {
    this.isNoticeDue = false
    this.listeners.notify()
  }
}

function useCharacterStagePlacement(reference: string, reader: StagePlacementReader): CharacterStagePlacement | null {
  const { subscribe, getSnapshot } = useMemo(() => followPlacement(reference, reader), [reference, reader])
  return useSyncExternalStore(subscribe, getSnapshot)
}

export function createCharacterPlacementAPI(engine: QEVEngine): CharacterPlacementAPI {
  const reader = new StagePlacementReader(engine)
  return {
    getStagePlacement: (reference) => reader.read(reference),
    useStagePlacement: (reference) => useCharacterStagePlacement(reference, reader),
  }
}

function followPlacement(reference: string, reader: StagePlacementReader) {
  let placement = reader.read(reference)
  return {
    getSnapshot: () => placement,
    subscribe(onChange: () => void) {
      const readAgain = () => {
        const next = reader.read(reference)
        if (samePlacement(placement, next)) return
        placement = next
        onChange()
      }
      // The stage may have drawn its last frame between the render and this subscription.
      readAgain()
      return reader.onStageChanged(readAgain)
    },
  }
}
