import type { UILifecycleEvent, UIRenderResult } from '@engine/types/ui'
import { UIExtensionRuntimeErrorBoundary } from '@engine/ui/components/error-boundary'
import { UIBase } from '@engine/ui/ui-base'
import type { CSSProperties, ErrorInfo, ReactNode } from 'react'
import type { EngineSDKContext } from '../../../sdk/api/context'
import type { Extension, ExtensionView } from '../../../sdk/declarations/extension'
import { ExtensionContextProvider, ExtensionInspectorHostProvider } from '../../../sdk/screen-contexts'
import { log } from './opening'
import type { UIExtensionRestoreReplayGuard } from './restore-replay-guard'
import './extension-adapter.css'

const ROOT_STYLE: CSSProperties = { width: '100%', height: '100%', userSelect: 'none', WebkitUserSelect: 'none' }

interface AdapterData {
  extension: Extension<unknown>
  context: EngineSDKContext
  guard: UIExtensionRestoreReplayGuard
  /** Called whoever closes the container, and before the instance's own close hook. */
  onClosed(): void
  onRuntimeError?(error: unknown, info: ErrorInfo): void
  inspectorTarget?: HTMLElement
  toolbar?: boolean
  modal: boolean
}

interface WrappedProps {
  view: ExtensionView | undefined
}

/** Carries one instance of an extension's screen class in a UI container. */
export class UIExtensionAdapter extends UIBase<AdapterData> {
  private readonly inspectorMount?: HTMLElement
  private hasRendered = false
  private didShow = false
  private drawFailure?: { error: unknown }

  constructor(containerId: string, data: AdapterData) {
    super(data, containerId)
    this.inspectorMount = data.inspectorTarget?.ownerDocument.createElement('div')
    this.inspectorMount?.setAttribute('data-extension-inspector-root', '')
  }

  markRestoreReplay(restoreReplay: boolean, phases: readonly UILifecycleEvent[]): void {
    this.data.guard.mark(restoreReplay, phases)
  }

  onInit(): void {
    this.invokeLifecycle('init', () => this.data.extension.onInit?.())
  }

  /** The UI system calls this when it makes the container, and again once the screen is drawn. */
  onShow(): void {
    if (!this.hasRendered) return
    if (!this.didShow) {
      this.didShow = true
      this.invokeLifecycle('show', () => this.data.extension.onShow?.())
    }
    if (this.inspectorMount && this.isActive()) this.data.inspectorTarget?.replaceChildren(this.inspectorMount)
  }

  onClose(): void {
    this.inspectorMount?.remove()
    this.data.onClosed()
    this.invokeLifecycle('close', () => this.data.extension.onClose?.())
  }

  onDrawFailed(error: unknown): void {
    this.drawFailure = { error }
  }

  /** Throws what has closed the screen, if it could not be drawn. */
  throwIfUndrawable(): void {
    if (this.drawFailure) throw this.drawFailure.error
  }

  render(): UIRenderResult<WrappedProps> {
    const view = this.data.extension.render?.()
    // Other screens may draw nothing; a modal one would take the input behind nothing.
    if (!view && this.data.modal) throw new Error(`模态界面 "${this.id}" 的 render() 没有返回内容`)
    this.hasRendered = true
    return { component: this.Wrapped, props: { view } }
  }

  /** An author's hook may be an async function. Nobody awaits it, so its failure is logged. */
  private invokeLifecycle(phase: UILifecycleEvent, hook: () => unknown): void {
    const result = this.data.guard.runLifecycle(phase, hook)
    if (result instanceof Promise) result.catch((error) => log.error(`界面 "${this.id}" 的 ${phase} 回调抛错`, error))
  }

  /** One component for the object's life: a new one on every draw would lose the screen's state. */
  private readonly Wrapped = ({ view }: WrappedProps): ReactNode => {
    const { context, onRuntimeError, toolbar } = this.data
    const screen = view && <view.component {...view.props} />
    return (
      <ExtensionContextProvider value={context}>
        <ExtensionInspectorHostProvider target={this.inspectorMount}>
          <div data-ui-extension-root={toolbar ? 'toolbar' : ''} style={ROOT_STYLE}>
            {onRuntimeError ? (
              <UIExtensionRuntimeErrorBoundary onError={onRuntimeError}>{screen}</UIExtensionRuntimeErrorBoundary>
            ) : (
              screen
            )}
          </div>
        </ExtensionInspectorHostProvider>
      </ExtensionContextProvider>
    )
  }
}
