/*
 * Checks that sound stays silent while the page is hidden and returns when it is shown, using a
 * test sound rig and a bare event target as the page.
 */
import { createTestSound, DOOR, ENDING, RAIN, THEME } from '@engine/testing/rigs/test-sound'
import { expect, onTestFinished, test } from 'vitest'
import { installPlayerVisibilityAudioLifecycle } from './background-audio'

function setUp() {
  const rig = createTestSound()
  const page = Object.assign(new EventTarget(), { hidden: false })
  const remove = installPlayerVisibilityAudioLifecycle({
    enabled: true,
    soundSystem: rig.sound,
    visibilityTarget: page,
  })
  onTestFinished(remove)
  function show(isShown: boolean): void {
    // The flag changes before the event goes out, so a listener that reads it sees the new state.
    page.hidden = !isShown
    page.dispatchEvent(new Event('visibilitychange'))
  }
  return { ...rig, show }
}

test('a hidden page is silent, also when a load that was under way starts its music then', async () => {
  const { sound, audio, pass, start, show } = setUp()
  await start(THEME)
  show(false)
  await start(DOOR)
  expect(audio.heard()).toEqual({})

  // Unloading while hidden must not lift the silence for sounds started afterwards.
  sound.stopAndUnloadAll()
  await start(ENDING)
  await start(RAIN)
  expect(audio.heard()).toEqual({})

  show(true)
  await pass()
  // Only the sounds started after the unloading are heard; the earlier two do not come back.
  expect(audio.heard()).toEqual({ ending: 1, rain: 1 })
})
