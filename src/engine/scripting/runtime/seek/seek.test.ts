/*
 * Runs short scripts through a test runtime and compares the recorded trace with the order a seek
 * must produce. In the trace, "replay" marks a node passed silently, "last" the line left on
 * screen by the replay, "run" a live node and "again" a line played anew after going back; traced
 * events appear with their index. The cases cover which line stays up, choices on the way, targets
 * moved during a seek, the commit and its failure, and going back. Most start a run without
 * awaiting it and let it settle, because a live line or question keeps the run waiting.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { type OPNode, OPType, type PerformanceTextState } from '@engine/types/operation'
import { expect, test, vi } from 'vitest'

/**
 * Builds an async callback that only records its name, so that calls to different systems can be
 * compared in one list.
 */
const notes = (calls: string[], name: string) => async () => void calls.push(name)

test('a run to a target replays silently, leaves the last line up and commits once', async () => {
  const { runtime, step, line, settle, traceEvents } = createTestRuntime()
  traceEvents('seek-start', 'run-start', 'cursorChange', 'seek-end')
  // Index 3 is the step d. Of the lines before it, b is the one still showing on arrival, so a is
  // only replayed. The cursor is published once for the whole jump, from 0 to 3, before d runs
  // live.
  void runtime.addOPNode([line('a'), line('b'), step('c'), step('d'), line('e')]).run(3)
  expect(await settle()).toEqual([
    ...['seek-start=3', 'cursorChange=0', 'run-start', 'replay a', 'last b', 'replay c'],
    ...['cursorChange=3', 'seek-end=3', 'run d', 'cursorChange=4', 'run e'],
  ])
})

// The target is b, at index 1. When b runs it replaces a, so a need not be shown; when the run
// stops before b, nothing replaces a and it has to come up.
test.each([
  ['a line at the target is itself the last', {}, ['replay a', 'run b']],
  ['stopping before it leaves the one before up', { stopBeforeSeekTarget: true }, ['last a']],
])('%s', async (_, options, expected) => {
  const { runtime, line, settle } = createTestRuntime()
  void runtime.addOPNode([line('a'), line('b')]).run(1, options)
  expect(await settle()).toEqual(expected)
})

// With "none" the segment leaves the text alone, so the line before it is still up. With "closed"
// neither shows. With "paragraph" the segment's own text is what the player sees, so the segment
// is run as the last dialogue.
test.each<[PerformanceTextState, string[]]>([
  ['none', ['last a', 'replay segment']],
  ['closed', ['replay a', 'replay segment']],
  ['paragraph', ['replay a', 'last segment']],
])('a segment whose text ends as "%s" decides what stays up', async (textState, expected) => {
  const { runtime, step, line, trace, settle } = createTestRuntime()
  const segment = Object.assign(step('segment'), {
    type: OPType.OP_PerformanceSegment,
    isPerformanceSegment: true,
    endTextState: () => textState,
    runImmediatelyAsLastDialogue: notes(trace, 'last segment'),
  })
  await runtime.addOPNode([line('a'), segment, step('target')]).run(2)
  expect(await settle()).toEqual([...expected, 'run target'])
})

// The target is index 1, the choice itself, which already has its decision. The seek therefore
// ends at 2, behind the choice, and c, the last line of the arm, stays up until d runs.
test('a choice at the target is replayed with its arm, and the seek ends after it', async () => {
  const { runtime, step, line, choice, settle, traceEvents } = createTestRuntime()
  traceEvents('seek-end')
  void runtime.addOPNode([step('a'), choice('door', [line('b'), line('c')]), line('d')]).run(1)
  expect(await settle()).toEqual(['replay a', 'replay b', 'last c', 'seek-end=2', 'run d'])
})

test("an arm's last line stays off the screen when a line further out replaces it before the target", async () => {
  const { runtime, step, line, choice, settle } = createTestRuntime()
  // The line a sits two arms deep and b follows in the main list, so the search for a replacing
  // line has to go outwards through both arms. A line inside a later choice does not count as a
  // replacement: b still comes up before c does.
  const nested = choice('door', [choice('stairs', [line('a')])])
  void runtime.addOPNode([nested, line('b'), choice('window', [line('c')]), step('d'), line('e')]).run(3)
  expect(await settle()).toEqual(['replay a', 'last b', 'last c', 'run d', 'run e'])
})

