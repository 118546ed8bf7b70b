/*
 * Tests the scheduler on real plans with fake children and fake timers. The play helper turns
 * short drafts into cues, starts the scheduler at once and hands back the trace, in which each
 * child notes its name and the rounded timeline time at which it started. The tests then advance
 * the timers and compare the trace, so both the order and the moment of each start are checked.
 */
import { PerformanceClock } from '@engine/base/performance-clock'
import { muteConsole } from '@engine/testing/probes/console'
import type { PerformanceSegmentCue } from '@engine/types/operation'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PerformanceChildTraits } from '../planning/child-traits'
import { planPerformanceSegmentCues } from '../planning/cue-plan'
import { PerformanceSegmentScheduler } from './cue-scheduler'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * A child without `takes` ends at once; with it, the child works for that many milliseconds of the
 * performance clock, so a pause stretches it.
 */
interface Child extends PerformanceChildTraits {
  name: string
  takes?: number
  fails?: boolean
}

type Draft = Partial<PerformanceSegmentCue> & { at: [start: number, end: number]; body: Child[]; end?: never }

/** Plays cues whose children write their name and start into `trace`. A line types until somebody finishes it. */
function play(drafts: (Omit<Draft, 'end'> & { wrapUp?: Child[] })[]) {
  const clock = new PerformanceClock()
  const children: Child[] = []
  const cues = drafts.map(({ at: [start, end], body, wrapUp = [], ...cue }, index): PerformanceSegmentCue => {
    // Indices run on across cues, with wrap-up children directly behind the body. A first cue with
    // one child of each gets the ranges [0, 1] and [1, 2], and the next cue begins at 2.
    const from = children.length
    children.push(...body, ...wrapUp)
    const middle = from + body.length
    return {
      sourceBlockId: `${index}`,
      kind: 'other',
      objectKeys: [],
      start,
      end,
      bodyRange: [from, middle],
      wrapUpRange: [middle, children.length],
      ...cue,
    }
  })
  const trace: string[] = []
  const typing = new Set<() => void>()
  const scheduler = new PerformanceSegmentScheduler({
    plans: planPerformanceSegmentCues(cues, children.length, { classify: (child) => children[child] ?? {} }),
    clock,
    origin: clock.now(),
    executor: {
      runOp(index) {
        const child = children[index]
        trace.push(`${child?.name} ${Math.round(scheduler.time())}`)
        // Thrown synchronously, before any promise exists, so the scheduler has to catch it around
        // the call itself.
        if (child?.fails) throw new Error('broken')
        if (child?.typing) return new Promise<void>((finish) => typing.add(finish))
        return child?.takes && clock.delay(child.takes)
      },
      // Finishes whatever is typing, regardless of the plan it is called for.
      finishDialogue() {
        for (const finish of typing) finish()
        typing.clear()
      },
    },
  })
  const done = vi.fn()
  void scheduler.start().then(done)
  return { clock, scheduler, trace, done }
}

/**
 * A typing child commits its cue as soon as it starts, while other bodies commit only when they
 * have ended.
 */
const line = (name: string): Child => ({ name, typing: true, text: true })

test('a cue on the same object begins once the line has begun; the next line waits until it is complete', async () => {
  const { trace, done } = play([
    { at: [0, 3000], kind: 'dialogue', objectKeys: ['character:a'], body: [line('first')], wrapUp: [{ name: 'gone' }] },
    { at: [500, 600], objectKeys: ['character:a'], body: [{ name: 'nod' }] },
    { at: [1000, 2000], kind: 'dialogue', body: [line('second')] },
  ])
  await vi.advanceTimersByTimeAsync(2000)
  // The first line has an end of 3000, yet its wrap-up is expected at 1000, ahead of the line that
  // begins there.
  expect(trace).toEqual(['first 0', 'nod 500', 'gone 1000', 'second 1000'])
  expect(done).toHaveBeenCalled()
})

// Both entrances are due at 500, so it is the order of the trace that matters here, not the times.
test('nobody overtakes a character who enters at once but first has to wait for their own line', async () => {
  const enter = (name: string): Child => ({ name, entranceCharacters: [name] })
  const { trace } = play([
    { at: [0, 500], kind: 'dialogue', objectKeys: ['character:a'], body: [line('line')] },
    { at: [500, 500], objectKeys: ['character:a'], body: [enter('a')] },
    { at: [500, 900], objectKeys: ['character:b'], body: [enter('b')] },
  ])
  await vi.advanceTimersByTimeAsync(1000)
  expect(trace).toEqual(['line 0', 'a 500', 'b 500'])
})

