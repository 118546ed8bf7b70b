/*
 * Plays the sample in a browser and checks which input moves the story on, and how far. Each test
 * starts its own game, sends input through the page and reads the result with the game's senses.
 * What must happen is awaited with until or restAt. What must not happen is looked for once, after
 * a few frames, and each test ends by requiring that no errors were collected.
 */
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { type Game, SKY, setUpSample } from './game'
import { LINES } from './story'

const startGame = setUpSample()

/** On the text, where no finger means the toolbar below it. */
const BOX = { x: 240, y: 212 }
const SLOWEST_TEXT = 0
/** Steps of the wheel that follow within 200 ms are one flick. */
const PAUSE_BETWEEN_FLICKS_MS = 250

type Press = (page: Page) => Promise<void>

/**
 * The wheel acts where the pointer is, so the pointer goes to the sky first. The pause comes
 * before the turn, so that two calls in a row are at least 250 ms apart and count as two flicks.
 */
async function turnWheel(page: Page, distance: number): Promise<void> {
  await page.mouse.move(SKY.x, SKY.y)
  await page.waitForTimeout(PAUSE_BETWEEN_FLICKS_MS)
  await page.mouse.wheel(0, distance)
}

/**
 * Looks once after the frames instead of polling: a poll would pass on the first good sight and
 * miss a line that moves on a moment later.
 */
async function expectToStayAt(game: Game, text: string, after?: string): Promise<void> {
  await game.passFrames()
  expect(await game.sense('look'), after).toMatchObject({ line: expect.stringContaining(text), state: 'whole' })
}

const WAYS: [string, Press][] = [
  ['Space', (page) => page.keyboard.press('Space')],
  ['Enter', (page) => page.keyboard.press('Enter')],
  ["the number pad's Enter", (page) => page.keyboard.press('NumpadEnter')],
  ['a click on the stage', (page) => page.mouse.click(SKY.x, SKY.y)],
  ['a click on the box', (page) => page.mouse.click(BOX.x, BOX.y)],
  ['a turn of the wheel', (page) => turnWheel(page, 100)],
  ['a tap on the stage', (page) => page.touchscreen.tap(SKY.x, SKY.y)],
  ['a tap on the box', (page) => page.touchscreen.tap(BOX.x, BOX.y)],
]

test('each key, click, wheel turn and tap does one thing: it begins a line, completes it, or goes on', async () => {
  const game = await startGame({ device: { hasTouch: true } })
  await game.save()
  await game.setTextSpeed(SLOWEST_TEXT)
  for (const [way, press] of WAYS) {
    await press(game.page)
    await game.until(({ line }) => line.includes(LINES.second), `${way} to begin a line`)
    // The line has begun; after these frames it must still be typing, which shows that the same
    // press did not complete it too.
    await game.passFrames()
    expect(await game.sense('look'), way).toMatchObject({ state: 'typing' })

    await press(game.page)
    await expectToStayAt(game, LINES.second, way)
    await press(game.page)
    await game.until(({ line }) => line.includes(LINES.third), `${way} to go on`)
    // Back to the whole first line, so that the next way starts from the same place.
    await game.load(LINES.first)
  }
  expect(game.errors).toEqual([])
})

test('other keys and buttons do not advance, and the press that brings a hidden box back does no more', async () => {
  const game = await startGame()
  const { keyboard, mouse } = game.page
  await turnWheel(game.page, -100)
  await mouse.click(SKY.x, SKY.y, { button: 'middle' })
  const history = game.page.locator('[data-visual-ui-smart="history-list"]')
  await history.getByText(LINES.first).first().waitFor()
  await keyboard.press('Escape')
  // The list must be gone before the keys are pressed, so that they meet the stage and not the
  // history.
  await history.waitFor({ state: 'detached' })
  for (const key of ['x', 'ArrowDown', 'Shift']) await keyboard.press(key)
  await expectToStayAt(game, LINES.first)

  for (const hide of [() => mouse.click(SKY.x, SKY.y, { button: 'right' }), () => keyboard.press('Delete')]) {
    await hide()
    await game.until(({ state }) => state === 'hidden')
    await mouse.click(SKY.x, SKY.y)
    await game.restAt(LINES.first)
    await expectToStayAt(game, LINES.first)
  }
  await game.readTo(LINES.second)
  expect(game.errors).toEqual([])
})

test('A lets the story read itself, past a voiced line, until a key stops it', async () => {
  const game = await startGame()
  await game.readTo(LINES.beforeTang)
  await game.page.keyboard.press('a')
  // Looks through the transcript, since the story reads on by itself and may have left the line by
  // the time of a look.
  await game.until(({ transcript }) => transcript.some((line) => line.includes(LINES.afterVoiced)))
  expect(await isInMode(game, 'Auto')).toBe(true)
  await game.page.keyboard.press('a')
  expect(await isInMode(game, 'Auto')).toBe(false)
  expect(game.errors).toEqual([])
})

test('a held Control runs through what has been read, and stops at the first new line', async () => {
  const firstVisit = await startGame()
  await firstVisit.readTo(LINES.afterVoiced)
  await firstVisit.save()

  // The new tab belongs to the same browser context, so it shares the storage that the first visit
  // wrote to.
  const game = await firstVisit.reopen()
  await game.page.keyboard.down('Control')
  await game.restAt('说顺嘴了')
  // Control is still down here, so it is the unread line that ends the skipping, not the release
  // of the key.
  await expectToStayAt(game, '说顺嘴了')
  expect(await isInMode(game, 'Skip')).toBe(false)
  await game.page.keyboard.up('Control')
  await game.readTo(LINES.tangIntroduced)
  expect([...firstVisit.errors, ...game.errors]).toEqual([])
})

function isInMode({ page }: Game, mode: 'Auto' | 'Skip'): Promise<boolean> {
  // The expression runs in the page, where qev lives, so the enum's value is written into the
  // string. With 'Auto' it ends in isInAutoMode().
  return page.evaluate(`qev.getSubSystem(${QEVEngineSubSystem.ScriptingSystem}).isIn${mode}Mode()`)
}
