/*
 * Tests StoryTracker in two ways: with a script double whose state is set by hand, and with the
 * real test runtime. The helper records events, counters and places in separate arrays, and told()
 * empties the events it returns, so each expectation covers what happened since the last one.
 * Trackers opened on the same world share storage and archive, which lets a test reopen the game
 * on the same device.
 */
import { QEVEventEmitter } from '@engine/base/event-emitter'
import { fake } from '@engine/testing/fakes/fake'
import { createTestRuntime } from '@engine/testing/rigs/test-runtime'
import type { ArchiveEvents } from '@engine/types/archive'
import type { OPNode } from '@engine/types/operation'
import type { ScriptingEvents, ScriptingSystemApi, ScriptRuntimeFrame } from '@engine/types/scripting'
import { afterEach, expect, test, vi } from 'vitest'
import { createStatisticsWorld, describeEvent, LAUNCH_TIME } from '../testing/statistics-page'
import type { GameStatsEvent } from './events'
import { StoryTracker, type StoryTrackerOptions } from './story-tracker'

afterEach(() => void vi.useRealTimers())

/** Chapters a at 0 and b at 100, before a schedule at 200. */
const HOST_CHAPTERS: Partial<StoryTrackerOptions> = {
  hostChapters: [
    { id: 'b-built', startOpIndex: 100 },
    { id: 'a', startOpIndex: 0 },
  ],
  chapterRangeEnd: 200,
  excludedChapterIds: ['prepare'],
  // Host chapter 'b-built' is therefore reported as 'b'.
  resolveChapterId: (id) => id.replace('-built', ''),
}

function track(options: Partial<StoryTrackerOptions> = {}, world = createStatisticsWorld()) {
  const events: GameStatsEvent[] = []
  const counted: string[] = []
  const places: object[] = []
  const archive = new QEVEventEmitter<ArchiveEvents>()
  // A second call builds another tracker on the same storage, as a reload of the page would.
  const open = () =>
    new StoryTracker({
      ...world,
      archive,
      hostChapters: [],
      transport: { enqueue: (event) => void events.push(event) },
      session: {
        bumpCounter: (name) => void counted.push(name),
        setLastPosition: (place) => void places.push(place),
      },
      ...options,
    })
  /** What was reported since the last call, without the times. */
  const told = () => events.splice(0).map((event) => describeEvent({ ...event, t: LAUNCH_TIME }).slice('0: '.length))
  return { ...world, tracker: open(), open, archive, told, counted, places }
}

/** A runtime that only says where it stands. */
class ScriptDouble {
  readonly events = new QEVEventEmitter<ScriptingEvents>()
  readonly state = {
    cursor: 0,
    seeking: false,
    purpose: '',
    frames: [] as ScriptRuntimeFrame[],
    suspended: false,
    locked: false,
    node: undefined as OPNode | undefined,
    activeBlocks: [] as string[],
  }
  readonly api = fake<ScriptingSystemApi>({
    on: (event, subscription) => void this.events.on(event, subscription),
    off: (event, key) => void this.events.off(event, key),
    getCurrentCursorIndex: () => this.state.cursor,
    isInSeek: () => this.state.seeking,
    getActiveSeekPurpose: () => (this.state.purpose === 'performance-terminal' ? this.state.purpose : undefined),
    getRuntimeExecutionContext: () => ({ frames: this.state.frames, fragments: [] }),
    isExternalPlaybackSuspended: () => this.state.suspended,
    isScriptLockedAutoMode: () => this.state.locked,
    getCurrentRunningNode: () => this.state.node,
    getActivePerformanceSegment: () => fake({ id: 'storm', activeCueBlockIds: () => this.state.activeBlocks }),
  })

  /**
   * The state changes before the event is sent, because the tracker may ask for the cursor while
   * it responds.
   */
  moveTo(cursor: number): void {
    this.state.cursor = cursor
    this.events.emit('cursorChange', cursor)
  }

