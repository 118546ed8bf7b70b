import type { InputActionCallback } from '@engine/types/input'
import { log } from './log'

interface KeyRegistration {
  key: string
  ui: object
  callback: InputActionCallback
}

/** The keys that UI objects answer themselves; each object has one callback a key. */
export class KeyRegistrations {
  private registeredKeys: KeyRegistration[] = []

  register(keys: string | readonly string[], ui: object, callback: InputActionCallback): void {
    for (const key of [keys].flat()) {
      const isTaken = this.registeredKeys.some((one) => one.key === key && one.ui === ui)
      if (isTaken) log.warn(`注册失败，按键 ${key} 已经被注册到UI:`, ui)
      else this.registeredKeys.push({ key, ui, callback })
    }
  }

  /** Without keys, all of the object's. */
  unregister(ui: object, keys?: string | readonly string[]): void {
    const isMeant = (key: string) => keys === undefined || [keys].flat().includes(key)
    this.registeredKeys = this.registeredKeys.filter((one) => one.ui !== ui || !isMeant(one.key))
  }

  /** `addressees` is asked only when the key is registered at all, which few are. */
  deliver(key: string, event: Event, addressees: () => readonly object[]): void {
    const registrations = this.registeredKeys.filter((one) => one.key === key)
    if (registrations.length === 0) return
    const uis = addressees()
    for (const { ui, callback } of registrations) {
      if (uis.includes(ui)) callback(event)
    }
  }
}
