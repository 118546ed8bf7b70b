/*
 * Clicks through the story with the BRAVE answers until the title shows, and compares the whole
 * transcript with a stored one, so a lost or doubled line fails.
 */
import { expect, test } from 'vitest'
import { setUpSample } from './game'
import { BRAVE } from './story'

const startGame = setUpSample()

test('a reader who never stops clicking sees every line once on the way to the first ending', async () => {
  const game = await startGame()
  const { transcript } = await game.rushUntil(({ showsTitle }) => showsTitle, BRAVE)

  expect(transcript.at(-1)).toContain('全文完')
  await expect(`${transcript.join('\n')}\n`).toMatchFileSnapshot('ending-one.txt')
  expect(game.errors).toEqual([])
})
