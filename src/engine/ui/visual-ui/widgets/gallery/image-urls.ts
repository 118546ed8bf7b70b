import type { GalleryEntry } from '@engine/content/gallery/entry'
import {
  type GalleryImageQuality,
  type GalleryPictureSource,
  galleryItemImagePaths,
  nonBlankText,
} from '@engine/content/gallery/image-paths'
import { isFilledText } from '@engine/content/members'
import { readId } from '@engine/content/read'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'

/** What turns the paths of pictures into addresses. Without the second member no picture has a small copy. */
export type GalleryImageServices = Pick<VisualUIRuntimeServices, 'resolveAssetUrl' | 'resolveGalleryThumbnailUrl'>

/** The address of a picture; "" when there is none. */
export function resolvedGalleryImage(services: GalleryImageServices, path: unknown): string {
  if (!isFilledText(path)) return ''
  return isInlineImage(path) ? path : services.resolveAssetUrl(path)
}

function isInlineImage(path: string): boolean {
  return path.startsWith('data:') || path.startsWith('blob:')
}

export function galleryItemImageUrls(
  item: GalleryPictureSource,
  services: GalleryImageServices,
  quality: GalleryImageQuality,
): string[] {
  return galleryItemImagePaths(item, quality).map((path) => resolvedGalleryImage(services, path))
}

/** Small pictures that draw the whole entry. One layer without a small copy leaves it without any. */
export function galleryItemLightweightThumbnailUrls(
  item: GalleryPictureSource,
  services: GalleryImageServices,
): string[] {
  const thumbnail = nonBlankText(item.thumbnailImage)
  if (thumbnail) return [resolvedGalleryImage(services, thumbnail)]
  const paths = galleryItemImagePaths(item, 'detail')
  const urls = paths.map((path) => (isInlineImage(path) ? path : services.resolveGalleryThumbnailUrl?.(path)))
  return urls.every(isFilledText) ? urls : []
}

/** Whether every layer has a small copy. Only then may the full pictures be prepared before anybody asks for them. */
export function galleryItemSupportsAutomaticBitmap(
  item: GalleryPictureSource,
  services: GalleryImageServices,
): boolean {
  const paths = galleryItemImagePaths(item, 'detail')
  return paths.length > 0 && paths.every((path) => Boolean(services.resolveGalleryThumbnailUrl?.(path)))
}

/** Equal for two pages of entries that show the same pictures. */
export function galleryThumbnailItemsKey(items: readonly GalleryEntry[]): string {
  return items
    .map((item) =>
      [readId(item.entryId), nonBlankText(item.thumbnailImage), ...galleryItemImagePaths(item, 'detail')].join(
        '\u0001',
      ),
    )
    .join('\u0002')
}
