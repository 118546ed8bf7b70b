/*
 * Plays a chapter of small fragments, ordered by a graph, between the story lines "before" and
 * "after", and compares the stops and the history with the expected route. Tests start such a
 * story and advance it from wait to wait, covering saves, replay, seeking, skip mode, stopping and
 * refused graphs. Where a save is loaded, a newly created story receives it, so progress can come
 * only from the save.
 */
import {
  chapterNode,
  choiceNode,
  codeNode,
  equalsNode,
  extensionNode,
  graphOf,
  setNode,
} from '@engine/testing/fixtures/graphs'
import { muteConsole } from '@engine/testing/probes/console'
import {
  advance,
  expectEverySaveToResume,
  load,
  nextWait,
  playToEnd,
  type Story,
  start,
} from '@engine/testing/probes/playthrough'
import { act, createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { ChapterBlock, ChapterDocument } from '@engine/types/chapter'
import { DEBUG_DECISION_PROVIDER_KEY } from '@engine/types/engine'
import { SCHEDULE_STRATEGY_HOST_KEY } from '@engine/types/extension'
import { DECISION_WAIT, type OPNode, OPType } from '@engine/types/operation'
import type { ChapterFlowGraph } from '@engine/types/schedule'
import { expect, test } from 'vitest'
import { collectNodeLists } from '../compiler/retarget'
import { runChapterFragmentFlow } from './fragment-flow'
import { OPSchedule } from './schedule/schedule-node'
import { ScheduleStrategyHost } from './schedule/schedule-strategy-host'

/** Compiles to one node, which `toLines` turns into a line that needs no dialogue box. */
const say = (id: string): ChapterBlock => ({ id, type: 'closeDialogue' })
const assign = (key: string, op: string, aLit: string): ChapterBlock => ({ type: 'setver', props: { key, op, aLit } })

/**
 * Walks nested lists too, so the blocks of "bed", which plays inside "inn", turn into lines as
 * well. A line's text is its block's id, which is how the tests recognize a stop.
 */
function toLines(nodes: OPNode[]): void {
  for (const list of collectNodeLists(nodes)) {
    for (const [index, { type, blockSource }] of list.entries()) {
      if (type === OPType.OP_DestroyDialogue) list[index] = line(blockSource?.blockId ?? '')
    }
  }
}

/**
 * The blocks named "never" come after an end of chapter or after a call that runs into one, so
 * seeing them means the end did not reach outward. "empty" gives no nodes at all.
 */
const FRAGMENTS = {
  gate: [say('gate'), assign('steps', '+=', '1')],
  road: [say('road')],
  wood: [say('wood'), assign('mood', '=', 'lost'), say('deeper')],
  empty: [],
  inn: [say('inn'), { id: 'leave', type: 'callFragment', props: { fragmentId: 'bed' } }, say('never')],
  bed: [say('bed'), { type: 'endChapter' }, say('never')],
}

/**
 * With one added per pass, "steps < 2" holds at 1 and fails at 2, so "gate" plays twice before the
 * walk goes on to the mood check.
 */
const JOURNEY = graphOf('calm', {
  calm: setNode('mood', 'calm', 'gate'),
  gate: chapterNode('gate', 'again?'),
  'again?': codeNode('steps < 2', 'gate', 'calm?'),
  'calm?': equalsNode('mood', 'calm', 'fork', 'end'),
  fork: choiceNode('road', 'wood'),
  road: chapterNode('road', 'empty'),
  wood: chapterNode('wood', 'empty'),
  empty: chapterNode('empty', 'inn'),
  inn: chapterNode('inn', 'gate'),
})
/**
 * The 7 is the visit: calm 1, gate 2, again? 3, gate 4, again? 5, calm? 6, fork 7.
 */
const FORK = '?fragment-flow:trip:flow:fork:7'

function createStory(graph: ChapterFlowGraph = JOURNEY, enabled = true): Story {
  const fragments = Object.entries(FRAGMENTS).map(([id, blocks]) => ({ id, blocks }))
  const chapter: ChapterDocument = { id: 'trip', fragments, fragmentFlow: { enabled, graph } }
  const flow = act((engine) => runChapterFragmentFlow(engine, chapter, { transformNodes: toLines }))
  return { game: createStoryGame(), nodes: [line('before'), flow, line('after')] }
}

test('every save of a fragment flow, and one made after it, goes on alike in a fresh engine', async () => {
  const places = await expectEverySaveToResume(createStory, ({ variables, history }) => [
    variables.getValue('steps'),
    variables.getValue('mood'),
    history.getHistoryChoiceDatas(),
  ])
  // Once "bed" ends the chapter, the edge from "inn" back to "gate" is not taken and the story
  // goes on to "after".
  expect(places).toEqual(['before', 'gate', 'gate', FORK, 'wood', 'deeper', 'inn', 'bed', 'after'])
})

test('so does every save of a fragment flow that a schedule plays twice', async () => {
  const graph = graphOf('fork', { fork: choiceNode('end', 'inn'), inn: chapterNode('inn', 'fork') })
  const createScheduled = (): Story => {
    const { game, nodes } = createStory(graph)
    const executeChapter = async () => void (await nodes[1]?.run(game.engine))
    game.engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, new ScheduleStrategyHost(game.engine, { executeChapter }))
    const chapters = ['monday', 'tuesday'].map((id) => ({ id, name: id }))
    return { game, nodes: [new OPSchedule({ schedulerId: 'root', strategy: { type: 'linear' }, chapters })] }
  }
  // The visit is 1 on both days, so the second run of the flow must start anew and not resume the
  // position of the first.
  const day = ['?fragment-flow:trip:flow:fork:1', 'inn', 'bed']
  expect(await expectEverySaveToResume(createScheduled)).toEqual([...day, ...day])
})

