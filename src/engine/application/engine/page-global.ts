/*
 * Keeps a list of the engines that claim the page global, the newest last, and points the global
 * at that one. The property found before the first claim is remembered for when the last claimant
 * leaves.
 */
import type { QEVEngine } from '@engine/types/engine'

const NAME = 'qev'

let claimants: QEVEngine[] = []
let earlierValue: PropertyDescriptor | undefined

/** Makes the page global `qev` name this engine, for the developer console and for embedding pages. */
export function claimWindowQEV(engine: QEVEngine): void {
  if (claimants.length === 0) earlierValue = Object.getOwnPropertyDescriptor(globalThis, NAME)
  claimants = [...claimants.filter((other) => other !== engine), engine]
  Reflect.set(globalThis, NAME, engine)
}

export function releaseWindowQEV(engine: QEVEngine): void {
  claimants = claimants.filter((other) => other !== engine)
  // If something else has taken the global over meanwhile, that value stays.
  if (Reflect.get(globalThis, NAME) === engine) {
    const successor = claimants.at(-1)
    if (successor) Reflect.set(globalThis, NAME, successor)
    else if (earlierValue) Object.defineProperty(globalThis, NAME, earlierValue)
    else Reflect.deleteProperty(globalThis, NAME)
  }
  if (claimants.length === 0) earlierValue = undefined
}
