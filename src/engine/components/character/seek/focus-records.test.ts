import type { CharacterFocusData } from '@engine/types/character'
import { expect, test } from 'vitest'
import { FocusRecords } from './focus-records'

const onAnn = (focusScale: number): CharacterFocusData => ({ characterIds: ['ann'], focusScale })
const zoomOnBob: CharacterFocusData = { characterIds: ['bob'], cameraZoom: 2, transition: { duration: 500 } }
const stillAnn = { characterIds: ['ann'], focusScale: 3, cameraMotion: 'none', cameraZoom: undefined }
const atOnce = { enabled: false, duration: 0, blocking: true }

test.each<[string, CharacterFocusData[], string | undefined, object[]]>([
  [
    'each keeps its last focus',
    [onAnn(1), zoomOnBob, onAnn(3)],
    undefined,
    [{ ...zoomOnBob, transition: atOnce }, stillAnn],
  ],
  [
    'the camera outlasts its character',
    [onAnn(1), zoomOnBob, onAnn(3)],
    'bob',
    [{ characterIds: [], cameraZoom: 2 }, stillAnn],
  ],
  [
    'the camera rides on its character’s later focus',
    [{ ...onAnn(1), cameraMotion: 'focus' }, onAnn(3)],
    undefined,
    [{ characterIds: ['ann'], focusScale: 3, cameraMotion: 'focus' }],
  ],
])('%s', (_, requests, removed, expected) => {
  const records = new FocusRecords()
  for (const request of requests) records.record(request)
  if (removed) records.forget(removed)
  expect(records.toRequests()).toMatchObject(expected)
})
