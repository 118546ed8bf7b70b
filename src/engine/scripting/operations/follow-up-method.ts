import { createLogger } from '@engine/base/log'
import type { QEVEngine } from '@engine/types/engine'
import { EXTENSION_BLOCK_HOST_KEY, type ExtensionMethodCall } from '@engine/types/extension'
import { isAbortError } from '../runtime/errors'
import { logFailure } from './failures'

const log = createLogger()

/** How the console names one kind of follow-up and its two kinds of failure. */
export interface FollowUpWording {
  prefix: string
  methodFailed: string
  unexpected: string
}

/** Starts the extension method attached to a scene or a sound. It neither delays nor fails the operation. */
export function startFollowUpMethod(
  engine: QEVEngine,
  call: ExtensionMethodCall | undefined,
  { prefix, methodFailed, unexpected }: FollowUpWording,
  defaultParams?: Record<string, unknown>,
): void {
  if (!call) return
  void logFailure(`${prefix} ${unexpected}`, () => {
    const method = call.extensionBlockType.trim()
    if (!method) return
    const host = engine.getExtension(EXTENSION_BLOCK_HOST_KEY)
    if (!host) return log.warn(`${prefix} 可选 ExtensionBlockHost 未注册，已跳过: ${method}`)
    const params = { ...defaultParams, ...call.params }
    return logFailure(`${prefix} ${methodFailed}: ${method}`, async () => {
      try {
        await host.runIfAvailable(method, params, 'run')
      } catch (error) {
        // A load or a restart that comes first ends the call, which is no failure.
        if (!isAbortError(error)) throw error
      }
    })
  })
}
