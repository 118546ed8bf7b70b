/*
 * Plays single blocks whose request must fail and checks that the logged message names the
 * fragment and block they were written in.
 */
import { fake } from '@engine/testing/fakes/fake'
import { block } from '@engine/testing/fixtures/blocks'
import { muteConsole } from '@engine/testing/probes/console'
import { createStoryGame } from '@engine/testing/rigs/story-game'
import { expect, test } from 'vitest'
import { convertBlocksToOPNodes } from '../compiler/compile'

// The requests fail in different ways: cut-off JSON, style ids that are not found, and an
// animation that rejects.
test.each([
  ['callExtensionFunction', { target: 'shop/buy', paramsJson: '{"n":' }],
  ['switchParagraphStyle', { source: 'user', targetId: 'lost' }],
  ['switchDialogueStyle', { source: 'user', targetId: 'lost' }],
  ['animateSprite', { targetId: 'nobody', x: '50%' }],
])('what a block of the type %s asks for in vain is logged with its place', async (type, props) => {
  const messages = [muteConsole('warn'), muteConsole('error')]
  const { play } = createStoryGame({
    SceneSystem: () => fake({}),
    AnimationSystem: () => fake({ animate: () => Promise.reject(new Error('No such sprite')) }),
  })
  await play(convertBlocksToOPNodes([block(type, props, 'greet')], { currentFragmentId: 'main', dataSource: {} }))
  // Warnings are listed before errors, so the first entry is the first warning, or the first error
  // when nothing warned.
  expect(messages.flatMap(({ mock }) => mock.calls.map(([text]) => text))[0]).toContain('（片段 "main"，块 "greet"）')
})
