import { fake } from '@engine/testing/fakes/fake'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { SDKArchiveSlot } from '../../../sdk/api/archive'
import { createArchivePreviewCache } from './archive-previews'

test('each thumbnail of the first page is decoded once, and a broken one holds nothing up', async () => {
  const decoded: string[] = []
  class BrokenImage {
    src = ''
    async decode() {
      decoded.push(this.src)
      throw new Error('no picture')
    }
  }
  vi.stubGlobal('Image', BrokenImage)
  onTestFinished(() => void vi.unstubAllGlobals())
  const slots = (...ids: number[]) =>
    ids.map((id) => fake<SDKArchiveSlot>({ id, isQuickSave: id === -1, snapshotDataUri: id === 2 ? '' : `save-${id}` }))
  const cache = createArchivePreviewCache()

  await cache.prepare(slots(-1, 1, 2, 6, 7))
  await cache.prepare(slots(1))
  await cache.prepare(slots(1, 6))
  expect(decoded).toEqual(['save-1', 'save-6', 'save-6'])
})
