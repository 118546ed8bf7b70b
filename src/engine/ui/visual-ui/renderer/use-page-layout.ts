/*
 * Works out the size and scale of a page, either from a fixed scale or from the root element,
 * whose size is measured and then observed.
 */
import type { Size } from '@engine/base/coordinates'
import { type RefObject, useLayoutEffect, useMemo, useState } from 'react'
import { computeVisualUIScale, type PageLayout } from './layout'

/** Fits the canvas into the root box. Returns undefined while that box has no size. */
export function usePageLayout(
  rootRef: RefObject<HTMLElement | null>,
  canvas: Size,
  fixedScale: number | undefined,
): PageLayout | undefined {
  // Kept as two numbers, because setting an equal number causes no new render and the memoized
  // layout keeps its identity.
  const [width, setWidth] = useState(0)
  const [height, setHeight] = useState(0)

  useLayoutEffect(() => {
    const root = rootRef.current
    if (!root || fixedScale) return
    const measure = () => {
      setWidth(root.clientWidth)
      setHeight(root.clientHeight)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(root)
    return () => observer.disconnect()
  }, [rootRef, fixedScale])

  return useMemo(() => {
    // A canvas of 1280 by 720 at a fixed scale of 0.5 gives a host of 640 by 360. A fixed scale of
    // 0 counts as none.
    const host = fixedScale
      ? { width: canvas.width * fixedScale, height: canvas.height * fixedScale }
      : { width, height }
    if (host.width <= 0 || host.height <= 0) return undefined
    return { canvas, host, scale: fixedScale || computeVisualUIScale(canvas, host) }
  }, [canvas, fixedScale, width, height])
}
