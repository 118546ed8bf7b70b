import { createLogger } from '@engine/base/log'
import { perEngine } from '@engine/base/per-engine'
import { dropAbsent } from '@engine/base/records'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { UI_EXTENSION_HOST_KEY, type UIHostContainerOptions } from '@engine/types/extension'
import type { SeekDeferredTransaction } from '@engine/types/seek'
import { resolveUIContainerId } from './screen-reference'

const log = createLogger('[OP_ShowUI]')

const SEEK_UI_TRANSACTION_KEY = 'seek-ui'

export interface ScreenRequest {
  path: string
  props: Record<string, unknown>
  options: UIHostContainerOptions
}

type ScreenChange = { kind: 'hide' } | ({ kind: 'show'; closeFirst: boolean } & ScreenRequest)

const transactionOf = perEngine<{ open?: SeekScreens }>(() => ({}))

/** The screens that a seek has passed, by container id. Only the end result is applied, once, at its commit. */
class SeekScreens implements SeekDeferredTransaction {
  private readonly changes = new Map<string, ScreenChange>()

  constructor(private readonly engine: QEVEngine) {}

  /** As in live play, showing a screen that is up already changes nothing. */
  show(request: ScreenRequest): void {
    const containerId = resolveUIContainerId(this.engine, request.path)
    const earlier = this.changes.get(containerId)
    if (earlier?.kind === 'show') return
    // Screens stack in the order of opening, so one that is shown again moves to the end.
    this.changes.delete(containerId)
    this.changes.set(containerId, { kind: 'show', closeFirst: earlier !== undefined, ...dropAbsent(request) })
  }

  hide(reference: string): void {
    this.changes.set(resolveUIContainerId(this.engine, reference), { kind: 'hide' })
  }

  async commit(signal: AbortSignal): Promise<void> {
    try {
      signal.throwIfAborted()
      for (const [containerId, change] of this.changes) {
        signal.throwIfAborted()
        if (change.kind === 'hide' || change.closeFirst) await this.closeIfOpen(containerId)
        if (change.kind === 'show') await this.open(change, signal)
      }
    } finally {
      this.discard()
    }
  }

  discard(): void {
    const transaction = transactionOf(this.engine)
    if (transaction.open === this) transaction.open = undefined
    this.changes.clear()
  }

  private async closeIfOpen(containerId: string): Promise<void> {
    const ui = this.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    if (!ui.isUIOpened(containerId)) return
    const host = this.engine.getExtension(UI_EXTENSION_HOST_KEY)
    if (host) await host.close(containerId, { skipTransition: true, restoreReplay: true })
    else ui.closeUI(containerId, true)
  }

  private async open({ path, props, options }: ScreenRequest, signal: AbortSignal): Promise<void> {
    const host = this.engine.getExtension(UI_EXTENSION_HOST_KEY)
    if (host) await host.open(path, props, options, false, { signal, restoreReplay: true })
    else log.warn('UIExtensionHost 未注册，无法提交 seek 最终 UI')
  }
}

/** The runtime is asked every time: only it knows whether a seek is still under way. */
function getSeekUIState(engine: QEVEngine): SeekScreens | undefined {
  const screens = transactionOf(engine).open ?? new SeekScreens(engine)
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  if (!scripting.registerSeekDeferredTransaction(SEEK_UI_TRANSACTION_KEY, screens)) return undefined
  transactionOf(engine).open = screens
  return screens
}

/** False outside a seek: the caller then acts at once. Likewise `recordSeekUIHide`. */
export function recordSeekUIShow(engine: QEVEngine, request: ScreenRequest): boolean {
  const screens = getSeekUIState(engine)
  screens?.show(request)
  return screens !== undefined
}

export function recordSeekUIHide(engine: QEVEngine, reference: string): boolean {
  const screens = getSeekUIState(engine)
  screens?.hide(reference)
  return screens !== undefined
}
