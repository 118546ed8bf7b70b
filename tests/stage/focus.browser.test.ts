/*
 * Plays three lines under a camera that follows the speaker. At each line it saves, notes to which
 * side the camera is offset and photographs the stage, then loads the saves in turn and compares
 * the pictures. The index of a line is also its save slot.
 */
import { block } from '@engine/testing/fixtures/blocks'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { expect, test } from 'vitest'
import { openGame } from './game'
import { compile, say, scene, speak } from './sample'
import { countDifferingPixels } from './screen'

const LINES = ['a', 'b', 'c']

const story = () =>
  compile([
    [
      scene({ sceneId: 'station' }),
      block('portraitStyleRule', {
        portraitMotionSemanticsVersion: 2,
        focusMotionEnabled: true,
        focusMotionCameraMode: 'spatial',
        focusMotionFollowMode: 'follow',
        focusMotionStrength: 0.8,
        focusMotionCameraZoom: 1.2,
        focusMotionBackgroundMode: 'follow',
        focusMotionNarrationCamera: 'keep',
      }),
      speak('mio', 'calm', 'left', 'a'),
      speak('tang', 'calm', 'right', 'b'),
      // The camera stays turned to somebody whom a load never puts on stage.
      block('removeCharacter', { characterId: 'tang' }),
      say('c'),
    ],
  ])

test('the focus camera turns to each speaker, and a load shows the played picture', async () => {
  const game = await openGame()
  const director = game.engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  const played = []
  void game.engine.run(story())
  for (const [slot, text] of LINES.entries()) {
    // The run itself arrives at the first line, so advancing there would step past it.
    await (slot === 0 ? game.restAt(text) : game.advanceTo(text))
    await game.archive.save(slot)
    const turn = Math.sign(director.getSnapshot().portraitCamera.offsetX)
    played.push({ slot, text, turn, picture: await game.picture() })
  }
  // A speaker on the left gives -1 and one on the right 1. The narration 'c' keeps the 1 of 'b',
  // although tang has left.
  expect(played.map(({ turn }) => turn)).toEqual([-1, 1, 1])

  for (const { slot, text, picture } of played) {
    await game.archive.load(slot)
    await game.restAt(text)
    expect.soft(countDifferingPixels(await game.picture(), picture), text).toBe(0)
  }
})
