/*
 * Plays a two-line story in a browser with layers that enter and leave by animation, and reads
 * each layer's state from its data attribute. Because the motions outlast the tests, a state holds
 * until a key press or reduced motion ends it, and no check races against a timer. The first test
 * follows the order of entrance and exit, the second the preference for less motion.
 */
import { OPDestroyDialogue } from '@engine/scripting/operations/stage/destroy-dialogue'
import { type DialogueGame, playDialogue, quickLine } from '@engine/testing/rigs/dialogue-game'
import { expect, onTestFinished, test } from 'vitest'
import { cdp, userEvent } from 'vitest/browser'

/** No motion ends by itself within a test. */
const FOR_EVER_MS = 600_000

const layer = (type: string, enterDelayMs = 0, props = {}) => ({
  id: type,
  type,
  rect: { x: 300, y: 800, w: 1300, h: 200 },
  props: { runtimeOverride: true, ...props },
  animation: {
    enter: { preset: 'rise', durationMs: FOR_EVER_MS, delayMs: enterDelayMs },
    exit: { preset: 'sink', durationMs: FOR_EVER_MS, delayMs: 0 },
  },
})
/**
 * The text is delayed by as long as the frame's entrance lasts. It is already marked as entering
 * while it waits, with no words typed yet.
 */
const MOVING_STYLE = {
  version: 2,
  name: 'test',
  canvas: { width: 1920, height: 1080 },
  dialogueMotion: { version: 1, enabled: true },
  elements: [
    layer('dialogue-frame'),
    layer('dialogue-text', FOR_EVER_MS),
    layer('dialogue-name'),
    layer('dialogue-wait-cursor', 0, { source: 'builtin' }),
  ],
}

const enter = () => userEvent.keyboard('{Enter}')
/**
 * The first line has no name, so its name card must not enter. The operations are built anew for
 * each test, as each one plays its own game.
 */
const story = () => [quickLine('one'), new OPDestroyDialogue({ animated: true }), quickLine('two', { name: 'Mio' })]
const words = (game: DialogueGame) => game.find('.dialogue-text-content').textContent
/**
 * Gives entries such as 'text enter' in document order, made of a layer's first class and its
 * state. Layers at rest carry no state and are left out.
 */
const moving = ({ holder }: DialogueGame) =>
  [...holder.querySelectorAll<HTMLElement>('[data-dialogue-motion-state]')].map(
    ({ classList, dataset }) => `${classList[0]} ${dataset.dialogueMotionState}`,
  )

async function emulateReducedMotion(): Promise<void> {
  const emulate = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] })
  // Registered before the preference is set, so that it is reset even if the test fails and does
  // not reach later tests.
  onTestFinished(async () => void (await emulate('')))
  await emulate('reduce')
}

test('the layers enter before the text, the cursor enters after it, and all leave with the words in place', async () => {
  const game = await playDialogue(story(), MOVING_STYLE)
  await expect.poll(() => moving(game)).toEqual(expect.arrayContaining(['dialog-bg enter', 'text enter']))
  expect(moving(game)).not.toContain('name-card enter')
  expect(words(game)).toBe('')

  // This press ends the entrance, and only then is the line typed.
  await enter()
  await game.reaches('one complete')
  await expect.poll(() => moving(game)).toEqual(['dialogue-wait-cursor enter'])

  await enter()
  await expect.poll(() => moving(game)).toEqual(['dialog-bg exit', 'text exit', 'dialogue-wait-cursor exit'])
  // The box is already on its way out here, yet the words must remain readable until it has gone.
  expect(words(game)).toBe('one')
  expect(game.find('.text').checkVisibility({ visibilityProperty: true })).toBe(true)
})

test('reduced motion ends an entrance under way, and spares the player every later one', async () => {
  const game = await playDialogue(story(), MOVING_STYLE)
  await expect.poll(() => moving(game)).toContain('text enter')
  await emulateReducedMotion()
  await game.reaches('one complete')
  await enter()
  await game.reaches('two complete')
  // No animation may be left in the whole box. The checks after it make sure that the layers ended
  // visible, not stuck at the start of an entrance.
  await expect.poll(() => game.holder.getAnimations({ subtree: true })).toEqual([])
  for (const selector of ['.dialog-bg', '.name-card', '.text', '.dialogue-wait-cursor']) {
    expect(game.find(selector).checkVisibility({ opacityProperty: true, visibilityProperty: true })).toBe(true)
  }
  expect(game.find('.text').inert).toBe(false)
})