// The entrance of a commits at 2500. The line of b gives it only the 200 ms of text patience,
// while the camera, due at 300, and the line of a, due at 2000, both wait for the full 2500.
test('a line waits for a late picture only if it needs it, unlike the camera move behind it', async () => {
  const enter = (name: string): Child => ({ name, takes: 2500, entranceCharacters: [name] })
  const { trace } = play([
    { at: [0, 300], objectKeys: ['character:a'], body: [enter('a')] },
    { at: [0, 2000], kind: 'dialogue', body: [{ ...line('b speaks'), entranceCharacters: ['b'] }] },
    { at: [300, 900], body: [{ name: 'camera', touchesAllCharacters: true }] },
    { at: [2000, 4000], kind: 'dialogue', objectKeys: ['character:a'], body: [line('a speaks')] },
  ])
  await vi.advanceTimersByTimeAsync(3000)
  expect(trace).toEqual(['a 0', 'b speaks 200', 'camera 2500', 'a speaks 2500'])
})

test('children of a cue follow each other, and one that fails holds up nothing', async () => {
  const warnings = muteConsole('warn')
  const { trace, scheduler } = play([
    { at: [100, 200], body: [{ name: 'a', takes: 50 }, { name: 'b', fails: true }, { name: 'c' }] },
  ])
  await vi.advanceTimersByTimeAsync(200)
  expect(trace).toEqual(['a 100', 'b 150', 'c 150'])
  // The failed child counts as executed too, because it is recorded before it runs.
  expect([...scheduler.executedNodeIndices()]).toEqual([0, 1, 2])
  expect(warnings).toHaveBeenCalledOnce()
})

test('a paused clock holds every cue', async () => {
  const { clock, trace } = play([{ at: [2000, 2000], body: [{ name: 'late' }] }])
  await vi.advanceTimersByTimeAsync(1000)
  clock.pause('menu')
  await vi.advanceTimersByTimeAsync(5000)
  clock.resume('menu')
  // The 5000 ms of the pause do not count: 1000 before it and 999 after it make 1999, one short of
  // the cue.
  await vi.advanceTimersByTimeAsync(999)
  expect(trace).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(trace).toEqual(['late 2000'])
})

// The cue ends at 1000 and then grants the body 3000 ms, so the wrap-up starts at 4000 although
// the body would need 60000.
test('a body that never ends delays its wrap-up by three seconds', async () => {
  muteConsole('warn')
  const { trace } = play([{ at: [0, 1000], body: [{ name: 'stuck', takes: 60_000 }], wrapUp: [{ name: 'end' }] }])
  await vi.advanceTimersByTimeAsync(5000)
  expect(trace).toEqual(['stuck 0', 'end 4000'])
})

// At 500 the second cue is due but still waits for the first to commit. Stopping resolves that
// wait, and the cue then finds the schedule stopped before it runs a child.
test('stopping wakes the cues that wait for others, and they do nothing', async () => {
  const { scheduler, trace, done } = play([
    { at: [0, 1000], objectKeys: ['x'], body: [{ name: 'slow', takes: 9000 }] },
    { at: [100, 200], objectKeys: ['x'], body: [{ name: 'next' }] },
    { at: [5000, 5000], body: [{ name: 'last' }] },
  ])
  await vi.advanceTimersByTimeAsync(500)
  scheduler.stop()
  await vi.advanceTimersByTimeAsync(9000)
  expect(trace).toEqual(['slow 0'])
  // The start promise settles although the slow child was still at work when the schedule stopped.
  expect(done).toHaveBeenCalled()
})

test('between cues nothing is asked of the page but one timer', async () => {
  const frames = vi.fn()
  vi.stubGlobal('requestAnimationFrame', frames)
  play([
    { at: [0, 0], body: [{ name: 'a' }] },
    { at: [5000, 5000], body: [{ name: 'b' }] },
  ])
  await vi.advanceTimersByTimeAsync(1000)
  // The first cue has ended by now, so the one timer left is the wait for the start at 5000.
  expect(vi.getTimerCount()).toBe(1)
  expect(frames).not.toHaveBeenCalled()
  vi.unstubAllGlobals()
})
