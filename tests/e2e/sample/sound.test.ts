/*
 * Checks what reaches the speakers: sound held back until the first input, music and sea that do
 * without each other, and voices. Broken files are served through the files option, as a status
 * such as 404 or as replacement content. Sound is judged by the measured peak, so a test has to
 * rule out other sources before it can credit one.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { PATIENCE, SKY, setUpSample } from './game'
import { expectSilence, expectSound } from './hearing'
import { FILES, LINES } from './story'

const startGame = setUpSample({ autoplay: false })

const click = (page: Page) => page.mouse.click(SKY.x, SKY.y)

test.each<[string, (page: Page) => Promise<void>]>([
  ['click', click],
  ['tap', (page) => page.touchscreen.tap(SKY.x, SKY.y)],
  ['key', (page) => page.keyboard.press('Space')],
])('the browser holds the sound back, and the first %s on the title lets it out', async (name, press) => {
  const game = await startGame({ device: { hasTouch: name === 'tap' }, atTitle: true })
  // The list has one state for each audio context that is connected to the speakers, so this also
  // demands that there is exactly one.
  await expect.poll(() => game.sense('audioStates'), PATIENCE).toEqual(['suspended'])
  await press(game.page)
  await expectSound(game)
  expect(game.errors).toEqual([])
})

test.each([
  ['music', 'sea'],
  ['sea', 'music'],
] as const)('missing %s is logged, while the %s is heard and the story goes on', async (missing, _) => {
  const game = await startGame({ files: { [FILES[missing]]: 404 } })
  await click(game.page)
  await expectSound(game)
  await game.restAt(LINES.second)
  await game.readTo(LINES.afterVoiced)
  // The log is searched for the path without its folder, so assets/bgm/theme.wav is looked for as
  // bgm/theme.wav.
  expect(game.logged).toContainEqual(expect.stringContaining(FILES[missing].replace('assets/', '')))
  expect(game.uncaught).toEqual([])
})

test('a voice is heard with its line, ends, and is heard again on R', async () => {
  // With music and sea both gone, the peak can be exactly 0 before the voice starts.
  const game = await startGame({ files: { [FILES.music]: 404, [FILES.sea]: 404 } })
  await game.readTo(LINES.beforeTang)
  expect(await game.sense('listen')).toBe(0)
  await game.readTo(LINES.voiced)
  await expectSound(game)
  await game.until(({ isSpeaking }) => !isSpeaking)
  await expectSilence(game)
  await game.page.keyboard.press('r')
  await expectSound(game)
  expect(game.uncaught).toEqual([])
})

test.each([
  ['missing', 404],
  ['damaged', 'no sound in here'],
])('a %s voice is logged, and auto mode does not wait for its end', async (_, change) => {
  const game = await startGame({ files: { [FILES.voice]: change } })
  await game.readTo(LINES.beforeTang)
  await game.page.keyboard.press('a')
  // Auto mode may have left the line by the time of a look, so the transcript is searched and not
  // the current line.
  await game.until(({ transcript }) => transcript.some((line) => line.includes(LINES.afterVoiced)))
  expect(game.logged).toContainEqual(expect.stringContaining('welcome.wav'))
  expect(game.uncaught).toEqual([])
})
