import { createContext, type RefObject, use, useEffect, useState } from 'react'

/** In shares of the viewport's height, above and below it. With more, a list would mount over three times what shows. */
const MARGIN = '50% 0px'

/** Tells the cells of one scrolling box when they come into view or close to it. */
export class ViewportWatch {
  private observer?: IntersectionObserver
  private readonly listeners = new Map<Element, (isNear: boolean) => void>()

  constructor(private readonly box: RefObject<Element | null>) {}

  watch(cell: Element, onChange: (isNear: boolean) => void): () => void {
    if (typeof IntersectionObserver === 'undefined') {
      onChange(true)
      return () => {}
    }
    this.observer ??= new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) this.listeners.get(target)?.(isIntersecting)
      },
      { root: this.box.current, rootMargin: MARGIN },
    )
    this.listeners.set(cell, onChange)
    this.observer.observe(cell)
    return () => {
      this.listeners.delete(cell)
      this.observer?.unobserve(cell)
      if (this.listeners.size > 0) return
      this.observer?.disconnect()
      this.observer = undefined
    }
  }
}

export const ViewportWatchContext = createContext<ViewportWatch | undefined>(undefined)

/** Whether a cell should hold its content. Always true outside a scrolling box. */
export function useNearViewport(cell: RefObject<Element | null>, isNearAtFirst: boolean): boolean {
  const viewport = use(ViewportWatchContext)
  const [isNear, setNear] = useState(isNearAtFirst)
  useEffect(() => {
    if (viewport && cell.current) return viewport.watch(cell.current, setNear)
  }, [viewport, cell])
  return !viewport || isNear
}
