import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { DebugPanelBuilder, EngineDebugSystemApi } from '@engine/types/debug'
import { QEVEngineSystem } from '../engine-system'
import type { ParameterPanel } from './parameter-panel'

const log = createLogger('[EngineDebug]')

/** A panel of live parameters. A developer opens it from the console: `qev.getSubSystem(2).open()`. */
export class QEVEngineDebugSystem extends QEVEngineSystem implements EngineDebugSystemApi {
  private readonly builders = new Set<DebugPanelBuilder>()
  private panel?: ParameterPanel
  private isWanted = false

  addPanelBuilder(build: DebugPanelBuilder): () => void {
    this.builders.add(build)
    this.runBuilder(build)
    return () => {
      if (!this.builders.delete(build) || !this.panel) return
      // Nobody knows which controls were the builder's, and they would go on tuning what is gone.
      this.panel.clear()
      this.runAllBuilders()
    }
  }

  async open(): Promise<void> {
    this.isWanted = !this.application.isDestroyed()
    const { ParameterPanel } = await import('./parameter-panel')
    if (!this.isWanted || this.panel) return
    this.panel = new ParameterPanel(document.body)
    this.runAllBuilders()
  }

  close(): void {
    this.isWanted = false
    this.panel?.dispose()
    this.panel = undefined
  }

  override destroy(): void {
    this.close()
    this.builders.clear()
  }

  private runAllBuilders(): void {
    for (const build of this.builders) this.runBuilder(build)
  }

  private runBuilder(build: DebugPanelBuilder): void {
    const { panel } = this
    if (!panel) return
    attempt(
      () => build(panel),
      (error) => log.warn('调试面板内容构建失败', error),
    )
  }
}
