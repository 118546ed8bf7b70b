import { element, mountTestPage } from '@engine/testing/rigs/test-page'
import { expect, test } from 'vitest'

/** No text and no number can be made of it. Any JSON file may hold it. */
const NONSENSE = { toString: {}, valueOf: {} }
const FIELDS = [
  'entryId',
  'title',
  'description',
  'artist',
  'coverImage',
  'thumbnailImage',
  'layers',
  'scenes',
  'images',
]
const MALFORMED = Object.fromEntries([...FIELDS, 'characters', 'fragmentId', 'asset'].map((name) => [name, NONSENSE]))
const SOUND = { entryId: 'gate', title: 'Gate', coverImage: 'gate.png', images: ['1.png', '2.png'] }

test.each([
  ['cg-gallery', { imagePathIncludes: '.png', albumTransitionMs: NONSENSE }],
  ['cg-gallery', { shellThemeId: 'weave', shellPresentation: 'curated' }],
  ['music-gallery', { layout: 'split' }],
  ['fragment-gallery', { gap: NONSENSE, cols: NONSENSE }],
  ['cg-album', { source: 'ext:records', entryId: 'gate', transitionMs: NONSENSE, transitionOptions: NONSENSE }],
])('a record and settings that make no sense leave the rest of a %s with %o', async (type, props) => {
  const sources = { sharedSource: 'ext:records', slotSource: 'ext:none' }
  const { container } = mountTestPage([element('it', type, { props: { ...sources, ...props } })], {
    variables: { records: [MALFORMED, SOUND, MALFORMED] },
    services: { useGalleryOrder: () => [{ entryId: 'gate' }] },
  })
  await expect.poll(() => container.innerHTML).toMatch(/Gate|1\.png/)
})
