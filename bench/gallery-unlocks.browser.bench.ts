/*
 * Counts how often the gallery's unlock lists are written when a scene and a piece of music that
 * are already unlocked start again. The story plays the same two blocks before each of its two
 * lines, and a listener on the variables notes every write to a list.
 */
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { expect, test } from 'vitest'
import { GalleryScreen } from '../src/internal-extensions/default-shell/src/gallery-screen/gallery-screen'
import { openGame } from '../tests/stage/game'
import { compile, say, scene, sound } from '../tests/stage/sample'
import { report } from './figures'

const UNLOCK_LIST = `${DEFAULT_SHELL_EXTENSION_ID}.unlocked`

test('unlocking what is known', async () => {
  const { engine, restAt, advanceTo } = await openGame()
  const variables = engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
  await wireExtensions(engine, [extensionRecord(DEFAULT_SHELL_EXTENSION_ID, { GalleryScreen })]).register()
  const written: string[] = []
  // The prefix covers all the lists at once, the shared ones and those of the save.
  variables.onChange(({ key }) => {
    if (key.startsWith(UNLOCK_LIST)) written.push(key)
  })

  const played = [
    scene({ sceneId: 'station', autoAddToGallery: 'true' }),
    sound('BGM', 'bgm/theme.wav', { autoAddToGallery: 'true' }),
  ]
  void engine.reload(compile([[...played, say('一'), ...played, say('二')]]))
  await restAt('一')
  // Besides these two, a new story begins the lists of its save.
  const shared = [`${UNLOCK_LIST}Shared`, `${UNLOCK_LIST}MusicShared`]
  // Writes may come after the line has come to rest. Taking the count before both shared lists
  // were written would charge the first unlocking to the repeat.
  await expect.poll(() => written).toEqual(expect.arrayContaining(shared))
  const writtenBefore = written.length
  await advanceTo('二')
  report(
    'galleries: lists written when a known scene and piece of music start again',
    'writes',
    written.length - writtenBefore,
  )
})
