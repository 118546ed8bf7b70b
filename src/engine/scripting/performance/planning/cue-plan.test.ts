/*
 * Builds small timelines, plans them and checks the order, the times and the dependencies that the
 * planner gives each cue. Most tests go through `plan`, which numbers the children itself and
 * serves their traits by that number, so that no real operations are needed. Expected predecessors
 * are indices into the sorted plans, not into the drafts. The last test passes the plans on to
 * `buildPerformanceTerminalSteps` and checks which children make up the end state.
 */
import type { PerformanceSegmentCue } from '@engine/types/operation'
import { expect, test, vi } from 'vitest'
import type { PerformanceChildTraits } from './child-traits'
import { planPerformanceSegmentCues } from './cue-plan'
import { buildPerformanceTerminalSteps, type PerformanceTerminalOptions } from './terminal-steps'

type Draft = Partial<PerformanceSegmentCue> & { at: [start: number, end: number] }

/** Cues whose nodes follow each other: one body child each, and a wrap-up child where `wraps` names its traits. */
function plan(drafts: (Draft & { does?: PerformanceChildTraits; wraps?: PerformanceChildTraits })[]) {
  // The position in this list is the child's index, so traits must be pushed in the order in which
  // the ranges are given out.
  const traits: PerformanceChildTraits[] = []
  const cues = drafts.map(({ at: [start, end], does = {}, wraps, ...cue }, index): PerformanceSegmentCue => {
    const from = traits.length
    traits.push(does, ...(wraps ? [wraps] : []))
    // Ranges leave out their end. If the first draft wraps up, its body is [0, 1] and its wrap-up
    // [1, 2], and the next body starts at 2.
    const wrapUpRange = wraps && ([from + 1, from + 2] satisfies [number, number])
    return {
      sourceBlockId: `block-${index}`,
      kind: 'other',
      objectKeys: [],
      bodyRange: [from, from + 1],
      wrapUpRange,
      start,
      end,
      ...cue,
    }
  })
  return planPerformanceSegmentCues(cues, traits.length, { classify: (child) => traits[child] ?? {} })
}

test('cues are ordered by start, and those that start together keep their order', () => {
  const plans = plan([{ at: [500, 600] }, { at: [0, 100] }, { at: [500, 500] }, { at: [-5, Number.NaN] }])
  expect(plans.map(({ cue }) => cue.sourceBlockId)).toEqual(['block-1', 'block-3', 'block-0', 'block-2'])
  // A negative start becomes 0, and an end that is not a number falls back to the start.
  expect(plans[1]).toMatchObject({ start: 0, end: 0 })
})

test('a child that two cues name runs for the earlier one', () => {
  const warn = vi.fn()
  const cue = { kind: 'other' as const, objectKeys: [], end: 9 }
  const cues: PerformanceSegmentCue[] = [
    { ...cue, sourceBlockId: 'late', start: 5, bodyRange: [0, 2] },
    { ...cue, sourceBlockId: 'early', start: 1, bodyRange: [1, 99] },
  ]
  const plans = planPerformanceSegmentCues(cues, 3, { warn })
  // The early cue claims first, and its 99 is cut to the child count of 3. That leaves only child
  // 0 of the late cue's range.
  expect(plans.map(({ bodyIndices }) => bodyIndices)).toEqual([[1, 2], [0]])
  expect(warn.mock.calls).toEqual([['子指令 #1 同时属于多条指令（来源块 late），只执行第一次']])
})

test.each([
  ['a later line', { kind: 'dialogue' }, 1000],
  ['a camera move', { objectKeys: ['camera'] }, 3000],
] as const)('a line gives up the box at the start of %s', (_, later, releaseAt) => {
  // Both later cues claim the camera, but a cue with text looks only for later text. The camera
  // move therefore leaves the release at the line's own end, 3000.
  const plans = plan([
    { at: [0, 3000], kind: 'dialogue' },
    { at: [1000, 2000], ...later, objectKeys: ['camera'] },
  ])
  expect(plans[0]?.releaseAt).toBe(releaseAt)
})

test.each([
  ['alone', [], [[5000, true, [1]]]],
  [
    'before the same character comes back',
    [{ at: [4000, 4500], does: { entranceCharacters: ['a'] } }],
    [
      [4000, false, [1]],
      [5000, true, []],
    ],
  ],
  [
    'after the cue has given up its claims',
    [{ at: [3000, 4500], objectKeys: ['x'] }],
    [
      [3000, true, []],
      [5000, false, [1]],
    ],
  ],
] as const)('a character leaves at the end of its cue, %s', (_, later, expected) => {
  // The body is child 0 and the exit child 1. A later claim on `x` moves the final release, while
  // only an entrance of `a` moves the exit, so the exit may come after the final release.
  const first = { at: [0, 5000], objectKeys: ['x'], wraps: { wrapUpCharacters: ['a'] } }
  const [plans] = [plan(structuredClone([first, ...later]) as Parameters<typeof plan>[0])]
  expect(plans[0]?.releases.map(({ time, final, wrapUpIndices }) => [time, final, wrapUpIndices])).toEqual(expected)
})

