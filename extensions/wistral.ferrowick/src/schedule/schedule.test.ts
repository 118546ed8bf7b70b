/*
 * Runs the rules of the town game on plain in-memory records, passing the record that one rule
 * returns to the next as play would. The records start from newGame or from town, which adds two
 * days of events and some empty visits. A refused move is checked with toBe, because a rule that
 * refuses must hand back the very record it was given and not an equal copy. The later tests feed
 * in long, damaged or older records to fix how they are read and repaired.
 */
import { expect, test, vi } from 'vitest'
import { beginEncounter, finishEncounter, 增加事件数值, 本次事件奖励, 领取事件物品 } from './encounter'
import type { DaySchedule, EmptyVisit, RoleSkill, ScheduledEvent, ScheduleResult } from './records'
import { newGame, withoutDamage, 今日可访问事件, 今日待完成事件, 可以开发, 已经营, 恢复日程 } from './state'
import { endDay, work, 使用物品, 查询研习状态, 研习角色技能 } from './workshop'

/**
 * Only makoto has a specialty here, so a specialty bonus in these events goes to writing, whatever
 * stat the gain itself names.
 */
const event = (location: string, fragmentId = location): ScheduledEvent => ({
  location,
  story: { chapterId: 'events', fragmentId, cast: ['makoto', 'ena'] },
  擅长: { makoto: 'writing' },
})
const emptyVisit = (location: string, fragmentId = `empty ${location}`): EmptyVisit => ({
  location,
  emptyVisit: true,
  story: { chapterId: 'visits', fragmentId, cast: [] },
})

/**
 * Spread into each gain so that a test states only the amounts that matter to it.
 */
const NO_GAIN = { 能力: 'art', 增量: 0, 进度: 0, 好感: 0, 擅长加成: 0 } as const
/**
 * The cost of 400 is more than the 360 of a new game, so using one puts the budget below zero.
 */
const BEANS = { id: 'beans', 名称: '咖啡豆', 效果: { stats: { art: 2 }, budget: -400, progress: 0 } }
const SKILL: RoleSkill = { 名称: '校对', 好感门槛: 2, 能力项: 'writing', 能力奖励: 0, 进度奖励: 5 }

/**
 * Day 1 has two events at the same place and coffee has two empty visits, which makes the tests
 * cover the counting of visits by place.
 */
const town = (changes: Partial<DaySchedule> = {}): DaySchedule => ({
  ...newGame(1),
  每日事件: [[event('archive', 'one'), event('archive', 'two')], [event('coffee')]],
  空场事件: [emptyVisit('archive'), emptyVisit('coffee'), emptyVisit('coffee', 'empty coffee 2')],
  ...changes,
})

/** Visits the place's event of the day and ends it. */
function visit(schedule: DaySchedule, place: string): DaySchedule {
  // Taking the first offer at the place means that repeated calls play its pending events in order
  // and then its empty visit.
  const offer = 今日可访问事件(schedule).find(({ location }) => location === place)
  if (!offer) throw new Error(`Nothing is offered at ${place}.`)
  return finishEncounter(beginEncounter(schedule, place, offer))
}

const fragments = (events: readonly { story?: { fragmentId: string } }[]) =>
  events.map(({ story }) => story?.fragmentId)

test('a day takes its events, one job and then the day end', () => {
  const morning = town()
  // The archive's empty visit is held back while events are pending there, and coffee is offered
  // once although it has two.
  expect(fragments(今日可访问事件(morning))).toEqual(['one', 'two', 'empty coffee'])
  expect(work(morning, 'draft'), 'no job while events are due').toBe(morning)

  const noon = visit(morning, 'archive')
  // One entry in visited cancels one event only, so the second event at the archive stays due.
  expect(fragments(今日待完成事件(noon))).toEqual(['two'])
  const evening = visit(visit(noon, 'archive'), 'coffee')
  expect(evening.visited, 'an empty visit is not counted').toEqual(['archive', 'archive'])
  expect(fragments(今日可访问事件(evening))).toEqual(['empty archive', 'empty coffee'])
  expect(endDay(evening), 'no day end before the job').toBe(evening)

  const worked = work(evening, 'draft')
  // The draft costs 60 and gives 15 progress and 3 writing: 360 - 60 = 300.
  expect(worked).toMatchObject({ budget: 300, progress: 15, stats: { writing: 3 }, workedToday: true })
  expect(work(worked, 'draft'), 'one job a day').toBe(worked)
  // The day end clears only what belongs to the day; budget, stats and progress carry over.
  expect(endDay(worked)).toEqual({ ...worked, day: 2, workedToday: false, visited: [], results: [] })
})

