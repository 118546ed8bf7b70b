// @vitest-environment jsdom
import { sleep } from '@engine/base/signals'
import { portraitRuntimes } from '@engine/portraits/runtimes'
import { TestScreen } from '@engine/testing/fakes/test-screen'
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { QEVSpriteFilterType } from '@engine/types/kinds'
import { OPType } from '@engine/types/operation'
import { expect, test, vi } from 'vitest'
import { type Game, whileTimePasses } from './game'
import { launch } from './launch'
import { placeOf } from './playthrough'
import { measureCovers } from './random/cover-statements'
import { measureEffects } from './random/effect-statements'
import { filesOf, oneChapter } from './random/project'

const say = (text: string, props?: BlockProps) => textBlock('narration', text, props)
const page = (text: string, props?: BlockProps) => textBlock('storyParagraph', text, props)
const says = (characterId: string, text: string) => textBlock('dialogue', text, { characterId, segmentHold: 1200 })

/** A scene that plays by itself, a page and a background loop, before a question. */
const STORY = [
  block('scene', { sceneId: 'room', transitionMode: 'cut' }),
  say('Before.'),
  block('performanceStart'),
  block('setver', { key: 'a', op: '+=', aLit: '1' }),
  block('sound', { soundType: 'BGM', loop: true, uri: 'BGM-1.ogg' }),
  block('showCharacter', { characterId: 'ann', expression: 'calm', motionPreset: 'slide' }),
  block('showCharacter', { characterId: 'bob', expression: 'calm', motionPreset: 'fade', segmentStart: 200 }),
  block('camera', { zoom: '1.2', duration: '2000', segmentStart: 300 }),
  says('ann', 'A [wait]storm.'),
  says('bob', 'Run!'),
  block('curtain', { op: 'fadeInOut', fadeInDuration: 60, holdDuration: 60, fadeOutDuration: 300, segmentStart: 2500 }),
  block('stageMask', { maskId: 'm', mode: 'overlay', shape: 'ellipse', enterDuration: 300, segmentLifetime: 1500 }),
  block('particle', { effectId: 'p', textureUri: 'flake.png', fadeOutDuration: 100, segmentLifetime: 2000 }),
  block('camera', { zoom: '1', duration: '800' }),
  block('removeCharacter', { characterId: 'all', motionPreset: 'slide' }),
  page('It rained.', { segmentHold: 900 }),
  page('All night.', { segmentHold: 900 }),
  block('setver', { key: 'b', op: '+=', aLit: '2' }),
  block('performanceEnd'),
  block('switchParagraphStyle', { textSpeed: 10, readMode: 'hide' }),
  page('In the morning'),
  page('the sea was still.'),
  block('performanceStart', { segmentBackgroundLoop: true }),
  block('camera', { zoom: '1.3', duration: '500' }),
  block('camera', { zoom: '1', duration: '500' }),
  block('performanceEnd'),
  say('It breathes.'),
  block('stopBackgroundPerformance'),
  say('After.'),
  block('systemMessage'),
]

/** From the press that starts the scene, over its page and the one after it, to the loop. */
const MOMENTS_MS = [0, 250, 1400, 2900, 4600, 6100, 7400, 9500]

const INTERRUPTIONS: Record<string, (game: Game) => Promise<void>> = {
  'a save and its load': async (game) => game.load(await game.save()),
  async 'a load during another'(game) {
    const save = await game.save()
    void game.engine.reloadFromArchive(save)
    await game.pass(30)
    await game.load(save)
  },
  async 'skip mode, at once switched off'(game) {
    game.scripting.setSkipMode(true)
    await game.pass(15)
    game.scripting.setSkipMode(false)
  },
  async 'skip mode'(game) {
    game.scripting.setSkipMode(true)
    await game.pass(40)
  },
  async 'skip mode, chosen in a menu'(game) {
    const screens = game.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    const menu = new TestScreen('menu')
    void screens.openModal(menu)
    await game.pass(1000)
    game.scripting.setSkipMode(true)
    await game.pass(40)
    void screens.close(menu)
  },
  async 'auto mode'(game) {
    game.scripting.setAutoMode(true)
    await game.pass(3000)
    game.scripting.setAutoMode(false)
  },
  async 'a pause'(game) {
    game.engine.getPerformanceClock().pause('menu')
    await game.pass(5000)
    game.engine.getPerformanceClock().resume('menu')
  },
}

