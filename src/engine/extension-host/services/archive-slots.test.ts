import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import type { ArchiveRecord } from '@engine/types/archive'
import { ARCHIVE_DATA_TABLE } from '@engine/types/datastore'
import { expect, test } from 'vitest'
import { qevEncrypt } from '../../application/datastore/record-encryption'
import { createEngineSDKContext } from '../context/create-context'

const PICTURE = 'data:image/png;base64,thumbnail'
const UNREADABLE = { createdTime: 0, modifiedTime: 0, snapshotDataUri: '', currentSpeaker: '', currentDialogueText: '' }

test.each(['browser', 'desktop'] as const)('a damaged save on a %s is listed among the others', async (host) => {
  const device = createDevice(host)
  const { engine, archive } = await launchGame(device)
  const sound = await archive.save(1, { title: 'Harbour' })
  const wrong = {
    createdTime: '2024',
    modifiedTime: 1e300,
    playTimeSeconds: -1,
    snapshotBase64Image: {},
    currentSpeaker: ['Mio'],
    currentDialogueContent: { text: 'Good night.' },
    userParams: 7,
  }
  const damaged: ArchiveRecord = JSON.parse(JSON.stringify({ ...sound, ...wrong, id: 2 }))
  if (host === 'browser') await device.datastore.put(ARCHIVE_DATA_TABLE, damaged)
  else device.fileSystem.files.set('data/saves/2.save', qevEncrypt(damaged))

  const { createdTime, modifiedTime } = sound
  expect(await createEngineSDKContext(engine, {}).archive.list()).toEqual([
    {
      id: 1,
      createdTime,
      modifiedTime,
      playTimeSeconds: 0,
      snapshotDataUri: PICTURE,
      currentSpeaker: 'Mio',
      currentDialogueText: 'Good night.',
      isQuickSave: false,
      userParams: { title: 'Harbour' },
    },
    { ...UNREADABLE, id: 2, isQuickSave: false, userParams: 7 },
  ])
})

test.each([
  'https://elsewhere.example/seen.png',
  '//elsewhere.example/seen.png',
  'seen.png',
  'data:text/html;base64,PGI+',
  `${PICTURE}"), url("https://elsewhere.example/seen.png`,
])('%s is no thumbnail', async (snapshotBase64Image) => {
  const device = createDevice('browser')
  const { engine, archive } = await launchGame(device)
  await device.datastore.put(ARCHIVE_DATA_TABLE, { ...(await archive.save(1)), snapshotBase64Image })
  expect(await createEngineSDKContext(engine, {}).archive.list()).toMatchObject([{ snapshotDataUri: '' }])
})