test('a job needs its money, and checking the budget earns some', () => {
  // One short of the draft's cost of 60. There are no events in this record, so money alone
  // decides whether the job is refused.
  const evening = { ...newGame(-1), budget: 59 }
  expect(evening.seed).toBe(4_294_967_295)
  expect(work(evening, 'draft')).toBe(evening)
  expect(work(evening, 'nap')).toBe(evening)
  expect(work(evening, 'budget')).toMatchObject({ budget: 189, progress: 6, stats: { budgeting: 3 } })
  // The job's cost is -130, so it passes the check at any budget: -400 + 130 = -270.
  expect(work({ ...evening, budget: -400 }, 'budget'), 'the way out of any debt').toMatchObject({ budget: -270 })
})

test('nothing can be done after the last day, whose results remain', () => {
  // The affection and the beans would allow studying and using an item, so the refusals below can
  // only come from the finished game.
  const last = work({ ...town({ day: 8 }), affection: { makoto: 9 }, 背包: { beans: 1 } }, 'draft')
  const finished = endDay(last)
  expect(finished).toEqual({ ...last, finished: true })
  expect(今日可访问事件(finished)).toEqual([])
  expect(beginEncounter(finished, 'coffee', emptyVisit('coffee'))).toBe(finished)
  expect(work(finished, 'draft')).toBe(finished)
  expect(endDay(finished)).toBe(finished)
  expect(使用物品(finished, BEANS)).toBe(finished)
  expect(研习角色技能(finished, 'makoto', SKILL)).toBe(finished)
  expect(查询研习状态(finished, 'makoto', SKILL)).toBe('暂不可研习')
})

test("an event's gains are kept until it ends, then become one result", () => {
  const calm = town()
  expect(增加事件数值(calm, { ...NO_GAIN, 增量: 1 }), 'no event is running').toBe(calm)
  expect(领取事件物品(calm, BEANS, 1)).toBe(calm)

  const begun = beginEncounter(calm, 'archive', event('archive', 'one'))
  expect(beginEncounter(begun, 'coffee', emptyVisit('coffee')), 'one at a time').toBe(begun)
  // The 1 goes to art, the stat named by NO_GAIN, and the bonus of 2 to writing, makoto's
  // specialty.
  const taught = 增加事件数值(begun, { ...NO_GAIN, 增量: 1, 进度: 4, 擅长加成: 2 })
  expect(本次事件奖励(begun, taught), 'stats and progress are not announced').toBeUndefined()
  const liked = 增加事件数值(taught, { ...NO_GAIN, 好感: 1, 好感对象: '' })
  const likedMore = 增加事件数值(liked, { ...NO_GAIN, 好感: 2, 好感对象: 'ena' })
  expect(增加事件数值(likedMore, { ...NO_GAIN, 好感: 2, 好感对象: 'yiye' }).encounter, 'she is not there').toEqual(
    likedMore.encounter,
  )
  // The reward is the difference between two records. The first gain gave 1 to both heroines and
  // the second 2 to ena alone, hence 1 and 3.
  expect(本次事件奖励(taught, likedMore)).toEqual({ affection: { makoto: 1, ena: 3 }, 物品奖励: {} })
  const given = 领取事件物品(领取事件物品(likedMore, BEANS, 2), BEANS, 1)
  // Grants of 2 and 1 merge into one entry of 3, and the affection gained before likedMore is not
  // announced again.
  expect(本次事件奖励(likedMore, given)).toEqual({ affection: {}, 物品奖励: { beans: { 名称: '咖啡豆', 数量: 3 } } })
  // A count must be a positive whole number that is exactly representable; 2 ** 53 is just past
  // the safe integers.
  for (const count of [0, -1, 1.5, Number.NaN, 2 ** 53]) expect(领取事件物品(given, BEANS, count)).toBe(given)

  const ended = finishEncounter(given)
  expect(ended).toMatchObject({ encounter: null, visited: ['archive'], 背包: { beans: 3 }, progress: 4, budget: 360 })
  expect(ended.stats).toEqual({ writing: 2, engineering: 0, art: 1, budgeting: 0 })
  expect(ended.affection).toMatchObject({ makoto: 1, ena: 3, yiye: 0 })
  expect(ended.results).toEqual<ScheduleResult[]>([
    {
      label: '旧书馆',
      stats: { art: 1, writing: 2 },
      affection: { makoto: 1, ena: 3 },
      budget: 0,
      progress: 4,
      物品奖励: { beans: { 名称: '咖啡豆', 数量: 3 } },
    },
  ])
  expect(finishEncounter(ended)).toBe(ended)
  // This plays the second archive event. Comparing with toBe shows that the list of results is not
  // even copied.
  expect(visit(ended, 'archive').results, 'an event without gains leaves no result').toBe(ended.results)
})

test('the map offers what the record holds, whatever the caller asks for', () => {
  const schedule = town()
  expect(beginEncounter(schedule, 'archive', event('archive', 'two')), 'the first event comes first').toBe(schedule)
  expect(beginEncounter(schedule, 'coffee', event('archive', 'one'))).toBe(schedule)
  // With two empty visits at coffee, 0.5 picks the second, although the caller passes the first.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  expect(beginEncounter(schedule, 'coffee', emptyVisit('coffee')).encounter, 'any of the place').toEqual(
    emptyVisit('coffee', 'empty coffee 2'),
  )
})

