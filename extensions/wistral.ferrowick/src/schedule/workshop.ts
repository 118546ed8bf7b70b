import type { DaySchedule, RoleSkill, TownItem, 研习状态 } from './records'

export function 使用物品(schedule: DaySchedule, _item: Pick<TownItem, 'id' | '名称' | '效果'>): DaySchedule {
  return schedule
}

export function 查询研习状态(_schedule: DaySchedule, _heroineId: string, _skill: RoleSkill | undefined): 研习状态 {
  return '未配置'
}

export function 研习角色技能(schedule: DaySchedule, _heroineId: string, _skill: RoleSkill): DaySchedule {
  return schedule
}

export function work(schedule: DaySchedule, _jobId: string): DaySchedule {
  return schedule
}

export function endDay(schedule: DaySchedule): DaySchedule {
  return schedule
}
