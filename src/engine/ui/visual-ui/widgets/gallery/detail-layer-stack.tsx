/*
 * Shows the full-size picture of an entry, either as plain image layers or by way of a prepared,
 * decoded copy. On the prepared path the URLs are retained and loaded through `pageGalleryImages`,
 * whose mode decides what is visible: a thumbnail or an empty labelled box while loading, then a
 * canvas or plain layers. That mode lives outside React, so each finished load asks for another
 * render to read it afresh.
 */
import { type ReactNode, useEffect, useMemo, useReducer } from 'react'
import { GalleryBitmapCanvas } from './bitmap-canvas'
import type { GalleryPreparedImageMode } from './image-pipeline'
import {
  galleryItemImageUrls,
  galleryItemLightweightThumbnailUrls,
  galleryItemSupportsAutomaticBitmap,
} from './image-urls'
import { pageGalleryImages } from './images'
import { GalleryLayerStack, type GalleryPictureProps } from './layer-stack'
import './gallery.css'

interface Props extends GalleryPictureProps {
  /**
   * "bitmap" shows the small copy until the picture is decoded, "legacy" plain image elements. "auto" is the first for
   * an entry with small copies.
   */
  optimization?: 'auto' | 'bitmap' | 'legacy'
}

/** The full-size picture of an entry. */
export function GalleryDetailLayerStack({ optimization = 'auto', ...picture }: Props) {
  // "legacy" fails both tests and so takes the plain path, whatever copies the entry has.
  const isPrepared =
    optimization === 'bitmap' ||
    (optimization === 'auto' && galleryItemSupportsAutomaticBitmap(picture.item, picture.services))
  if (isPrepared) return <PreparedDetailLayerStack {...picture} />
  return (
    <DetailMedia mode="legacy">
      <GalleryLayerStack {...picture} quality="detail" />
    </DetailMedia>
  )
}

/**
 * Marks the state on the element for styles and scripts. Anything but "loading" counts as ready,
 * the plain layers included.
 */
function DetailMedia({ mode, children }: { mode: GalleryPreparedImageMode | 'legacy'; children: ReactNode }) {
  return (
    <div
      className="vui-gallery-stack"
      data-visual-ui-gallery-detail-media=""
      data-visual-ui-gallery-detail-ready={mode !== 'loading'}
      data-visual-ui-gallery-detail-mode={mode}
    >
      {children}
    </div>
  )
}

function PreparedDetailLayerStack({ item, services, alt, fit }: GalleryPictureProps) {
  // The array must stay the same between renders, as the loading effect depends on it: a new one
  // each time would release and load the pictures again at every render.
  const urls = useMemo(() => galleryItemImageUrls(item, services, 'detail'), [item, services])
  const mode = usePreparedImageMode(urls)
  const isLoading = mode === 'loading'
  // Stays undefined outside the "bitmap" mode, so no canvas is mounted. In the "image" mode plain
  // layers at detail quality stand in for it.
  const images = useMemo(() => (mode === 'bitmap' ? pageGalleryImages.preparedImages(urls) : undefined), [mode, urls])
  // Decides what fills the wait: the small copy, fading out as the full picture fades in, or a box
  // that carries the `alt` text.
  const hasThumbnail = galleryItemLightweightThumbnailUrls(item, services).length > 0
  const picture = { item, services, alt, fit }
  return (
    <DetailMedia mode={mode}>
      {hasThumbnail && (
        <div className="vui-gallery-fade" style={{ opacity: isLoading ? 1 : 0 }} aria-hidden={!isLoading}>
          <GalleryLayerStack {...picture} loading="eager" fetchPriority="high" />
        </div>
      )}
      <div className="vui-gallery-fade" style={{ opacity: isLoading ? 0 : 1 }}>
        {images && <GalleryBitmapCanvas images={images} alt={alt} fit={fit} />}
        {mode === 'image' && <GalleryLayerStack {...picture} quality="detail" />}
      </div>
      {isLoading && !hasThumbnail && <div className="vui-gallery-picture-awaited" role="img" aria-label={alt} />}
    </DetailMedia>
  )
}

/** Loads the pictures and keeps them decoded while they are shown. */
function usePreparedImageMode(urls: readonly string[]): GalleryPreparedImageMode {
  // The count itself is never read; raising it makes the component render and ask for the mode
  // again.
  const [, renderAgain] = useReducer((count: number) => count + 1, 0)
  useEffect(() => {
    // Retained before the mode is checked, so that pictures which are already prepared are held as
    // well. Both ways out of the effect hand back the release.
    const release = pageGalleryImages.retainDetails(urls)
    if (pageGalleryImages.preparedMode(urls) !== 'loading') return release
    // Turned off by the cleanup, so a load that ends after the URLs changed or the component left
    // does not cause a render.
    let isShown = true
    for (const url of urls) {
      void pageGalleryImages.loadDetail(url, 'high').then(() => {
        if (isShown) renderAgain()
      })
    }
    return () => {
      isShown = false
      release()
    }
  }, [urls])
  return pageGalleryImages.preparedMode(urls)
}
