import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react'

/** The boxes that cut off what reaches beyond them. */
const CLIPPING_BOX_SELECTOR = '.vui-group-scroll, [data-visual-ui-root]'

interface Options {
  isOpen: boolean
  /** Design pixels between the trigger and the list. */
  gap: number
  rowHeight: number
}

/**
 * The style that keeps an open list within reach, or undefined while it fits below its trigger. A list that would be
 * cut off opens to the side with more room, and scrolls if that is still too little.
 */
export function useListPlacement(listRef: RefObject<HTMLElement | null>, { isOpen, gap, rowHeight }: Options) {
  const [placement, setPlacement] = useState<CSSProperties>()
  useLayoutEffect(() => {
    const list = listRef.current
    const trigger = list?.parentElement?.getBoundingClientRect()
    const bounds = list?.closest(CLIPPING_BOX_SELECTOR)?.getBoundingClientRect()
    if (!isOpen || !list || !trigger || !bounds) return

    const scale = list.getBoundingClientRect().height / list.offsetHeight
    if (!(scale > 0)) return
    const below = (bounds.bottom - trigger.bottom) / scale - gap
    const above = (trigger.top - bounds.top) / scale - gap
    if (list.offsetHeight <= below) return
    setPlacement({
      maxHeight: Math.max(rowHeight, above, below),
      ...(above > below && { top: 'auto', bottom: '100%', marginBottom: gap }),
    })
    return () => setPlacement(undefined)
  }, [listRef, isOpen, gap, rowHeight])
  return placement
}
