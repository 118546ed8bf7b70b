/*
 * Runs small stories on fake timers and checks what performance segments, background loops and the
 * wait after a segment leave behind: variables, input locks, saves, and traces of what was shown.
 * Each segment is built from pairs of a start time and a child, and its timeline lasts 1000 ms, on
 * which the times in the tests rest. The story runs by itself while a test moves the clock, so the
 * checks stand right before and after the moments that matter.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createSegmentGame, segment } from '@engine/testing/rigs/segment-game'
import { act, line } from '@engine/testing/rigs/story-game'
import type { FloatingTextsApi } from '@engine/types/effects'
import { OPType } from '@engine/types/operation'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OPShowFloatingText } from '../operations/effect/show-floating-text'
import { OPStopBackgroundPerformance } from '../operations/flow/stop-background-performance'
import { OPNodeBase } from '../operations/node-base'
import { OPPerformanceEndWait } from './end-wait'

// Has to come before a test creates its game, so that the game's timers are the fake ones.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The async variant also lets promises settle between timers, without which a story that awaits
 * its steps would not move on.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

test('a segment plays its children in time, holds the input and ends with its timeline', async () => {
  const { add, values, scripting, play, waitsFor } = createSegmentGame()
  play([
    segment([
      [0, add('a')],
      [400, add('b')],
    ]),
    line('after'),
  ])
  await pass(399)
  expect(values()).toMatchObject({ a: 1 })
  expect(scripting.getActivePerformanceSegment()).toMatchObject({ id: 'scene', duration: 1000, paused: false })
  expect([scripting.isPerformanceInputLocked(), scripting.getActivePerformanceSegment()?.time()]).toEqual([true, 399])
  // Now at 999 ms: the last child ran long ago, yet the input stays locked until the full 1000.
  await pass(600)
  expect(values()).toMatchObject({ a: 1, b: 1 })
  expect(scripting.isPerformanceInputLocked()).toBe(true)
  await pass(1)
  expect([scripting.isPerformanceInputLocked(), scripting.getActivePerformanceSegment()]).toEqual([false, null])
  expect(waitsFor()).toMatchObject({ text: 'after' })
})

test('an open menu stops the timeline, which then goes on where it was', async () => {
  const { add, values, play, setMenuOpen, scripting } = createSegmentGame()
  play([segment([[400, add('b')]]), line('after')])
  await pass(300)
  setMenuOpen(true)
  // These 5000 ms do not count. With 300 played before the menu, the child at 400 is due 100 ms
  // after it closes.
  await pass(5000)
  expect(scripting.getActivePerformanceSegment()).toMatchObject({ paused: true })
  setMenuOpen(false)
  await pass(99)
  expect(values()).not.toHaveProperty('b')
  await pass(1)
  expect(values()).toMatchObject({ b: 1 })
})

test('skip mode cuts short what was read before, and then applies only what has not run', async () => {
  const { add, values, play, playAgain, scripting } = createSegmentGame()
  const story = [
    segment([
      [0, add('a')],
      [500, add('b')],
    ]),
    line('after'),
  ]
  play(story)
  await pass(100)
  scripting.setSkipMode(true)
  await pass(100)
  // Nothing was read yet, so the segment leaves skip mode and plays on, with `b` still to come.
  expect([values().b, scripting.isInSkipMode()]).toEqual([undefined, false])
  await pass(1000)

  playAgain(story)
  await pass(100)
  expect([values().a, values().b]).toEqual([1, undefined])
  scripting.setSkipMode(true)
  await pass(100)
  // `a` ran at 0 before the skip, and a second application would have made it 2.
  expect(values()).toMatchObject({ a: 1, b: 1 })
  expect([scripting.isPerformanceInputLocked(), scripting.isRunning()]).toEqual([false, false])
})

test('a save made in a segment, played or skipped, has the variables of its beginning', async () => {
  const { add, play, playAgain, save, scripting, variables } = createSegmentGame()
  const saves: ReturnType<typeof save>[] = []
  let skips = false
  const story = [
    act(() => scripting.directlySetSkipMode(skips)),
    segment([
      [0, add('steps')],
      [100, act(() => void saves.push(save()))],
    ]),
    line('after'),
  ]
  variables.setValue('steps', 5)
  play(story)
  await pass(2000)
  skips = true
  playAgain(story)
  // Less than the 100 ms at which the save would play, so the second save can only come from the
  // skip.
  await pass(50)
  expect(variables.getValue('steps')).toBe(6)
  const saved = (steps: number) => ({ cursorIndex: 1, variableSystemDatas: { steps } })
  // Each save is made after the step has raised 5 to 6, but holds the 5 and the cursor of the
  // segment itself, which is at index 1.
  expect(await Promise.all(saves)).toMatchObject([saved(5), saved(5)])
})

/** What a loop may hold: nothing that changes the game's state. */
class Decoration extends OPNodeBase {
  constructor(private readonly show: (how: string) => void) {
    super(OPType.OP_ShowParticles, {})
  }

