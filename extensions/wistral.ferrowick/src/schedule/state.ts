import type { DaySchedule, ScheduledEvent, TownVisit } from './records'
import { HEROINES, LAST_DAY } from './tables'

/** The state of a new game. Its events are drawn later, from the project's data. */
export function newGame(seed: number): DaySchedule {
  return {
    seed: seed >>> 0,
    day: 1,
    workedToday: false,
    budget: 360,
    progress: 0,
    stats: { writing: 0, engineering: 0, art: 0, budgeting: 0 },
    affection: Object.fromEntries(HEROINES.map(({ id }) => [id, 0])),
    visited: [],
    encounter: null,
    results: [],
    背包: {},
    finished: false,
  }
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : typeof value)

/** Takes the new game's values for what a damaged save lacks or holds in another form. */
export function withoutDamage(stored: DaySchedule, fresh: DaySchedule): DaySchedule {
  const found: Readonly<Record<string, unknown>> = { ...stored }
  // Without a list of events, they are drawn again.
  const 每日事件 = Array.isArray(found.每日事件) ? found.每日事件 : undefined
  // Records of earlier versions may lack these two.
  const { workedToday: _, encounter: __, ...needed } = { ...fresh, 每日事件 }
  const damaged = Object.entries(needed).filter(([key, value]) => kindOf(found[key]) !== kindOf(value))
  return damaged.length === 0 ? stored : { ...stored, ...Object.fromEntries(damaged) }
}

/** Shortens a record of the longer schedule that earlier versions had. */
export function 恢复日程(schedule: DaySchedule): DaySchedule {
  const { day, 每日事件: days, finished } = schedule
  if (day <= LAST_DAY && (days?.length ?? 0) <= LAST_DAY) return schedule
  const repaired = { ...schedule, day: Math.min(day, LAST_DAY) }
  if (!days) return repaired
  // The day in progress becomes the last one, with the events that the player has begun to visit.
  const lastDay = day > LAST_DAY && !finished ? day : LAST_DAY
  return { ...repaired, 每日事件: [...days.slice(0, LAST_DAY - 1), days[lastDay - 1] ?? null] }
}

/** Today's events that are still to be visited. */
export function 今日待完成事件({ finished, 每日事件: days, day, visited }: DaySchedule): readonly ScheduledEvent[] {
  if (finished) return []
  const visits = [...visited]
  // Two events may share a place, so each visit stands for one event only.
  return [days?.[day - 1] ?? []].flat().filter(({ location }) => {
    const visit = visits.indexOf(location)
    if (visit >= 0) visits.splice(visit, 1)
    return visit < 0
  })
}

export const 剩余剧情行动 = (schedule: DaySchedule): number => 今日待完成事件(schedule).length

/** What the map offers: the pending events, then an empty visit for every other place. */
export function 今日可访问事件(schedule: DaySchedule): readonly TownVisit[] {
  if (schedule.finished) return []
  const offer: TownVisit[] = [...今日待完成事件(schedule)]
  const taken = new Set(offer.map(({ location }) => location))
  for (const visit of schedule.空场事件 ?? []) {
    if (taken.has(visit.location)) continue
    taken.add(visit.location)
    offer.push(visit)
  }
  return offer
}

/** Whether today's studio job is done. */
export function 已经营({ workedToday, actions = 2, visited }: DaySchedule): boolean {
  return workedToday ?? actions + visited.length < 2
}

/** Whether a studio job may be done now. */
export function 可以开发(schedule: DaySchedule): boolean {
  return !schedule.finished && !schedule.encounter && !已经营(schedule) && 剩余剧情行动(schedule) === 0
}
