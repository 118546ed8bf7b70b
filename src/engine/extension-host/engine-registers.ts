import type { QEVEngine } from '@engine/types/engine'

/** The member of an extension's context that leads to its engine. */
interface HostedContext {
  getHost?(): { application?: object }
}

/** The engines in which a gallery fragment is being replayed. */
export const activeReplaySessions = new WeakSet<QEVEngine>()

const registeredExtensionIds = new WeakMap<object, Set<string>>()

/** True for the one caller that may run the extension's registration hooks on the context's engine. */
export function claimExtensionRegistration(context: HostedContext, extensionId: string): boolean {
  const engine = context.getHost?.().application
  if (!engine) return true
  const registered = registeredExtensionIds.get(engine) ?? new Set()
  if (registered.has(extensionId)) return false
  registeredExtensionIds.set(engine, registered.add(extensionId))
  return true
}