test('the replay of a load takes the route that was played, whatever the loaded variables say', async () => {
  const original = createStory()
  await start(original)
  const last = (await playToEnd(original.game)).at(-1)
  const fresh = createStory()
  const replayed = new Set<string | undefined>()
  fresh.game.scripting.on('runtimeContextChange', {
    callback: ({ fragments }) => replayed.add(fragments[0]?.fragmentId),
  })
  if (last) await load(fresh, last.save)
  // Only outermost fragments are noted, so "bed" is missing as part of "inn", and "empty" because
  // a fragment without nodes is not called. The loaded mood is "lost", by which "calm?" would lead
  // to the end and skip "wood".
  expect([...replayed].filter(Boolean)).toEqual(['gate', 'wood', 'inn'])
  expect(fresh.game.variables.getValue('mood')).toBe('lost')
})

test.each([
  ['by itself', false],
  ['though the host would wait', true],
])('a seek past an undecided choice takes the first option %s', async (_, hostWaits) => {
  const story = createStory()
  const { game } = story
  if (hostWaits) game.engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, () => DECISION_WAIT)
  await start(story)
  expect(await advance(game)).toBe('gate')
  // Index 2 is the line "after", so the seek runs through the rest of the flow.
  expect(game.scripting.seekTo(2)).toBe(true)
  expect(await nextWait(game)).toBe('after')
  expect(game.historyTexts()).toEqual(['before', 'gate', 'gate', 'road', 'inn', 'bed', 'after'])
  // The leading question mark is cut off to get the id of the choice; 0 is the index of "road".
  expect(game.history.getHisotryChoiceData(FORK.slice(1))).toBe(0)
})

test('a flow choice ends skip mode, like any other', async () => {
  const story = createStory(graphOf('fork', { fork: choiceNode('inn'), inn: chapterNode('inn', 'end') }))
  const { game } = story
  await start(story)
  game.scripting.directlySetSkipMode(true)
  expect(await advance(game)).toMatch(/^\?/)
  expect(game.scripting.isInSkipMode()).toBe(false)
})

test('a seek is refused while a flow choice waits, and a stop closes that choice', async () => {
  const warn = muteConsole('warn')
  const story = createStory(graphOf('fork', { fork: choiceNode('end') }))
  const { game } = story
  await start(story)
  expect(await advance(game)).toMatch(/^\?/)
  expect(game.scripting.seekTo(2)).toBe(false)
  game.scripting.stop()
  // With the choice closed by the stop, no further wait comes and "after" is not reached.
  expect(await nextWait(game)).toBeUndefined()
  expect(game.historyTexts()).toEqual(['before'])
  warn.mockRestore()
})

test('a fragment that a screen plays over a flow choice holds the story and is left out of a save', async () => {
  const create = () => createStory(graphOf('fork', { fork: choiceNode('end') }))
  const story = create()
  const { game } = story
  await start(story)
  const fork = await advance(game)
  void game.scripting.callFragment('phone', [line('ring')]).catch(() => {})
  await game.waitsAt()
  expect(game.historyTexts()).toEqual(['before', 'ring'])

  const fresh = create()
  await load(fresh, await game.save())
  expect([await nextWait(fresh.game), await advance(fresh.game)]).toEqual([fork, 'after'])
  // One advance still finds "ring", and only the next reaches "after", so the fragment holds back
  // the story below it.
  expect([await advance(game), await advance(game)]).toEqual(['ring', 'after'])
})

test.each([
  ['此章节尚未启用片段蓝图。', JOURNEY, false],
  ['片段蓝图不支持章节扩展策略。', graphOf('days', { days: extensionNode(['gate'], 'end') }), true],
  ['流程图连续执行次数过多', graphOf('menu', { menu: choiceNode('menu', 'end') }), true],
])('a replay fails with %s', async (message, graph, enabled) => {
  const { game, nodes } = createStory(graph, enabled)
  // Starting at 2 replays the flow at index 1. In "menu" the first option leads back to itself, so
  // a replay that picks it loops until the step limit.
  await expect(game.scripting.addOPNode(nodes).run(2)).rejects.toThrow(message)
})
