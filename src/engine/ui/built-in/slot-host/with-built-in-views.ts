/*
 * Sends each slot call to the bound host or to a built-in one, depending on whether the
 * configuration binds that slot. With a default shell the bound host is returned unwrapped.
 */
import { ownValue } from '@engine/base/records'
import type { QEVEngine } from '@engine/types/engine'
import type { SystemSlotHostApi } from '@engine/types/system-slots'
import { BuiltInSlotHost } from './built-in-slot-host'

/** A game without the default shell must still ask its questions: its unbound slots go to the built-in views. */
export function withBuiltInViews(engine: QEVEngine, bound: SystemSlotHostApi): SystemSlotHostApi {
  if (engine.getConfig().hasDefaultShell) return bound
  const builtIn = new BuiltInSlotHost(engine)
  // The configuration is read at each call, so the choice is not fixed when the hosts are wrapped.
  const hostOf = (slot: string) => (ownValue(engine.getConfig().systemBindings, slot) ? bound : builtIn)
  return {
    invoke: (slot, payload, options) => hostOf(slot).invoke(slot, payload, options),
    close: (slot) => hostOf(slot).close(slot),
    isOpened: (slot) => hostOf(slot).isOpened(slot),
    getBinding: (slot) => hostOf(slot).getBinding(slot),
    notifyBindingClosed: (binding) => bound.notifyBindingClosed(binding),
    // The bound host knows the rows, but only the host that serves a slot can tell its current
    // binding.
    listSlots: () => bound.listSlots().map((row) => ({ ...row, currentBinding: hostOf(row.id).getBinding(row.id) })),
  }
}
