/*
 * Shows gained affection and items in a toast that neither blocks the story nor takes input. The
 * first reward creates a toast and registers it under the screen service; later ones find it there
 * and add to its totals. Each write after the document is attached restarts the closing timer.
 * Closing, an abandoned run and a failed opening all end in `forget`, which makes room for a new
 * toast.
 */
import type { EngineSDKContext, VisualUIAPI, VisualUIHandle } from '@qev-studio/sdk'
import { onAbort } from '../page/signals'
import type { EventReward } from '../schedule/records'
import { signed } from '../schedule/results'
import { HEROINES } from '../schedule/tables'
import { 可视化界面, 扩展界面名称 } from './documents'
import { 写文字 } from './elements'

const TOAST_MS = 3200
const SEPARATOR = ' · '

/** The open toast of each game, by its one screen service. An extension has no other place that all its calls share. */
const 当前奖励提示 = new WeakMap<VisualUIAPI, RewardToast>()

/** Tells the player of a reward without stopping the story. Rewards that follow while the toast is open are added up. */
export function 显示事件奖励提示(context: EngineSDKContext, reward: EventReward): void {
  if (context.flow.signal.aborted) return
  const shown = 当前奖励提示.get(context.visualUI)
  const toast = shown ?? new RewardToast(context)
  toast.add(reward)
  // Added before the opening starts, so the totals are ready when the document is attached.
  if (!shown) void toast.show()
}

class RewardToast {
  private readonly affection = new Map<string, number>()
  private readonly items = new Map<string, { name: string; count: number }>()
  private readonly visualUI: VisualUIAPI
  private readonly signal: AbortSignal
  private readonly stopListening: () => void
  private document?: VisualUIHandle
  private timer?: ReturnType<typeof setTimeout>

  constructor(context: EngineSDKContext) {
    this.visualUI = context.visualUI
    this.signal = context.flow.signal
    this.stopListening = onAbort(this.signal, () => this.close())
    // Registered at once and not after the opening, so that a reward arriving in between joins
    // this toast instead of opening a second one.
    当前奖励提示.set(this.visualUI, this)
  }

  add({ affection, 物品奖励: items }: EventReward): void {
    for (const [id, gain] of Object.entries(affection)) this.affection.set(id, (this.affection.get(id) ?? 0) + gain)
    for (const [id, { 名称: name, 数量: count }] of Object.entries(items)) {
      const known = this.items.get(id)
      // The first name known for an id stays; the counts add up.
      this.items.set(id, { name: known?.name ?? name, count: (known?.count ?? 0) + count })
    }
    this.write()
  }

  async show(): Promise<void> {
    const name = 扩展界面名称(可视化界面.事件奖励)
    const stopAttaching = this.visualUI.onOpen(name, (document) => this.attach(document))
    try {
      const document = await this.visualUI.open(name, { modal: false, interactable: false, closeOnContextMenu: false })
      // A toast of the next run may have joined this opening.
      if (this.signal.aborted && !当前奖励提示.has(this.visualUI)) void document.close()
    } catch (error) {
      this.forget()
      if (!this.signal.aborted) console.warn('[ferrowick] 事件奖励提示无法打开', error)
    } finally {
      stopAttaching()
    }
  }

  /** Called before the first frame, which then shows the text. */
  private attach(document: VisualUIHandle): void {
    if (this.signal.aborted) return
    this.document = document
    // Covers a document closed from outside, which would otherwise leave a dead toast registered.
    document.onClose(() => this.forget())
    this.write()
  }

  private write(): void {
    if (!this.document) return
    写文字(this.document, 'reward-message', this.text())
    // Without this the timer of an earlier reward would close the toast too soon for the latest
    // one.
    clearTimeout(this.timer)
    this.timer = setTimeout(() => this.close(), TOAST_MS)
  }

  private text(): string {
    const affection = HEROINES.flatMap(({ id, name }) => {
      const gain = this.affection.get(id)
      // A sum of 0 is dropped like a missing one: +1 and then -1 leave no trace in the text.
      return gain ? `${name}好感 ${signed(gain)}` : []
    })
    const items = [...this.items.values()].map(({ name, count }) => `${name} ×${count}`)
    const lines = [affection.join(SEPARATOR), items.length > 0 ? `获得 ${items.join(SEPARATOR)}` : '']
    return lines.filter(Boolean).join('\n')
  }

  private close(): void {
    this.forget()
    void this.document?.close()
  }

  /**
   * May run twice for one toast, from `close` and again from the document's close listener. The
   * identity check keeps such a late call from removing a newer toast.
   */
  private forget(): void {
    clearTimeout(this.timer)
    this.stopListening()
    if (当前奖励提示.get(this.visualUI) === this) 当前奖励提示.delete(this.visualUI)
  }
}
