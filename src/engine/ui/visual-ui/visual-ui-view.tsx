/*
 * Connects a screen document to the UI container system. VisualUIView draws the document through
 * VisualUIRenderer and passes it bindExitHandler, through which an exit handler is registered. A
 * host awaits playExit before closing the view; onClose then drops the handler, disposes of the
 * controller and calls the owner's onClosed. Escape only asks services.closeSelf, which leaves
 * that order to the host.
 */
import { createLogger } from '@engine/base/log'
import type { UIRenderResult } from '@engine/types/ui'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import type { ReactNode } from 'react'
import { UIBase } from '../ui-base'
import { visualUIContainerId } from './document/names'
import { isRuntimeChoiceInvocation, letsPointerThrough } from './pointer-passthrough'
import type { VisualUIRuntimeController } from './renderer/controller'
import { VisualUIRenderer } from './renderer/renderer'

const log = createLogger('[visual-ui]')

type ExitHandler = () => Promise<void>

export interface VisualUIViewData {
  document: VisualUIDocument
  services: VisualUIRuntimeServices
  controller?: VisualUIRuntimeController
  onClosed?(): void
  pointerEventsPassthrough?: boolean
  /** When false, neither Escape nor the context menu closes the screen. */
  closeOnContextMenu?: boolean
  /** The game goes on around the screen. */
  isPartOfGame?: boolean
  /** The screen shows only while a line is up, unless its document says otherwise. */
  toolbar?: boolean
}

/**
 * A component of its own, so that the hook is called only for screens that follow the dialogue.
 * Returning null unmounts the screen, and its state starts anew with the next line.
 */
function DialogueVisibilityBoundary(props: { services: VisualUIRuntimeServices; children: ReactNode }) {
  return props.services.useDialogueLine() ? props.children : null
}

/** Presents a screen document in a UI container. */
export class VisualUIView extends UIBase<VisualUIViewData> {
  private exitHandler: ExitHandler | null = null

  constructor(documentName: string, data: VisualUIViewData) {
    super(data, visualUIContainerId(documentName))
    this.setPointerEventsPassthrough(letsPointerThrough(data.document, data.services, data.pointerEventsPassthrough))
  }

  readonly bindExitHandler = (handler: ExitHandler): (() => void) => {
    this.exitHandler = handler
    return () => {
      // A late release must not remove a newer handler: after binding A and then B, releasing A
      // leaves B in place.
      if (this.exitHandler === handler) this.exitHandler = null
    }
  }

  async playExit(): Promise<void> {
    // Without a handler this resolves at once, so a host can await it in any case.
    await this.exitHandler?.()
  }

  onClose(): void {
    this.exitHandler = null
    this.data.controller?.dispose()
    this.data.onClosed?.()
  }

  override requestEscapeClose(): boolean {
    const { services, closeOnContextMenu = true } = this.data
    if (!closeOnContextMenu || isRuntimeChoiceInvocation(services)) return false
    // The close is not awaited: true is returned while it may still be running, and a failure is
    // only logged.
    services.closeSelf().catch((error) => log.warn('关闭界面失败:', error))
    return true
  }

  render(): UIRenderResult {
    return { component: this.Screen, props: {} }
  }

  /** One component for the object's life: a new one on every draw would lose the screen's state. */
  private readonly Screen = (): ReactNode => {
    const { document, services, controller, isPartOfGame, toolbar } = this.data
    const { pointerEventsPassthrough = false, closeOnContextMenu = true } = this.data
    const screen = (
      <VisualUIRenderer
        document={document}
        services={services}
        controller={controller}
        isPartOfGame={isPartOfGame}
        bindExitHandler={this.bindExitHandler}
        pointerEventsPassthrough={pointerEventsPassthrough}
        closeOnContextMenu={closeOnContextMenu}
      />
    )
    // An unset toolbarFollowDialogue counts as yes; only an explicit false keeps a runtime toolbar
    // up between lines.
    const followsDialogue = toolbar && services.mode === 'runtime' && document.toolbarFollowDialogue !== false
    return followsDialogue ? (
      <DialogueVisibilityBoundary services={services}>{screen}</DialogueVisibilityBoundary>
    ) : (
      screen
    )
  }
}
