import { readList } from '@engine/content/read'
import { INTERNAL_SYSTEM_SLOT_IDS, type InternalSystemSlot, isInternalSystemSlot } from '@engine/types/system-slots'

/** From the front of the screen to the back. It only completes an order that a project has begun. */
const DEFAULT_SYSTEM_SLOT_ORDER = INTERNAL_SYSTEM_SLOT_IDS

/** Ordered slots lie above this, and so above the containers that have no sort order. */
const SORT_ORDER_BASE = 100

/** All the slots, the configured ones first; empty when the project names none. */
function normalizeSystemSlotOrder(configured: unknown): InternalSystemSlot[] {
  const named = readList(configured).filter(isInternalSystemSlot)
  return named.length === 0 ? [] : [...new Set([...named, ...DEFAULT_SYSTEM_SLOT_ORDER])]
}

/** A container with a higher number is drawn above one with a lower. */
export function getSystemSlotSortOrder(slot: string, configured: unknown): number | undefined {
  const order: string[] = normalizeSystemSlotOrder(configured)
  const index = order.indexOf(slot)
  return index < 0 ? undefined : SORT_ORDER_BASE + order.length - index
}
