/*
 * Derives what a CG gallery shows from the element, the page look and the runtime services. The
 * settings lead to the entries, the entries and the chosen character to the cells, and the wanted
 * page picks the visible cells, whose images are then preloaded. Another list resets the page, the
 * opened picture and the scroll position. Opening a card warms its pictures where the image rules
 * allow it and remembers the card, so that the focus can go back there.
 */
import type { VisualUIElement } from '@engine/types/visual-ui'
import type { VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { usePageLook } from '../../contexts'
import { galleryImageRules, galleryImageServices } from '../gallery/image-rules'
import { galleryItemSupportsAutomaticBitmap } from '../gallery/image-urls'
import { warmGalleryDetail } from '../gallery/images'
import { galleryPageOfCells } from '../gallery-grid/cells'
import { useVisualUIInterfaceTranslator } from '../use-interface-translator'
import { type CGCell, cgGalleryCells, useCGEntries } from './cells'
import { type CGCharacterOption, cgCharacterTabOptions } from './character-options'
import { useVisibleImagePreload } from './preloaders'
import { readCGGallery } from './read-cg-gallery'
import { useCharacterFilter } from './use-character-filter'

interface Opened {
  item: CGCell
  /** The card, which gets the focus back. */
  opener: HTMLElement
}

/**
 * One shared array keeps the same identity on every render of a gallery without tabs.
 */
const NO_TABS: readonly CGCharacterOption[] = []

/** What a CG gallery shows and does, whatever layout draws its cells. */
export function useCGGalleryState(el: VisualUIElement, services: VisualUIRuntimeServices) {
  const look = usePageLook()
  const gallery = useMemo(() => readCGGallery(el, look), [el, look])
  const imageServices = galleryImageServices(services, galleryImageRules(el))

  const entries = useCGEntries(gallery, services)
  const translate = useVisualUIInterfaceTranslator(services)
  const characterTabs = useMemo(
    () => (gallery.showsCharacterTabs ? cgCharacterTabOptions(el.props ?? {}, entries, translate) : NO_TABS),
    [el, gallery, entries, translate],
  )
  const [character, chooseCharacter] = useCharacterFilter(services)
  const cells = useMemo(() => cgGalleryCells(el, gallery, entries, character), [el, gallery, entries, character])

  const scrollRef = useRef<HTMLDivElement>(null)
  const [wantedPage, showPage] = useState(0)
  const [opened, setOpened] = useState<Opened>()
  // The NUL between the parts keeps them apart: without it, "a" and "bc" would give the same key
  // as "ab" and "c".
  const listKey = [character, gallery.sharedSource, gallery.slotSource].join('\0')
  const [shownList, setShownList] = useState(listKey)
  // React runs the hook again at once when state is set during a render, so the old page or
  // picture is not painted with the new list. The comparison ends the loop, because the second run
  // finds both keys equal.
  if (shownList !== listKey) {
    setShownList(listKey)
    showPage(0)
    setOpened(undefined)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list starts at its top.
  useLayoutEffect(() => {
    if (scrollRef.current) scrollRef.current.scrollTop = 0
  }, [listKey])

  const page = useMemo(() => galleryPageOfCells(cells, gallery.shape, wantedPage), [cells, gallery, wantedPage])
  useVisibleImagePreload(el, imageServices, page.visible)

  /** Loads the full pictures of an entry that the player is about to open. */
  const warm = useCallback(
    (item: CGCell) => {
      const { detailMode } = galleryImageRules(el)
      const isPrepared =
        detailMode === 'bitmap' || (detailMode === 'auto' && galleryItemSupportsAutomaticBitmap(item, imageServices))
      if (isPrepared) warmGalleryDetail(item, imageServices)
    },
    [el, imageServices],
  )
  const open = useCallback(
    (item: CGCell, opener: HTMLElement) => {
      // Warming comes first, so that loading starts before the detail view is rendered.
      warm(item)
      setOpened({ item, opener })
    },
    [warm],
  )
  const close = useCallback(() => setOpened(undefined), [])

  return {
    ...{ gallery, imageServices, entries, cells, page, showPage, scrollRef },
    ...{ characterTabs, character, chooseCharacter, opened, open, close, warm },
  }
}
