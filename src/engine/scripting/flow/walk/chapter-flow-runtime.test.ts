/*
 * Tests the graph walk without an engine: a small host supplies variables, choices and strategies.
 * The usual course is to resolve up to a chapter, report it as complete and resolve again. Saves
 * are imitated by handing a clone of the state to a second walk. The last two tables check which
 * saved states are refused, and how conditions compare values.
 */
import { fake } from '@engine/testing/fakes/fake'
import { chapterNode, choiceNode, equalsNode, extensionNode, graphOf, setNode } from '@engine/testing/fixtures/graphs'
import type { ChapterFlowGraph, ChapterFlowOperator, ChapterFlowState } from '@engine/types/schedule'
import { expect, test } from 'vitest'
import { ChapterFlowRuntime } from './chapter-flow-runtime'
import { evaluateChapterFlowCondition } from './conditions'
import type { ChapterFlowHost } from './flow-host'
import { createChapterFlowState } from './position'

/**
 * Belongs to no kept controller, so it is never aborted.
 */
const { signal } = new AbortController()

/**
 * By default a choice stays open for ever and code is true. There is no extension resolver unless
 * a test passes one, and whatever it passes replaces the default.
 */
function walk(graph: ChapterFlowGraph, host: Partial<ChapterFlowHost> = {}, state = createChapterFlowState(graph)) {
  const variables = new Map<string, unknown>()
  return new ChapterFlowRuntime(graph, state, {
    readVariable: (name) => variables.get(name),
    setVariable: (name, value) => variables.set(name, value),
    evaluateCode: () => true,
    choose: () => new Promise(() => {}),
    ...host,
  })
}

test('a walk routes by itself up to a chapter, and goes on once that chapter is complete', async () => {
  const flow = walk(
    graphOf('set', { set: setNode('x', 1, 'if'), if: equalsNode('x', 1, 'c', 'end'), c: chapterNode('one', 'end') }),
  )
  expect(await flow.resolve(signal)).toEqual({ kind: 'chapter', chapterId: 'one', nodeId: 'c' })
  // Visits count from 0 at the start: set is 1, if is 2, c is 3.
  expect(flow.state).toMatchObject({ visit: 3, phase: 'chapter' })
  // The refused call leaves the walk as it was, since the right chapter is accepted straight after
  // it.
  expect(() => flow.advanceChapter('two')).toThrow('当前章节与流程图等待完成的章节不一致。')
  flow.advanceChapter('one')
  // Even without an id the call needs a chapter that is waiting to be completed.
  expect(() => flow.advanceChapter()).toThrow('当前章节与流程图等待完成的章节不一致。')
  expect(await flow.resolve(signal)).toEqual({ kind: 'end', reason: 'flow-completed' })
})

test('an endless loop fails, unless the player has a say in it', async () => {
  // `x` is unset at first and 2 from then on, so it never equals 1 and the way to the end stays
  // closed.
  const endless = walk(graphOf('if', { if: equalsNode('x', 1, 'end', 'set'), set: setNode('x', 2, 'if') }))
  await expect(endless.resolve(signal)).rejects.toMatchObject({ code: 'automatic-step-limit' })
  expect(endless.state.visit).toBe(1024)

  const asking = walk(graphOf('ask', { ask: choiceNode('ask', 'end') }), {
    // Far more rounds than the 1024 automatic steps allowed above, yet no failure, because each
    // one waits for an answer.
    choose: async ({ visit }) => (visit < 2000 ? 'ask' : 'end'),
  })
  expect(await asking.resolve(signal)).toMatchObject({ kind: 'end' })
})

test('an abort ends the wait at a choice, and leaves a state that offers it again', async () => {
  const graph = graphOf('ask', { ask: choiceNode('c', 'end'), c: chapterNode('one', 'end') })
  const flow = walk(graph)
  const controller = new AbortController()
  // Left pending on purpose. The second `resolve` is refused while this one waits, and does not
  // disturb it.
  const waiting = flow.resolve(controller.signal)
  await expect(flow.resolve(signal)).rejects.toMatchObject({ code: 'concurrent-resolution' })
  // The walk reaches the choice asynchronously, and aborting earlier would not test the wait
  // itself.
  await expect.poll(() => flow.state.phase).toBe('choice')
  controller.abort(new Error('loading'))
  await expect(waiting).rejects.toThrow('loading')

  // The clone still stands at the open choice, so the new walk asks again and can go on to "c".
  const resumed = walk(graph, { choose: async () => 'c' }, structuredClone(flow.state))
  expect(await resumed.resolve(signal)).toMatchObject({ chapterId: 'one' })
})

