import { getOrCreate } from '@engine/base/maps'
import type { ExtensionModuleResolverApi, ExtensionRecord } from '@engine/types/extension'
import { ExtensionDisabledError } from '../loader/module-resolver'
import { collectExtensionBlocks, type ExtensionMethodEntry } from '../loader/registry-entries'
import { log } from './log'

export interface MethodSources {
  resolver: ExtensionModuleResolverApi
  listRecords(): readonly ExtensionRecord[]
  /** Disabled extensions are loaded too. */
  forceLoad?: boolean
}

/** The methods and block classes of the extensions loaded so far, by global type. */
export class MethodRegistry {
  private readonly entries = new Map<string, ExtensionMethodEntry>()
  /** By extension id, the load that is running or has succeeded. */
  private readonly loads = new Map<string, Promise<void>>()
  /** Extensions that `ensureLoaded` has tried, with or without success. */
  private readonly attempts = new Map<string, Promise<void>>()

  constructor(private readonly sources: MethodSources) {}

  list(): ExtensionMethodEntry[] {
    return [...this.entries.values()]
  }

  get(globalType: string): ExtensionMethodEntry | undefined {
    return this.entries.get(globalType)
  }

  /** Loads the extension that the type names and raises its failure. A later call tries again. */
  async ensureTargetLoaded(globalType: string): Promise<void> {
    if (this.entries.has(globalType)) return
    const extensionId = extensionIdOf(globalType)
    const record = this.sources.listRecords().find(({ manifest }) => manifest.id === extensionId)
    if (record) await this.loadRecordBlocks(record)
  }

  /** Loads every extension but the one that `exceptType` names. One that fails is logged once and stops no other. */
  async ensureLoaded(exceptType = ''): Promise<void> {
    const excepted = extensionIdOf(exceptType)
    const others = this.sources.listRecords().filter(({ manifest }) => manifest.id !== excepted)
    await Promise.all(others.map((record) => this.attemptOnce(record)))
  }

  private attemptOnce(record: ExtensionRecord): Promise<void> {
    const { id } = record.manifest
    return getOrCreate(this.attempts, id, () =>
      this.loadRecordBlocks(record).catch((error) => log.warn(`扩展加载失败,跳过 block 注册: ${id}`, error)),
    )
  }

  private loadRecordBlocks(record: ExtensionRecord): Promise<void> {
    const { id } = record.manifest
    return getOrCreate(this.loads, id, () =>
      this.register(record).catch((error: unknown) => {
        if (error instanceof ExtensionDisabledError) return log.warn(`扩展已禁用,跳过 block 注册: ${id}`)
        this.loads.delete(id)
        throw error
      }),
    )
  }

  private async register(record: ExtensionRecord): Promise<void> {
    const module = await this.sources.resolver.loadRecordModule(record, { force: this.sources.forceLoad })
    for (const entry of collectExtensionBlocks(record.manifest.id, module)) this.entries.set(entry.globalType, entry)
  }
}

function extensionIdOf(globalType: string): string {
  return globalType.slice(0, Math.max(0, globalType.lastIndexOf('/')))
}