  /**
   * Chapters are given outermost first, the order in which the tracker expects frames. No argument
   * means that nothing runs below the main list.
   */
  runIn(...chapterIds: string[]): void {
    this.state.frames = chapterIds.map((chapterId) => ({
      kind: 'fragment',
      id: chapterId,
      fragmentId: 'f',
      chapterId,
      cursorIndex: 0,
    }))
    this.events.emit('runtimeContextChange', this.api.getRuntimeExecutionContext())
  }
}

function trackDouble(options?: Partial<StoryTrackerOptions>) {
  const script = new ScriptDouble()
  return { script, ...track({ ...HOST_CHAPTERS, scripting: script.api, ...options }) }
}

// Chapter a spans 0 to 100. The step from 99 to 180 passes its end, so a is completed before b is
// entered. Going back to 50 and on to 150 repeats both without a new event.
test('chapters are entered and completed once, as the cursor passes them', () => {
  const { script, told, tracker, open } = trackDouble()
  script.events.emit('run-start', undefined)
  script.moveTo(99)
  expect(told()).toEqual(['enter a'])
  script.moveTo(180)
  expect(told()).toEqual(['complete a', 'enter b'])
  script.moveTo(50)
  script.moveTo(150)
  script.events.emit('chapterEnd', undefined)
  expect(told()).toEqual(['complete b'])
  // Disposing writes the marks at once, so the reopened tracker finds a and b already reported and
  // stays silent.
  tracker.dispose()
  open()
  script.moveTo(10)
  script.moveTo(150)
  expect(told()).toEqual([])
})

// During the seek, moves only update the cursor, and the nested chapter and the choice are
// dropped. The refresh at the seek's end reads 150 and enters b; a is neither entered nor
// completed.
test('a load replays past chapters and reports only the one in which it ends', () => {
  const { script, told } = trackDouble()
  script.state.seeking = true
  script.events.emit('seek-start', 150)
  for (const cursor of [0, 50, 120]) script.moveTo(cursor)
  script.runIn('inner')
  script.events.emit('branchChoiceSelected', { branchId: 'fork', index: 1 })
  script.runIn()
  expect(told()).toEqual([])
  Object.assign(script.state, { seeking: false, cursor: 150 })
  script.events.emit('seek-end', 150)
  expect(told()).toEqual(['enter b'])
})

// The purpose makes seek-start be ignored, so the following move counts as ordinary playing.
test('the end of a performance segment is no seek to the tracker', () => {
  const { script, told } = trackDouble()
  script.state.purpose = 'performance-terminal'
  script.events.emit('seek-start', 0)
  script.moveTo(0)
  expect(told()).toEqual(['enter a'])
})

// 'prepare' is innermost but excluded, so the search goes outwards to 'town'. A returned chapter
// that was never entered is entered first and then completed; for the excluded one neither is
// sent.
test('a chapter below the main list counts before the one above it, but not the preparation', () => {
  const { script, told, tracker } = trackDouble()
  script.runIn('town', 'prepare')
  expect(told()).toEqual(['enter town'])
  tracker.notifyChapterReturned('b-built')
  tracker.notifyChapterReturned('prepare')
  expect(told()).toEqual(['enter b', 'complete b'])
})

// The internal choice and index 64 are refused before the branch is marked, so they don't use up
// its one report. Index 2 takes it, and index 0 comes too late.
test('only the first choice at a branch counts', () => {
  const { script, told } = trackDouble()
  const choices = [
    { branchId: 'if', index: 0, internal: true as const },
    { branchId: 'fork', index: 64 },
    { branchId: 'fork', index: 2 },
    { branchId: 'fork', index: 0 },
  ]
  for (const choice of choices) script.events.emit('branchChoiceSelected', choice)
  expect(told()).toEqual(['fork -> 2'])
})

