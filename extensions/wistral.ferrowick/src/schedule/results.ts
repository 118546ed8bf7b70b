import type { DaySchedule, ItemEffect, ScheduleResult } from './records'

export function applyResult(schedule: DaySchedule, _result: ScheduleResult): DaySchedule {
  return schedule
}

/** A number with its sign, as in "+3", "0" and "-130". */
export const signed = (value: number): string => (value > 0 ? `+${value}` : String(value))

/** The changes of a result or of an item's effect in one line, or an empty text. */
export function formatChanges(_changes: ScheduleResult | ItemEffect): string {
  return ''
}
