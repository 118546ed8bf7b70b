/*
 * Tests the runtime's controls: input lock, performance segments, terminal states, removal of
 * nodes and restart. The first three compare the whole trace, so an extra or missing event fails
 * them just as a wrong order does.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import type { PerformanceSegmentInfo } from '@engine/types/scripting'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { QEVScriptingSystem } from './scripting-system'

const segment = (id: string) => fake<PerformanceSegmentInfo>({ id })

test('the input lock counts its holders, each once, and forgets them on a reset', () => {
  const { runtime, trace, traceEvents } = createTestRuntime()
  traceEvents('performance-input-lock')
  const [first, second] = [runtime.acquirePerformanceInputLock(), runtime.acquirePerformanceInputLock()]
  first()
  // The repeated release does nothing: the count went from 2 to 1 and stays there, so second still
  // holds the lock.
  first()
  expect(runtime.isPerformanceInputLocked()).toBe(true)
  runtime.resetPerformanceInputLock()
  const third = runtime.acquirePerformanceInputLock()
  // This release dates from before the reset, so it must not take away the lock that third now
  // holds.
  second()
  expect(runtime.isPerformanceInputLocked()).toBe(true)
  third()
  // In order: first acquires, the reset unlocks, third acquires, third releases. Acquiring second
  // emits nothing, as the count only went from 1 to 2.
  expect(trace).toEqual([true, false, true, false].map((on) => `performance-input-lock=${on}`))
})

test('a new segment ends the one before, and no fragment is played meanwhile', async () => {
  const { runtime, trace, step } = createTestRuntime()
  for (const name of ['start', 'end', 'progress'] as const) {
    runtime.on(`performance-segment-${name}`, { callback: ({ id }) => trace.push(`${name} ${id}`) })
  }
  const first = runtime.beginPerformanceSegment(segment('a'))
  const second = runtime.beginPerformanceSegment(segment('b'))
  // Segment a ended when b began, so neither this progress nor the end below reaches the trace.
  first.notifyProgress(1)
  first.end()
  second.notifyProgress(1)
  await runtime.callFragment('f', [step('called')])
  await runtime.unsafe_transferToFragment('f', [step('transferred')])
  expect(trace).toEqual(['start a', 'end a', 'start b', 'progress b'])
})

test('a terminal state is committed like a seek, and discarded when it fails', async () => {
  const { runtime, trace, traceEvents } = createTestRuntime()
  traceEvents('seek-start', 'seek-end', 'seek-abort', 'autoMode')
  // No autoMode event is in the expected trace: neither this lock nor the terminal states may emit
  // one.
  runtime.unsafe_setScriptLockedAutoMode(true, true)
  await runtime.runPerformanceTerminalState(async () => void trace.push(`${runtime.getActiveSeekPurpose()}`))
  // The error reaches the caller, while the seek that was begun closes with seek-abort instead of
  // seek-end.
  await expect(runtime.runPerformanceTerminalState(() => Promise.reject(new Error('broken')))).rejects.toThrow('broken')
  expect(trace).toEqual(['seek-start=0', 'performance-terminal', 'seek-end=0', 'seek-start=0', 'seek-abort=0'])
  expect(runtime.getActiveSeekPurpose()).toBeUndefined()
})

// The numbers are the indices of a, b, c and d afterwards, -1 meaning removed. Ranges include both
// ends, so from 1 to 1 takes b alone and c moves from 2 to 1. A reversed range or a negative start
// removes nothing, and a count of 4 from 3 takes only d.
test.each<[string, (runtime: QEVScriptingSystem) => void, number[]]>([
  ['from 2 to the end', (runtime) => runtime.unsafe_removeOPNodesFromTo(2, 'end'), [0, 1, -1, -1]],
  ['from 1 to 1', (runtime) => runtime.unsafe_removeOPNodesFromTo(1, 1), [0, -1, 1, 2]],
  ['from 2 to 1', (runtime) => runtime.unsafe_removeOPNodesFromTo(2, 1), [0, 1, 2, 3]],
  ['too many from 3', (runtime) => runtime.unsafe_removeOPNodesByCount(3, 4), [0, 1, 2, -1]],
  ['one from -1', (runtime) => runtime.unsafe_removeOPNodesByCount(-1, 1), [0, 1, 2, 3]],
])('removing %s', (_, remove, indices) => {
  const { runtime, step } = createTestRuntime()
  const nodes = ['a', 'b', 'c', 'd'].map((name) => step(name))
  runtime.unsafe_appendOPNodes(nodes)
  remove(runtime)
  expect(nodes.map(({ uuid }) => runtime.getOPNodeIndexByUUID(uuid))).toEqual(indices)
})

test('a restart loads the page again with the menu flag, unless a preview leaves it to its host', async () => {
  const [reload, pushState] = [vi.fn(), vi.fn()]
  const { engine, runtime, trace, traceEvents } = createTestRuntime()
  vi.stubGlobal('location', { href: 'http://game.test/?lang=ja', reload })
  vi.stubGlobal('history', { pushState })
  onTestFinished(() => void vi.unstubAllGlobals())
  await runtime.restart()
  // The flag joins the existing query, so the language survives the reload.
  expect(String(pushState.mock.calls[0]?.[2])).toBe('http://game.test/?lang=ja&restartFromMenu=true')

  traceEvents('restart-suppressed')
  engine.setPreviewOptions({ isPreview: true, restartBehavior: 'suppress' })
  await runtime.restart()
  expect(trace).toHaveLength(1)
  // Still the single reload of the first restart: the suppressed one emits its event instead.
  expect(reload).toHaveBeenCalledOnce()
})
