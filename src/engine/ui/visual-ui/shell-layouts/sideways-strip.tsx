import type { ReactNode, WheelEvent } from 'react'

interface Props {
  className: string
  scrollMode: boolean
  children: ReactNode
}

/** A row that may be longer than its box. An ordinary mouse wheel moves it too. */
export function SidewaysStrip({ className, scrollMode, children }: Props) {
  function followWheel({ currentTarget, deltaX, deltaY, shiftKey }: WheelEvent<HTMLElement>): void {
    if (deltaX === 0 && !shiftKey) currentTarget.scrollLeft += deltaY
  }
  return (
    <div className={className} data-visual-ui-scroll-container={scrollMode || undefined} onWheel={followWheel}>
      {children}
    </div>
  )
}
