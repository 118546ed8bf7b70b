import { Listeners } from '@engine/base/listeners'
import { untilAborted } from '@engine/base/signals'
import type { VisualUIElementHandle, VisualUIHandle } from '@engine/types/extension'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { type VisualUIElementPatch, VisualUIRuntimeController } from '@engine/ui/visual-ui/renderer/controller'
import { log } from '@engine/ui/visual-ui/runtime/log'
import { VisualUIView, type VisualUIViewData } from '@engine/ui/visual-ui/visual-ui-view'

interface MountedDocumentOptions
  extends Pick<
    VisualUIViewData,
    'document' | 'isPartOfGame' | 'pointerEventsPassthrough' | 'closeOnContextMenu' | 'toolbar'
  > {
  name: string
  /** `lifetime` aborts when the document starts to close. */
  createServices(lifetime: AbortSignal): VisualUIRuntimeServices
  /** Closes the container at once. */
  closeContainer(restoreReplay: boolean): Promise<void>
  /** Called once, whoever closes the container, and before the handle's close listeners. */
  onClosed(): void
}

/** One opening of a document: its view, the handle that extensions hold, and its one way of closing. */
export class MountedDocument {
  readonly view: VisualUIView
  readonly handle: VisualUIHandle
  private readonly controller: VisualUIRuntimeController
  private readonly lifetime = new AbortController()
  private readonly containerGone = new AbortController()
  private readonly closeListeners: Listeners
  private closing?: Promise<void>

  constructor(private readonly options: MountedDocumentOptions) {
    const { name, document, isPartOfGame, pointerEventsPassthrough, closeOnContextMenu, toolbar } = options
    this.closeListeners = new Listeners(`[visual-ui] "${name}" 的 onClose 回调抛错`)
    this.controller = new VisualUIRuntimeController(document.state)
    this.view = new VisualUIView(name, {
      document,
      services: options.createServices(this.lifetime.signal),
      controller: this.controller,
      onClosed: () => this.onContainerClosed(),
      isPartOfGame,
      pointerEventsPassthrough,
      closeOnContextMenu,
      toolbar,
    })
    this.handle = {
      name,
      get: (refId) => (this.checkLive() ? this.elementHandle(refId) : undefined),
      close: async () => (this.isLive ? this.close(false) : undefined),
      onClose: (listener) => (this.checkLive() ? this.closeListeners.add(listener) : () => {}),
    }
  }

  /** False from the start of closing. */
  get isLive(): boolean {
    return !this.lifetime.signal.aborted
  }

  /** Plays the exit and closes the container. Later calls join the first. */
  close(restoreReplay: boolean): Promise<void> {
    this.closing ??= this.leave(restoreReplay)
    return this.closing
  }

  private async leave(restoreReplay: boolean): Promise<void> {
    const gone = this.containerGone.signal
    this.lifetime.abort()
    this.controller.beginClosing()
    try {
      await untilAborted(this.view.playExit(), gone)
    } catch (error) {
      log.warn(`"${this.options.name}" 退场动画失败,已直接关闭`, error)
    }
    // By now the container id may belong to a later opening.
    if (!gone.aborted) await this.options.closeContainer(restoreReplay)
  }

  private onContainerClosed(): void {
    if (this.containerGone.signal.aborted) return
    this.containerGone.abort()
    this.lifetime.abort()
    this.options.onClosed()
    this.closeListeners.notify()
  }

  private elementHandle(refId: string): VisualUIElementHandle {
    const patch = (change: VisualUIElementPatch) => {
      if (this.checkLive()) this.controller.patchElement(refId, change)
    }
    return {
      setProps: (props) => patch({ props }),
      setStyle: (style) => patch({ style }),
      setHidden: (hidden) => patch({ hidden }),
      // A click is the only event that elements have.
      on: (_event, listener) => this.controller.onClick(refId, listener),
    }
  }

  private checkLive(): boolean {
    if (!this.isLive) log.warn(`界面 "${this.options.name}" 正在关闭或已关闭,句柄操作被忽略`)
    return this.isLive
  }
}
