/*
 * Plays whole schedules in a story game and compares the places where the player has to act. The
 * fixtures build a small story with a few chapters and one fake extension, "town", whose strategy
 * a test can replace. Many tests save in one story and load into a second one built alike, because
 * a fresh engine shares no memory with the first and has to rely on the save. The rest cover
 * stops, jumps, previews and the errors of faulty strategies.
 */
import { yieldToEventLoop } from '@engine/base/signals'
import { createRuntimePerformanceCarry, registerRuntimePerformanceState } from '@engine/content/performance/carry'
import { fake } from '@engine/testing/fakes/fake'
import { chapterNode, choiceNode, codeNode, extensionNode, graphOf, setNode } from '@engine/testing/fixtures/graphs'
import { advance, expectEverySaveToResume, load, nextWait, playToEnd, start } from '@engine/testing/probes/playthrough'
import { act, choice, count, createStoryGame, line } from '@engine/testing/rigs/story-game'
import {
  EXTENSION_BLOCK_HOST_KEY,
  type ExtensionMethodHostApi,
  type ExtensionRecord,
  SCHEDULE_STRATEGY_HOST_KEY,
} from '@engine/types/extension'
import type { OPNode } from '@engine/types/operation'
import type { ScheduleNodeData, ScheduleStrategyEntry, ScheduleStrategyInput } from '@engine/types/schedule'
import { describe, expect, test, vi } from 'vitest'
import { OPCustomExtension } from '../../operations/extension/custom-extension'
import type { ScheduleExtensionAccess } from './extension-strategies'
import { OPSchedule } from './schedule-node'
import { ScheduleStrategyHost } from './schedule-strategy-host'

const LINEAR = { type: 'linear' }
const GRAPH = { type: 'graph' }
/**
 * The target has to equal the `globalType` that `town` registers, or the strategy is not found.
 */
const DAYS = { type: 'extension', target: 'town/days' }

/** Chapter "b" is compiled differently once its own first node has switched the camera on. */
const CHAPTERS: Record<string, (cameraMode: string) => OPNode[]> = {
  // Chapters are functions, so that each playing compiles new nodes from the camera mode of that
  // moment.
  pre: () => [count('mornings'), line('pre')],
  a: () => [line('a1'), count('days'), line('a2')],
  b: (cameraMode) => [
    act((engine) => registerRuntimePerformanceState(engine, { props: {}, cameraMode: 'real' })),
    choice('door', [], [line(`b with camera ${cameraMode}`)]),
  ],
  // Has no nodes, so it passes without a place of its own, yet still takes up a cycle.
  empty: () => [],
  shop: () => [new OPCustomExtension({ extensionBlockType: 'town/shop', params: {} })],
}

/**
 * Uses the cycle as an index into the chapters on offer. With "a", "empty" and "b" these are
 * cycles 0, 1 and 2; cycle 3 finds nothing and ends the schedule.
 */
const inOrder = (_context: unknown, { chapters, cycle }: ScheduleStrategyInput) =>
  chapters[cycle] ? { kind: 'chapter', chapterId: chapters[cycle].id } : { kind: 'end' }

/**
 * Collects what the host attaches to an instance. A reused instance would gather the attachments
 * of several questions.
 */
class TownModule {
  static uiId = 'map'
  static saveSchema = { day: {} }
  attached: unknown[] = []
  __attachHost = (host: unknown) => this.attached.push(host)
  __attachSaveProxy = (proxy: unknown) => this.attached.push(proxy)
}

/**
 * A complete extension access with one strategy. Context and save proxy are plain recognisable
 * values, so a test can tell that they arrived at the module.
 */
function town(resolve: ScheduleStrategyEntry['def']['resolve'] = inOrder): ScheduleExtensionAccess {
  const entry = { extensionId: 'town', localId: 'days', globalType: DAYS.target, moduleCtor: TownModule }
  return {
    resolver: { loadRecordModule: async () => ({ ui: [], blocks: [], modules: [] }) },
    listRecords: () => [fake<ExtensionRecord>({ manifest: fake({ id: 'town' }) })],
    collectStrategies: () => [{ ...entry, def: { resolve } }],
    createContext: ({ extensionId, uiId }) => `context of ${extensionId}/${uiId}`,
    createSaveProxy: (_id, schema) => schema,
  }
}

