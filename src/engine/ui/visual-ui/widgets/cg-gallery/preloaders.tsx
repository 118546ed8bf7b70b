import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useEffect, useEffectEvent, useMemo } from 'react'
import { usePageLook } from '../../contexts'
import { galleryImageRules, galleryImageServices } from '../gallery/image-rules'
import { galleryThumbnailItemsKey } from '../gallery/image-urls'
import { scheduleGalleryIdlePreload, scheduleGalleryThumbnailPreload } from '../gallery/images'
import { filteredGalleryItems, useMergedGalleryItems } from '../gallery/use-gallery-items'
import type { ControlProps } from '../widget'
import type { CGCell } from './cells'
import { readCGGallery } from './read-cg-gallery'

const MAX_THUMBNAILS = 48

/** Loads what the shown cells need: their small pictures soon, and a few full ones once the page is idle. */
export function useVisibleImagePreload(
  el: VisualUIElement,
  services: VisualUIRuntimeServices,
  visible: readonly CGCell[],
): void {
  const { detailMode } = galleryImageRules(el)
  useEffect(() => {
    if (services.mode !== 'runtime') return
    const cancelThumbnails = scheduleGalleryThumbnailPreload(visible.slice(0, MAX_THUMBNAILS), services)
    const cancelDetails =
      detailMode === 'legacy' ? undefined : scheduleGalleryIdlePreload(visible, services, detailMode === 'bitmap')
    return () => {
      cancelThumbnails()
      cancelDetails?.()
    }
  }, [services, visible, detailMode])
}

interface Props {
  /** The CG galleries of tabs that are not shown. */
  elements: readonly VisualUIElement[]
  services: VisualUIRuntimeServices
}

/** Draws nothing. A gallery whose tab is opened later finds the pictures of its first page loaded. */
export function VisualUICGGalleryHiddenTabPreloaders({ elements, services }: Props) {
  if (services.mode !== 'runtime') return null
  return elements.map((el) => <FirstPagePreloader key={el.id} el={el} services={services} />)
}

function FirstPagePreloader({ el, services }: ControlProps) {
  const look = usePageLook()
  const { sharedSource, slotSource, shape } = useMemo(() => readCGGallery(el, look), [el, look])
  const items = useMergedGalleryItems(services, sharedSource, slotSource, 'cg')
  const firstPage = filteredGalleryItems(el, items).slice(0, shape.cols * shape.rows)
  const imageServices = galleryImageServices(services, galleryImageRules(el))

  const preload = useEffectEvent(() => scheduleGalleryThumbnailPreload(firstPage, imageServices))
  const key = galleryThumbnailItemsKey(firstPage)
  // biome-ignore lint/correctness/useExhaustiveDependencies: these tell when there are other pictures to load.
  useEffect(() => preload(), [key, imageServices])
  return null
}
