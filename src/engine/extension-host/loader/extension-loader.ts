import { createLogger } from '@engine/base/log'
import type { ExtensionLoaderApi, ExtensionSourceProvider } from '@engine/types/extension'

const log = createLogger('[ExtensionLoader]')

/** Programs are not evaluated yet: each counts as the empty module, and its extension brings only its files. */
export function createExtensionLoader(sources: ExtensionSourceProvider): ExtensionLoaderApi {
  return {
    async loadExtensionModule(extensionId, entry) {
      const { sourceUrl } = await sources.getSource(extensionId, entry, 0)
      log.warn(`尚未实现，已忽略扩展程序: ${sourceUrl}`)
      return { ui: [], blocks: [], modules: [] }
    },
  }
}
