import type { DaySchedule, EventReward, TownItem, TownVisit } from './records'
import type { StatKey } from './tables'

export function beginEncounter(schedule: DaySchedule, _placeId: string, _candidate: TownVisit): DaySchedule {
  return schedule
}

export interface EventGain {
  能力: StatKey
  增量: number
  进度: number
  /** For every heroine of the cast, or for the one that `好感对象` names. */
  好感: number
  /** Added to the specialty of every heroine of the cast. */
  擅长加成: number
  /** A heroine id. Empty or absent means the whole cast. */
  好感对象?: string
}

export function 增加事件数值(schedule: DaySchedule, _gain: EventGain): DaySchedule {
  return schedule
}

export function 领取事件物品(schedule: DaySchedule, _item: Pick<TownItem, 'id' | '名称'>, _count: number): DaySchedule {
  return schedule
}

export function 本次事件奖励(_before: DaySchedule, _after: DaySchedule): EventReward | undefined {
  return undefined
}

export function finishEncounter(schedule: DaySchedule): DaySchedule {
  return schedule
}
