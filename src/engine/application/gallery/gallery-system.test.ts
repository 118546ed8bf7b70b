/*
 * Checks how the gallery merges its memory with the stored table, and what it announces. Both
 * tests use an in-memory store in place of the real one, so they can fill the table beforehand and
 * read it afterwards.
 */
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import { createTestEngine } from '@engine/testing/test-engine'
import { GALLERY_DATA_TABLE } from '@engine/types/datastore'
import { expect, test, vi } from 'vitest'
import { QEVGallerySystem } from './gallery-system'

function setUp() {
  const datastore = new MemoryDataStore()
  const gallery = new QEVGallerySystem(createTestEngine({ parts: { DataStoreSystem: () => datastore } }).engine)
  return { datastore, gallery }
}

test('a record added during the load is merged with the stored ones', async () => {
  const { datastore, gallery } = setUp()
  await datastore.put(GALLERY_DATA_TABLE, { id: 'sea' })
  await datastore.put(GALLERY_DATA_TABLE, { id: 'moon', title: 'old' })
  const loading = gallery.initialize()
  // The load is not awaited yet, so this record is in memory before the stored ones are merged.
  gallery.addToGallery([{ id: 'moon', title: 'new' }])
  await loading
  expect(gallery.getAllGalleryDatas()).toEqual([{ id: 'sea' }, { id: 'moon', title: 'new' }])
})

test('after a failed load the gallery works; only what is new is added and announced', async () => {
  const { datastore, gallery } = setUp()
  // Only the next read fails; the read at the end of the test reaches the real fake again.
  vi.spyOn(datastore, 'getAll').mockRejectedValueOnce(new Error('blocked'))
  await gallery.initialize()
  // Added before the callback is subscribed, so it does not show up among the calls.
  gallery.addToGallery([{ id: 'sea' }])
  const callback = vi.fn()
  gallery.on('GalleryDataAdded', { callback }).on('GalleryDataRemoved', { callback })
  gallery.addToGallery([{ id: 'sea', title: 'again' }, { id: 'moon' }])
  gallery.removeFromGallery('sea')
  gallery.removeFromGallery('sea')
  // The added event carries a list without the duplicate, the removed event a single record, and
  // the second removal announces nothing.
  expect(callback.mock.calls).toEqual([[[{ id: 'moon' }]], [{ id: 'sea' }]])
  expect(await datastore.getAll(GALLERY_DATA_TABLE)).toEqual([{ id: 'moon' }])
})
