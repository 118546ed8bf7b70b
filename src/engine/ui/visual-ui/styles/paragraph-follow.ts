import type { ParagraphFollowMode } from '@engine/types/paragraph'

interface ParagraphFollowElements {
  /** Clips the content and is scrolled by script alone. */
  viewport: Pick<HTMLElement, 'clientHeight' | 'scrollTop'>
  content: { style: Pick<CSSStyleDeclaration, 'paddingBottom'> }
  /** Its offset counts from the top of the viewport's content. */
  row: Pick<HTMLElement, 'offsetTop' | 'offsetHeight'>
}

/** Share of the free height that stands above the row. The content gets the rest as padding, for its last row. */
const SLACK_BELOW: Record<ParagraphFollowMode, number> = { top: 1, center: 0.5, overflow: 0 }

export function alignParagraphFollowTarget(
  { viewport, content, row }: ParagraphFollowElements,
  followMode: ParagraphFollowMode,
): void {
  const { clientHeight: height, scrollTop } = viewport
  if (height <= 0) return
  const top = row.offsetTop
  const rowHeight = row.offsetHeight
  const slack = Math.max(0, height - rowHeight)
  content.style.paddingBottom = `${slack * SLACK_BELOW[followMode]}px`

  const target = Math.max(0, followTarget())
  if (target !== scrollTop) viewport.scrollTop = target

  function followTarget(): number {
    if (followMode === 'top') return top
    if (followMode === 'center') return top - slack / 2
    const toShowEnd = top + rowHeight - height
    if (rowHeight > height) return toShowEnd
    if (top < scrollTop) return top
    return Math.max(scrollTop, toShowEnd)
  }
}
