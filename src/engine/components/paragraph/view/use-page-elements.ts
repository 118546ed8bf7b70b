import type { ParagraphFollowMode } from '@engine/types/paragraph'
import { alignParagraphFollowTarget } from '@engine/ui/visual-ui/styles/paragraph-follow'
import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { ParagraphRowElements, QEVParagraphController } from '../paragraph-controller'

interface PageElements {
  backdrop: RefObject<HTMLDivElement | null>
  viewport: RefObject<HTMLDivElement | null>
  content: RefObject<HTMLDivElement | null>
}

/** Hands the page to the controller, which fades and types into it. */
export function usePageElements(
  controller: QEVParagraphController,
  drawn: { rowCount: number; isPaired: boolean },
): PageElements {
  const elements = {
    backdrop: useRef<HTMLDivElement>(null),
    viewport: useRef<HTMLDivElement>(null),
    content: useRef<HTMLDivElement>(null),
  }
  const { backdrop, content } = elements

  // biome-ignore lint/correctness/useExhaustiveDependencies: these two decide which elements there are
  useLayoutEffect(() => {
    if (!backdrop.current || !content.current) return undefined
    const rows = rowElements(content.current)
    controller.notifyParagraphElementsCommitted({ backdrop: backdrop.current, content: content.current, rows })
    return () => controller.notifyParagraphElementsCommitted(null)
  }, [controller, backdrop, content, drawn.rowCount, drawn.isPaired])
  return elements
}

function rowElements(content: HTMLElement): ParagraphRowElements[] {
  return [...content.querySelectorAll<HTMLElement>('[data-paragraph-row]')].flatMap((row) => {
    const text = row.querySelector<HTMLElement>('[data-paragraph-content]')
    return text ? { row, text, effects: row.querySelector<HTMLElement>('[data-paragraph-text-paint-effects]') } : []
  })
}

interface FollowedRow {
  texts: readonly string[]
  activeIndex: number
  followMode: ParagraphFollowMode
  look: unknown
}

/** Keeps the current row in sight. The observer reports once at the start, and reads a layout that is done. */
export function useFollowedRow(
  { viewport, content }: PageElements,
  { texts, activeIndex, followMode, look }: FollowedRow,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page may take over the rows of one that is fading out
  useLayoutEffect(() => {
    if (viewport.current) viewport.current.scrollTop = 0
  }, [viewport, texts])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another look may move the row without resizing it
  useLayoutEffect(() => {
    const clip = viewport.current
    const group = content.current
    const row = group?.children[activeIndex]
    if (!clip || !group || !(row instanceof HTMLElement)) return undefined
    const elements = { viewport: clip, content: group, row }
    const observer = new ResizeObserver(() => {
      alignParagraphFollowTarget(elements, followMode)
      const beginsWithRow = Math.abs(row.offsetTop - clip.scrollTop) <= 1
      clip.toggleAttribute('data-paragraph-fades-above', clip.scrollTop > 0 && !beginsWithRow)
    })
    observer.observe(clip)
    observer.observe(row)
    return () => observer.disconnect()
  }, [viewport, content, activeIndex, followMode, look])
}
