import { StageDirector } from '@engine/stage/direction/stage-director'
import { createSegmentGame, segment } from '@engine/testing/rigs/segment-game'
import { line } from '@engine/testing/rigs/story-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { OPCamera } from '../../operations/camera/camera'
import { OPUnlockSteamAchievement } from '../../operations/extension/steam'

// The node fetches them on demand, which takes time that the fake timers do not know of.
beforeAll(() => Promise.all([import('./frozen-preview'), import('./picture')]))
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A camera move from 1000 to 3000 ms, with steps at its sides. */
function preview(previewMode: 'freeze' | 'play', previewSeekTime: number) {
  const game = createSegmentGame({ StageDirector: () => new StageDirector() })
  const move = new OPCamera({ zoom: 2, duration: 2000, easing: 'linear' })
  const children = [
    [0, game.add('early')],
    [1000, move],
    [2000, game.add('middle')],
    [4000, game.add('late')],
  ] as const
  const node = segment(children, { duration: 5000, previewMode, previewSeekTime })
  const cue = node.data.cues[1]
  if (cue) Object.assign(cue, { end: 3000, objectKeys: ['camera'] })
  game.play([node, line('after')])
  const { camera } = game.engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  return { ...game, zoom: () => camera.getCamera().zoom }
}

test('a frozen preview holds a motion half-way, lets go of the input and ends with a press', async () => {
  const { zoom, values, scripting, press, waitsFor } = preview('freeze', 1500)
  await pass(9000)
  expect(zoom()).toBeCloseTo(1.25)
  expect(values()).toMatchObject({ early: 1 })
  expect(values()).not.toHaveProperty('middle')
  expect(scripting.isPerformanceInputLocked()).toBe(false)
  press()
  await pass(500)
  expect(zoom()).toBe(2)
  expect(values()).toMatchObject({ early: 1, middle: 1, late: 1 })
  expect(waitsFor()).toMatchObject({ text: 'after' })
})

test('a frozen preview moves within the stretch in which nothing begins or ends', async () => {
  const { zoom, scripting } = preview('freeze', 1500)
  await pass(1000)
  const scrub = (time: number) => scripting.getActivePerformanceSegment()?.scrubFrozen(time)
  expect([scrub(1800.2), zoom(), scripting.getActivePerformanceSegment()?.time()]).toEqual([true, 1.4, 1800])
  expect([scrub(2000), scrub(999), scrub(Number.NaN)]).toEqual([false, false, false])
  expect([scrub(1200), zoom()]).toEqual([true, 1.1])
})

test('a playing preview goes on from its moment and plays what begins exactly then', async () => {
  const { zoom, values, scripting, waitsFor } = preview('play', 2000)
  await pass(100)
  expect(values()).toMatchObject({ early: 1, middle: 1 })
  expect(scripting.getActivePerformanceSegment()?.time()).toBeGreaterThan(1999)
  await pass(400)
  expect(zoom()).toBeGreaterThan(1.6)
  expect(zoom()).toBeLessThan(1.8)
  await pass(3000)
  expect([zoom(), waitsFor()]).toMatchObject([2, { text: 'after' }])
  expect(values()).toMatchObject({ early: 1, middle: 1, late: 1 })
})

test('an achievement counts for a player who skips past it, and in no frozen preview', async () => {
  const { play, playAgain, press, scripting, waitsFor } = createSegmentGame()
  const achievements = [100, 900].map((at) => [at, new OPUnlockSteamAchievement({ apiName: `${at}` })] as const)
  const unlocked = achievements.map(([, node]) => vi.spyOn(node, 'run').mockReturnValue())
  const counts = () => unlocked.map((run) => run.mock.calls.length)
  play([segment(achievements, { previewMode: 'freeze', previewSeekTime: 500 }), line('after')])
  await pass(1000)
  press()
  await pass(1000)
  expect([counts(), waitsFor()]).toMatchObject([[0, 0], { text: 'after' }])

  const story = [segment(achievements), line('after')]
  playAgain(story)
  await pass(1100)
  playAgain(story)
  await pass(500)
  expect(counts()).toEqual([2, 1])
  scripting.setSkipMode(true)
  await pass(100)
  expect(counts()).toEqual([2, 2])
})

test('in auto mode a frozen preview lets go after the interval', async () => {
  const { scripting, waitsFor } = preview('freeze', 500)
  await pass(1000)
  scripting.directlySetAutoMode(true, 3000)
  await pass(2900)
  expect(scripting.getActivePerformanceSegment()).not.toBeNull()
  await pass(200)
  expect(waitsFor()).toMatchObject({ text: 'after' })
})