async function begin(): Promise<Game> {
  const game = await launch(filesOf(oneChapter(STORY), crypto.randomUUID()))
  vi.spyOn(game.engine.getSubSystem(QEVEngineSubSystem.ContentReadSystem), 'isContentReadBefore').mockReturnValue(true)
  game.press()
  return game
}

async function readToQuestion(game: Game) {
  await game.settle()
  while (!game.isAsked) await game.advance()
  const { execution: _, ...place } = await placeOf(game)
  const { camera } = game.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot()
  const isHeld = game.scripting.isPerformanceInputLocked() || game.engine.getPerformanceClock().isPaused()
  const seen = { ...place, camera, isHeld, effects: measureEffects(game.engine), ...measureCovers(game.engine) }
  game.quit()
  return seen
}

test.each(Object.entries(INTERRUPTIONS))('%s at any moment changes nothing of what follows', async (_, interrupt) => {
  muteConsole('warn')
  const undisturbed = await readToQuestion(await begin())
  expect(undisturbed).toMatchObject({ variables: { a: 1, b: 2 }, isHeld: false })
  for (const moment of MOMENTS_MS) {
    const game = await begin()
    await game.pass(moment)
    await interrupt(game)
    expect(await readToQuestion(game), `${moment} ms after the start`).toEqual(undisturbed)
  }
})

test('a loop that shows its own scene animates a layer of it in every round', async () => {
  const wall = { targetType: 'sceneLayer', sceneId: 'room', targetId: 'wall' }
  const game = await launch(
    filesOf(
      oneChapter([
        block('performanceStart', { segmentBackgroundLoop: true }),
        block('scene', { sceneId: 'room', transitionMode: 'fade-to-white', transitionDuration: '400' }),
        block('animateSprite', { ...wall, x: '0%', duration: '1000', segmentStart: 0 }),
        block('performanceEnd'),
        say('It turns.'),
      ]),
      crypto.randomUUID(),
    ),
  )
  const rounds = [0, 0, 0]
  for (const round of rounds.keys()) {
    for (let frame = 0; frame < 10; frame++) {
      await game.pass(100)
      const [layer] = game.engine.getRenderLayer('Scene').getSpriteList()
      rounds[round] = Math.max(rounds[round] ?? 0, 1 - (layer?.x ?? 0) / 960)
    }
  }
  for (const distance of rounds) expect(distance).toBeGreaterThan(0.5)
})

test('a loop that nothing stops ends with its chapter in a schedule', async () => {
  const breathe = [
    block('performanceStart', { segmentBackgroundLoop: true }),
    block('camera', { zoom: '1.3', duration: '500' }),
    block('camera', { zoom: '1', duration: '500' }),
    block('performanceEnd'),
  ]
  const chapters = [[say('Start.')], [...breathe, say('It breathes.')], [say('Next.')]].map((blocks, index) => ({
    id: `c${index}`,
    fragments: [{ id: `f${index}`, blocks: blocks.map((each, at) => ({ ...each, id: `b${at}` })) }],
  }))
  const strategy = { type: 'linear' }
  const schedule = { id: 'days', entryChapterIds: ['c0'], scheduledChapterIds: ['c1', 'c2'], strategy }
  const game = await launch(filesOf({ seed: 1, chapters, schedule }, crypto.randomUUID()))
  /** Over more than one round of the loop. */
  const largestZoom = async () => {
    const zooms: number[] = []
    while (zooms.length < 12) {
      await game.pass(100)
      zooms.push(game.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().camera.zoom)
    }
    return Math.max(...zooms)
  }
  await game.advance()
  expect(game.text).toBe('It breathes.')
  expect(await largestZoom()).toBeGreaterThan(1.2)
  await game.advance()
  expect([game.text, await largestZoom()]).toEqual(['Next.', 1])
})

