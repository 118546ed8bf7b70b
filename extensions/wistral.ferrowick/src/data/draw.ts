import type { ChapterBlock, ChapterDocument, ChapterFragment } from '@qev-studio/sdk'
import type { ScheduledEvent } from '../schedule/records'
import { DAILY_EVENTS, LAST_DAY } from '../schedule/tables'
import type { EventRule, TownRole } from './records'

/** Spreads the numbers of the draws over all 32 bits: 2^32 divided by the golden ratio. */
const DRAW_STEP = 0x9e3779b9

interface Candidate extends EventRule {
  cast: readonly string[]
}

interface EventScheduleInput {
  seed: number
  rules: readonly EventRule[]
  roles: readonly TownRole[]
  /** By the id that event rules use, which a chapter's own id need not equal. */
  chapters: ReadonlyMap<string, ChapterDocument>
}

/** Lays the events out over the days. The same input always gives the same schedule. */
export function 生成事件日程({ seed, rules, roles, chapters }: EventScheduleInput): ScheduledEvent[][] {
  const roleOf = new Map(roles.map((role) => [role.id, role]))
  const pool = new Set(candidatesOf({ rules, roles, chapters }))
  const days: ScheduledEvent[][] = Array.from({ length: LAST_DAY }, () => [])
  for (let slot = 0; slot < DAILY_EVENTS; slot++) {
    for (const [index, today] of days.entries()) {
      const day = index + 1
      const eligible = [...pool].filter(({ 最早, 最晚 }) => 最早 <= day && day <= 最晚)
      const candidates = mostFitting(eligible, { today, yesterday: days[index - 1] ?? [], roleOf })
      const draw = day + slot * LAST_DAY
      const picked = 加权抽取(candidates, seed ^ Math.imul(draw, DRAW_STEP))
      if (!picked) continue
      pool.delete(picked)
      today.push(scheduledEvent(picked, roleOf))
    }
  }
  return days
}

/** The rules that can take place at all. Each fragment is used once. */
function candidatesOf({ rules, roles, chapters }: Omit<EventScheduleInput, 'seed'>): Candidate[] {
  const heroineOf = new Map(roles.map(({ 角色ID, id }) => [角色ID, id]))
  const taken = new Set<ChapterFragment>()
  return rules.flatMap((rule) => {
    const fragment = findFragment(chapters, rule.片段)
    if (rule.权重 <= 0 || !fragment?.blocks.length || taken.has(fragment)) return []
    const cast = getEventCast(fragment, heroineOf)
    const isForbidden = roles.some(({ id, 启用, 地点 }) => cast.includes(id) && !(启用 && 地点.includes(rule.地点)))
    if (isForbidden) return []
    taken.add(fragment)
    return [{ ...rule, cast }]
  })
}

function findFragment(
  chapters: EventScheduleInput['chapters'],
  { chapterId, fragmentId }: EventRule['片段'],
): ChapterFragment | undefined {
  const chapter = chapters.get(chapterId) ?? [...chapters.values()].find(({ id }) => id === chapterId)
  return chapter?.fragments?.find(({ id }) => id === fragmentId)
}

/** Returns the heroines who speak or appear in a fragment, in order of first appearance. */
export function getEventCast(
  { blocks }: Pick<ChapterFragment, 'blocks'>,
  heroineOf: ReadonlyMap<string, string>,
): string[] {
  const cast = blocks.flatMap((block) => {
    const characterId = block.props?.characterId
    const isAppearance = block.type === 'dialogue' || block.type === 'showCharacter'
    if (!isAppearance || isDisabled(block) || typeof characterId !== 'string') return []
    return heroineOf.get(characterId) ?? []
  })
  return [...new Set(cast)]
}

function isDisabled(block: ChapterBlock): boolean {
  const flag = block.props?.disabled
  return flag === true || flag === 'true' || ('disabled' in block && block.disabled === true)
}

interface Surroundings {
  today: readonly ScheduledEvent[]
  yesterday: readonly ScheduledEvent[]
  roleOf: ReadonlyMap<string, TownRole>
}

/** Narrows the candidates of a day down to those that are drawn from. */
function mostFitting(eligible: readonly Candidate[], { today, yesterday, roleOf }: Surroundings): readonly Candidate[] {
  const lastChance = Math.min(...eligible.map(({ 最晚 }) => 最晚))
  const urgent = eligible.filter(({ 最晚 }) => 最晚 === lastChance)
  const elsewhere = preferring(urgent, ({ 地点 }) => today.every(({ location }) => location !== 地点))
  const moved = preferring(elsewhere, ({ 地点, cast }) =>
    yesterday.every(
      ({ location, story }) =>
        location !== 地点 || !story?.cast.some((id) => cast.includes(id) && roleOf.get(id)?.隔天换地点),
    ),
  )
  const priority = Math.max(...moved.map(({ 优先级 }) => 优先级))
  return moved.filter(({ 优先级 }) => 优先级 === priority)
}

/** Returns the candidates that pass, or all when none does. */
function preferring(candidates: readonly Candidate[], test: (candidate: Candidate) => boolean): readonly Candidate[] {
  const fitting = candidates.filter(test)
  return fitting.length > 0 ? fitting : candidates
}

/** Picks a candidate by weight. The seed alone decides, so each draw is independent of the others. */
export function 加权抽取<Weighted extends { readonly 权重: number }>(
  candidates: readonly Weighted[],
  seed: number,
): Weighted | undefined {
  const total = candidates.reduce((sum, { 权重 }) => sum + 权重, 0)
  // One step of the linear congruential generator of "Numerical Recipes".
  const random = (Math.imul(1664525, seed) + 1013904223) >>> 0
  let rest = (random / 2 ** 32) * total
  const picked = candidates.find(({ 权重 }) => {
    rest -= 权重
    return rest < 0
  })
  return picked ?? candidates.at(-1)
}

function scheduledEvent({ 地点, 片段, cast }: Candidate, roleOf: ReadonlyMap<string, TownRole>): ScheduledEvent {
  const specialties = cast.flatMap((id) => {
    const specialty = roleOf.get(id)?.擅长
    return specialty ? [[id, specialty] as const] : []
  })
  return { location: 地点, story: { ...片段, cast }, 擅长: Object.fromEntries(specialties) }
}
