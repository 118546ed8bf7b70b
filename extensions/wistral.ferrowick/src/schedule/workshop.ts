import { amountOf } from './amounts'
import type { DaySchedule, RoleSkill, TownItem, 研习状态 } from './records'
import { applyResult } from './results'
import { 剩余剧情行动, 可以开发, 已经营, 恢复日程 } from './state'
import { JOBS, LAST_DAY, type StudioJob } from './tables'

const JOB_STAT_GAIN = 3

export function 使用物品(schedule: DaySchedule, item: Pick<TownItem, 'id' | '名称' | '效果'>): DaySchedule {
  const count = amountOf(schedule.背包, item.id)
  if (count <= 0 || schedule.finished || schedule.encounter) return schedule
  const { [item.id]: _, ...others } = schedule.背包
  const 背包 = count > 1 ? { ...schedule.背包, [item.id]: count - 1 } : others
  return applyResult({ ...schedule, 背包 }, { label: `使用 · ${item.名称}`, affection: {}, ...item.效果 })
}

export function 查询研习状态(schedule: DaySchedule, heroineId: string, skill: RoleSkill | undefined): 研习状态 {
  if (!skill) return '未配置'
  if (schedule.已研习技能?.[heroineId]) return '已研习'
  if (schedule.finished || schedule.encounter) return '暂不可研习'
  return amountOf(schedule.affection, heroineId) >= skill.好感门槛 ? '可研习' : '好感不足'
}

/** Studies a heroine's skill once. It costs neither affection nor the day's job. */
export function 研习角色技能(schedule: DaySchedule, heroineId: string, skill: RoleSkill): DaySchedule {
  if (查询研习状态(schedule, heroineId, skill) !== '可研习') return schedule
  const { 名称, 能力项, 能力奖励, 进度奖励 } = skill
  return applyResult(
    { ...schedule, 已研习技能: { ...schedule.已研习技能, [heroineId]: true } },
    {
      label: `研习 · ${名称}`,
      stats: 能力奖励 === 0 ? {} : { [能力项]: 能力奖励 },
      affection: {},
      budget: 0,
      progress: 进度奖励,
    },
  )
}

/** A job that earns is always affordable: items can take the budget below zero, and it is the only way back up. */
export function canAfford({ budget }: DaySchedule, { cost }: Pick<StudioJob, 'cost'>): boolean {
  return cost <= 0 || budget >= cost
}

/** Does today's studio job. */
export function work(schedule: DaySchedule, jobId: string): DaySchedule {
  const job = JOBS.find(({ id }) => id === jobId)
  if (!job || !可以开发(schedule) || !canAfford(schedule, job)) return schedule
  return applyResult(
    { ...schedule, workedToday: true },
    { label: job.name, stats: { [job.stat]: JOB_STAT_GAIN }, affection: {}, budget: -job.cost, progress: job.progress },
  )
}

/** Begins the next day, or finishes the schedule after the last one. */
export function endDay(schedule: DaySchedule): DaySchedule {
  const { finished, encounter, day } = schedule
  if (finished || encounter || !已经营(schedule) || 剩余剧情行动(schedule) > 0) return schedule
  if (day >= LAST_DAY) return 恢复日程({ ...schedule, finished: true })
  return { ...schedule, day: day + 1, workedToday: false, visited: [], results: [] }
}