/**
 * Each call makes a new engine with the same nodes, which is what loading a save into a "fresh"
 * story relies on. Chapter "off" is listed but disabled, so a default schedule plays "a", "empty"
 * and "b".
 */
function createStory(definition: Partial<ScheduleNodeData>, extensions = town()) {
  const game = createStoryGame()
  const { engine, scripting } = game
  // The mode is read when the chapter is played, not when the story is built. A restored frame
  // must therefore have put its portrait state back by then.
  async function executeChapter(chapterId: string) {
    const nodes = CHAPTERS[chapterId]?.(createRuntimePerformanceCarry(engine).cameraMode)
    if (nodes?.length) await scripting.callFragment('main', nodes, { chapterId })
  }
  const host = new ScheduleStrategyHost(engine, { executeChapter }, extensions)
  engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, host)
  const chapters = ['a', 'off', 'empty', 'b'].map((id) => ({ id, name: id, disabled: id === 'off' }))
  const data = { schedulerId: 'root', strategy: LINEAR, chapters, ...definition }
  const nodes = [line('opening'), new OPSchedule(data)]
  // `runAlone` leaves out the opening line, so the schedule starts without a player's step.
  return { game, host, data, nodes, runAlone: () => scripting.addOPNode(nodes.slice(1)).run() }
}

/**
 * Playing "b" switches the camera on only after its own text was compiled. The first playing says
 * "off", and a second one in the same game says "real".
 */
const B = ['?door', 'b with camera off']
const B_AGAIN = ['?door', 'b with camera real']
/**
 * "a" is played until `days` is 2, hence twice. The visits run: start 0, set 1, a 2, more? 3, a 4,
 * more? 5, fork 6, which gives the 6 in the expected choice id. Leaving the fork by "town" plays
 * "b" through the extension, and then once more through its own node.
 */
const ROUTE = graphOf('set', {
  set: setNode('days', 0, 'a'),
  a: chapterNode('a', 'more?'),
  'more?': codeNode('days < 2', 'a', 'fork'),
  fork: choiceNode('end', 'town'),
  town: extensionNode(['b', 'empty'], 'b'),
  b: chapterNode('b', 'end'),
})

// In the linear case "pre" stands twice in a row, because it also precedes "empty", which shows
// nothing itself.
test.each<[string, Partial<ScheduleNodeData>, string[]]>([
  ['a linear schedule', { preprocessingChapterId: 'pre' }, ['pre', 'a1', 'a2', 'pre', 'pre', ...B]],
  ["an extension's schedule", { strategy: DAYS }, ['a1', 'a2', ...B]],
  ['a graph', { strategy: GRAPH, graph: ROUTE }, ['a1', 'a2', 'a1', 'a2', '?root:flow:fork:6', ...B, ...B_AGAIN]],
])('every save of %s goes on alike in a fresh engine', async (_, definition, expected) => {
  // Places alone would not reveal a counter that ran twice, so the two variables are read as well.
  const places = await expectEverySaveToResume(
    () => createStory(definition),
    ({ variables }) => [variables.getValue('days'), variables.getValue('mornings')],
  )
  expect(places).toEqual(['opening', ...expected])
})

test('a save made between two chapters plays neither of them twice', async () => {
  const original = createStory({ preprocessingChapterId: 'pre' })
  await start(original)
  // Stops at the last line of "a": one more step ends the chapter.
  while ((await advance(original.game)) !== 'a2');
  // Set first, so that it ends before the pause that follows the chapter.
  const earlierTimer = yieldToEventLoop()
  // Not awaited, as it would carry the game beyond the gap that this test wants to save in.
  void original.game.engine.continue()
  await earlierTimer
  // Proof that the gap was hit: "a" is counted and the next chapter is not chosen yet.
  expect(original.game.scripting.snapshotRuntimeFrames()).toMatchObject([{ phase: 'resolving', cycle: 1 }])
  const save = await original.game.save()

  const fresh = createStory({ preprocessingChapterId: 'pre' })
  await load(fresh, save)
  // One "pre" belongs to "empty" and one to "b". Neither "a" nor its "pre" comes back.
  expect((await playToEnd(fresh.game)).map(({ seen }) => seen.place)).toEqual(['pre', 'pre', ...B])
})

