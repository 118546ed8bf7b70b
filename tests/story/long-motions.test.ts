// @vitest-environment jsdom
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { CAMERA, character, clipOf, layer, scene, track } from '@engine/testing/fixtures/clips'
import { textBlock } from '@engine/testing/fixtures/project'
import { muteConsole } from '@engine/testing/probes/console'
import type { BlockProps, ChapterBlock } from '@engine/types/chapter'
import { describe, expect, test } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { filesOf, oneChapter } from './random/project'

const ANN = character('ann')
/**
 * Block props are strings, hence 'false' and not false. Spread before the caller's own props in
 * the helpers below, so a single test can still ask for a wait.
 */
const UNAWAITED = { waitForComplete: 'false' }
/**
 * At 200 it is over long before the motions of 4000 and more that it is laid on.
 */
const SHAKE = { shakeAmplitude: '8', shakeFrequency: '12', shakeDuration: '200' }

const narrate = (text: string) => textBlock('narration', text)
/**
 * The given props are spread last and so win over these defaults.
 */
const show = (characterId: string, props: BlockProps = {}) =>
  block('showCharacter', { characterId, expression: 'calm', position: 'left', motionWait: 'true', ...props })
const say = (characterId: string, position: string) =>
  textBlock('dialogue', 'Hm.', { characterId, position, expression: 'calm', showCharacter: true })
const shake = (target: object) => block('camera', { ...SHAKE, objectTargetsJson: JSON.stringify([target]) })
const animate = (props: BlockProps) =>
  block('animateSprite', { targetId: 'ann', duration: '4000', ...UNAWAITED, ...props })
/** Nobody waits for it. */
const clip = (durationMs: number, items: object[], props: BlockProps = {}) =>
  block('stageAnimation', {
    clipJson: JSON.stringify({ ...clipOf(...items), duration: durationMs }),
    ...UNAWAITED,
    ...props,
  })

/** The story after a first line that has been read, so that every picture of it that can come has come. */
async function playOn(story: ChapterBlock[], slowPictures?: Record<string, number>): Promise<Game> {
  muteConsole('warn')
  // 'Last.' is the marker: a test that finds it as the current text knows that the story got past
  // every block before it.
  const project = oneChapter([narrate('First.'), ...story, narrate('Last.')])
  const game = await launch(filesOf(project, 'long-motions'), undefined, { slowPictures })
  // Leaves 'First.' but moves no timers, so the times that a test passes count from this press.
  // The delays of slow pictures have been running since the launch.
  game.press()
  return game
}

function ann({ engine }: Game) {
  const sprite = engine.getRenderLayer('NormalCharacter').getSprite('ann')
  if (!sprite) throw new Error('Ann is not on stage.')
  return sprite
}

/** Whether the value changes in equal steps for as long as the slow motions of these stories take. */
async function isSteady(game: Game, read: () => number): Promise<boolean> {
  const values: number[] = []
  for (let second = 0; second < 4; second++) {
    await game.pass(900)
    values.push(read())
  }
  const steps = values.slice(1).map((value, index) => Math.abs(value - (values[index] ?? value)))
  return Math.min(...steps) > 0.9 * Math.max(...steps) && Math.min(...steps) > 0
}

describe('the story goes on at once beside a long clip that nobody waits for', () => {
  // Ten times as long as the tests wait, so 'Last.' cannot be reached by sitting the clip out.
  const BRINGS_STREET = clip(10_000, [
    { type: 'sceneCue', time: 0, sceneId: 'street', transitionDuration: 0 },
    track(CAMERA, 'zoom', { 10000: 1.5 }),
  ])

  // The steps that are awaited take at most 300 ms, which fits into the second that is passed.
  test.each<[string, ChapterBlock]>([
    ['shakes the scene', shake(scene('street'))],
    ['pans the scene', clip(300, [track(scene('street'), 'x', { 300: 50 })], { waitForComplete: 'true' })],
    ['moves a layer', clip(300, [track(layer('street', 'sky'), 'x', { 300: 50 })], { waitForComplete: 'true' })],
    [
      'animates a layer',
      animate({ targetType: 'sceneLayer', sceneId: 'street', targetId: 'sky', x: '30%', duration: '200' }),
    ],
    ['takes the scene away', block('destroyScene', { sceneId: 'street' })],
  ])('that brings a scene, and %s', async (_, next) => {
    const game = await playOn([BRINGS_STREET, next])
    await game.pass(1000)
    expect(game.text).toBe('Last.')
  })

  test('that brings a scene, and a line shakes that', async () => {
    const objectTargetsJson = JSON.stringify([scene('street')])
    const tag = cameraTag('shake', { ...SHAKE, objectTargetsJson, waitForComplete: 'true' })
    const game = await playOn([BRINGS_STREET, narrate(`${tag}Thunder.`)])
    // The line may need more than one press. Pressing only while it shows keeps 'Last.' on screen
    // once it is reached.
    for (let press = 0; press < 3; press++) {
      await game.pass(300)
      if (game.text === 'Thunder.') game.press()
    }
    expect(game.text).toBe('Last.')
  })

  test('that has to wait for the picture of its figure', async () => {
    // The figure's picture comes 12 seconds after the launch, far beyond the one second passed
    // here.
    const game = await playOn([clip(4000, [track(ANN, 'x', { 4000: 300 })])], { 'ann-calm.png': 12_000 })
    await game.pass(1000)
    expect(game.text).toBe('Last.')
  })
})

