/*
 * Measures performance segments in a running game: how fast skip mode passes them, and how many
 * frames a segment requests while nothing in it moves. measureSkipping plays generated scenes,
 * either packed into segments or as loose blocks, and times the way from the first line to a
 * closing wait. The test compares both forms and two lengths as ratios, so the speed of the
 * machine matters less.
 */
import { sleep } from '@engine/base/signals'
import { block } from '@engine/testing/fixtures/blocks'
import type { ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { countFrameRequests } from '../tests/stage/frames'
import { openGame } from '../tests/stage/game'
import { compile, say, scene, speak } from '../tests/stage/sample'
import { elapsedMs, report } from './figures'

const REPEATS = 3
const LAST_LINE = '终'

const segment = (...members: ChapterBlock[]) => [block('performanceStart'), ...members, block('performanceEnd')]

/** No two scenes are alike, and none has a line: skip mode would rest at each when it is not in a segment. */
const members = (index: number) => [
  block('showCharacter', { characterId: index % 2 ? 'mio' : 'tang', expression: 'calm', position: 'left' }),
  block('camera', { zoom: `${1 + (index % 5) / 10}`, duration: '400' }),
  block('setver', { key: 'scenes', op: '+=', aLit: '1' }),
  block('removeCharacter', { characterId: 'all' }),
]

async function measureSkipping(count: number, { packed }: { packed: boolean }): Promise<number> {
  const scenes = Array.from({ length: count }, (_, index) => members(index))
  const blocks = scenes.flatMap((scene) => (packed ? segment(...scene) : scene))
  const { engine, scripting, restAt, close } = await openGame()
  const read = engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem)
  // Reports every line as read, so that skip mode is not held up by unread content.
  read.isContentReadBefore = () => true
  // The promise is left alone, because the run rests at its first line and continues only when the
  // code below tells it to.
  void engine.run(
    compile([
      [scene({ sceneId: 'station' }), say('始'), ...blocks, block('wait', { waitForInput: true }), say(LAST_LINE)],
    ]),
  )
  await restAt('始')
  const skipMs = await elapsedMs(async () => {
    scripting.setSkipMode(true)
    void engine.continue()
    // The wait for input after the scenes marks the end of the skipped part. Polling each
    // millisecond keeps the error of the measured time small.
    await expect.poll(() => scripting.getCurrentRunningNode()?.type, { timeout: 60_000, interval: 1 }).toBe('OP_Wait')
  })
  // Each scene adds 1 to the variable, so a sum equal to count proves that none was lost while
  // skipping.
  expect(engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue('scenes')).toBe(count)
  close()
  return skipMs
}

test('skipping scenes that were read', async () => {
  // A warm-up with a short game, whose time is dropped.
  await measureSkipping(20, { packed: true })
  const runs = []
  for (let repeat = 0; repeat < REPEATS; repeat++) {
    const plain = await measureSkipping(100, { packed: false })
    const hundred = await measureSkipping(100, { packed: true })
    runs.push({ plain, hundred, fourHundred: await measureSkipping(400, { packed: true }) })
  }
  report('segments: skip 100, over their blocks alone', 'x', ...runs.map(({ hundred, plain }) => hundred / plain))
  // Four times the scenes should take about four times as long if the cost grows evenly; a much
  // larger ratio means that scenes get dearer as the chapter grows.
  report('segments: skip 400 over 100', 'x', ...runs.map(({ fourHundred, hundred }) => fourHundred / hundred))
})

test('a scene in which nothing moves', async () => {
  const { engine, scripting } = await openGame()
  // The late segmentStart keeps the segment open after its line has settled. Counting begins once
  // its time has passed 3000, well ahead of the block at 9000.
  const still = segment(
    speak('mio', 'calm', 'left', '……'),
    block('setver', { key: 'a', aLit: '1', segmentStart: 9000 }),
  )
  void engine.run(compile([still]))
  await expect.poll(() => scripting.getActivePerformanceSegment()?.time(), { timeout: 30_000 }).toBeGreaterThan(3000)
  await sleep(100)
  report('segments: frames in a second, nothing moves', 'frames', await countFrameRequests(1000))
})
