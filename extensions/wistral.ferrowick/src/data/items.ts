import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'
import type { TownItem } from '../schedule/records'
import { STAT_KEYS } from '../schedule/tables'
import { 素材地址, 读取集合, 读数值, 读文本 } from './collections'
import { 默认物品图标 } from './item-icon'

interface UsableItemRow {
  row: DatabaseDocument
  name: string
}

/** The usable rows of the items collection by item id, in order. The game and its editor page share this rule. */
export function 可用物品记录(documents: readonly DatabaseDocument[]): Map<string, UsableItemRow> {
  const rows = new Map<string, UsableItemRow>()
  for (const row of documents) {
    const id = 读文本(row.key) || row.id
    const name = 读文本(row.name)
    // Saves hold the inventory as a plain object, so an id may not be the name of an inherited member.
    if (name && !rows.has(id) && !(id in Object.prototype)) rows.set(id, { row, name })
  }
  return rows
}

export async function 读取物品(context: Pick<EngineSDKContext, 'database' | 'asset'>): Promise<Map<string, TownItem>> {
  const rows = 可用物品记录(await 读取集合(context, 'items'))
  return new Map(Array.from(rows, ([id, { row, name }]) => [id, townItem(context, { id, row, name })]))
}

function townItem(
  context: Pick<EngineSDKContext, 'asset'>,
  { id, row, name }: UsableItemRow & { id: string },
): TownItem {
  const effects = STAT_KEYS.map((key) => [key, 读数值(row[key])] as const).filter(([, change]) => change !== 0)
  return {
    id,
    名称: name,
    等级: 读文本(row.rarity) || '普通',
    图标: 素材地址(context, row.icon) || 默认物品图标,
    效果: { stats: Object.fromEntries(effects), budget: 读数值(row.budget), progress: 读数值(row.progress) },
  }
}
