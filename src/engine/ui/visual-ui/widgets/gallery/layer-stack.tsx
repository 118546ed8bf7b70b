import {
  type GalleryImageQuality,
  type GalleryPictureSource,
  galleryItemImagePaths,
  nonBlankText,
} from '@engine/content/gallery/image-paths'
import { type GalleryImageServices, resolvedGalleryImage } from './image-urls'
import { GalleryImage } from './picture'

export interface GalleryPictureProps {
  /** A gallery entry, or one scene of an album. */
  item: GalleryPictureSource
  services: GalleryImageServices
  alt?: string
  fit?: 'cover' | 'contain'
}

interface Props extends GalleryPictureProps {
  quality?: GalleryImageQuality
  loading?: 'lazy' | 'eager'
  fetchPriority?: 'high' | 'low' | 'auto'
}

/** The pictures of an entry, one over the other. */
export function GalleryLayerStack({ item, services, alt, fit, quality = 'thumbnail', ...hints }: Props) {
  const isDetail = quality === 'detail'
  const { loading = isDetail ? 'eager' : 'lazy', fetchPriority = isDetail ? 'high' : 'auto' } = hints
  const hasSmallCopies = !isDetail && !nonBlankText(item.thumbnailImage)

  const paths = galleryItemImagePaths(item, quality)
  const layers = (paths.length > 0 ? paths : ['']).map((path, index) => {
    const url = resolvedGalleryImage(services, path)
    const smallUrl = hasSmallCopies && path ? services.resolveGalleryThumbnailUrl?.(path) : undefined
    return (
      <GalleryImage
        // biome-ignore lint/suspicious/noArrayIndexKey: a picture may occur twice, and layers have no other identity.
        key={index}
        src={smallUrl || url}
        fallbackSrc={smallUrl ? url : undefined}
        alt={index === 0 ? alt : ''}
        {...{ fit, loading, fetchPriority }}
      />
    )
  })
  return layers.length === 1 ? layers[0] : <div className="vui-gallery-stack">{layers}</div>
}
