import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'

/** Returns the rows of the collection that the project binds to the alias, or none when it cannot be read. */
export async function 读取集合(
  context: Pick<EngineSDKContext, 'database'>,
  alias: 'items' | 'roles' | 'events',
): Promise<DatabaseDocument[]> {
  try {
    return await context.database.collection(alias).find()
  } catch (error) {
    console.warn(`[ferrowick] 无法读取数据集合 ${alias}`, error)
    return []
  }
}

export const 读文本 = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

export const 读数值 = (value: unknown, fallback = 0): number =>
  typeof value === 'number' && Number.isFinite(value) ? value : fallback

/** Returns the address of the project asset that a column names, or an empty text. */
export function 素材地址(context: Pick<EngineSDKContext, 'asset'>, value: unknown): string {
  const path = 读文本(value)
  return path && context.asset.resolve(path).url
}
