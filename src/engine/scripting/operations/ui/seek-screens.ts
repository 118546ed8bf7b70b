import { createLogger } from '@engine/base/log'
import { perEngine } from '@engine/base/per-engine'
import { dropAbsent } from '@engine/base/records'
import type { FloatingTextRequest } from '@engine/types/effects'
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

type ScreenChange =
  | { kind: 'hide' }
  | ({ kind: 'show'; closeFirst: boolean } & ScreenRequest)
  | { kind: 'text'; request: FloatingTextRequest }

const transactionOf = perEngine<{ open?: SeekScreens }>(() => ({}))

/**
 * The screens that a seek has passed, by container id, and the floating texts that lie between them. Only the end result
 * is applied, once, at its commit.
 */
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

  showText(request: FloatingTextRequest): void {
    this.closeText(request.id)
    this.changes.set(keyOfText(request.id), { kind: 'text', request })
  }

  /** Without an id, all. */
  closeText(id?: string): void {
    for (const [key, { kind }] of this.changes) {
      if (kind === 'text' && (id === undefined || key === keyOfText(id))) this.changes.delete(key)
    }
  }

  async commit(signal: AbortSignal): Promise<void> {
    try {
      signal.throwIfAborted()
      for (const [containerId, change] of this.changes) {
        signal.throwIfAborted()
        if (change.kind === 'text') {
          await showFloatingTextSafely(this.engine, change.request)
          continue
        }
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

function keyOfText(id: string): string {
  return `floating-text:${id}`
}

async function showFloatingTextSafely(engine: QEVEngine, request: FloatingTextRequest): Promise<void> {
  try {
    await engine.getFloatingTexts().show(request)
  } catch (error) {
    log.error(`浮动文字 ${request.id} 恢复失败`, error)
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

/** Shows an infinite text once the seek under way has ended, unless it closes the text before; otherwise at once. */
export function showFloatingTextAfterSeek(engine: QEVEngine, request: FloatingTextRequest): void {
  const screens = getSeekUIState(engine)
  if (screens) screens.showText(request)
  else void showFloatingTextSafely(engine, request)
}

/** Removes that text at once, also one that a seek has yet to show; without an id, all. */
export function closeFloatingText(engine: QEVEngine, id?: string): void {
  transactionOf(engine).open?.closeText(id)
  engine.getFloatingTexts().close(id)
}
