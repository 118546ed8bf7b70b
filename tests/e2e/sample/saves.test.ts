/*
 * Checks that a save restores more than the text on screen. The tests read to a known line, keep a
 * still picture of the stage and save, then move away, load and compare. Reading on past a loaded
 * line shows that the story still runs from there.
 */
import { expect, test } from 'vitest'
import { setUpSample } from './game'
import { expectSound } from './hearing'
import { expectOtherPicture, expectPicture, takeStillPicture } from './picture'
import { LINES, OPTIONS, PLAYER_NAME } from './story'

const startGame = setUpSample()

test('a save in a later chapter outlives its page: line, stage, sound, name and choices come back', async () => {
  const evening = await startGame()
  await evening.readTo(LINES.onThePhone)
  const postOffice = await takeStillPicture(evening)
  await evening.save()

  const morning = await evening.reopen()
  // The new page must first look different, or the match after the load would prove nothing.
  await expectOtherPicture(morning, postOffice)
  await morning.load(LINES.onThePhone)
  await expectPicture(morning, postOffice)
  // Listening empties the recorded peak, so the next check needs sound that is measured after this
  // call.
  await morning.sense('listen')
  await expectSound(morning)

  await morning.readTo(`走吧，${PLAYER_NAME}`)
  await morning.readTo(LINES.callRemembered)
  await morning.readTo('顾爷爷！是沈秋禾寄来的', [OPTIONS.shout])
  expect([...evening.errors, ...morning.errors]).toEqual([])
})

test('a load takes back a choice, a chapter and its stage', async () => {
  const game = await startGame()
  await game.readTo(LINES.beforeFirstChoice)
  const station = await takeStillPicture(game)
  await game.save()
  await game.readTo(LINES.truthRemembered, [OPTIONS.truth])

  await game.load(LINES.beforeFirstChoice)
  await expectPicture(game, station)
  await game.readTo('其实，她是我外婆', [OPTIONS.lie])
  expect(game.errors).toEqual([])
})

test('a load with nothing saved leaves the game where it is', async () => {
  const game = await startGame()
  await game.readTo(LINES.second)
  await game.load(LINES.second)
  await game.readTo(LINES.voiced)
  expect(game.uncaught).toEqual([])
})
