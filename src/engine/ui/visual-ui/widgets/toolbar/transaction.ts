import { getOrCreate } from '@engine/base/maps'
import { ReactiveStore, type ReadableStore } from '@engine/base/reactive-store'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { log } from '../../runtime/log'

interface TransactionState {
  /** The id of the button whose action runs. */
  busy?: string
}

/** Lets one toolbar action run at a time. An action that opens a screen lasts until that screen has closed. */
export class ToolbarTransaction {
  private readonly state = new ReactiveStore<TransactionState>({})
  readonly store: ReadableStore<TransactionState> = this.state

  /** Never fails, and does nothing while another action runs. */
  async run(buttonId: string, action: () => unknown): Promise<void> {
    if (this.state.state.busy !== undefined) return
    this.setBusy(buttonId)
    try {
      await action()
    } catch (error) {
      log.error('toolbar action failed', error)
    } finally {
      this.setBusy(undefined)
    }
  }

  private setBusy(buttonId: string | undefined): void {
    this.state.update((state) => {
      state.busy = buttonId
    })
  }
}

/** A toolbar that follows the dialogue unmounts between lines, so the record lives as long as the screen's services. */
const transactions = new WeakMap<VisualUIRuntimeServices, ToolbarTransaction>()

/** Shared by all composed toolbars and lone buttons of a screen. */
export function toolbarTransaction(services: VisualUIRuntimeServices): ToolbarTransaction {
  return getOrCreate(transactions, services, () => new ToolbarTransaction())
}
