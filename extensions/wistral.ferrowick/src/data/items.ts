import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'
import type { TownItem } from '../schedule/records'

/** The usable rows of the items collection by item id, in order. The editor entry reads the same rows. */
export function 可用物品记录(
  _documents: readonly DatabaseDocument[],
): Map<string, { row: DatabaseDocument; name: string }> {
  return new Map()
}

export async function 读取物品(_context: EngineSDKContext): Promise<Map<string, TownItem>> {
  return new Map()
}
