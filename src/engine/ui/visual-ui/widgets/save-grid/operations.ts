import { ReactiveStore } from '@engine/base/reactive-store'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { flushSync } from 'react-dom'
import { log } from '../../runtime/log'
import type { InterfaceTranslator } from '../use-interface-translator'
import { type ArchiveExchangeTransition, startArchiveExchangeTransition } from './exchange'
import { pad2 } from './formats'
import { SLOT_ID_ATTRIBUTE } from './slots'

const MANAGEMENT_FAILED = '存档管理操作失败'

/** Saves, loads, deletes and moves for one grid, one at a time. No method rejects. */
export class SlotOperations {
  readonly store = new ReactiveStore({ busy: false, failed: false })
  private exchange?: ArchiveExchangeTransition

  constructor(private readonly services: VisualUIRuntimeServices) {}

  get busy(): boolean {
    return this.store.state.busy
  }

  save(slot: number, confirmOverwrite: boolean): Promise<void> {
    return this.run(`保存到 #${slot} 失败`, () => this.services.saveToSlot(slot, confirmOverwrite))
  }

  load(slot: number): Promise<void> {
    return this.run(`读取 #${slot} 失败`, () => this.services.loadFromSlot(slot))
  }

  delete(slot: number, translate: InterfaceTranslator): Promise<void> {
    return this.run(MANAGEMENT_FAILED, async () => {
      const id = pad2(slot)
      const confirmed = await this.services.confirm({
        copyKey: 'archive.delete',
        copyValues: { slot: id },
        title: translate('删除存档 #{id}', { id }),
        message: translate('删除后无法恢复，是否继续？'),
        confirmText: translate('删除'),
        cancelText: translate('取消'),
        tone: 'danger',
      })
      if (confirmed) await this.services.deleteSlot?.(slot)
    })
  }

  /** The two slots' boxes in `root` change places while the archive moves the saves. */
  move(from: number, to: number, root: HTMLElement): Promise<void> {
    return this.run(MANAGEMENT_FAILED, async () => {
      // Commits the pending renders, so that the copies carry neither the marks of the drag nor a hover lift.
      flushSync(() => {})
      const [source, target] = [from, to].map((id) => root.querySelector<HTMLElement>(`[${SLOT_ID_ATTRIBUTE}="${id}"]`))
      this.exchange = source && target ? startArchiveExchangeTransition(root, source, target) : undefined
      const moved = Promise.resolve().then(() => this.services.moveSlot?.(from, to))
      await Promise.allSettled([moved, this.exchange?.finished])
      // React draws the swapped saves in a microtask. The real cells stay hidden until then.
      await Promise.resolve()
      this.endExchange()
      await moved
    })
  }

  endExchange(): void {
    this.exchange?.cleanup()
    this.exchange = undefined
  }

  /** A failure is shown: the player must not leave believing that a save was made, nor wait for one that cannot load. */
  private async run(failureMessage: string, work: () => Promise<void>): Promise<void> {
    // The slots are disabled only with the next drawing. Until then a press on another one would run beside this.
    if (this.busy) return
    this.set({ busy: true, failed: false })
    try {
      await work()
    } catch (error) {
      log.error(failureMessage, error)
      this.set({ failed: true })
    } finally {
      this.set({ busy: false })
    }
  }

  private set(changed: Partial<typeof this.store.state>): void {
    this.store.update((state) => Object.assign(state, changed))
  }
}
