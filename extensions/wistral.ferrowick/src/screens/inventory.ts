import type { EngineSDKContext, VisualUIHandle } from '@qev-studio/sdk'
import { amountOf } from '../schedule/amounts'
import type { DaySchedule, TownItem } from '../schedule/records'
import { formatChanges } from '../schedule/results'
import { 可视化界面 } from './documents'
import { closeOnClick, INK, onClick, setHidden, 写文字 } from './elements'
import { 等待可视化界面 } from './modal'

const SLOTS = [0, 1, 2]
/** The second press of a double click comes within this time. */
const DOUBLE_CLICK_MS = 400
const RARITY_COLORS = new Map([
  ['稀有', '#195a9d'],
  ['珍贵', '#a5182c'],
])

interface Inventory {
  schedule(): DaySchedule
  items: ReadonlyMap<string, TownItem>
  /** Returns the schedule after the item's use, or null when it cannot be used. */
  use(item: TownItem): DaySchedule | null
  /** Takes over what `use` returned. */
  update(schedule: DaySchedule): void
}

interface HeldItem {
  item: TownItem
  count: number
}

export function 显示背包(context: EngineSDKContext, inventory: Inventory): Promise<void> {
  return 等待可视化界面(context, 可视化界面.背包, (document) => bindInventory(document, inventory), {
    closeOnContextMenu: true,
  })
}

function bindInventory(document: VisualUIHandle, { schedule, items, use, update }: Inventory): void {
  let page = 0
  /** When an item was used up, and those behind it moved up a slot. */
  let movedUpAt = Number.NEGATIVE_INFINITY
  const heldItems = (): HeldItem[] =>
    [...items.values()].flatMap((item) => {
      const count = amountOf(schedule().背包, item.id)
      return count > 0 ? { item, count } : []
    })
  const itemInSlot = (held: readonly HeldItem[], slot: number) => held[page * SLOTS.length + slot]

  function refresh(): void {
    const held = heldItems()
    const pageCount = Math.max(1, Math.ceil(held.length / SLOTS.length))
    page = Math.min(Math.max(page, 0), pageCount - 1)
    const total = held.reduce((sum, { count }) => sum + count, 0)
    写文字(document, 'inventory-counts', `种类 ${held.length}    件数 ${total}`)
    setHidden(document, 'inventory-empty', held.length > 0)
    写文字(document, 'inventory-page', `${page + 1} / ${pageCount}`)
    setHidden(document, 'inventory-page', pageCount === 1)
    setHidden(document, 'inventory-prev', page === 0)
    setHidden(document, 'inventory-next', page === pageCount - 1)
    for (const slot of SLOTS) {
      const shown = itemInSlot(held, slot)
      setHidden(document, `item-${slot}`, !shown)
      setHidden(document, `use-${slot}`, !shown || schedule().finished)
      if (shown) writeItem(document, slot, shown)
    }
  }

  function consume(slot: number): void {
    // A double click on the last of its kind would use up another item with it.
    if (performance.now() - movedUpAt < DOUBLE_CLICK_MS) return
    const shown = itemInSlot(heldItems(), slot)
    const changed = shown && use(shown.item)
    if (!changed) return
    if (amountOf(changed.背包, shown.item.id) === 0) movedUpAt = performance.now()
    update(changed)
    refresh()
    const result = changed.results.at(-1)
    if (result) 写文字(document, 'inventory-feedback', `${result.label}    ${formatChanges(result)}`)
  }

  function turnPage(by: number): void {
    page += by
    refresh()
  }

  refresh()
  closeOnClick(document, 'back')
  onClick(document, 'inventory-prev', () => turnPage(-1))
  onClick(document, 'inventory-next', () => turnPage(1))
  for (const slot of SLOTS) onClick(document, `use-${slot}`, () => consume(slot))
}

function writeItem(document: VisualUIHandle, slot: number, { item, count }: HeldItem): void {
  写文字(document, `item-name-${slot}`, item.名称)
  document.get(`item-name-${slot}`)?.setStyle({ color: RARITY_COLORS.get(item.等级) ?? INK })
  写文字(document, `item-rarity-${slot}`, item.等级)
  写文字(document, `item-effect-${slot}`, formatChanges(item.效果))
  写文字(document, `item-qty-${slot}`, `×${count}`)
  // The element would look for a relative address among the project's assets once more.
  document.get(`item-icon-${slot}`)?.setProps({ asset: new URL(item.图标, location.href).href })
}
