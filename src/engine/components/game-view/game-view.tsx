import type { GameViewMount } from '@engine/application/engine/engine-parts'
import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import { EngineContext } from '@engine/ui/engine-context'
import { createRoot } from 'react-dom/client'
import { GameRenderer } from './game-renderer'

const log = createLogger('[Engine]')

/** Owns the React root in which an engine's game view lives. */
export class GameView implements GameViewMount {
  private takeDown: (() => void) | null = null

  constructor(private readonly engine: QEVEngine) {}

  mount(holder: HTMLElement): Promise<{ uiLensGroup?: HTMLElement }> {
    this.unmount()
    holder.replaceChildren()
    return new Promise((resolve, reject) => {
      let isDrawn = false
      const root = createRoot(holder, {
        onUncaughtError: (error) => {
          log.error('游戏视图渲染失败:', error)
          // React has emptied the holder, while the script and the music would go on.
          if (isDrawn) this.engine.reportRunFailure(error)
          else reject(error)
        },
      })
      this.takeDown = () => {
        // An engine destroyed before the first draw is still waiting for it.
        resolve({})
        root.unmount()
      }
      // React runs the effects of a failed first draw before it reports the failure, which must win.
      const finish = (hosts: { uiLensGroup?: HTMLElement }) =>
        queueMicrotask(() => {
          isDrawn = true
          resolve(hosts)
        })
      root.render(
        <EngineContext value={this.engine}>
          <GameRenderer onRenderFinished={finish} />
        </EngineContext>,
      )
    })
  }

  unmount(): void {
    this.takeDown?.()
    this.takeDown = null
  }
}
