/*
 * Checks the way from collection rows to a finished schedule, and the repair of references in a
 * save. The schedule cases run 读取事件日程 on a project held in memory, so parsing, casting, narrowing
 * and drawing are tested together; 加权抽取 and getEventCast also have cases of their own. Since a
 * seed fixes the outcome, whole days are compared literally, and a change to row order, weights or
 * the random formula can shift them.
 */
import { expect, test, vi } from 'vitest'
import type { DayEntry, ScheduledEvent } from '../schedule/records'
import { getEventCast, 加权抽取 } from './draw'
import { 更新已排事件引用, 读取事件日程 } from './event-schedule'
import { talk, townProject } from './testing/town-project'

const CHARACTERS = { c1: '真琴', c2: '真冬', c3: '惠娜', c4: '影缝', c5: '路人' }

/**
 * Roles without places, such as r1 and r3, may appear anywhere; r2 mixes names, an id and two
 * separators. r4 is disabled, which bars its event. c5 has no role, so by-lamplight gets an empty
 * cast that no role can forbid.
 */
const ROLES = [
  { id: 'r1', key: 'makoto', character: 'c1', stat: 'writing' },
  { id: 'r2', key: 'mafuyu', character: 'c2', stat: 'art', places: '美术教室、栗窗，archive' },
  { id: 'r3', key: 'ena', character: 'c3', moveDaily: false },
  { id: 'r4', key: 'kagenui', character: 'c4', stat: 'engineering', enabled: false },
]

/** Event, place, speakers, and what else its row says. */
const EVENTS: [id: string, location: string, speakers: string[], columns?: object][] = [
  ['old-diary', 'archive', ['c1']],
  ['bookworms', 'archive', ['c1', 'c2']],
  ['by-lamplight', 'archive', ['c5']],
  ['lost-robot', 'arcade', ['c1'], { startDay: 3 }],
  ['high-score', 'arcade', ['c3'], { weight: 3 }],
  ['skipping-stones', 'riverside', ['c1', 'c3']],
  ['fishing', 'riverside', ['c3'], { priority: 2, startDay: 2 }],
  ['still-life', 'atelier', ['c2'], { endDay: 2 }],
  ['first-sketch', 'atelier', ['c2', 'c1'], { startDay: 0, endDay: 1 }],
  ['bargain', 'market', ['c3']],
  ['price-war', 'market', ['c3', 'c1'], { endDay: 5 }],
  ['two-spoons', 'coffee', ['c2', 'c2'], { weight: 0.5 }],
  ['interview', 'company', ['c1'], { startDay: 7, endDay: 20 }],
  ['too-far-for-mafuyu', 'company', ['c2']],
  ['kagenui-is-away', 'arcade', ['c4']],
  ['switched-off', 'coffee', ['c1'], { enabled: false }],
  ['never', 'coffee', ['c1'], { startDay: 5, endDay: 3 }],
  ['nowhere', 'studio', ['c1']],
]

/**
 * None of the three extra rows may be drawn: old-diary-again names a fragment that an earlier rule
 * has taken, gone names one that does not exist, and blank has no fragmentId.
 */
const town = townProject({
  characters: CHARACTERS,
  collections: {
    roles: ROLES,
    events: [
      ...EVENTS.map(([id, location, , columns]) => ({
        id,
        location,
        fragment: { chapterId: 'events', fragmentId: id },
        ...columns,
      })),
      { id: 'old-diary-again', location: 'coffee', fragment: { chapterId: 'events', fragmentId: 'old-diary' } },
      { id: 'gone', location: 'coffee', fragment: { chapterId: 'events', fragmentId: 'gone' } },
      { id: 'blank', location: 'coffee', fragment: { chapterId: 'events' } },
    ],
  },
  // The file of a chapter may carry another id than the one that the story lists.
  chapters: { events: { id: 'file-7', fragments: EVENTS.map(([id, , speakers]) => talk(id, speakers)) } },
})

const summary = (days: ScheduledEvent[][]) =>
  days.map((events) => events.map(({ location, story }) => `${location}: ${story?.fragmentId}`).join(', '))

test('a seed lays the same events out over the eight days', async () => {
  // Thirteen rules are playable. The first pass gives each day one event. In the second, only
  // interview is left after day 4: it may not start before day 7, so days 5 and 6 get nothing
  // more, and day 8 finds the pool empty.
  const days = await 读取事件日程(town, 20_260_101)
  // first-sketch, still-life and price-war open days 1 to 3 because their last days, 1, 2 and 5,
  // are the nearest. fishing then opens day 4 by its priority of 2.
  expect(summary(days)).toEqual([
    'atelier: first-sketch, archive: bookworms',
    'atelier: still-life, riverside: skipping-stones',
    'market: price-war, arcade: high-score',
    'riverside: fishing, market: bargain',
    'archive: old-diary',
    'coffee: two-spoons',
    'archive: by-lamplight, company: interview',
    'arcade: lost-robot',
  ])
  expect(days[1]?.[1]).toEqual({
    location: 'riverside',
    story: { chapterId: 'events', fragmentId: 'skipping-stones', cast: ['makoto', 'ena'] },
    擅长: { makoto: 'writing' },
  })
})

