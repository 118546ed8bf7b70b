/*
 * Keeps sources in memory and answers getSource from them, so set has to run first for an
 * extension. A second set replaces the first.
 */
import type { ExtensionSource, ExtensionSourceProvider } from '@engine/types/extension'

/** Program texts that were fetched ahead, by extension id. */
export class StaticSourceProvider implements ExtensionSourceProvider {
  private readonly sources = new Map<string, { source: string; sourceUrl?: string }>()

  set(extensionId: string, source: string, sourceUrl?: string): void {
    this.sources.set(extensionId, { source, sourceUrl })
  }

  has(extensionId: string): boolean {
    return this.sources.has(extensionId)
  }

  async getSource(extensionId: string, entry: string): Promise<ExtensionSource> {
    const stored = this.sources.get(extensionId)
    if (!stored) throw new Error(`StaticSourceProvider 没有 "${extensionId}" 的 source`)
    return { source: stored.source, sourceUrl: stored.sourceUrl ?? `internal://${extensionId}/${entry}` }
  }
}