describe('a slow motion goes on', () => {
  // Still under way at 4500, when the shaken run is compared with the undisturbed one.
  const WALK = animate({ x: '1400', duration: '5000' })
  // Turns back at 2000 and starts over at 4000, so a reading at 4500 falls into the second round.
  const DRIFT = clip(4000, [track(ANN, 'x', { 2000: 900, 4000: 500 })], { loop: 'Infinity' })

  test.each([
    ['a walk', WALK],
    ['an endless drift', DRIFT],
  ])('with %s under a shake', async (_, motion) => {
    const undisturbed = await playOn([show('ann'), motion])
    await undisturbed.pass(4500)
    // A plain number, read before the game quits, so it outlasts the stage.
    const { x } = ann(undisturbed)
    undisturbed.quit()

    const game = await playOn([show('ann'), motion, shake(ANN)])
    await game.pass(4500)
    expect(Math.abs(ann(game).x - x)).toBeLessThan(20)
  })

  test.each<[string, ChapterBlock[]]>([
    ['a line shows the figure again', [say('ann', 'left')]],
    ['a clip moves it another way', [clip(1000, [track(ANN, 'y', { 1000: 300 })])]],
  ])('with a walk while %s', async (_, next) => {
    const game = await playOn([show('ann'), WALK, ...next])
    // Looks the sprite up anew at every reading, so it follows whichever one is on stage then.
    expect(await isSteady(game, () => ann(game).x)).toBe(true)
  })

  test('with a fade while the speaker changes under speaking styles', async () => {
    const styles = block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: 'set' })
    const fade = animate({ alpha: 0.3 })
    const game = await playOn([styles, show('bob'), say('ann', 'left'), fade, say('bob', 'right')])
    // Stops at Ann's line. The press after it starts the fade and hands the speech to Bob, so the
    // readings begin with both.
    await game.settle()
    game.press()
    expect(await isSteady(game, () => ann(game).alpha)).toBe(true)
  })
})

test('a figure goes on fading away, although an animation that walks her off names her opacity', async () => {
  const fade = { motionPreset: 'fade', motionDuration: 4000, motionWait: 'false' }
  const leave = block('removeCharacter', { characterId: 'ann', ...fade })
  const game = await playOn([show('ann'), leave, animate({ alpha: 0.7, x: '1400' })])
  await game.pass(3000)
  // On its way from full opacity to 0.7 the animation alone would never get below 0.5. The x shows
  // that the rest of it still applies.
  expect(ann(game).alpha).toBeLessThan(0.5)
  expect(ann(game).x).toBeGreaterThan(1000)
})

test('a clip that is called last keeps its values, whichever picture loads first', async () => {
  const walkTo = (x: number, ...items: object[]) => clip(4000, [track(ANN, 'x', { 4000: x }), ...items])
  // Bob's late picture holds back the first clip, while the second needs only Ann. The 20 seconds
  // cover the 12 of loading and the 4 of the clip, so a late start that took over would leave her
  // at 100.
  const first = walkTo(100, track(character('bob'), 'alpha', { 4000: 0.5 }))
  const game = await playOn([show('ann'), first, walkTo(1400)], { 'bob-calm.png': 12_000 })
  await game.pass(20_000)
  expect(ann(game).x).toBe(1400)
})
