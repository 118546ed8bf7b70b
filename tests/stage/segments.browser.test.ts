import { sleep } from '@engine/base/signals'
import { TestScreen } from '@engine/testing/fakes/test-screen'
import { block } from '@engine/testing/fixtures/blocks'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { openGame, PATIENCE } from './game'
import { compile, say, scene, show, speak } from './sample'
import { countDifferingPixels } from './screen'

const segment = (props: BlockProps, ...members: ChapterBlock[]) => [
  block('performanceStart', props),
  ...members,
  block('performanceEnd'),
]
const at = (segmentStart: number, { props, ...rest }: ChapterBlock) => ({ ...rest, props: { ...props, segmentStart } })

async function play(...blocks: ChapterBlock[]) {
  const game = await openGame()
  void game.engine.run(compile([[scene({ sceneId: 'station' }), ...blocks]]))
  const { scripting } = game
  const runs = (type: string) => expect.poll(() => scripting.getCurrentRunningNode()?.type, PATIENCE).toBe(type)
  // These two hear of the moment at once. On a busy machine, a poll may look when the scene is over.
  const nextScene = () =>
    new Promise((resolve) => scripting.on('performance-segment-start', { callback: () => resolve(undefined) }))
  const sceneTimeFrom = (leastMs: number) =>
    new Promise<number>((resolve) => {
      scripting.on('performance-segment-progress', { callback: ({ time }) => time >= leastMs && resolve(time) })
    })
  return { ...game, runs, nextScene, sceneTimeFrom }
}

const waitForClick = { segmentEndBehavior: 'waitForClick' }

test.each<[string, ChapterBlock[]]>([
  ['with a line on screen', [say('雨。')]],
  ['with an empty screen', [block('camera', { zoom: '1.2', duration: '100' })]],
])('the wait after a scene %s ends by click, in auto mode and in skip mode', async (_, members) => {
  const scenes = [1, 2, 3].flatMap(() =>
    segment(waitForClick, ...members, block('camera', { zoom: '1', duration: '0' })),
  )
  const { scripting, holder, runs, nextScene, rest, restAt } = await play(...scenes, say('终'))
  await runs('OP_PerformanceEndWait')
  // A click during the dialogue box's entrance would only end that.
  await rest()
  const second = nextScene()
  await userEvent.click(holder)
  await second
  await runs('OP_PerformanceEndWait')
  const third = nextScene()
  scripting.setAutoMode(true, 300)
  await third
  scripting.setAutoMode(false)
  await runs('OP_PerformanceEndWait')
  scripting.setSkipMode(true)
  await restAt('终')
})

const LINE = '雨下得很大，谁也没有说话，只有屋檐上的水声。'.repeat(6)

test('an open menu stops text and camera together, and both go on from there', async () => {
  const { engine, scripting, holder, sceneTimeFrom, rest, restAt } = await play(
    ...segment(
      {},
      at(0, say(LINE)),
      at(0, block('camera', { zoom: '2', duration: '4000', easing: 'linear' })),
      at(4500, block('setver', { key: 'ended', aLit: '1' })),
    ),
    say('终'),
  )
  const screens = engine.getSubSystem(QEVEngineSubSystem.UISystem)
  const { camera } = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const state = () => ({
    time: scripting.getActivePerformanceSegment()?.time(),
    zoom: camera.getCamera().zoom,
    glyphs: holder.querySelectorAll('.typewriter-char-visible').length,
  })
  await sceneTimeFrom(700)

  const menu = new TestScreen('menu')
  void screens.openModal(menu)
  await expect.poll(() => scripting.getActivePerformanceSegment()?.paused, PATIENCE).toBe(true)
  await rest()
  const held = state()
  expect(held.zoom).toBeLessThan(2)
  expect(held.glyphs).toBeLessThan(LINE.length)
  await sleep(1000)
  expect(state()).toEqual(held)

  menu.close()
  await restAt('终')
  expect(camera.getCamera().zoom).toBe(2)
})

test('a scene that was saved half-way starts again after a load, and has counted once', async () => {
  const count = block('setver', { key: 'storms', op: '+=', aLit: '1' })
  const { engine, archive, nextScene, sceneTimeFrom, restAt } = await play(
    ...segment({}, at(0, count), at(0, speak('mio', 'calm', 'left', LINE)), at(2500, block('closeDialogue'))),
    say('终'),
  )
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  await sceneTimeFrom(1000)
  await archive.save(1)
  await restAt('终')
  expect(variables.getValue('storms')).toBe(1)

  const saved = await archive.restoreArchiveData(1)
  if (!saved) throw new Error('Nothing was saved.')
  const clock = engine.getPerformanceClock()
  const startedAt = nextScene().then(() => clock.now())
  // On a busy machine, the first moment may be a late one.
  const skippedMs = sceneTimeFrom(0).then(async (time) => time - (clock.now() - (await startedAt)))
  expect(await engine.reloadFromArchive(saved)).toBe(true)
  expect(await skippedMs).toBeLessThan(1000)
  await restAt('终')
  expect(variables.getValue('storms')).toBe(1)
})

const paragraph = (text: string) => ({ ...say(text), type: 'storyParagraph' })
const INTO_THE_DRY = [
  at(0, speak('mio', 'calm', 'left', '雨。')),
  at(500, block('camera', { zoom: '1.3', duration: '1500' })),
  at(600, show('tang', 'laugh', 'right')),
  at(1500, scene({ sceneId: 'post-office', transitionDuration: '600' })),
  at(2200, speak('tang', 'calm', 'right', '进来吧。')),
]
const A_PAGE = [
  at(0, say('雨。')),
  at(400, paragraph('那天。')),
  at(1500, paragraph('第二天。')),
  at(3000, show('mio', 'calm', 'left')),
]

test.each([
  [0, 'with a new place', INTO_THE_DRY],
  [700, 'with a new place', INTO_THE_DRY],
  [1600, 'with a new place', INTO_THE_DRY],
  [1000, 'with a page', A_PAGE],
  [2000, 'with a page', A_PAGE],
])('cut short after %i ms, a scene %s looks as if it had been played', async (cutAtMs, _, members) => {
  const wait = block('wait', { waitForInput: true })
  const { engine, scripting, picture, rest, runs, sceneTimeFrom } = await play(...segment({}, ...members), wait)
  await runs('OP_Wait')
  await rest()
  const played = await picture()

  vi.spyOn(engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem), 'isContentReadBefore').mockReturnValue(true)
  const isCut = sceneTimeFrom(cutAtMs)
  void engine.reload([...scripting.getNodes()])
  await isCut
  scripting.setSkipMode(true)
  await runs('OP_Wait')
  await rest()
  expect(countDifferingPixels(await picture(), played)).toBe(0)
})