test('a chapter that a linear schedule lists twice is played twice, not for ever', async () => {
  // With equal ids, a search for the last chapter's id would find the first entry each time and
  // never reach the end.
  const story = createStory({ chapters: ['pre', 'pre'].map((id) => ({ id, name: id })) })
  await start(story)
  expect((await playToEnd(story.game)).map(({ seen }) => seen.place)).toEqual(['opening', 'pre', 'pre'])
})

test('a stop or a jump leaves the schedule instead of starting its next chapter', async () => {
  const story = createStory({})
  const { game } = story
  await start(story)
  await advance(game)
  // The jump comes while "a1" is waiting. The opening follows instead of "a2", and after it the
  // schedule starts over with "a1".
  game.scripting.unsafe_jumpByCursorIndex(0)
  expect(await advance(game)).toBe('opening')
  expect(await advance(game)).toBe('a1')
  game.scripting.stop()
  expect(await nextWait(game)).toBeUndefined()
  // "a2" is missing both times: neither the jump nor the stop let the chapter run on.
  expect(game.historyTexts()).toEqual(['opening', 'a1', 'opening', 'a1'])
})

test('a previewed chapter is not played again when its schedule goes on', async () => {
  const { game, host, data } = createStory({})
  // The state a preview leaves behind: "a" is still the active chapter, and four chapters were
  // counted before it.
  const frame = {
    kind: 'schedule',
    id: 'root',
    phase: 'chapter',
    activeChapterId: 'a',
    linearCursor: 0,
    cycle: 4,
  } as const
  const goOn = (completedChapterId: string) => host.run(data, { frame, completedChapterId, shouldContinue: () => true })
  // The frame stands at "a", so a claim that "b" was completed does not fit it.
  await expect(goOn('b')).rejects.toThrow('预览章节与后续流程的运行位置不一致')
  expect(await start({ game, nodes: [act(() => goOn('a'))] })).toBe('?door')
  // "a" is skipped but counted, from 4 to 5, and "empty" makes it 6. The game now waits in "b".
  expect(game.scripting.snapshotRuntimeFrames()[0]).toMatchObject({ cycle: 6, lastCompletedChapterId: 'empty' })
})

test('a broken expression fails the schedule at its start, though no route leads there', async () => {
  // The start leads directly to the end, so "far" is never visited. Building the graph raises
  // nothing here; the error comes out of the run.
  const graph = graphOf('end', { far: codeNode('a >', 'end', 'end') })
  await expect(createStory({ strategy: GRAPH, graph }).runAlone()).rejects.toMatchObject({
    code: 'expression-syntax',
    nodeId: 'far',
  })
})