test('a scene that ends with a wait for a click waits again after a load, though the line under it is gone', async () => {
  const scene = [block('performanceStart', { segmentEndBehavior: 'waitForClick' }), block('performanceEnd')]
  const chapters = [[say('Before.')], [...scene, say('After.')]].map((blocks, index) => ({
    id: `c${index}`,
    fragments: [{ id: `f${index}`, blocks: blocks.map((each, at) => ({ ...each, id: `b${at}` })) }],
  }))
  const strategy = { type: 'linear' }
  const schedule = { id: 'days', entryChapterIds: [], scheduledChapterIds: ['c0', 'c1'], strategy }
  const game = await launch(filesOf({ seed: 1, chapters, schedule }, crypto.randomUUID()))
  const waitsAfterScene = () => game.scripting.getCurrentRunningNode()?.type === OPType.OP_PerformanceEndWait
  await game.advance()
  expect([game.text, waitsAfterScene()]).toEqual(['Before.', true])
  await whileTimePasses(game.engine.reloadFromArchive(await game.save()))
  await game.pass(5000)
  // No load replays a finished chapter.
  expect([game.text, waitsAfterScene()]).toEqual([undefined, true])
  await game.settle()
  expect(game.text).toBe('After.')
})

const PAN = { offsetX: '1000', duration: '4000', easing: 'linear', waitForComplete: 'false' }
const SHAKE = { shakeAmplitude: '8', shakeFrequency: '12', shakeDuration: '200' }
const shakes = (props?: BlockProps) => block('camera', { ...SHAKE, ...props })
const scene = (...members: ChapterBlock[]) => [block('performanceStart'), ...members, block('performanceEnd')]

test.each<[string, ChapterBlock[]]>([
  ['the shakes of a scene', scene(block('camera', PAN), shakes({ segmentStart: 500 }), shakes({ segmentStart: 900 }))],
  ['a line where a shake ends', scene(block('camera', PAN), shakes({ segmentStart: 500 }), say('Ah!'))],
  ['a scene that shakes over it', [block('camera', PAN), ...scene(shakes(), shakes(), say('Ah!'))]],
  ['a change of the lens', [block('camera', PAN), say('Ah!'), block('camera', { lightLeakIntensity: '1' })]],
  [
    'a background loop that shakes, and its end',
    [
      block('performanceStart', { segmentBackgroundLoop: true }),
      shakes(),
      shakes({ segmentStart: 400 }),
      block('performanceEnd'),
      block('camera', PAN),
      say('Ah!'),
      block('stopBackgroundPerformance'),
    ],
  ],
])('a camera pan goes on evenly to its end through %s', async (_, story) => {
  const game = await launch(filesOf(oneChapter([say('Before.'), ...story, say('After.')]), crypto.randomUUID()))
  const offsets = [0]
  for (let elapsedMs = 0; elapsedMs < 6000; elapsedMs += 50) {
    if (elapsedMs % 1000 === 0) game.press()
    await game.pass(50)
    offsets.push(game.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().camera.offsetX)
  }
  const steps = offsets.slice(1).map((offset, index) => offset - (offsets[index] ?? 0))
  expect(offsets.at(-1)).toBe(1000)
  expect(Math.max(...steps)).toBeLessThan(30)
})

