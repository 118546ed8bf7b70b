import { type RefObject, use, useLayoutEffect, useState } from 'react'
import { VisualUIAssetsReadyContext } from '../../contexts'
import { FLOW_PADDING_PX } from './flow'

/** Tells at which ends of a menu there are options that only scrolling brings into view. */
export function useHiddenOptions(menuRef: RefObject<HTMLElement | null>) {
  const [before, setBefore] = useState(false)
  const [after, setAfter] = useState(false)

  function measure(): void {
    const menu = menuRef.current
    const [first, last] = [menu?.firstElementChild, menu?.lastElementChild]
    if (!menu || !(first instanceof HTMLElement) || !(last instanceof HTMLElement)) return
    const isHorizontal = menu.ariaOrientation === 'horizontal'
    const start = isHorizontal ? menu.scrollLeft : menu.scrollTop
    const end = start + (isHorizontal ? menu.clientWidth : menu.clientHeight)
    const firstStart = isHorizontal ? first.offsetLeft : first.offsetTop
    const lastEnd = isHorizontal ? last.offsetLeft + last.offsetWidth : last.offsetTop + last.offsetHeight
    setBefore(firstStart < start - FLOW_PADDING_PX)
    setAfter(lastEnd > end + FLOW_PADDING_PX)
  }

  // The options never change while the menu is mounted, but their size does when the page's fonts come.
  const assetsReady = use(VisualUIAssetsReadyContext)
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolling measures again
  useLayoutEffect(measure, [assetsReady])
  return { before, after, measure }
}
