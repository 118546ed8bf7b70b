/*
 * Turns rows of the events collection into the rules that the draw works from. Each row is judged
 * on its own: 解析事件 returns undefined for one it cannot use, and flatMap drops it.
 */
import type { DatabaseDocument, EngineSDKContext } from '@qev-studio/sdk'
import { LAST_DAY, LOCATIONS } from '../schedule/tables'
import { 读取集合, 读数值 } from './collections'
import type { EventRule } from './records'

export async function 读取事件候选(context: Pick<EngineSDKContext, 'database'>): Promise<EventRule[]> {
  const documents = await 读取集合(context, 'events')
  return documents.flatMap((document) => 解析事件(document) ?? [])
}

/** Returns nothing for a row that can never take place. */
export function 解析事件(row: DatabaseDocument): EventRule | undefined {
  const place = LOCATIONS.find(({ id }) => id === row.location)
  // Days are clamped to the calendar, so a row for days 0 to 20 runs from 1 to LAST_DAY.
  const 最早 = Math.max(1, 读数值(row.startDay, 1))
  const 最晚 = Math.min(LAST_DAY, 读数值(row.endDay, LAST_DAY))
  if (!place || !isFragmentRef(row.fragment) || 最早 > 最晚) return undefined
  const { chapterId, fragmentId } = row.fragment
  // A disabled row stays as a rule of weight 0, which the draw skips but 更新已排事件引用 can still find
  // by id.
  return {
    id: row.id,
    地点: place.id,
    片段: { chapterId, fragmentId },
    最早,
    最晚,
    权重: row.enabled === false ? 0 : 读数值(row.weight, 1),
    优先级: 读数值(row.priority),
  }
}

function isFragmentRef(value: unknown): value is EventRule['片段'] {
  if (typeof value !== 'object' || value === null || !('chapterId' in value && 'fragmentId' in value)) return false
  return [value.chapterId, value.fragmentId].every((id) => typeof id === 'string' && id !== '')
}
