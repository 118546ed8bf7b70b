import { onAbort } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY } from '@engine/types/extension'
import type { OPNode, PreloadResource } from '@engine/types/operation'
import type { LoadingStrategy } from '@engine/types/scripting'
import { INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import { RESOURCE_LOADING_PERCENTAGE_VARIABLE } from '@engine/types/variables'
import { isAbortError } from '../runtime/errors'
import type { RuntimeState } from '../runtime/state'
import { waitForResourceLoading } from './loading-screen'
import { ResourceLoadingSession } from './loading-session'
import { logPreloadFailure } from './log'
import { collectLoadingStrategyResources } from './look-ahead'
import { loadStrategyResource, preloadTextureURIs, updateTexturePreloadWindow } from './resources'

/** One installed loading strategy and its session. Once disposed it loads nothing more. */
export class StrategyPreload {
  private readonly session = new ResourceLoadingSession(
    (resource, signal) => this.load(resource, signal),
    ({ percentage }) => this.publishPercentage(percentage),
  )

  private isWaiting = false

  constructor(
    private readonly state: RuntimeState,
    readonly strategy: LoadingStrategy,
  ) {}

  /** Fails only when a wait is aborted: a file that cannot be preloaded is its own node's to report. */
  async preload(list: readonly OPNode[], startIndex: number): Promise<void> {
    if (this.isDisposed) return
    const { state } = this
    const { mode, lookahead, execution } = this.strategy
    const resources =
      mode === 'manual' ? this.strategy.resources : collectLoadingStrategyResources(list, startIndex, lookahead, state)
    updateTexturePreloadWindow(state.engine, resources.flatMap(preloadTextureURIs))

    const loading = this.session.request(resources).catch((error: unknown) => this.report(error))
    if (execution === 'wait') await this.waitFor(loading)
  }

  /** Whether the script waits for the files. */
  get isHoldingScript(): boolean {
    return this.isWaiting && !this.isDisposed
  }

  dispose(): void {
    if (!this.isDisposed) this.session.dispose()
  }

  private get isDisposed(): boolean {
    return this.session.signal.aborted
  }

  private async waitFor(loading: Promise<void>): Promise<void> {
    const { state } = this
    const slots = state.engine.getInternalSystemSlotHost()
    this.isWaiting = true
    const stopListening = onAbort(state.run.signal, () => this.dispose())
    try {
      await waitForResourceLoading(loading, this.session.signal, this.strategy.delayMs, {
        show: (signal) =>
          slots.invoke(INTERNAL_SYSTEM_SLOT.Loading, {}, { signal, containerOptions: { layer: 'topmost' } }),
        hide: async () => {
          // After a disposal the slot may already show the screen of a newer strategy.
          if (!this.isDisposed) await slots.close(INTERNAL_SYSTEM_SLOT.Loading)
        },
      })
    } finally {
      stopListening()
      this.isWaiting = false
    }
  }

  private async load(resource: PreloadResource, signal: AbortSignal): Promise<void> {
    const fetch = () => this.fetch(resource, signal)
    try {
      // A script that waits for the file needs it now.
      if (this.strategy.execution === 'wait') await fetch()
      else await this.state.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).fetchAhead(fetch)
    } catch (error) {
      // For a waiting script a broken file counts as done. It then still waits for the other files, and does not
      // wait for this one again before every node that has it in view.
      if (this.strategy.execution !== 'wait' || signal.aborted) throw error
      this.report(error)
    }
  }

  private async fetch(resource: PreloadResource, signal: AbortSignal): Promise<void> {
    const { engine } = this.state
    if (resource.kind === 'audio') {
      await engine.getSubSystem(QEVEngineSubSystem.SoundSystem).preloadAudio(resource.uri, signal, resource.usage)
    } else if (resource.kind === 'visual-ui') {
      await engine.getExtension(UI_EXTENSION_HOST_KEY)?.preloadVisualUI(resource.binding, signal)
    } else {
      await loadStrategyResource(resource, engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem), signal)
    }
  }

  private report(error: unknown): void {
    if (!this.isDisposed && !isAbortError(error)) logPreloadFailure(error)
  }

  private publishPercentage(percentage: number): void {
    const variables = this.state.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    if (variables.getValue(RESOURCE_LOADING_PERCENTAGE_VARIABLE) === percentage) return
    variables.setSystemValue(RESOURCE_LOADING_PERCENTAGE_VARIABLE, percentage)
  }
}
