import type { EngineSDKContext } from '@qev-studio/sdk'
import type { OverlayOptions } from './options/options'

export interface OverlayEntry extends OverlayOptions {
  overlayId: string
  /** The overlay was put back by a load or a skip, so its first image is there without a motion. */
  restored?: boolean
}

export type NewOverlay = Omit<OverlayEntry, 'overlayId'>

/** The overlays of one game, oldest first. The methods write it, and the layer draws it. */
export class OverlayStore {
  private entries: readonly OverlayEntry[] = []
  private overlaySequence = 0
  private layerIsOpening = false
  private readonly listeners = new Set<() => void>()

  readonly getEntries = (): readonly OverlayEntry[] => this.entries

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  get isEmpty(): boolean {
    return this.entries.length === 0
  }

  /** The layer has been asked for, and is not visible yet. */
  get isLayerOpening(): boolean {
    return this.layerIsOpening
  }

  async openLayer(show: () => Promise<void>): Promise<void> {
    this.layerIsOpening = true
    try {
      await show()
    } finally {
      this.layerIsOpening = false
    }
  }

  appendOverlay(overlay: NewOverlay): OverlayEntry {
    const entry = { ...overlay, overlayId: `image-overlay-${++this.overlaySequence}` }
    this.replace([...this.entries, entry])
    return entry
  }

  removeOverlay(overlayId: string): void {
    this.replace(this.entries.filter((entry) => entry.overlayId !== overlayId))
  }

  clearOverlays(): void {
    if (!this.isEmpty) this.replace([])
  }

  private replace(entries: readonly OverlayEntry[]): void {
    this.entries = entries
    for (const listener of this.listeners) listener()
  }
}

/** Each method call and the layer get a context of their own, so the engine is the key. */
const overlayStores = new WeakMap<object, OverlayStore>()

export function getOverlayStore(context: EngineSDKContext): OverlayStore {
  const { application } = context.getHost()
  const store = overlayStores.get(application) ?? new OverlayStore()
  overlayStores.set(application, store)
  return store
}