test('a seek passes a story that asks two thousand times over, each time inside the last answer', async () => {
  const { runtime, line, choice, settle } = createTestRuntime()
  let arm: OPNode[] = [line('innermost')]
  // Each turn wraps the arm built so far, so the main list holds just one choice and "after". The
  // innermost line is still the last before index 1 and must be found through all the levels.
  for (let depth = 0; depth < 2000; depth++) arm = [choice('door', arm)]
  await runtime.addOPNode([...arm, line('after')]).run(1, { stopBeforeSeekTarget: true })
  expect(await settle()).toEqual(['last innermost'])
})

test('a seek stops at an undecided choice and goes on to its target after the answer', async () => {
  const { runtime, step, line, choice, settle, traceEvents } = createTestRuntime()
  traceEvents('seek-start', 'seek-end')
  const door = choice('door', [step('left')], [step('right')])
  // Without a decision the replay cannot pick an arm, so the seek to 3 has to end at index 1 and
  // ask.
  door.decision = undefined
  void runtime.addOPNode([step('a'), door, step('b'), line('c')]).run(3)
  expect(await settle()).toEqual(['seek-start=3', 'replay a', 'seek-end=1', 'ask door'])
  // While the question is open, a forward seek is refused. The held-up target stays 3, as the
  // second seek-start shows.
  expect(runtime.seekTo(2)).toBe(false)

  // Picks the second arm, so "right" is replayed and "left" never appears.
  door.choose(1)
  expect(await settle()).toEqual(['seek-start=3', 'replay right', 'replay b', 'seek-end=3', 'run c'])
})

test('a second forward seek only moves the target, which is held within the list', async () => {
  const { runtime, line, settle, traceEvents } = createTestRuntime()
  void runtime.addOPNode(['a', 'b', 'c', 'd'].map((text) => line(text))).run()
  await settle()
  traceEvents('seek-start', 'seek-end')
  // The line a waits at index 0, so the first request is accepted without opening a seek. The
  // second opens one to 2. The third only moves its target, and 99 becomes 3, the last index,
  // which is why one seek-start=2 is paired with seek-end=3.
  expect([runtime.seekTo(0), runtime.seekTo(2), runtime.seekTo(99)]).toEqual([true, true, true])
  expect(await settle()).toEqual(['seek-start=2', 'replay b', 'replay c', 'seek-end=3', 'run d'])
})

test('a target accepted while the commit waits is still reached', async () => {
  const { runtime, line, settle } = createTestRuntime()
  void runtime.addOPNode(['a', 'b', 'c'].map((text) => line(text))).run()
  await settle()
  runtime.seekTo(1)
  // Asks for index 2 from within the commit of the seek to 1. Were the target dropped when the
  // commit ends, b would run live; instead it is replayed and c runs.
  runtime.registerSeekDeferredTransaction('late', { commit: async () => void runtime.seekTo(2), discard() {} })
  expect(await settle()).toEqual(['replay b', 'run c'])
  expect(runtime.hasActiveSeekBoundary()).toBe(false)
})

test('the commit loads, then flushes, then resumes, and only the first transaction of a key counts', async () => {
  const calls: string[] = []
  const { runtime, step } = createTestRuntime({
    SceneSystem: () =>
      fake({
        preflightPendingSeekSceneTextures: notes(calls, 'textures'),
        flushPendingSeekScenes: notes(calls, 'scenes'),
      }),
    CharacterSystem: () => fake({ flushPendingSeekCharacters: notes(calls, 'characters') }),
    SoundSystem: () => fake({ completeSeekSoundTransaction: notes(calls, 'sound') }),
    VariableSystem: () => fake({ endSeekNotificationBatch: notes(calls, 'variables') }),
    Scene: () => fake({ setSeekMode: (on) => void calls.push(`seeking ${on}`), getSpriteList: () => [] }),
  })
  // Both steps register under the key "ui". The second registration is ignored, so "second" is
  // missing from the calls below.
  const defer = (name: string) =>
    step(name, () => void runtime.registerSeekDeferredTransaction('ui', { commit: notes(calls, name), discard() {} }))
  await runtime.addOPNode([defer('first'), defer('second'), step('target')]).run(2, { stopBeforeSeekTarget: true })
  // Textures come before the scenes that are flushed, and deferred transactions wait until scenes
  // and characters are in place. The scene leaves seek mode last, after the variable
  // notifications.
  expect(calls).toEqual([
    ...['seeking true', 'textures', 'scenes', 'characters'],
    ...['first', 'sound', 'variables', 'seeking false'],
  ])
})

