import { deepEqual } from '@engine/base/records'
import { hasLittleTextureMemory } from '@engine/content/display/texture-memory'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { RuntimeState } from '../runtime/state'
import { log } from './log'
import { collectTextureURIs, nodesAhead } from './look-ahead'
import { updateTexturePreloadWindow } from './resources'

const RESOURCE_PRELOAD_CONCURRENCY = 4
const ANDROID_RESOURCE_PRELOAD_LOOKAHEAD_NODES = 24
/** Eight full-screen pictures take some 66 MB of texture memory. */
const ANDROID_RESOURCE_PRELOAD_URI_LIMIT = 8

/** Warms textures while no loading strategy is installed. Nobody waits for it, and no failure reaches the script. */
export class TexturePreload {
  /** A load begun under an older epoch finishes without effect. */
  private epoch = 0
  private demand: readonly string[] = []
  private completed = new Set<string>()
  private isPumping = false

  constructor(private readonly state: RuntimeState) {}

  /** Devices with little texture memory keep only a small window ahead of the cursor. */
  get isBounded(): boolean {
    return hasLittleTextureMemory(this.state.engine.getConfig())
  }

  preloadAll(list: readonly OPNode[]): void {
    if (!this.mayLoad) return
    const uris = collectTextureURIs(nodesAhead(list, 0))
    if (uris.length === 0) return
    log.debug(() => `🔥 [脚本系统] 预热 ${uris.length} 个资源 URI（并发 ${RESOURCE_PRELOAD_CONCURRENCY}）`)

    const isValid = this.captureValidity()
    const remaining = uris.values()
    const work = async () => {
      for (const uri of remaining) {
        if (!isValid()) return
        await this.load(uri, isValid, '预热资源失败')
      }
    }
    for (let worker = 0; worker < RESOURCE_PRELOAD_CONCURRENCY; worker++) void work()
  }

  preloadWindow(list: readonly OPNode[], startIndex: number): void {
    if (!this.mayLoad) return
    const nodes = nodesAhead(list, startIndex, ANDROID_RESOURCE_PRELOAD_LOOKAHEAD_NODES)
    const uris = collectTextureURIs(nodes).slice(0, ANDROID_RESOURCE_PRELOAD_URI_LIMIT)
    if (deepEqual(uris, this.demand)) return

    this.epoch++
    this.demand = uris
    this.completed = new Set(uris.filter((uri) => this.completed.has(uri)))
    updateTexturePreloadWindow(this.state.engine, uris)
    if (uris.length > 0) log.debug(() => `🔥 [脚本系统] Android 滚动预热 ${uris.length} 个资源 URI（全局并发 1）`)
    void this.pump()
  }

  invalidate(): void {
    this.epoch++
    this.demand = []
    this.completed.clear()
    if (this.isBounded) updateTexturePreloadWindow(this.state.engine, [])
  }

  private get mayLoad(): boolean {
    const { isDestroyed, runSignal, hasActiveSeekBoundary } = this.state
    return !isDestroyed && !runSignal.aborted && !hasActiveSeekBoundary
  }

  private captureValidity(): () => boolean {
    const { epoch } = this
    const { runSignal } = this.state
    return () => this.mayLoad && this.epoch === epoch && this.state.runSignal === runSignal
  }

  /** One texture at a time, in window order. One that failed is not tried again while it stays in the window. */
  private async pump(): Promise<void> {
    if (this.isPumping) return
    this.isPumping = true
    while (this.mayLoad) {
      const uri = this.demand.find((wanted) => !this.completed.has(wanted))
      if (uri === undefined) break
      const isValid = this.captureValidity()
      await this.load(uri, isValid, 'Android 预热资源失败')
      if (isValid()) this.completed.add(uri)
    }
    this.isPumping = false
  }

  private async load(uri: string, isValid: () => boolean, failure: string): Promise<void> {
    try {
      await this.state.engine.getSubSystem(QEVEngineSubSystem.AssetsServerSystem).toTexture(uri, { usage: 'preload' })
    } catch (error) {
      if (isValid()) log.warn(`⚠️ [脚本系统] ${failure}: ${uri}`, error)
    }
  }
}
