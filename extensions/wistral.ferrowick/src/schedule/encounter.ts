/*
 * Carries one visit from its start on the map, through the gains its story collects, to the moment
 * they are applied to the day. Each step returns a new schedule and leaves the old one as it was;
 * a step that does not apply returns the same object. Gains wait in `encounter.收益` until
 * `finishEncounter`, so stats, affection and the bag stay unchanged during the visit.
 */
import { addAmounts, amountOf } from './amounts'
import type { DaySchedule, EncounterGains, EventReward, GrantedItems, StoryRef, TownItem, TownVisit } from './records'
import { applyResult } from './results'
import { 今日可访问事件, 已经营 } from './state'
import { DAILY_EVENTS, HEROINES, LOCATIONS, type StatKey } from './tables'

const NO_GAINS: EncounterGains = { stats: {}, affection: {}, progress: 0 }

/** Starts a visit that the map offered. The record's own entry is taken, not the candidate. */
export function beginEncounter(schedule: DaySchedule, placeId: string, candidate: TownVisit): DaySchedule {
  if (schedule.finished || schedule.encounter || candidate.location !== placeId || !candidate.story) return schedule
  // A schedule with neither list has nothing to check the candidate against, so other rules
  // decide.
  if (!schedule.每日事件 && !schedule.空场事件) return beginUnprepared(schedule, candidate)
  const offer = 今日可访问事件(schedule).find(({ location }) => location === placeId)
  // The map may have been drawn from an older schedule: the place must still be on offer, with the
  // same story.
  if (!offer || !isSameStory(offer.story, candidate.story)) return schedule
  // The clone keeps the encounter from sharing nested objects with the day's lists.
  return { ...schedule, encounter: structuredClone(offer.emptyVisit ? anyEmptyVisit(schedule, offer) : offer) }
}

function beginUnprepared(schedule: DaySchedule, candidate: TownVisit): DaySchedule {
  const { visited } = schedule
  const isTaken = visited.length >= DAILY_EVENTS || visited.includes(candidate.location)
  // A full day or a place already visited refuses a story, but an empty visit can still start.
  return isTaken && !candidate.emptyVisit ? schedule : { ...schedule, encounter: candidate }
}

const isSameStory = (story: StoryRef | undefined, other: StoryRef): boolean =>
  story?.chapterId === other.chapterId && story.fragmentId === other.fragmentId

function anyEmptyVisit({ 空场事件: visits = [] }: DaySchedule, offer: TownVisit): TownVisit {
  const here = visits.filter(({ location }) => location === offer.location)
  // With three visits, a random 0.7 gives 2.1 and so index 2. With none, the index finds nothing
  // and the offer itself is played.
  return here[Math.floor(Math.random() * here.length)] ?? offer
}

interface EventGain {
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

export function 增加事件数值(schedule: DaySchedule, gain: EventGain): DaySchedule {
  const { encounter } = schedule
  if (!encounter) return schedule
  const gains = encounter.收益 ?? NO_GAINS
  let { stats, affection } = gains
  if (gain.增量 !== 0) stats = addAmounts(stats, { [gain.能力]: gain.增量 })
  // Specialty and affection are separate. For a cast of two who both specialise in art, `擅长加成` 1
  // adds 2 to art, even when `好感对象` lets only one of them gain affection.
  for (const heroine of encounter.story?.cast ?? []) {
    const specialty = encounter.擅长?.[heroine]
    if (specialty && gain.擅长加成 !== 0) stats = addAmounts(stats, { [specialty]: gain.擅长加成 })
    const isMeant = !gain.好感对象 || gain.好感对象 === heroine
    if (isMeant && gain.好感 !== 0) affection = addAmounts(affection, { [heroine]: gain.好感 })
  }
  const 收益 = { ...gains, stats, affection, progress: gains.progress + gain.进度 }
  return { ...schedule, encounter: { ...encounter, 收益 } }
}

export function 领取事件物品(
  schedule: DaySchedule,
  { id, 名称 }: Pick<TownItem, 'id' | '名称'>,
  count: number,
): DaySchedule {
  const { encounter } = schedule
  // Fractions, zero and negative counts grant nothing.
  if (!encounter || !Number.isSafeInteger(count) || count <= 0) return schedule
  const gains = encounter.收益 ?? NO_GAINS
  // Repeated grants add up, 3 and then 2 making 5, and the latest name is kept.
  const 物品奖励 = { ...gains.物品奖励, [id]: { 名称, 数量: grantedCount(gains, id) + count } }
  return { ...schedule, encounter: { ...encounter, 收益: { ...gains, 物品奖励 } } }
}

function grantedCount({ 物品奖励: items }: EncounterGains, itemId: string): number {
  // Item ids can match inherited names such as "constructor", so only own entries count.
  return (items && Object.hasOwn(items, itemId) && items[itemId]?.数量) || 0
}

/** What the player is told that an event has just granted: affection and items, but neither stats nor progress. */
export function 本次事件奖励(before: DaySchedule, after: DaySchedule): EventReward | undefined {
  const gains = after.encounter?.收益
  const earlier = before.encounter?.收益 ?? NO_GAINS
  // Gains are replaced and never changed in place, so the same object means that nothing was
  // granted in between.
  if (!gains || gains === earlier) return undefined
  // Affection may also fall: from 5 to 3 is reported as -2. Items are reported only when their
  // count rises.
  const affection = HEROINES.map(({ id }) => [
    id,
    amountOf(gains.affection, id) - amountOf(earlier.affection, id),
  ]).filter(([, change]) => change !== 0)
  const items = Object.entries(gains.物品奖励 ?? {})
    .map(([id, { 名称, 数量 }]) => [id, { 名称, 数量: 数量 - grantedCount(earlier, id) }] as const)
    .filter(([, { 数量 }]) => 数量 > 0)
  if (affection.length === 0 && items.length === 0) return undefined
  return { affection: Object.fromEntries(affection), 物品奖励: Object.fromEntries(items) }
}

/** Ends the visit and applies what it has granted. */
export function finishEncounter(schedule: DaySchedule): DaySchedule {
  const { encounter, visited, 背包 } = schedule
  if (!encounter) return schedule
  // An empty visit does not join `visited`, so it uses up none of the day's events.
  const ended: DaySchedule = {
    ...schedule,
    // Records of earlier versions derive this from the visits, which the next line changes.
    workedToday: 已经营(schedule),
    visited: encounter.emptyVisit ? visited : [...visited, encounter.location],
    encounter: null,
  }
  const gains = encounter.收益
  if (!gains) return ended
  const label = LOCATIONS.find(({ id }) => id === encounter.location)?.name ?? encounter.location
  // Items go into the bag here, before the result is applied. The gains are spread last, so a
  // label or budget of their own would win over these defaults.
  return applyResult({ ...ended, 背包: addAmounts(背包, countsOf(gains.物品奖励)) }, { label, budget: 0, ...gains })
}

const countsOf = (items: GrantedItems = {}): Record<string, number> =>
  Object.fromEntries(Object.entries(items).map(([id, { 数量 }]) => [id, 数量]))
