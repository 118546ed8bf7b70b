import type { EngineSDKContext } from '@qev-studio/sdk'
import { 读取空场事件 } from '../data/empty-visits'
import { 更新已排事件引用, 读取事件日程 } from '../data/event-schedule'
import type { DaySchedule } from '../schedule/records'

/** Adds what the project's chapters offer on the map. Rejects when a chapter cannot be loaded. */
export async function 准备事件日程(context: EngineSDKContext, schedule: DaySchedule): Promise<DaySchedule> {
  const { finished, seed, 每日事件: days } = schedule
  if (finished) return schedule
  const [每日事件, 空场事件] = await Promise.all([
    days ? 更新已排事件引用(context, days) : 读取事件日程(context, seed),
    读取空场事件(context),
  ])
  return { ...schedule, 每日事件, 空场事件 }
}
