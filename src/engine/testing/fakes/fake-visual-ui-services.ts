import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { createRuntimeVisualUIServices } from '@engine/ui/visual-ui/runtime/services'
import { createFakeVisualUIHost } from './fake-visual-ui-host'

export type FakeServicesOptions = Parameters<typeof createFakeVisualUIHost>[0] & {
  /** Members to replace, such as `mode`, `invocationProps` or a hook. */
  services?: Partial<VisualUIRuntimeServices>
}

/** Services without an engine. What a widget asks of them arrives at `host`, whose commands are spies. */
export function createFakeVisualUIServices({ services: replaced, ...hostOptions }: FakeServicesOptions = {}) {
  const host = createFakeVisualUIHost(hostOptions)
  const services: VisualUIRuntimeServices = { ...createRuntimeVisualUIServices(host, 'load'), ...replaced }
  return { host, services }
}
