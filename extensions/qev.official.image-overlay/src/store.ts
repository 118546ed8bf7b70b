import type { EngineSDKContext } from '@qev-studio/sdk'
import type { OverlayOptions } from './options/options'

export interface OverlayEntry extends OverlayOptions {
  overlayId: string
  /** The overlay was put back by a load or a skip, so its first image is there without a motion. */
  restored?: boolean
}

export type NewOverlay = Omit<OverlayEntry, 'overlayId'>

/** The overlays of one game, oldest first. The methods write it, and the layer draws it. */
class OverlayStore {
  private entries: readonly OverlayEntry[] = []
  /** Came while a modal overlay had the layer to itself. */
  private waiting: readonly NewOverlay[] = []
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

  /** Adds an overlay to an open layer. Beside a modal one it would keep the layer open, and the story waiting. */
  joinOverlays(overlay: NewOverlay): void {
    if (this.entries.some(({ modal }) => modal)) this.waiting = [...this.waiting, overlay]
    else this.appendOverlay(overlay)
  }

  takeWaiting(): readonly NewOverlay[] {
    const { waiting } = this
    this.waiting = []
    return waiting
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
    this.waiting = []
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
