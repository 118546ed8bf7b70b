/*
 * Compiles and plays fragments that call each other, checking that the recursion is cut and the
 * game stops. The digits gathered in one variable show both order and count.
 */
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { block } from '@engine/testing/fixtures/blocks'
import { muteConsole } from '@engine/testing/probes/console'
import { createStoryGame } from '@engine/testing/rigs/story-game'
import { expect, test } from 'vitest'

const call = (fragmentId: string) => block('callFragment', { fragmentId })
/** Appends a digit to what has been played. */
const play = (digit: number) => [
  block('setver', { key: 'played', op: '*=', aLit: '10' }),
  block('setver', { key: 'played', op: '+=', aLit: `${digit}` }),
]

// Entering by a gives 12, as the way from b back into a is cut; entering by b then gives 21,
// together 1221. The second row enters by b first, hence 2112.
test.each([
  ['calls each other', [call('a'), call('b')], 1221],
  ['are entered by a condition', [block('if', { expression: 'true', thenFragmentId: 'b' }), call('a')], 2112],
])('fragments that %s play once each, wherever the story enters', async (_, blocks, played) => {
  muteConsole('warn')
  const fragments = [
    { id: 'root', blocks },
    { id: 'a', blocks: [...play(1), call('b')] },
    { id: 'b', blocks: [...play(2), block('if', { expression: 'true', thenFragmentId: 'a' })] },
  ]
  const game = createStoryGame()
  await game.play(convertBlocksToOPNodes(blocks, { fragments }))
  expect([game.variables.getValue('played'), game.scripting.isRunning()]).toEqual([played, false])
})