// The first place comes from the timer that the move started. No cue is active yet, so it names
// the segment's own block. The two others come from the 30 s refresh, which notices changes that
// no cursor move announces.
test('the last place is the running block, and within a performance segment the cue that began last', () => {
  const { script, places } = trackDouble()
  const blockSource = { fragmentId: 'f', blockId: 'segment' }
  script.state.node = fake<OPNode>({ blockSource, data: { id: 'storm' }, ...{ isPerformanceSegment: true } })
  script.moveTo(5)
  vi.advanceTimersByTime(0)
  script.state.activeBlocks = ['thunder', 'rain', '']
  vi.advanceTimersByTime(30_000)
  script.state.node = fake<OPNode>({ blockSource, data: { id: 'storm' } })
  vi.advanceTimersByTime(30_000)
  expect(places).toEqual(
    ['segment', 'rain', 'segment'].map((blockId) => ({ chapterId: 'a', fragmentId: 'f', blockId })),
  )
})

// A repeated 'on' doesn't count twice. While playback is suspended neither mode's events are
// followed, so auto is still on afterwards until the player ends it. The script lock then keeps
// auto from counting, but not skip.
test('modes, saves and loads count when the player means them', async () => {
  const { script, archive, counted } = trackDouble()
  script.events.emit('autoMode', true)
  script.events.emit('autoMode', true)
  script.state.suspended = true
  script.events.emit('autoMode', false)
  script.events.emit('skipMode', true)
  script.state.suspended = false
  script.events.emit('autoMode', false)
  script.state.locked = true
  script.events.emit('autoMode', true)
  script.events.emit('skipMode', true)
  expect(counted.splice(0)).toEqual(['autos', 'skips'])

  archive.emit('saved', 1)
  await Promise.resolve()
  // Saving and deleting in the same turn is a moved slot, so it adds nothing; the lone deletion
  // further down is no save either.
  archive.emit('saved', 2)
  archive.emit('deleted', 1)
  await Promise.resolve()
  archive.emit('deleted', 2)
  archive.emit('loaded', 1)
  await Promise.resolve()
  expect(counted).toEqual(['saves', 'loads'])
})

test('pages of one game add to what the other has reported', () => {
  const { script, storage, tracker } = trackDouble()
  script.moveTo(0)
  // Written after the tracker has merged once, so 'other' can survive only through the second
  // merge, just before the delayed write. The number and the value that is no list are dropped.
  storage.write('progress', { entered: ['other', 3], completed: 'odd' })
  vi.advanceTimersByTime(2000)
  expect(storage.read('progress', null)).toEqual({ entered: ['other', 'a'], completed: [], chosen: [] })
  tracker.dispose()
  expect(vi.getTimerCount()).toBe(0)
})

// The chapters take two operations each: a from 0, b from 2 and c from 4. Seeking to 5 lands in c
// and passes b, which must appear nowhere, and a stays without a completion.
test('the real runtime tells of chapters as it plays them, and of none that a seek passes', async () => {
  const { runtime, step, line, settle } = createTestRuntime()
  const chapters = ['a', 'b', 'c'].map((id, index) => ({ id, startOpIndex: index * 2 }))
  const { told, tracker } = track({ scripting: runtime, hostChapters: chapters, chapterRangeEnd: 6 })
  vi.useRealTimers()
  runtime.addOPNode(chapters.flatMap(({ id }) => [step(id), line(`${id}!`)]))

  const firstRun = runtime.run()
  await settle()
  expect(told()).toEqual(['enter a'])
  expect(runtime.seekTo(5)).toBe(true)
  await settle()
  expect(told()).toEqual(['enter c'])
  await runtime.continue()
  await firstRun
  expect(told()).toEqual(['complete c'])
  tracker.dispose()
})

// Each round resets the runtime while auto is on. The tracker has to forget the mode at run-start;
// otherwise the second switch would look like a repeat and be counted once in total.
test('auto play that a load has ended counts again when the player turns it on', async () => {
  const { runtime, line, settle } = createTestRuntime()
  const { counted, tracker } = track({ scripting: runtime })
  vi.useRealTimers()
  for (let load = 0; load < 2; load++) {
    await runtime.softReset()
    runtime.addOPNode([line('first'), line('last')])
    void runtime.run()
    await settle()
    runtime.setAutoMode(true)
  }
  expect(counted).toEqual(['autos', 'autos'])
  tracker.dispose()
  await runtime.softReset()
})
