import { expect, test } from 'vitest'
import {
  type GalleryImageServices,
  galleryItemLightweightThumbnailUrls,
  galleryItemSupportsAutomaticBitmap,
} from './image-urls'

const services: GalleryImageServices = {
  resolveAssetUrl: (path) => `/${path}`,
  resolveGalleryThumbnailUrl: (path) => (path.startsWith('small') ? `/thumbs/${path}` : undefined),
}
const layers = (...paths: string[]) => ({ layers: paths.map((assetPath) => ({ assetPath })) })

test.each([
  ['an own thumbnail', { thumbnailImage: 't', ...layers('big') }, ['/t'], false],
  ['small copies', layers('small1', 'small2'), ['/thumbs/small1', '/thumbs/small2'], true],
  ['one layer without a small copy', layers('small1', 'big'), [], false],
  ['a picture in the record itself', layers('small1', 'data:x'), ['/thumbs/small1', 'data:x'], false],
  ['no picture', {}, [], false],
])('the small pictures of an entry: %s', (_, item, urls, isPrepared) => {
  expect(galleryItemLightweightThumbnailUrls(item, services)).toEqual(urls)
  expect(galleryItemSupportsAutomaticBitmap(item, services)).toBe(isPrepared)
})
