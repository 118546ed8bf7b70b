/*
 * Loads a model for the Core in use and ties its controls and lip sync to its updates.
 * `createLive2DModel` picks the display that suits the Core and wraps it in a `Live2DModel`. Time
 * comes in through `update`, called by the owner or by a ticker, and the rig calls back before the
 * model is computed so that both can change its parameters.
 */
import type { Ticker } from 'pixi.js'
import { Live2DControlsApplier, type Live2DExpressions, readLive2DExpressions } from './controls'
import { ensureLive2DCubismCore, supportsCubismR5Core } from './cubism-core'
import type { Live2DModelSettings } from './in-memory-model'
import { createLive2DLipSyncDriver, type Live2DLipSyncDriver } from './lip-sync'
import type { ModelDisplay } from './model-display'
import type { Live2DTextureSources } from './model-images'
import { releaseAfterLoadFailure } from './release-steps'

interface Live2DModelOptions {
  coreUrl?: string
  ticker?: Ticker
  /** Advance on every tick of `ticker`. Default false: the owner calls `update`. */
  autoUpdate?: boolean
  /** Read by R5 models only. */
  textureSources?: Live2DTextureSources
}

export async function createLive2DModel(
  settings: Live2DModelSettings,
  { coreUrl, ticker, autoUpdate = false, textureSources }: Live2DModelOptions = {},
): Promise<Live2DModel> {
  await ensureLive2DCubismCore(coreUrl)
  // Both modules import the library, which must not run before the Core.
  const display = supportsCubismR5Core()
    ? await (await import('./r5/cubism-r5-model')).CubismR5ModelDisplay.create(settings, textureSources)
    : await (await import('./cubism-4-model')).Cubism4ModelDisplay.create(settings)
  // The display exists by now, so a failure to read the expressions has to destroy it before the
  // error goes on.
  try {
    const model = new Live2DModel(display, settings, await readLive2DExpressions(settings), ticker)
    model.autoUpdate = autoUpdate
    return model
  } catch (error) {
    releaseAfterLoadFailure(() => display.destroy())
    throw error
  }
}

/** A model with its controls and lip sync installed, whichever way it is drawn. */
export class Live2DModel {
  readonly controls: Live2DControlsApplier
  readonly lipSync: Live2DLipSyncDriver
  private isTicking = false
  private isDestroyed = false

  constructor(
    readonly display: ModelDisplay,
    settings: Live2DModelSettings,
    expressions: Live2DExpressions,
    private ticker?: Ticker,
  ) {
    const { rig } = display
    this.controls = new Live2DControlsApplier(rig.parameters, expressions)
    this.lipSync = createLive2DLipSyncDriver(rig.parameters, settings)
    // Controls come first, so that lip sync blends over their values and a silent mouth keeps
    // them. Lip sync runs on the real clock, not on the elapsed time given to `update`.
    rig.onLive2DBeforeModelUpdate(() => {
      this.controls.apply()
      this.lipSync.apply(performance.now())
    })
  }

  get autoUpdate(): boolean {
    return this.isTicking
  }

  set autoUpdate(isOn: boolean) {
    // Removing first keeps a second `true` from adding the callback twice. Without a ticker, or
    // after `destroy`, the setting stays off.
    this.ticker?.remove(this.tick)
    this.isTicking = isOn && this.ticker !== undefined && !this.isDestroyed
    if (this.isTicking) this.ticker?.add(this.tick)
  }

  attachTicker(ticker: Ticker): void {
    // Has to come before the swap, as the setter removes the callback from the ticker held at that
    // moment.
    this.autoUpdate = false
    this.ticker = ticker
    this.autoUpdate = true
  }

  update(elapsedMs: number): void {
    if (!this.isDestroyed) this.display.update(Math.max(elapsedMs, 0))
  }

  destroy(): void {
    if (this.isDestroyed) return
    this.autoUpdate = false
    this.isDestroyed = true
    this.display.destroy()
  }

  /**
   * A bound field, so the ticker gets the same function to add and to remove.
   */
  private readonly tick = ({ deltaMS }: Ticker) => this.update(deltaMS)
}
