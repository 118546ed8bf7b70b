import { createLogger } from '@engine/base/log'
import { onAbort } from '@engine/base/signals'
import { readRecord } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import {
  INTERNAL_SYSTEM_SLOT,
  type SystemSlotHostApi,
  type SystemSlotInvokeOptions,
  type SystemSlotListing,
} from '@engine/types/system-slots'
import { InputScreen } from './input-screen'
import { MessageScreen } from './message-screen'
import type { SlotScreen } from './slot-screen'

const log = createLogger('[InternalSystemSlotHost]')

/**
 * Serves the system slots that a story cannot do without, in plain built-in views, and knows no bindings. A Choice
 * returns without a selection, whereupon the choice operation shows its own built-in view.
 */
export class BuiltInSlotHost implements SystemSlotHostApi {
  private readonly slotByScreen = new Map<SlotScreen, string>()
  private readonly reportedSlots = new Set<string>()

  constructor(private readonly engine: QEVEngine) {}

  async invoke(slot: string, payload?: unknown, { modal, signal }: SystemSlotInvokeOptions = {}): Promise<void> {
    signal?.throwIfAborted()
    const screen = this.createScreen(slot, payload)
    if (!screen) return
    const closed = this.show(slot, screen, signal)
    if (modal) await closed
    signal?.throwIfAborted()
  }

  async close(slot: string): Promise<void> {
    for (const screen of this.screensOf(slot)) screen.finish()
  }

  isOpened(slot: string): boolean {
    return this.screensOf(slot).length > 0
  }

  notifyBindingClosed(): void {}

  getBinding(): undefined {
    return undefined
  }

  listSlots(): SystemSlotListing[] {
    return []
  }

  private createScreen(slot: string, payload: unknown): SlotScreen | undefined {
    if (slot === INTERNAL_SYSTEM_SLOT.Input) return new InputScreen(readRecord(payload))
    if (slot === INTERNAL_SYSTEM_SLOT.Message) return new MessageScreen(readRecord(payload))
    if (slot !== INTERNAL_SYSTEM_SLOT.Choice && !this.reportedSlots.has(slot)) {
      this.reportedSlots.add(slot)
      log.warn(`系统槽位 ${slot} 没有可用的界面，已忽略`)
    }
    return undefined
  }

  private async show(slot: string, screen: SlotScreen, signal: AbortSignal | undefined): Promise<void> {
    this.slotByScreen.set(screen, slot)
    const closed = this.engine.getSubSystem(QEVEngineSubSystem.UISystem).openModal(screen)
    const stopListening = onAbort(signal, () => screen.finish())
    await closed.catch((error) => log.warn(`打开系统槽位 ${slot} 失败:`, error))
    stopListening()
    this.slotByScreen.delete(screen)
  }

  private screensOf(slot: string): SlotScreen[] {
    return [...this.slotByScreen.keys()].filter((screen) => screen.isActive() && this.slotByScreen.get(screen) === slot)
  }
}
