// What a card does under the pointer. It all writes styles directly, and causes no render.
import type { DOMAttributes } from 'react'
import type { CardTilt, SaveGrid } from './read-save-grid'

const TEXT_SCROLL_ID = 'vui-save-text-scroll'
const TEXT_SCROLL_DELAY_MS = 600
const SCROLLING_ROLES = [
  { role: 'slot-text', axis: 'Y', pixelsPerSecond: 25, extraPx: 10 },
  { role: 'slot-title', axis: 'X', pixelsPerSecond: 20, extraPx: 0 },
] as const

/** Read by the cell's style sheet, where the marks of a drag can win over it. */
const TILT_PROPERTY = '--vui-save-tilt'

type HoverHandlers = Pick<DOMAttributes<HTMLElement>, 'onMouseEnter' | 'onMouseMove' | 'onMouseLeave'>

/**
 * A handler left undefined costs nothing on a grid without that effect. Leaving undoes just what
 * the enabled effects set, so styles and animations from elsewhere stay.
 */
export function cardHoverHandlers({ tilt, scrollsTextOnHover }: SaveGrid): HoverHandlers {
  return {
    onMouseEnter: scrollsTextOnHover ? ({ currentTarget }) => scrollOverflowingText(currentTarget) : undefined,
    onMouseMove: tilt && (({ currentTarget, clientX, clientY }) => tiltCard(currentTarget, clientX, clientY, tilt)),
    onMouseLeave({ currentTarget }) {
      if (tilt) currentTarget.style.removeProperty(TILT_PROPERTY)
      if (scrollsTextOnHover) stopScrollingText(currentTarget)
    },
  }
}

function tiltCard(cell: HTMLElement, x: number, y: number, { degrees, scale, perspectivePx }: CardTilt): void {
  const { left, top, width, height } = cell.getBoundingClientRect()
  // Both values run from -1 to 1 with 0 at the centre. On a cell 200 px wide, a pointer 150 px
  // from the left gives aboutY = 150 / 100 - 1 = 0.5, so 10 degrees becomes rotateY(5deg). The
  // vertical value is reversed: the top edge gives 1.
  const aboutX = 1 - (y - top) / (height / 2)
  const aboutY = (x - left) / (width / 2) - 1
  // A held card is sent the moves of a pointer that has left it.
  if (Math.abs(aboutX) > 1 || Math.abs(aboutY) > 1) return void cell.style.removeProperty(TILT_PROPERTY)
  const rotation = `rotateX(${aboutX * degrees}deg) rotateY(${aboutY * degrees}deg)`
  cell.style.setProperty(TILT_PROPERTY, `perspective(${perspectivePx}px) ${rotation} scale(${scale})`)
}

function scrollOverflowingText(cell: HTMLElement): void {
  for (const { role, axis, pixelsPerSecond, extraPx } of SCROLLING_ROLES) {
    const box = cell.querySelector(`[data-visual-ui-template-role="${role}"]`)
    const paint = box?.querySelector('[data-visual-ui-text-paint-stack], [data-visual-ui-text-paint]')
    if (!box || !paint) continue
    // Text that fits gives zero or less and stays still.
    const overflowPx = axis === 'Y' ? paint.scrollHeight - box.clientHeight : paint.scrollWidth - box.clientWidth
    if (overflowPx <= 0) continue
    const distance = overflowPx + extraPx
    // Text that overflows by 40 px on the Y axis travels 50 px with the extra, which takes 2000 ms
    // at 25 px per second, after the delay. The forwards fill holds the end of the text in view
    // until the animation is cancelled.
    paint.animate(
      { transform: [`translate${axis}(0)`, `translate${axis}(${-distance}px)`] },
      {
        id: TEXT_SCROLL_ID,
        duration: (distance * 1000) / pixelsPerSecond,
        delay: TEXT_SCROLL_DELAY_MS,
        fill: 'forwards',
      },
    )
  }
}

/**
 * The id tells these animations from others running inside the cell. Cancelling also drops the
 * forwards fill, so the text jumps back to its start.
 */
function stopScrollingText(cell: HTMLElement): void {
  for (const animation of cell.getAnimations({ subtree: true })) if (animation.id === TEXT_SCROLL_ID) animation.cancel()
}