test.each([
  ['a heroine does not stay at a place overnight', true, ['archive', 'coffee, archive']],
  ['a heroine who may stay leaves the choice to the priority', false, ['archive', 'archive, coffee']],
])('%s', async (_, moveDaily, expected) => {
  // The last two rows end on day 2 because the first pass covers all days before any day gets a
  // second event. With a later end, the one not chosen for day 2 would go to day 3.
  const rows = [
    ['first', 'archive', { endDay: 1 }],
    ['second', 'archive', { startDay: 2, priority: 1 }],
    ['third', 'coffee', { startDay: 2 }],
  ] as const
  const project = townProject({
    characters: CHARACTERS,
    collections: {
      roles: [{ id: 'r1', key: 'makoto', character: 'c1', moveDaily }],
      events: rows.map(([id, location, days]) => ({
        id,
        location,
        fragment: { chapterId: 'events', fragmentId: id },
        endDay: 2,
        ...days,
      })),
    },
    chapters: { events: { id: 'events', fragments: rows.map(([id]) => talk(id, ['c1'])) } },
  })
  // Each of these draws is left with one candidate, so the seed does not matter. In the first case
  // the second archive event still follows coffee, as preferring falls back to all when none
  // passes.
  const days = await 读取事件日程(project, 1)
  expect(days.slice(0, 2).map((events) => events.map(({ location }) => location).join(', '))).toEqual(expected)
})

test('a project without the collections has eight empty days', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(await 读取事件日程(townProject({}), 1)).toEqual([[], [], [], [], [], [], [], []])
  expect(warn.mock.calls.map(([message]) => message)).toEqual([
    '[ferrowick] 无法读取数据集合 events',
    '[ferrowick] 无法读取数据集合 roles',
  ])
})

// The weights add up to 4. Seed 0 draws about 0.261 of that, 1.044, which is past the first weight
// of 1; seed 42 draws about 0.985, still inside it.
test.each([
  [0, 'second'],
  [42, 'first'],
])('schedule seed %i draws the %s of three candidates on the first day', (seed, expected) => {
  const candidates = [
    { name: 'first', 权重: 1 },
    { name: 'second', 权重: 1 },
    { name: 'third', 权重: 2 },
  ]
  // 2654435769 is DRAW_STEP in decimal, which is what the schedule mixes into the seed for draw 1,
  // the first slot of day 1.
  expect(加权抽取(candidates, seed ^ 2654435769)?.name).toBe(expected)
})

test('the cast are the known characters who speak or appear in enabled blocks', () => {
  // The others go into props, so the two disabled dialogues of c3 cover both places where
  // isDisabled looks.
  const block = (type: string, characterId: string, others = {}) => ({ type, props: { characterId, ...others } })
  const blocks = [
    block('hideCharacter', 'c3'),
    block('dialogue', 'c3', { disabled: 'true' }),
    { ...block('dialogue', 'c3'), disabled: true },
    block('showCharacter', 'c2'),
    block('dialogue', 'stranger'),
    block('dialogue', 'c1'),
    block('dialogue', 'c2'),
  ]
  const heroines = new Map([
    ['c1', 'makoto'],
    ['c2', 'mafuyu'],
    ['c3', 'ena'],
  ])
  expect(getEventCast({ blocks }, heroines)).toEqual(['mafuyu', 'makoto'])
})

test("a save's events follow the fragments that have moved", async () => {
  const event = (fragmentId: string, chapterId = 'old'): ScheduledEvent => ({
    location: 'archive',
    story: { chapterId, fragmentId, cast: ['makoto'] },
    擅长: { makoto: 'writing' },
  })
  // Both ids are keys of 已迁移片段规则, but only this one leads to a rule that the project has. Events
  // that name the other stay as they are.
  const moved = 'frag-11cced7d-4a67-4cff-9e89-b7b4eb3934f5'
  const ruleIsGone = 'frag-5b16e6d6-523a-4b5b-a1dd-26d67945a846'
  const rule = {
    id: '9dab31ce-31d6-4d34-85da-bc07b3d12ef6',
    location: 'coffee',
    fragment: { chapterId: 'new', fragmentId: 'here' },
  }
  const project = townProject({ collections: { events: [rule] } })
  const days: DayEntry[] = [[event('other'), event(moved)], event(moved), null, [event(ruleIsGone)]]
  // Only the fragment reference changes: the event stays at archive although the rule says coffee.
  expect(await 更新已排事件引用(project, days)).toEqual([
    [event('other'), event('here', 'new')],
    event('here', 'new'),
    null,
    [event(ruleIsGone)],
  ])
  const settled = [[event('other')], null]
  expect(await 更新已排事件引用(project, settled)).toBe(settled)
})