test('a cue waits for the last holder of its objects and for those who have to leave first', () => {
  const plans = plan([
    { at: [0, 500], objectKeys: ['x'], wraps: { wrapUpCharacters: ['a'] } },
    { at: [100, 200], objectKeys: ['x', 'y'] },
    { at: [300, 400], objectKeys: ['y'] },
    { at: [600, 700], does: { touchedCharacters: ['a'] } },
    { at: [600, 700], objectKeys: ['character:a'] },
  ])
  expect(plans.map(({ predecessors }) => predecessors)).toEqual([[], [0], [1], [], [3]])
  // The first cue gives up `x` at 100 and lets `a` leave at 500, so release 1 is the exit. Both
  // cues at 600 need it, one by touching `a` and the other by claiming its key.
  const leaving = [{ cue: 0, release: 1 }]
  expect(plans.map(({ releaseDependencies }) => releaseDependencies)).toEqual([
    [],
    [{ cue: 0, release: 0 }],
    [{ cue: 1, release: 0 }],
    leaving,
    leaving,
  ])
})

test('a camera move waits for those who enter at the same time', () => {
  const plans = plan([
    { at: [0, 300], does: { entranceCharacters: ['a'] } },
    { at: [0, 300], does: { entranceCharacters: ['b'] } },
    { at: [0, 900], does: { touchesAllCharacters: true } },
  ])
  // The three share no object key; the move waits because it follows changes to characters.
  expect(plans[2]?.predecessors).toEqual([0, 1])
})

test('who enters after a camera move waits for it, but not for one that goes on', () => {
  const plans = plan([
    { at: [0, 200], does: { touchesAllCharacters: true } },
    { at: [100, 900], does: { touchesAllCharacters: true } },
    { at: [200, 300], does: { entranceCharacters: ['a'] } },
    { at: [200, 300], objectKeys: ['sound'] },
  ])
  // At 200 the first move has just ended, which is enough to come first, while the second runs
  // until 900. The sound touches no character and waits for neither.
  expect(plans.map(({ predecessors }) => predecessors)).toEqual([[], [], [0], []])
})

test('moves that begin together keep their order, also where they claim different objects', () => {
  const plans = plan([
    { at: [0, 900], objectKeys: ['camera'], does: { touchesAllCharacters: true } },
    { at: [0, 900], objectKeys: ['dialogue-box'], does: { touchesAllCharacters: true } },
    { at: [200, 300], does: { touchesAllCharacters: true } },
  ])
  // An equal start is what links the first two. The third begins in the middle of both and waits
  // for neither.
  expect(plans.map(({ predecessors }) => predecessors)).toEqual([[], [0], []])
})

test('camera moves, entrances and changes of depth at one moment take effect in their order', () => {
  const plans = plan([
    { at: [0, 900], does: { touchesAllCharacters: true } },
    { at: [0, 300], does: { entranceCharacters: ['a'] } },
    { at: [0, 300], does: { entranceCharacters: ['b'] } },
    { at: [0, 300], does: { touchedCharacters: ['c'], sortsCharacters: true } },
  ])
  // The last cue touches only `c`, yet waits for both entrances because it sorts the characters.
  expect(plans.map(({ predecessors }) => predecessors)).toEqual([[], [0], [0, 1], [0, 1, 2]])
})

test('a camera tag has the time between the cues around it that change the picture', () => {
  const cameraTag = { key: 'near', line: 0, holdMs: 0 }
  const plans = plan([
    { at: [0, 3000], kind: 'dialogue' },
    { at: [1500, 3000], objectKeys: ['camera'], cameraTag },
    { at: [500, 600], objectKeys: ['character:a'] },
    { at: [900, 1000], objectKeys: ['sound:a'] },
    { at: [2000, 2100], objectKeys: ['sound:a'] },
    { at: [2500, 2600], objectKeys: ['scene'] },
  ])
  // Sounds do not bound the tag, so its room runs from the character at 500 to the scene at 2500.
  // Its new start also moves it ahead of the sound at 900.
  const order = plans.map(({ cue, start, end }) => [cue.sourceBlockId, start, end])
  expect(order.slice(1, 4)).toEqual([
    ['block-2', 500, 600],
    ['block-1', 500, 2500],
    ['block-3', 900, 1000],
  ])
})

// Children 0 and 2 are the bodies at 0 and 500, 1 and 3 the wrap-ups at 600 and 900. The order
// goes by time, not by index.
test.each<[PerformanceTerminalOptions, number[]]>([
  [{}, [0, 2, 1, 3]],
  [{ until: 500 }, [0, 2]],
  [{ until: 500, inclusive: false }, [0]],
  [{ executed: new Set([0, 1]) }, [2, 3]],
])('the end state with %o applies the children %j', (options, children) => {
  const plans = plan([
    { at: [0, 600], wraps: {} },
    { at: [500, 900], wraps: {} },
  ])
  expect(buildPerformanceTerminalSteps(plans, options).map(({ nodeIndex }) => nodeIndex)).toEqual(children)
})
