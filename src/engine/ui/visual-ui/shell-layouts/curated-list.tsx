import type { ReactNode } from 'react'

interface Props {
  cols: number
  rows: number
  scrollMode: boolean
  children: ReactNode
}

export function CuratedList({ cols, rows, scrollMode, children }: Props) {
  const rowHeights = scrollMode
    ? { gridAutoRows: `calc((100% - ${(rows - 1) * 2.1}cqw) / ${rows})` }
    : { gridTemplateRows: `repeat(${rows}, minmax(0, 1fr))` }
  return (
    <div
      className={`curated-list ${scrollMode ? 'curated-scrolling' : ''}`}
      data-visual-ui-scroll-container={scrollMode || undefined}
      style={{ gridTemplateColumns: `repeat(${cols}, minmax(0, 1fr))`, ...rowHeights }}
    >
      {children}
    </div>
  )
}
