import type { Rect, Size } from '@engine/base/coordinates'
import type { StageMaskRenderDefinition } from '@engine/types/stage-mask'
import { useState } from 'react'

/** Where one overlay is drawn, in the UI layer's design pixels. */
interface Sheet {
  /** Begins the ids of its elements, which are unique in the page. */
  idPrefix: string
  size: Size
  /** The layer with the plane's overscan around it. */
  region: Rect
}

export interface SheetProps {
  mask: StageMaskRenderDefinition
  sheet: Sheet
}

/** Follows the `image` elements that are given `imageProps`. Another address counts as not loaded until it is. */
export function useSheetImage(href: string | undefined, onFailure: () => void) {
  const [loadedHref, setLoadedHref] = useState<string>()
  const onLoad = () => setLoadedHref(href)
  const onError = () => {
    setLoadedHref(undefined)
    onFailure()
  }
  return { isLoaded: href !== undefined && loadedHref === href, imageProps: { href, onLoad, onError } }
}

export type SheetImage = ReturnType<typeof useSheetImage>
