import { addAmounts, amountOf } from './amounts'
import type { DaySchedule, ItemEffect, ScheduleResult } from './records'
import { HEROINES, STAT_NAMES, 能力项 } from './tables'

/** Adds a result's changes to the record, and the result to today's results. */
export function applyResult(schedule: DaySchedule, result: ScheduleResult): DaySchedule {
  return {
    ...schedule,
    stats: addAmounts(schedule.stats, result.stats),
    affection: addAmounts(schedule.affection, result.affection),
    budget: schedule.budget + result.budget,
    progress: schedule.progress + result.progress,
    results: [...schedule.results, result],
  }
}

/** A number with its sign, as in "+3", "0" and "-130". */
export const signed = (value: number): string => (value > 0 ? `+${value}` : String(value))

/** The changes of a result or of an item's effect in one line, or an empty text. */
export function formatChanges(changes: ItemEffect & Partial<ScheduleResult>): string {
  const { stats, affection = {}, budget, progress, 获得物品, 物品名称, 物品奖励 = {} } = changes
  const parts = Object.entries(stats).flatMap(([key, change]) => {
    const stat = 能力项(key)
    return stat ? [`${STAT_NAMES[stat]} ${signed(change)}`] : []
  })
  for (const { id, name } of HEROINES) {
    const change = amountOf(affection, id)
    if (change !== 0) parts.push(`${name}好感 ${signed(change)}`)
  }
  if (budget !== 0) parts.push(`经费 ${signed(budget)}`)
  if (progress !== 0) parts.push(`进度 ${signed(progress)}`)
  if (获得物品) parts.push(`获得 ${物品名称 || 获得物品} ×1`)
  for (const { 名称, 数量 } of Object.values(物品奖励)) parts.push(`获得 ${名称} ×${数量}`)
  return parts.join(' · ')
}
