import type { DaySchedule, PlaytestReport, Verdict } from './records'
import { PLAYTEST_TARGET, PROTOTYPE_TARGET } from './tables'

export function getVerdict(progress: number): Verdict {
  if (progress >= PLAYTEST_TARGET) return '试玩版完成'
  return progress >= PROTOTYPE_TARGET ? '可玩的原型' : '制作手记'
}

export function 生成试玩评测(_schedule: DaySchedule): PlaytestReport {
  throw new Error('Not written yet')
}