  run() {
    this.show('shown')
  }

  /**
   * Leaves another word in the trace than `run`, which tells a child that was applied at once from
   * one that played.
   */
  override runImmediately() {
    this.show('stands')
  }
}

test('a loop repeats behind the story, and a stop settles its round', async () => {
  const { play, engine, waitsFor } = createSegmentGame()
  const trace: string[] = []
  const children = [0, 900].map((start) => [start, new Decoration((how) => trace.push(`${how} ${start}`))] as const)
  const loop = segment(children, { backgroundLoop: true })
  play([loop, line('talk'), new OPStopBackgroundPerformance(), line('after')])
  // Rounds begin at 0, 1000 and 2000. The third has shown its first child, and its second would be
  // due at 2900.
  await pass(2500)
  expect(waitsFor()).toMatchObject({ text: 'talk' })
  expect(trace).toEqual(['shown 0', 'shown 900', 'shown 0', 'shown 900', 'shown 0'])
  trace.length = 0
  void engine.continue()
  await pass(5000)
  // Only the child that the third round still owed is applied, and no further round follows in the
  // 5000 ms.
  expect(trace).toEqual(['stands 900'])
  expect(waitsFor()).toMatchObject({ text: 'after' })
})

// The targets are indices into the story: 2 is the line after the loop, 4 the line after its stop.
// With 4, the loop never plays and only its end state is applied.
test.each([
  ['over its start, it plays from there on', 2, ['shown 0']],
  ['over its stop, it stands as played', 4, ['stands 0']],
])('a seek starts a loop only at its end: %s', async (_, target, expected) => {
  const { engine } = createSegmentGame()
  const trace: string[] = []
  const loop = segment([[0, new Decoration((how) => trace.push(`${how} 0`))]], { backgroundLoop: true })
  const story = [line('before'), loop, line('talk'), new OPStopBackgroundPerformance(), line('after')]
  void engine.run(story, target)
  await pass(500)
  expect(trace).toEqual(expected)
})

test('a loop ends with the run cycle', async () => {
  const { engine, play } = createSegmentGame()
  const shown = vi.fn()
  play([segment([[0, new Decoration(shown)]], { backgroundLoop: true }), line('talk')])
  await pass(1500)
  void engine.reload([line('elsewhere')])
  await pass(5000)
  // Shown at 0 and at 1000. The reload at 1500 ends the loop, so the 5000 ms after it add nothing.
  expect(shown).toHaveBeenCalledTimes(2)
})

test('a loop adds no floating texts while a menu suspends them', async () => {
  const show = vi.fn(async () => {})
  const { play, setMenuOpen } = createSegmentGame({ floatingTexts: () => fake({ show }) })
  play([segment([[0, new OPShowFloatingText({ text: 'Drip.' })]], { backgroundLoop: true }), line('talk')])
  await pass(1500)
  setMenuOpen(true)
  // Sixty rounds' worth of time, yet the count stays at the two shows from before the menu.
  await pass(60_000)
  expect(show).toHaveBeenCalledTimes(2)
  setMenuOpen(false)
  await pass(1000)
  expect(show).toHaveBeenCalledTimes(3)
})

// A text of 2000 ms outlasts the 1000 ms round, so its three shows overlap and need three ids. The
// endless one keeps its single id. In both cases the history holds the text once.
test.each([
  ['an endless text in one place', { infinite: true }, 1],
  ['a short text side by side with the one before it', { duration: 2000 }, 3],
])('a loop shows %s, and tells of it once', async (_, animation, places) => {
  const ids: string[] = []
  const floatingTexts = () => fake<FloatingTextsApi>({ show: async ({ id }) => void ids.push(id) })
  const { play, historyTexts } = createSegmentGame({ floatingTexts })
  const text = new OPShowFloatingText({ text: 'Live', recordHistory: true, animation })
  play([segment([[0, text]], { backgroundLoop: true }), line('talk')])
  await pass(2500)
  expect([ids.length, new Set(ids).size, historyTexts()]).toEqual([3, places, ['Live', 'talk']])
})

test.each(['setAutoMode', 'setSkipMode'] as const)(
  'after a segment without a text, %s goes on only when no menu is open',
  async (setMode) => {
    const { play, scripting, setMenuOpen, waitsFor } = createSegmentGame()
    play([new OPPerformanceEndWait({ segmentId: 'scene' }), line('after')])
    await pass(100)
    setMenuOpen(true)
    scripting[setMode](true)
    // The mode was set behind the menu and must not end the wait, however long the menu stays
    // open.
    await pass(60_000)
    expect(waitsFor()).toEqual({ segmentId: 'scene' })
    setMenuOpen(false)
    // Long enough for auto mode, whose delay starts anew when the menu closes. Skip mode ends the
    // wait at once.
    await pass(scripting.getAutoModeInterval())
    expect(waitsFor()).not.toEqual({ segmentId: 'scene' })
  },
)
