import { expect, test } from 'vitest'
import { setUpSample } from './game'
import { BRAVE, LINES } from './story'

const startGame = setUpSample()

test('a reader who never stops clicking sees every line once on the way to the first ending', async () => {
  const game = await startGame()
  const startsAgain = (lines: string[]) => lines.findLastIndex((line) => line.includes(LINES.first))
  const { transcript } = await game.rushUntil((sight) => startsAgain(sight.transcript) > 0, BRAVE)

  const story = transcript.slice(0, startsAgain(transcript))
  expect(story.at(-1)).toBe('结局一 · 多闪一下')
  await expect(`${story.join('\n')}\n`).toMatchFileSnapshot('ending-one.txt')
  expect(game.errors).toEqual([])
})
