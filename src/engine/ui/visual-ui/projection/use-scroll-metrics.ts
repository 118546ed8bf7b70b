import { clamp } from '@engine/base/numbers'
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react'
import { EMPTY_METRICS, maxScrollOf, type VisualUISmartScrollbarMetrics } from './scrollbar-geometry'

/** Follows a scrolling box. A new `contentKey` says that the box has other children to watch. */
export function useScrollMetrics(boxRef: RefObject<HTMLElement | null>, contentKey: string) {
  const [metrics, setMetrics] = useState(EMPTY_METRICS)
  const latest = useRef(metrics)

  const measure = useCallback(() => {
    const read = boxRef.current ? metricsOf(boxRef.current) : EMPTY_METRICS
    if (isSameMetrics(read, latest.current)) return
    latest.current = read
    setMetrics(read)
  }, [boxRef])

  // Not a layout effect: the reference of a box that encloses or follows the scrollbar is not set by then.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `contentKey` stands for the children of the box.
  useEffect(() => {
    measure()
    const box = boxRef.current
    if (!box) return
    box.addEventListener('scroll', measure, { passive: true })
    const observer = typeof ResizeObserver === 'undefined' ? undefined : new ResizeObserver(measure)
    for (const watched of [box, ...box.children]) observer?.observe(watched)
    return () => {
      box.removeEventListener('scroll', measure)
      observer?.disconnect()
    }
  }, [boxRef, contentKey, measure])

  /** `target` is given the metrics of this moment, so that steps between two renders add up. */
  const scrollTo = useCallback(
    (target: (now: VisualUISmartScrollbarMetrics) => number) => {
      const box = boxRef.current
      if (!box) return
      const now = metricsOf(box)
      box.scrollTop = clamp(target(now), 0, maxScrollOf(now))
      measure()
    },
    [boxRef, measure],
  )
  return { metrics, scrollTo }
}

function metricsOf({ clientHeight, scrollHeight, scrollTop }: HTMLElement): VisualUISmartScrollbarMetrics {
  // A box that is pulled past its start reports a negative position.
  return { clientHeight, scrollHeight, scrollTop: Math.max(0, scrollTop) }
}

function isSameMetrics(a: VisualUISmartScrollbarMetrics, b: VisualUISmartScrollbarMetrics): boolean {
  return a.clientHeight === b.clientHeight && a.scrollHeight === b.scrollHeight && a.scrollTop === b.scrollTop
}
