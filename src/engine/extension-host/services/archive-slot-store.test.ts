import { createDeferred } from '@engine/base/deferred'
import { muteConsole } from '@engine/testing/probes/console'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'
import { retainArchivePreviewSlots } from './archive-previews'
import { type ArchiveNoticeKind, createArchiveSlotStore } from './archive-slot-store'
import { createEngineArchiveSlotStore } from './archive-slots'

const settle = () => new Promise((resolve) => setTimeout(resolve))
const idsOf = (slots: readonly SDKArchiveSlot[]) => slots.map(({ id }) => id)

/** Saves in the slots -1, 2 and 9. A higher slot holds a newer save. */
function setUp() {
  const slotOf = (id: number): SDKArchiveSlot => ({
    id,
    createdTime: id,
    modifiedTime: id,
    snapshotDataUri: '',
    currentSpeaker: '',
    currentDialogueText: '',
    isQuickSave: id === -1,
  })
  const source = {
    list: vi.fn(async () => [2, -1, 9].map(slotOf)),
    get: vi.fn(async (id: number) => (id === 9 ? undefined : slotOf(id))),
    prepare: vi.fn(async () => {}),
    retain: retainArchivePreviewSlots,
  }
  const store = createArchiveSlotStore(source)
  return { source, store, shown: () => idsOf(store.getSnapshot()) }
}

test.each<[notices: string, shown: number[], fetched: number[], listings: number]>([
  ['update, saved 3', [-1, 9, 3, 2], [3], 0],
  ['update, saved 9', [-1, 2], [9], 0],
  ['saved 2, deleted 2', [-1, 9], [], 0],
  ['saved 3, update, cleared, saved 2', [2], [2], 0],
  ['update', [-1, 9, 2], [], 1],
  ['loaded 2', [-1, 9, 2], [], 0],
])('the notices "%s"', async (notices, expected, fetched, listings) => {
  const { source, store, shown } = setUp()
  store.subscribe(() => {})
  await settle()
  source.list.mockClear()
  for (const [kind, id] of notices.split(', ').map((notice) => notice.split(' '))) {
    store.changed(kind as ArchiveNoticeKind, Number(id))
  }
  await settle()
  expect(shown()).toEqual(expected)
  expect(source.get.mock.calls.flat()).toEqual(fetched)
  expect(source.list).toHaveBeenCalledTimes(listings)
})

test('nothing is read until someone asks, and without a subscriber only the first page is kept', async () => {
  const { source, store, shown } = setUp()
  store.changed('update')
  await settle()
  expect(source.list).not.toHaveBeenCalled()

  store.warm()
  await settle()
  const unsubscribe = store.subscribe(() => {})
  expect(shown()).toEqual([2])
  await settle()
  expect(shown()).toEqual([-1, 9, 2])
  unsubscribe()
  expect(shown()).toEqual([2])
})

test('a screen that opens while one save is being fetched still gets all saves', async () => {
  const { store, shown } = setUp()
  store.warm()
  await settle()
  store.changed('saved', 3)
  await Promise.resolve()
  store.subscribe(() => {})
  await settle()
  expect(shown()).toEqual([-1, 9, 2])
})

test('a list is published once its thumbnails are ready, with what happened meanwhile', async () => {
  const { source, store, shown } = setUp()
  const thumbnails = createDeferred<void>()
  source.prepare.mockReturnValueOnce(thumbnails.promise)
  const published: number[][] = []
  store.subscribe(() => published.push(shown()))
  await settle()
  store.changed('deleted', 9)
  await settle()
  expect(published).toEqual([])
  thumbnails.resolve()
  await settle()
  expect(published).toEqual([[-1, 2]])
})

test('a failed refresh keeps the list, and the next notice lists everything', async () => {
  const warned = muteConsole('warn')
  const { source, store, shown } = setUp()
  store.subscribe(() => {})
  await settle()
  source.get.mockRejectedValueOnce(new Error('disk'))
  store.changed('saved', 3)
  await settle()
  expect(warned).toHaveBeenCalledOnce()
  expect(shown()).toEqual([-1, 9, 2])
  store.changed('saved', 4)
  await settle()
  expect(source.list).toHaveBeenCalledTimes(2)
})

test('a store disposed during a refresh publishes nothing', async () => {
  const { store, shown } = setUp()
  const listener = vi.fn()
  store.subscribe(listener)
  await Promise.resolve()
  store.dispose()
  await settle()
  expect(listener).not.toHaveBeenCalled()
  expect(shown()).toEqual([])
})

test.each([
  ['browser', [-1, 5]],
  ['desktop', [5]],
] as const)("the engine's saves in the %s are followed without being listed again", async (host, expected) => {
  if (host === 'desktop') vi.stubGlobal('__QEV_PROCESS__', { versions: { qevShell: '1.0' } })
  onTestFinished(() => void vi.unstubAllGlobals())
  const { engine, archive } = await launchGame(createDevice(host))
  const store = createEngineArchiveSlotStore(engine)
  await new Promise<void>((resolve) => store.subscribe(resolve))
  const list = vi.spyOn(archive, 'summarizeArchives')

  await archive.save(3, { title: 'Night' })
  await archive.quickSave()
  await archive.moveArchiveData(3, 5)
  await expect.poll(() => idsOf(store.getSnapshot())).toEqual(expected)
  expect(store.getSnapshot().at(-1)).toMatchObject({
    snapshotDataUri: 'data:image/png;base64,thumbnail',
    currentDialogueText: 'Good night.',
    userParams: { title: 'Night' },
  })
  expect(list).not.toHaveBeenCalled()
})
