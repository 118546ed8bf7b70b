import { expect, test } from 'vitest'
import { arrangeGallerySlots, mergeGalleryEntries, sortGalleryEntries } from './order'

const entries = ['gate', 'cg-album:/a.png', 'sea', '/b.png'].map((entryId) => ({ entryId }))
const address = (path: string) => {
  if (path === 'broken') throw new Error('no such asset')
  return `/${path}`
}

test.each([
  ['no order', undefined, ['gate', 'cg-album:/a.png', 'sea', '/b.png']],
  [
    'a slot for each configured id, locked without its entry',
    [{ entryId: 'sea' }, { entryId: 'lake' }, null, { entryId: '' }, { entryId: 'lake' }],
    ['sea', 'lake ???', 'gate', 'cg-album:/a.png', '/b.png'],
  ],
  [
    'an entry found by its picture, once',
    [
      { entryId: 'old', asset: 'b.png' },
      { entryId: 'cg-album:old', asset: 'a.png' },
      { entryId: '/b.png' },
      { entryId: 'lost', asset: 'broken' },
    ],
    ['/b.png', 'cg-album:/a.png', 'lost ???', 'gate', 'sea'],
  ],
])('slots: %s', (_, order, expected) => {
  const slots = arrangeGallerySlots(entries, order, address)
  expect(slots.map((slot) => (slot.__visualUILocked ? `${slot.entryId} ${slot.title}` : slot.entryId))).toEqual(
    expected,
  )
})

test('a slot finds its entry by the picture that both name, each in its own way', () => {
  const packaged = (path: string) => `./assets/${path === 'music/sea.mp3' ? 'audio/5ea.mp3' : path}`
  const order = [{ entryId: 'music/sea.mp3', asset: 'music/sea.mp3' }]
  expect(arrangeGallerySlots([{ entryId: 'audio/5ea.mp3' }], order, packaged)).toEqual([{ entryId: 'audio/5ea.mp3' }])
})

test.each([
  ['no order', 'none', ['gate', 'cg-album:/a.png', 'sea', '/b.png']],
  ['unnamed entries last', [{ entryId: 'sea' }, { entryId: 'lake' }], ['sea', 'gate', 'cg-album:/a.png', '/b.png']],
  [
    'an entry found by its picture',
    [{ entryId: 'cg-album:old', asset: 'a.png' }, { entryId: 'x', asset: 'broken' }, { entryId: 'gate' }],
    ['cg-album:/a.png', 'gate', 'sea', '/b.png'],
  ],
])('sorting: %s', (_, order, expected) => {
  const resolve = (path: string) => (path.startsWith('/') ? path : address(path))
  expect(sortGalleryEntries(entries, order, resolve).map(({ entryId }) => entryId)).toEqual(expected)
})

test('an entry of both lists is listed once, as in the first', () => {
  const shared = [{ entryId: 'gate', title: 'Gate' }, { title: 'nameless' }]
  const slot = [{ entryId: 'gate', title: 'Door' }, { title: 'nameless' }, { entryId: 'sea' }]
  expect(mergeGalleryEntries(shared, slot)).toEqual([...shared, { entryId: 'sea' }])
})
