/*
 * Turns an extension record into its module, or refuses it because it is disabled or its SDK range
 * does not fit. The module comes from the loader, from the record itself or from a shared empty
 * constant. Whichever it is, its settings defaults are registered before the caller receives it.
 */
import {
  type ExtensionLoaderApi,
  type ExtensionModuleExports,
  type ExtensionModuleResolverApi,
  type ExtensionRecord,
  SDK_VERSION,
} from '@engine/types/extension'
import { isSdkCompatible } from '../manifest/versions'
import { registerExtensionSettingsDefaults } from '../settings/defaults'

/** The module of an extension without a program. */
export const EMPTY_EXTENSION_MODULE: ExtensionModuleExports = { ui: [], blocks: [], modules: [] }

export class ExtensionDisabledError extends Error {
  override readonly name = 'ExtensionDisabledError'

  constructor(readonly extensionId: string) {
    super(`扩展已被禁用,无法加载: ${extensionId}`)
  }
}

class ExtensionSdkIncompatibleError extends Error {
  override readonly name = 'ExtensionSdkIncompatibleError'

  constructor(
    readonly extensionId: string,
    readonly need: string,
    readonly current: string,
  ) {
    super(`扩展 "${extensionId}" 需要 SDK ${need},当前 ${current},已跳过加载`)
  }
}

/** What the hosts ask for an extension's module: the loader, behind the checks that belong to the extension's record. */
export class ExtensionModuleResolver implements ExtensionModuleResolverApi {
  constructor(private readonly loader: ExtensionLoaderApi) {}

  /** With `force`, an extension that is not enabled loads too. */
  async loadRecordModule(record: ExtensionRecord, options?: { force?: boolean }): Promise<ExtensionModuleExports> {
    const { id } = record.manifest
    if (!record.enabled && !options?.force) throw new ExtensionDisabledError(id)
    const module = await this.moduleOf(record)
    // Runs on each successful call, even when the loader answers with a module it already had.
    registerExtensionSettingsDefaults(id, module)
    return module
  }

  /**
   * Not async, so an SDK mismatch is thrown directly; the async caller turns it into a rejection.
   */
  private moduleOf({ source, manifest, module }: ExtensionRecord) {
    const { id, entry, hasProgram, builtin, sdkVersion } = manifest
    // Has to precede the range check, so that an extension without a program cannot fail on its
    // range.
    if (!hasProgram) return EMPTY_EXTENSION_MODULE
    if (!builtin && !isSdkCompatible(sdkVersion, SDK_VERSION)) {
      throw new ExtensionSdkIncompatibleError(id, sdkVersion, SDK_VERSION)
    }
    return source === 'internal' ? (module ?? EMPTY_EXTENSION_MODULE) : this.loader.loadExtensionModule(id, entry)
  }
}
