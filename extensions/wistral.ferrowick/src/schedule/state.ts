import type { DaySchedule, ScheduledEvent, TownVisit } from './records'

/** The state of a new game. */
export function newGame(seed: number): DaySchedule {
  throw new Error(`Not written yet: ${seed}`)
}

/** Shortens a record of the longer schedule that earlier versions had. */
export function 恢复日程(schedule: DaySchedule): DaySchedule {
  return schedule
}

/** Today's events that are still to be visited. */
export function 今日待完成事件(_schedule: DaySchedule): readonly ScheduledEvent[] {
  return []
}

export const 剩余剧情行动 = (schedule: DaySchedule): number => 今日待完成事件(schedule).length

/** What the map offers: the pending events, then an empty visit for every other place. */
export function 今日可访问事件(_schedule: DaySchedule): readonly TownVisit[] {
  return []
}

/** Whether today's studio job is done. */
export function 已经营(_schedule: DaySchedule): boolean {
  return false
}

/** Whether a studio job may be done now. */
export function 可以开发(_schedule: DaySchedule): boolean {
  return false
}