test('an item is used up, and its id may be the name of an inherited member', () => {
  const schedule = town({ 背包: { tea: 1, beans: 2 } })
  const used = 使用物品(schedule, BEANS)
  expect(used).toMatchObject({ budget: -40, stats: { art: 2 }, 背包: { tea: 1, beans: 1 } })
  // The last one removes the key, because the record keeps only counts above 0.
  expect(使用物品(used, BEANS).背包).toEqual({ tea: 1 })
  // A plain lookup would find the function that objects inherit under this name, and a function is
  // not stopped by a test for count <= 0.
  expect(使用物品(schedule, { ...BEANS, id: 'constructor' })).toBe(schedule)
})

test('a skill is studied once its heroine is close enough, and only once', () => {
  const stranger = town()
  expect(研习角色技能(stranger, 'makoto', SKILL)).toBe(stranger)
  expect([SKILL, undefined].map((skill) => 查询研习状态(stranger, 'makoto', skill))).toEqual(['好感不足', '未配置'])
  // Exactly the threshold of 2, which is enough.
  const friend = town({ affection: { makoto: 2 } })
  expect(查询研习状态(friend, 'makoto', SKILL)).toBe('可研习')
  const studied = 研习角色技能(friend, 'makoto', SKILL)
  expect(studied).toMatchObject({ progress: 5, affection: { makoto: 2 }, workedToday: false })
  // A stat reward of 0 is left out of the result, otherwise its line would read as a change of 0.
  expect(studied.results.map(({ label, stats }) => ({ label, stats }))).toEqual([{ label: '研习 · 校对', stats: {} }])
  expect(研习角色技能(studied, 'makoto', SKILL)).toBe(studied)
})

/**
 * Each fragment is named after its original day, which shows the entry that ended up in the eighth
 * place.
 */
const days = (count: number) => Array.from({ length: count }, (_, index) => [event('archive', `day ${index + 1}`)])

// The expected values are the day, the number of entries and the fragment of the eighth entry. On
// day 10 of 12 an unfinished game keeps entries 1 to 7 and then entry 10, so that the events
// already begun stay; on day 12 of 9 there is no such entry.
test.each([
  ['a day after the eighth becomes the eighth', { day: 10, 每日事件: days(12) }, [8, 8, 'day 10']],
  ['a finished game keeps its eighth day', { day: 10, 每日事件: days(12), finished: true }, [8, 8, 'day 8']],
  ['a longer schedule is cut', { day: 3, 每日事件: days(12) }, [3, 8, 'day 8']],
  ['a day without events has none', { day: 12, 每日事件: days(9) }, [8, 8, undefined]],
])('a record of the longer schedule: %s', (_, record, expected) => {
  const repaired = 恢复日程(town(record))
  const eighth = [repaired.每日事件?.[7] ?? []].flat()
  expect([repaired.day, repaired.每日事件?.length, fragments(eighth)[0]]).toEqual(expected)
  expect(恢复日程(repaired)).toBe(repaired)
})

test('what is damaged in a stored record is taken from a new game, and its events are drawn again', () => {
  const stored = town({ day: 3, progress: 40 })
  expect(withoutDamage(stored, newGame(2))).toBe(stored)
  // One sample for each kind of mismatch: null for a number, a text for a list, an object for a
  // list, and a missing value.
  const damage = { progress: null, visited: 'coffee', 每日事件: {}, stats: undefined }
  const repaired = withoutDamage(Object.assign({ ...stored }, damage), newGame(2))
  const { stats, visited, progress } = newGame(2)
  expect(repaired).toEqual({ ...stored, stats, visited, progress, 每日事件: undefined })
})

test('records of earlier versions hold single events, gaps and a count of actions', () => {
  const { workedToday: _, ...old } = town({ 每日事件: [event('archive'), null], visited: ['coffee'] })
  expect(fragments(今日待完成事件(old))).toEqual(['archive'])
  expect(今日待完成事件({ ...old, day: 2 })).toEqual([])
  // With one place visited, the sums are 2 + 1, 1 + 1 and 0 + 1, and only a sum below 2 means that
  // the job is done.
  expect([undefined, 1, 0].map((actions) => 已经营({ ...old, actions }))).toEqual([false, false, true])
  // Before the visit ends, 1 + 0 is below 2, so the job counts as done. The finished visit would
  // raise the sum to 2 and undo that, so the answer must be stored first.
  const begun = { ...old, actions: 1, visited: [], encounter: event('archive') }
  expect(finishEncounter(begun).workedToday, 'as it was before this visit').toBe(true)
  const { encounter: __, ...saved } = town({ day: 3 })
  expect(可以开发(saved), 'a save drops absent members').toBe(true)
})
