import { fake } from '@engine/testing/fakes/fake'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => vi.useRealTimers())

test('nodes run in order, a line holds the script, and the end of the list is announced once', async () => {
  const { runtime, step, line, settle, traceEvents } = createTestRuntime()
  traceEvents('run-start', 'cursorChange', 'seek-start', 'seek-end')
  const running = runtime.addOPNode([step('a'), line('b'), step('c')]).run()
  expect(await settle()).toEqual(['run-start', 'run a', 'cursorChange=1', 'run b'])
  expect(await runtime.run()).toBe(false)

  await runtime.continue()
  expect(await running).toBe(true)
  expect(await settle()).toEqual(['cursorChange=2', 'run c', 'cursorChange=3', 'seek-end=3'])
})

test('an empty list starts and ends without a seek, even when the start callback fails', async () => {
  const { runtime, settle, traceEvents } = createTestRuntime()
  traceEvents('run-start', 'seek-start', 'seek-end')
  expect(await runtime.run(5, { onRunStart: () => JSON.parse('{') })).toBe(true)
  expect(await settle()).toEqual(['run-start'])
})

test('a chosen arm runs in a frame of its own before the list goes on', async () => {
  const { runtime, step, line, choice, settle } = createTestRuntime()
  const door = choice('door', [step('left')], [step('right'), line('inside')])
  void runtime.addOPNode([door, line('after')]).run()
  await settle()
  expect(runtime.state.choices.pendingBranchDecisionId).toBe('door')

  door.choose(1)
  expect(await settle()).toEqual(['run right', 'run inside'])
  expect(runtime.state.choices.pendingBranchDecisionId).toBeUndefined()
  expect(runtime.state.frames.all).toEqual([
    { kind: 'stack', nodeKind: 'branch', id: 'door', cursorIndex: 1, branchChoiceIndex: 1 },
  ])

  await runtime.continue()
  expect(await settle()).toEqual(['run after'])
  expect(runtime.state.frames.all).toEqual([])
})

test('a jump from inside an arm drops the rest of it and lands on its target', async () => {
  const { runtime, step, choice, settle } = createTestRuntime()
  const jump = step('jump', () => runtime.unsafe_jumpByCursorIndex(2))
  const door = choice('door', [jump, step('rest')])
  void runtime.addOPNode([door, step('passed'), step('target')]).run()
  door.choose(0)
  expect(await settle()).toEqual(['ask door', 'run jump', 'run target'])
})

test('skip mode skips until a choice breaks it', async () => {
  const { runtime, step, line, choice, settle, traceEvents } = createTestRuntime()
  void runtime.addOPNode([line('a'), step('b'), choice('c', [])]).run()
  await settle()
  traceEvents('skipMode', 'skipModeInterval', 'breakSkipMode')
  runtime.setSkipMode(true, 5)
  await runtime.continue()
  expect(await settle()).toEqual([
    'skipMode=true',
    'skipModeInterval=20',
    'skip b',
    'skipMode=false',
    'breakSkipMode',
    'ask c',
  ])
})

test('a second pause releases the first, which nothing else could', async () => {
  const { runtime } = createTestRuntime()
  const first = runtime.pause()
  void runtime.pause()
  await expect(first).resolves.toBeUndefined()
})

test('a stop ends the run and its run-over signal but not the run cycle, and the next run gets a new one', async () => {
  const { runtime, line, settle } = createTestRuntime()
  const running = runtime.addOPNode([line('a'), line('b')]).run()
  const over = runtime.getRunOverSignal()
  runtime.stop()
  expect(await running).toBe(false)
  expect(await settle()).toEqual(['run a'])
  expect([over.aborted, runtime.getRunSignal().aborted]).toEqual([true, false])

  void runtime.run()
  expect(runtime.getRunOverSignal().aborted).toBe(false)
})

test('a failing node fails the run and leaves no frame behind', async () => {
  const { runtime, step, choice } = createTestRuntime()
  const door = choice('door', [step('broken', () => Promise.reject(new Error('broken')))])
  const running = runtime.addOPNode([door]).run()
  door.choose(0)
  await expect(running).rejects.toThrow('broken')
  expect(runtime.state).toMatchObject({ run: { hasFailed: true, isRunning: false }, frames: { depth: 0 } })
})

test('a node that outlasts a reset cannot touch the run that followed', async () => {
  vi.useFakeTimers()
  const { runtime, step, line, trace } = createTestRuntime()
  const slow = step('slow', () => new Promise((resolve) => setTimeout(resolve, 5000)))
  const old = runtime.addOPNode([slow, step('old')]).run()
  const reset = runtime.softReset()
  await vi.advanceTimersByTimeAsync(1000)
  await reset

  const fresh = line('fresh')
  void runtime.addOPNode([fresh]).run()
  await vi.advanceTimersByTimeAsync(5000)
  expect(await old).toBe(false)
  expect(trace).toEqual(['run slow', 'run fresh'])
  expect([runtime.isRunning(), runtime.getCurrentCursorIndex()]).toEqual([true, 0])
  expect(runtime.getCurrentRunningNode()).toBe(fresh)
})

test('a reset gives up sounds that never settle, so the run that follows can seek', async () => {
  vi.useFakeTimers()
  const { runtime, line } = createTestRuntime({
    SoundSystem: () => fake({ completeSeekSoundTransaction: () => new Promise(() => {}) }),
  })
  void runtime.addOPNode([line('old')]).run(0, { soundSeekReplayMode: 'full-replay' })
  const reset = runtime.softReset()
  await vi.advanceTimersByTimeAsync(1000)
  await reset

  void runtime.addOPNode([line('a'), line('b')]).run()
  expect(runtime.seekTo(1)).toBe(true)
})

test('a reset whose run cycle was replaced clears nothing', async () => {
  const { runtime, line } = createTestRuntime()
  const overtaken = runtime.beginSoftReset()
  await runtime.softReset()
  runtime.addOPNode([line('a')])
  await runtime.softReset(overtaken)
  expect(runtime.getNodes()).toHaveLength(1)
})

test('after a safety fault nothing runs until a reset', async () => {
  const { runtime, line, step } = createTestRuntime()
  const running = runtime.addOPNode([line('a'), step('b')]).run()
  const fault = new Error('too deep')
  runtime.tripRuntimeSafetyFault(fault, runtime.getRunSignal())
  expect(runtime.tripRuntimeSafetyFault(new Error('later'), runtime.getRunSignal())).toBe(fault)
  expect([await running, await runtime.run()]).toEqual([false, false])

  await runtime.softReset()
  expect(await runtime.addOPNode([step('c')]).run()).toBe(true)
})

test('destroying ends the waiting run and refuses another', async () => {
  const { runtime, line } = createTestRuntime()
  const running = runtime.addOPNode([line('a')]).run()
  runtime.destroy()
  expect([await running, await runtime.addOPNode([line('b')]).run()]).toEqual([false, false])
  expect(runtime.getNodes()).toEqual([])
})
