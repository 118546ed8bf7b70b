import type { UnknownRecord } from '@engine/base/records'
import { setDialogueSupplementalVisualUIServices } from '@engine/components/dialogue-box/style/binding'
import { setParagraphSupplementalVisualUIServices } from '@engine/components/paragraph/visual-ui-overrides'
import { isSlotUIRef, slotUIRefId } from '@engine/scripting/operations/ui/screen-reference'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type {
  UIExtensionHostApi,
  UIHostCloseOptions,
  UIHostContainerOptions,
  UIHostOpenOptions,
  VisualUIHandle,
} from '@engine/types/extension'
import type { VisualUIProps } from '@engine/types/visual-ui'
import { isVisualUIBinding, visualUIBindingName, visualUIContainerId } from '@engine/ui/visual-ui/document/names'
import { VisualUIDocuments } from './documents'
import { UIExtensionAdapter } from './extension-adapter'
import type { OpenRequest, UIExtensionHostOptions } from './host-options'
import { openExtensionScreen } from './open-extension-screen'
import { log, Openings, openWithInputHeld, refuse } from './opening'
import { createEmbeddedVisualUIServices } from './visual-ui-host'

/** Opens and closes every screen that the stage does not draw itself: documents, extensions' screens and slots. */
export class UIExtensionHost implements UIExtensionHostApi {
  private readonly documents: VisualUIDocuments
  private readonly openings = new Openings()

  constructor(private readonly options: UIExtensionHostOptions) {
    const { engine } = options
    this.documents = new VisualUIDocuments(this, options)
    setDialogueSupplementalVisualUIServices(engine, createEmbeddedVisualUIServices(this, options, 'dialogue'))
    setParagraphSupplementalVisualUIServices(engine, createEmbeddedVisualUIServices(this, options, 'paragraph'))
  }

  runRestoreReplayLifecycle<Result>(restoreReplay: boolean, run: () => Result): Result {
    const runner = this.options.restoreReplayLifecycleRunner
    return runner ? runner(restoreReplay, run) : run()
  }

  async open(
    reference: string,
    props: UnknownRecord,
    containerOptions: UIHostContainerOptions = {},
    modal = false,
    options: UIHostOpenOptions = {},
  ): Promise<void> {
    options.signal?.throwIfAborted()
    const request = { ...options, props, containerOptions, modal }
    if (isSlotUIRef(reference)) return this.openSlot(reference, request)
    if (isVisualUIBinding(reference)) {
      return this.openDocument(reference, request).catch((error) => {
        if (options.requireOpened) throw error
        // A load or a restart aborts the opens that are under way, which is no fault.
        if (!options.signal?.aborted) log.error(`打开可视化界面 "${reference}" 失败:`, error)
      })
    }
    if (reference.includes('/')) {
      return this.openContainer(reference, request, (held) => openExtensionScreen(this, this.options, reference, held))
    }
    refuse(
      request,
      `拒绝裸 extensionId "${reference}":必须写 "extensionId/uiId"。请用 Studio 的"显示 UI"选择器重新选一次,或跑剧本 migration。`,
    )
  }

  openVisualUI(
    binding: string,
    props: UnknownRecord,
    containerOptions: UIHostContainerOptions = {},
    modal = false,
    options: UIHostOpenOptions = {},
  ): Promise<void> {
    return this.openDocument(binding, { ...options, props, containerOptions, modal })
  }

  async close(reference: string, { skipTransition, restoreReplay = false }: UIHostCloseOptions = {}): Promise<void> {
    if (isSlotUIRef(reference)) return this.closeSlot(reference)
    const containerId = containerIdOf(reference)
    // Without a transition, it may be the end of an exit for which a new opening waits.
    if (!skipTransition) this.openings.end(containerId)
    const document = skipTransition ? undefined : this.documents.inContainer(containerId)
    if (document) return document.close(restoreReplay)

    const ui = this.options.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    const screen = ui.getUIContainer(containerId)?.ui
    if (screen instanceof UIExtensionAdapter) screen.markRestoreReplay(restoreReplay, ['close'])
    this.runRestoreReplayLifecycle(restoreReplay, () => ui.closeUI(containerId, true))
  }

  preloadVisualUI(binding: string, signal?: AbortSignal): Promise<void> {
    return this.documents.preload(visualUIBindingName(binding), signal)
  }

  isVisualUIOpened(name: string): boolean {
    return this.documents.isOpen(name)
  }

  getVisualUIHandle(name: string): VisualUIHandle | undefined {
    return this.documents.handleOf(name)
  }

  onVisualUIBeforeOpen(name: string, listener: (props: VisualUIProps) => void | Promise<void>): () => void {
    return this.documents.onBeforeOpen(name, listener)
  }

  onVisualUIOpen(name: string, listener: (handle: VisualUIHandle) => void): () => void {
    return this.documents.onOpen(name, listener)
  }

  private openDocument(binding: string, request: OpenRequest): Promise<void> {
    return this.openContainer(containerIdOf(binding), request, (held) => this.documents.open(binding, held))
  }

  private openContainer(
    containerId: string,
    request: OpenRequest,
    open: (request: OpenRequest) => Promise<void>,
  ): Promise<void> {
    return this.openings.run(containerId, request, (endable) => openWithInputHeld(this.options.engine, endable, open))
  }

  private async openSlot(reference: string, request: OpenRequest): Promise<void> {
    const slot = slotUIRefId(reference)
    if (!slot) return refuse(request, `非法槽位引用 "${reference}",跳过。`)
    const { props, containerOptions, modal, signal, restoreReplay } = request
    await this.options.engine
      .getInternalSystemSlotHost()
      .invoke(slot, props, { containerOptions, modal, signal, restoreReplay })
  }

  private async closeSlot(reference: string): Promise<void> {
    const slot = slotUIRefId(reference)
    if (!slot) return log.warn(`非法槽位引用 "${reference}",无法关闭。`)
    await this.options.engine.getInternalSystemSlotHost().close(slot)
  }
}

function containerIdOf(reference: string): string {
  const name = visualUIBindingName(reference)
  return name ? visualUIContainerId(name) : reference
}
