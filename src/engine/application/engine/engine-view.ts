import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { GAME_VIEW_ID, type QEVEngine } from '@engine/types/engine'
import { getEngineRootElement, setEngineRootElement } from '../input/root-element'
import type { PartRegistry } from './engine-parts'

const log = createLogger('[Engine]')

const NO_VIEW = 'Unable to initialize game view.'

const blockContextMenu = (event: Event) => event.preventDefault()

/** The engine's place in the page: the holder element and the game view mounted in it. */
export class EngineView {
  private readonly holder: HTMLElement | null
  private ownedRoot: HTMLElement | null = null

  constructor(
    private readonly engine: QEVEngine,
    private readonly parts: PartRegistry,
    holderSelector: string,
  ) {
    this.holder = typeof document === 'undefined' ? null : document.querySelector<HTMLElement>(holderSelector)
    if (this.holder) this.ownRoot(this.holder)
  }

  get gameViewElement(): HTMLElement | null {
    // By attribute: two engines in one page have a game view each, and a lookup by id may find the other's.
    return this.holder?.querySelector<HTMLElement>(`[id="${GAME_VIEW_ID}"]`) ?? null
  }

  get rootElement(): HTMLElement | null {
    return this.gameViewElement ?? this.holder
  }

  async mount(): Promise<void> {
    if (typeof document === 'undefined') return
    if (!this.engine.isPreviewEngine) document.title = this.engine.getConfig().title
    if (!this.holder) {
      alert(NO_VIEW)
      throw new Error(NO_VIEW)
    }
    this.holder.addEventListener('contextmenu', blockContextMenu)
    const { uiLensGroup } = await this.parts.get('gameView').mount(this.holder)
    if (this.engine.isDestroyed()) return
    this.ownRoot(this.gameViewElement ?? this.holder)
    if (this.gameViewElement && !this.engine.isPreviewEngine) {
      attempt(
        () => this.parts.get('ScriptingSystem').bindEventListeners(),
        (error) => log.warn('无法重新绑定脚本系统事件监听器:', error),
      )
    }
    this.parts.get('uiLens').attachTarget(uiLensGroup)
  }

  unmount(): void {
    this.holder?.removeEventListener('contextmenu', blockContextMenu)
    // The engine may be destroyed from inside a React render or effect, where no root may be unmounted.
    queueMicrotask(() => {
      attempt(
        () => this.parts.get('gameView').unmount(),
        (error) => log.error('卸载游戏视图时出错:', error),
      )
      attempt(
        () => this.holder?.replaceChildren(),
        (error) => log.error('清空 holder DOM 时出错:', error),
      )
    })
  }

  /** A newer engine may have registered its own element meanwhile; that one stays. */
  releaseRoot(): void {
    if (this.ownedRoot && getEngineRootElement() === this.ownedRoot) setEngineRootElement(null)
    this.ownedRoot = null
  }

  private ownRoot(element: HTMLElement): void {
    if (this.engine.isPreviewEngine) return
    this.ownedRoot = element
    setEngineRootElement(element)
  }
}