test('a failing commit abandons the seek and fails the run', async () => {
  const discard = vi.fn()
  const { runtime, step, settle, traceEvents } = createTestRuntime({
    SceneSystem: () => fake({ flushPendingSeekScenes: () => Promise.reject(new Error('no scene')) }),
  })
  traceEvents('seek-end', 'seek-abort')
  const defer = step('a', () => void runtime.registerSeekDeferredTransaction('ui', { commit: vi.fn(), discard }))
  // The error from the scene flush reaches whoever awaits the run. The boundary closes with
  // seek-abort and no seek-end, and the deferred transaction is discarded.
  await expect(runtime.addOPNode([defer, step('b')]).run(1)).rejects.toThrow('no scene')
  expect(await settle()).toEqual(['replay a', 'seek-abort=1'])
  expect(discard).toHaveBeenCalledOnce()
  expect(runtime.hasActiveSeekBoundary()).toBe(false)
})

test('a safety fault during a seek releases the held notifications', async () => {
  const endSeekNotificationBatch = vi.fn()
  const { runtime, step } = createTestRuntime({ VariableSystem: () => fake({ endSeekNotificationBatch }) })
  const trip = step('a', () => void runtime.tripRuntimeSafetyFault(new Error('too deep'), runtime.getRunSignal()))
  // A fault ends the run with false, not with a rejection. The notification batch must still be
  // ended, or changes made during the replay would stay held back.
  expect(await runtime.addOPNode([trip, step('b')]).run(1)).toBe(false)
  expect(endSeekNotificationBatch).toHaveBeenCalledOnce()
})

test('a long replay lets the page in, and a reset made there ends it', async () => {
  let now = 0
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  const { runtime, step, trace, traceEvents } = createTestRuntime()
  traceEvents('seek-abort')
  const slow = step('slow', () => {
    // Moves the mocked clock on by 100 ms, so the replay counts as long without a real wait. The
    // reset is a timer task and can run only if the replay yields to the event loop; b is never
    // replayed because the reset comes first.
    now += 100
    setTimeout(runtime.beginSoftReset)
  })
  expect(await runtime.addOPNode([slow, step('b'), step('c')]).run(2, { yieldDuringSeek: true })).toBe(false)
  expect(trace).toEqual(['replay slow', 'seek-abort=1'])
})

test.each([
  ['a preview steps back over plain narration', true, true, ['again a']],
  ['not over a spoken line', true, false, []],
  ['not in the game itself', false, true, []],
])('going back: %s', async (_, isPreview, isNarration, expected) => {
  const truncateHistoryData = vi.fn()
  const { engine, runtime, line, settle } = createTestRuntime({
    HistorySystem: () => fake({ getHistoryData: () => [], truncateHistoryData }),
  })
  engine.setPreviewOptions({ isPreview })
  void runtime.addOPNode([line('a'), line('b', isNarration), line('c')]).run(2)
  await settle()

  // A refused request must leave everything as it was: no history removed and the cursor still at
  // 2.
  const accepted = expected.length > 0
  expect(runtime.seekTo(0)).toBe(accepted)
  expect(await settle()).toEqual(expected)
  // Going from c back to a removes three entries, a included, since a is played again.
  expect(truncateHistoryData.mock.calls).toEqual(accepted ? [[3]] : [])
  expect(runtime.getCurrentCursorIndex()).toBe(accepted ? 0 : 2)
})

test('taking a seek back before it moved plays the released line again', async () => {
  const { runtime, line, settle } = createTestRuntime()
  void runtime.addOPNode([line('a'), line('b'), line('c')]).run()
  await settle()
  // The first request has already released the waiting line a. Returning to 0 before the replay
  // moves must therefore play a again, or nothing would be waiting for the player.
  expect([runtime.seekTo(2), runtime.seekTo(0)]).toEqual([true, true])
  expect(await settle()).toEqual(['again a'])
})

test('a replay that is taken back where it stands leaves no purpose behind', async () => {
  const { runtime, line, settle } = createTestRuntime()
  // Asks for the index the cursor is already at, which takes the running seek back in the middle
  // of its replay. If its purpose survived, the runtime would go on reporting a restore.
  runtime.on('progressChange', { callback: () => runtime.seekTo(runtime.getCurrentCursorIndex()) })
  void runtime.addOPNode([line('a'), line('b')]).run(1, { seekPurpose: 'snapshot-restore' })
  await settle()
  expect(runtime.isInSeek()).toBe(false)
  expect(runtime.isRestoringSavedExecution()).toBe(false)
})
