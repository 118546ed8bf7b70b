import type { WheelEvent } from 'react'

/** For `onWheel` of a row that may be longer than its box, which an ordinary mouse wheel would not move. */
export function scrollSideways({ currentTarget, deltaX, deltaY, shiftKey }: WheelEvent<HTMLElement>): void {
  // The browser itself moves the row by a sideways wheel, and by one that is turned with Shift.
  if (deltaX !== 0 || shiftKey) return
  const isRightToLeft = getComputedStyle(currentTarget).direction === 'rtl'
  currentTarget.scrollLeft += isRightToLeft ? -deltaY : deltaY
}
