import type { EngineSDKContext } from '@qev-studio/sdk'
import type { OverlayOptions } from './options/options'
import type { Playback } from './view/playback'

export interface OverlayEntry extends OverlayOptions {
  overlayId: string
  /** The overlay was put back by a load or a skip, so its first image is there without a motion. */
  restored?: boolean
  /** A view could not keep it: when a modal overlay leaves others behind, they go on in a new layer. */
  playback: Playback
}

export type NewOverlay = Omit<OverlayEntry, 'overlayId' | 'playback'>

/** The overlays of one game, oldest first. The methods write it, and the layer draws it. */
export class OverlayStore {
  private entries: readonly OverlayEntry[] = []
  private overlaySequence = 0
  private layerRequest: symbol | undefined
  private turn: Promise<unknown> = Promise.resolve()
  private readonly listeners = new Set<() => void>()

  readonly getEntries = (): readonly OverlayEntry[] => this.entries

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  get isEmpty(): boolean {
    return this.entries.length === 0
  }

  /** The layer has been asked for. It may not be visible yet; a modal one counts until it has closed. */
  get isLayerRequested(): boolean {
    return this.layerRequest !== undefined
  }

  /** The cues of a performance overlap, and each must find the layer as the one before has left it. */
  inTurn<Result>(takeLayer: () => Promise<Result>): Promise<Result> {
    const result = this.turn.then(takeLayer)
    this.turn = result.catch(() => {})
    return result
  }

  async openLayer(show: () => Promise<void>): Promise<void> {
    const request = Symbol()
    this.layerRequest = request
    try {
      await show()
    } finally {
      if (this.layerRequest === request) this.layerRequest = undefined
    }
  }

  appendOverlay(overlay: NewOverlay): OverlayEntry {
    const overlayId = `image-overlay-${++this.overlaySequence}`
    const entry = { ...overlay, overlayId, playback: { current: 0, leaving: false, sinceMs: performance.now() } }
    this.replace([...this.entries, entry])
    return entry
  }

  play(overlayId: string, next: (entry: OverlayEntry) => Playback): void {
    this.replace(
      this.entries.map((entry) => (entry.overlayId === overlayId ? { ...entry, playback: next(entry) } : entry)),
    )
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
