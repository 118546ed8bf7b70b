/*
 * Reads to the end with the SHY answers, compares the transcript with a stored one, then needs a
 * single Enter to reach a title that can start the story again.
 */
import { expect, test } from 'vitest'
import { setUpSample } from './game'
import { SHY } from './story'

const startGame = setUpSample()

test('one key press a line leads to the second ending, and one more back to the title', async () => {
  const game = await startGame()
  await game.readTo('全文完', SHY)
  const { transcript } = await game.sense('look')
  await expect(`${transcript.join('\n')}\n`).toMatchFileSnapshot('ending-two.txt')

  await game.page.keyboard.press('Enter')
  await game.enter()
  expect(game.errors).toEqual([])
})