test('an extension node plays chapters until its strategy is done; one without candidates is passed', async () => {
  const graph = graphOf('idle', { idle: extensionNode([], 'days'), days: extensionNode(['a', 'b'], 'end') })
  const flow = walk(graph, {
    resolveExtension: async ({ chapterIds, cycle }) => {
      const chapterId = chapterIds[cycle]
      return chapterId ? { kind: 'chapter', chapterId } : { kind: 'end' }
    },
  })
  for (const chapterId of ['a', 'b']) {
    expect(await flow.resolve(signal)).toMatchObject({ chapterId })
    // This second walk has no resolver and still returns the chapter: the choice is part of the
    // state, and a restored walk does not ask the strategy again.
    expect(await walk(graph, {}, structuredClone(flow.state)).resolve(signal)).toMatchObject({ chapterId })
    flow.advanceChapter(chapterId)
  }
  expect(await flow.resolve(signal)).toMatchObject({ kind: 'end' })
  // Moving to "idle", "days" and "end" accounts for three visits, the two chapters played at
  // "days" for the other two.
  expect(flow.state.visit).toBe(5)
  // "idle" leaves no entry, as it had no chapter to play.
  expect(flow.state.extensionStates).toEqual({ days: { cycle: 2, lastCompletedChapterId: 'b' } })
})

// Each patch spoils one thing in a new state: a completed chapter at cycle 0, for instance, or a
// stored option whose text is no longer the graph's "to days".
test.each<[string, Partial<ChapterFlowState>]>([
  ['incompatible-state', { graphSignature: 'of another graph' }],
  ['invalid-state', { nodeId: 'gone' }],
  ['invalid-state', { nodeId: 'ask', phase: 'chapter' }],
  ['invalid-state', { extensionStates: { days: { cycle: 0, lastCompletedChapterId: 'a' } } }],
  [
    'invalid-choice-state',
    {
      nodeId: 'ask',
      phase: 'choice',
      pendingChoice: { nodeId: 'ask', visit: 0, options: [{ id: 'days', text: 'reworded' }] },
    },
  ],
  ['invalid-extension-state', { nodeId: 'days', phase: 'chapter' }],
  ['invalid-extension-state', { extensionStates: { days: { cycle: 1, lastCompletedChapterId: 'gone' } } }],
])('a saved state is refused as %s: %j', (code, patch) => {
  const graph = graphOf('ask', { ask: choiceNode('days'), days: extensionNode(['a'], 'end') })
  // Nothing is resolved here, so the refusal has to come from the constructor, before any step is
  // taken.
  const resume = () => new ChapterFlowRuntime(graph, { ...createChapterFlowState(graph), ...patch }, fake({}))
  expect(resume).toThrow(expect.objectContaining({ code }))
})

// Comparison does not convert types: 1 is not equal to "1", and null or "3" fail an ordering
// against 2 where plain JavaScript would accept them. `contains` looks for text within text, so an
// array that holds the value gives false.
test.each<[unknown, ChapterFlowOperator, unknown, boolean]>([
  [1, 'eq', '1', false],
  [undefined, 'neq', null, true],
  [Number.NaN, 'falsy', null, true],
  ['0', 'truthy', null, true],
  ['lantern', 'contains', 'ant', true],
  [['ant'], 'contains', 'ant', false],
  [2, 'gte', 2, true],
  [2, 'lt', 2, false],
  [null, 'lte', 2, false],
  ['3', 'gt', 2, false],
])('%j %s %j is %s', (actual, operator, value, expected) => {
  expect(evaluateChapterFlowCondition({ variable: 'x', operator, value }, actual)).toBe(expected)
})
