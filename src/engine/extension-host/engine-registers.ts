import { perEngine, type StateOwner } from '@engine/base/per-engine'

/** The member of an extension's context that leads to its engine. */
interface HostedContext {
  getHost?(): { application?: StateOwner }
}

const registeredExtensionIdsOf = perEngine(() => new Set<string>())

/** True for the one caller that may run the extension's registration hooks on the context's engine. */
export function claimExtensionRegistration(context: HostedContext, extensionId: string): boolean {
  const engine = context.getHost?.().application
  if (!engine) return true
  const registered = registeredExtensionIdsOf(engine)
  if (registered.has(extensionId)) return false
  registered.add(extensionId)
  return true
}