test('who enters just as a narration begins is dimmed with the others', async () => {
  const enter = (characterId: string) =>
    block('showCharacter', { characterId, expression: 'calm', motionPreset: 'none' })
  const dims = block('portraitStyleRule', { narrationState: 'inactive', inactiveBrightness: 0.5 })
  const story = [dims, enter('ann'), ...scene(enter('bob'), say('They wait.')), say('After.')]
  const { engine } = await launch(filesOf(oneChapter(story), crypto.randomUUID()))
  const figures = engine.getRenderLayer('NormalCharacter').getSpriteList()
  const filters = figures.map((figure) => figure.getFilter(QEVSpriteFilterType.Adjustment)?.getFilterData())
  expect(filters).toMatchObject([{ brightness: 0.5 }, { brightness: 0.5 }])
})

test('the lines of a speaker whose picture is late are told once it has come', async () => {
  const smile = { characterId: 'ann', expression: 'smile', showCharacter: true }
  const saysSmiling = (text: string) => textBlock('dialogue', text, smile)
  const story = [say('Before.'), ...scene(saysSmiling('One.'), saysSmiling('Two.')), say('After.')]
  const slowPictures = { 'ann-smile.png': 40_000 }
  const game = await launch(filesOf(oneChapter(story), crypto.randomUUID()), undefined, { slowPictures })
  await game.advance()
  const told = game.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData()
  expect(told.map(({ text }) => text)).toEqual(['Before.', 'One.', 'Two.', 'After.'])
})

test('the lines of a layered speaker are told once the code that draws her has come', async () => {
  const says = (text: string) =>
    textBlock('dialogue', text, { characterId: 'dot', expression: 'calm', showCharacter: true })
  const story = [say('Before.'), ...scene(says('One.'), says('Two.')), say('After.')]
  const game = await launch(filesOf(oneChapter(story), crypto.randomUUID()))
  const code = sleep(9000).then(portraitRuntimes.differential)
  vi.spyOn(portraitRuntimes, 'differential').mockReturnValue(code)
  await game.advance()
  const told = game.engine.getSubSystem(QEVEngineSubSystem.HistorySystem).getHistoryData()
  expect(told.map(({ text }) => text)).toEqual(['Before.', 'One.', 'Two.', 'After.'])
})

test('a performance soon begins without a late scene', async () => {
  const story = [say('Before.'), ...scene(block('scene', { sceneId: 'room' }), say('One.')), say('After.')]
  const slowPictures = { 'wall.png': 40_000 }
  const game = await launch(filesOf(oneChapter(story), crypto.randomUUID()), undefined, { slowPictures })
  game.press()
  await game.pass(4000)
  expect(game.text).toBe('One.')
})

test('a loop whose scene is late holds nobody up when it is stopped', async () => {
  const loop = [block('performanceStart', { segmentBackgroundLoop: true }), block('scene', { sceneId: 'room' })]
  const end = [block('performanceEnd'), say('Before.'), block('stopBackgroundPerformance'), say('After.')]
  const slowPictures = { 'wall.png': 40_000 }
  const game = await launch(filesOf(oneChapter([...loop, ...end]), crypto.randomUUID()), undefined, { slowPictures })
  await game.pass(6000)
  game.press()
  await game.pass(1000)
  expect(game.text).toBe('After.')
})

test.each([
  ['in its own time', 100, [1, 2, 1.5]],
  ['early', 10, [2, 2, 1.5]],
  ['too late', 400, [1, 1, 1.5]],
])('the camera follows a tag that the text reaches %s, and then the next cue', async (_, textSpeed, expected) => {
  const story = [
    block('switchDialogueStyle', { textSpeed }),
    say('Before.'),
    block('performanceStart'),
    say(`The storm is ${cameraTag('near', { zoom: '2' })}near.`, { segmentHold: 4000 }),
    block('camera', { zoom: '1.5', segmentStart: 2500 }),
    block('performanceEnd'),
    say('After.'),
  ]
  const game = await launch(filesOf(oneChapter(story), crypto.randomUUID()))
  game.press()
  const zooms: number[] = []
  for (const ms of [800, 1000, 1000]) {
    await game.pass(ms)
    zooms.push(game.engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().camera.zoom)
  }
  expect(zooms).toEqual(expected)
})