describe('a strategy of an extension', () => {
  test('is asked on a fresh instance each time, and not for the chapter that a save was made in', async () => {
    const original = createStory({ strategy: DAYS })
    await start(original)
    await advance(original.game)
    const resolve = vi.fn(inOrder)
    const fresh = createStory({ strategy: DAYS }, town(resolve))
    await load(fresh, await original.game.save())
    // The save was made at "a1", in phase `chapter`, so loading it plays on without a question.
    expect(resolve).not.toHaveBeenCalled()

    await playToEnd(fresh.game)
    // The first question comes after "a" and yields "empty", the second yields "b", and the third
    // finds no chapter and ends the schedule.
    expect(resolve.mock.calls.map(([, input]) => [input.cycle, input.lastCompletedChapterId])).toEqual([
      [1, 'a'],
      [2, 'empty'],
      [3, 'b'],
    ])
    // The contexts are the `this` values of the calls. Three different ones for three questions
    // mean that no instance was used twice.
    expect(new Set(resolve.mock.contexts).size).toBe(3)
    expect(resolve.mock.contexts[0]).toMatchObject({
      attached: [{ id: 'town', context: 'context of town/map' }, { day: {} }],
    })
  })

  test('may lead to a method that calls a fragment: a load calls that method live, once', async () => {
    // One list for each engine that is built, filled by the method calls made in that engine.
    const modesByEngine: unknown[][] = []
    const places = await expectEverySaveToResume(() => {
      const story = createStory({ strategy: DAYS, chapters: [{ id: 'shop', name: 'shop' }] })
      const modes: unknown[] = []
      modesByEngine.push(modes)
      const run: ExtensionMethodHostApi['run'] = (_target, _params, mode) => {
        modes.push(mode)
        return story.game.scripting.callFragment('counter', [line('welcome'), choice('buy', [], [line('sold')])])
      }
      story.game.engine.registerExtension(EXTENSION_BLOCK_HOST_KEY, fake<ExtensionMethodHostApi>({ run }))
      return story
    })
    expect(places).toEqual(['opening', 'welcome', '?buy', 'sold'])
    // Each of the five engines saw a single call in mode `run`. A load neither skips the method
    // nor calls it a second time.
    expect(modesByEngine).toEqual(Array(5).fill(['run']))
  })

  test('that names an empty chapter for ever can still be stopped', async () => {
    const { game, runAlone } = createStory(
      { strategy: DAYS },
      town(() => ({ kind: 'chapter', chapterId: 'empty' })),
    )
    // The timer can fire only if the loop yields to the event loop between chapters; a loop of
    // mere promises would keep it waiting for ever.
    setTimeout(game.scripting.stop)
    expect(await runAlone()).toBe(false)
  })

  // A plain error with this name is enough, and the schedule then reports the strategy as not
  // registered.
  const disabled = Object.assign(new Error('off'), { name: 'ExtensionDisabledError' })
  // The blank id and the disabled "off" are different failures: the first is no id at all, the
  // second names a listed chapter that may not be played.
  test.each<[string, ScheduleExtensionAccess]>([
    ['调度策略返回了非法结果: town/days', town(() => null)],
    ['调度策略返回了空章节 id: town/days', town(() => ({ kind: 'chapter', chapterId: ' ' }))],
    ['调度策略返回了事件池之外或已禁用的章节: off', town(() => ({ kind: 'chapter', chapterId: 'off' }))],
    ['调度策略未注册: town/days', { ...town(), resolver: { loadRecordModule: () => Promise.reject(disabled) } }],
    ['当前运行环境没有扩展上下文', { ...town(), createContext: undefined }],
  ])('fails with %s', async (message, extensions) => {
    await expect(createStory({ strategy: DAYS }, extensions).runAlone()).rejects.toThrow(message)
  })

  // "b" is an enabled chapter of the schedule, but the node offers only "a". Both errors carry the
  // node's id, which a schedule without a graph could not give.
  test.each([
    ['extension-chapter-outside-scope', town(() => ({ kind: 'chapter', chapterId: 'b' }))],
    ['extension-strategy-failed', town(() => Promise.reject(new Error('rain')))],
  ])('fails at its node of a graph as %s', async (code, extensions) => {
    const graph = graphOf('town', { town: extensionNode(['a'], 'end') })
    await expect(createStory({ strategy: GRAPH, graph }, extensions).runAlone()).rejects.toMatchObject({
      code,
      nodeId: 'town',
    })
  })

  test('hands its old saves over to the graph that has taken it in', async () => {
    const old = createStory({ strategy: DAYS })
    await start(old)
    // Taken at the choice in "b", when "a" and "empty" are done and the old frame has cycle 2.
    const save = (await playToEnd(old.game)).find(({ seen }) => seen.place === '?door')?.save
    const graph = graphOf('town', { town: extensionNode(['a', 'empty', 'b'], 'a'), a: chapterNode('a', 'end') })
    graph.legacyExtension = { nodeId: 'town', strategyTarget: DAYS.target, entryChapterCount: 1 }
    const fresh = createStory({ strategy: GRAPH, graph })
    if (save) await load(fresh, save)
    // "b" is finished from the old save. The strategy is then asked with cycle 3, ends, and the
    // graph leads on to its own node "a".
    expect((await playToEnd(fresh.game)).map(({ seen }) => seen.place)).toEqual([...B, 'a1', 'a2'])
  })
})
