import type { QEVEngine } from '@engine/types/engine'
import { isVisualUIBinding, visualUIBindingName, visualUIContainerId } from '@engine/ui/visual-ui/document/names'

const SLOT_PREFIX = 'slot:'

export function isSlotUIRef(reference: string): boolean {
  return reference.startsWith(SLOT_PREFIX)
}

export function makeSlotUIRef(slot: string): string {
  return SLOT_PREFIX + slot
}

/** The slot a reference names; empty for a reference of another kind. */
export function slotUIRefId(reference: string): string {
  return isSlotUIRef(reference) ? reference.slice(SLOT_PREFIX.length).trim() : ''
}

/** What a slot is bound to now, empty when it is bound to nothing; any other reference stands for itself. */
export function resolveScreenReference(engine: QEVEngine, reference: string): string {
  if (!isSlotUIRef(reference)) return reference
  const slot = slotUIRefId(reference)
  return (slot && engine.getInternalSystemSlotHost().getBinding(slot)) || ''
}

/** The id of the UI container that shows the screen. An extension's screen has its reference for an id. */
export function resolveUIContainerId(engine: QEVEngine, reference: string): string {
  const screen = resolveScreenReference(engine, reference) || reference
  return isVisualUIBinding(screen) ? visualUIContainerId(visualUIBindingName(screen)) : screen
}
