/*
 * Fetches an extension's program, checks and rewrites its imports, runs it and sorts its exports,
 * keeping one promise per extension. `loads` holds the promise that callers share, and `versions`
 * tells whether it is still current. `invalidate` drops the one and raises the other; a load that
 * finds itself outdated when it settles passes its callers on to the newer load.
 */
import { errorMessage } from '@engine/base/errors'
import { getOrCreate } from '@engine/base/maps'
import type { UnknownRecord } from '@engine/base/records'
import type { ExtensionLoaderApi, ExtensionModuleExports, ExtensionSourceProvider } from '@engine/types/extension'
import { createExtensionConsolePreamble } from '../console/extension-console'
import { collectExtensionExports } from './collect-exports'
import { evaluateExtensionBundle, importExtensionBundle, type ModuleImporter } from './run-program'
import {
  findStaticImports,
  findStudioOnlyImports,
  RUNTIME_GLOBAL_MAP,
  rewriteBareImports,
  STUDIO_ONLY_IMPORT_SPECIFIERS,
} from './static-imports'

class ExtensionStudioOnlyImportError extends Error {
  override readonly name = 'ExtensionStudioOnlyImportError'

  constructor(
    readonly extensionId: string,
    readonly imports: readonly string[],
  ) {
    super(
      `Extension "${extensionId}": the game runtime entry imports ${imports.join(', ')}. ` +
        `${STUDIO_ONLY_IMPORT_SPECIFIERS.join(' and ')}, including their subpaths, are only available in the ` +
        'Studio editor entry (src/studio); move that code into the editor entry.',
    )
  }
}

/** Runs each extension's program once. Requests share a load under way, and a load that failed is tried again. */
export class ExtensionLoader implements ExtensionLoaderApi {
  /**
   * Entries are never removed, so `invalidateAll` also reaches extensions whose load failed.
   */
  private readonly versions = new Map<string, number>()
  /** The running or successful load of each extension's current version. */
  private readonly loads = new Map<string, Promise<ExtensionModuleExports>>()

  /** Without `importModule`, a program is evaluated as a function and must end in its only export list. */
  constructor(
    private readonly provider: ExtensionSourceProvider,
    private readonly importModule?: ModuleImporter,
  ) {}

  loadExtensionModule(extensionId: string, entry: string): Promise<ExtensionModuleExports> {
    // `entry` matters only when this call starts a load; otherwise the stored promise is returned
    // as it is.
    return getOrCreate(this.loads, extensionId, () => this.loadCurrentVersion(extensionId, entry))
  }

  /** Callers that wait for a load under way receive the result of a new one. */
  invalidate(extensionId: string): void {
    this.loads.delete(extensionId)
    // Deleting the promise alone would not be enough: those who already wait for it would still
    // receive the old module.
    this.versions.set(extensionId, this.getVersion(extensionId) + 1)
  }

  invalidateAll(): void {
    // Setting a key that the map already has keeps its place, so the loop meets each id once.
    for (const extensionId of this.versions.keys()) this.invalidate(extensionId)
  }

  getVersion(extensionId: string): number {
    return this.versions.get(extensionId) ?? 0
  }

  getProvider(): ExtensionSourceProvider {
    return this.provider
  }

  private async loadCurrentVersion(extensionId: string, entry: string): Promise<ExtensionModuleExports> {
    const version = getOrCreate(this.versions, extensionId, () => 0)
    // Settling instead of throwing lets the version be compared first, so the failure of an
    // outdated load is not reported to anyone.
    const [outcome] = await Promise.allSettled([this.loadVersion(extensionId, entry, version)])
    if (version !== this.getVersion(extensionId)) return this.loadExtensionModule(extensionId, entry)
    if (outcome.status === 'fulfilled') return outcome.value
    // Only the current version gets this far, so the deleted promise is this load's own and not
    // that of a newer one.
    this.loads.delete(extensionId)
    throw outcome.reason
  }

  private async loadVersion(extensionId: string, entry: string, version: number): Promise<ExtensionModuleExports> {
    const { source, sourceUrl } = await this.provider.getSource(extensionId, entry, version)
    const imports = findStaticImports(source)
    const studioOnly = findStudioOnlyImports(source, imports)
    if (studioOnly.length > 0) throw new ExtensionStudioOnlyImportError(extensionId, studioOnly)

    // `imports` was found in the bare `source`, so the preamble is joined on after the rewriting.
    const text = createExtensionConsolePreamble(extensionId) + rewriteBareImports(source, RUNTIME_GLOBAL_MAP, imports)
    const module = collectExtensionExports(await this.run(text, sourceUrl))
    if (module.modules.length === 0 && module.blocks.length === 0) {
      throw new Error(`扩展 bundle "${extensionId}" 没有导出 Extension / BlockExtension 子类`)
    }
    return module
  }

  private async run(text: string, sourceUrl: string): Promise<UnknownRecord> {
    try {
      // The `await` has to stay inside the `try`; a promise returned directly would reject past
      // the `catch` and lose the message with the source's name.
      return await (this.importModule
        ? importExtensionBundle(text, sourceUrl, this.importModule)
        : evaluateExtensionBundle(text, sourceUrl))
    } catch (error) {
      throw new Error(`执行扩展 bundle 失败: ${sourceUrl} — ${errorMessage(error)}`, { cause: error })
    }
  }
}
