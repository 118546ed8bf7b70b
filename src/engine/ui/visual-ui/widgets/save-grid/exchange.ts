// Two save slots change places. Copies travel while the real boxes are only hidden, so nothing is laid out again.
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { SLOT_ID_ATTRIBUTE } from './slots'

const ARCHIVE_MOVE_ANIMATION_MS = 220

/**
 * Filling forwards holds both copies at their destinations after the animation ends, until
 * `cleanup` removes them.
 */
const TIMING: KeyframeAnimationOptions = {
  duration: ARCHIVE_MOVE_ANIMATION_MS,
  easing: 'cubic-bezier(.2, .8, .2, 1)',
  fill: 'forwards',
}
/** The opacity of a held card, from which its copy starts. */
const HELD_OPACITY = 0.76

export interface ArchiveExchangeTransition {
  /** Never rejects. */
  finished: Promise<unknown>
  /** May be called more than once. */
  cleanup(): void
}

/** Returns undefined when there is nothing to animate. */
export function startArchiveExchangeTransition(
  root: HTMLElement,
  source: HTMLElement,
  target: HTMLElement,
): ArchiveExchangeTransition | undefined {
  // Callers must be ready for undefined: reduced motion, or an environment without the Web
  // Animations API, means the exchange happens without a transition.
  if (prefersReducedMotion() || typeof source.animate !== 'function') return undefined

  // The page is scaled as a whole, and the copies are placed in the root's own pixels.
  const rootRect = root.getBoundingClientRect()
  // Screen pixels per pixel of the root. A root 1000 wide that shows at 500 gives 0.5, so a
  // distance of 100 on screen becomes 200 in the root's pixels. A root without a width falls back
  // to 1, which avoids dividing by zero.
  const scaleX = (root.offsetWidth && rootRect.width / root.offsetWidth) || 1
  const scaleY = (root.offsetHeight && rootRect.height / root.offsetHeight) || 1
  const sourceRect = source.getBoundingClientRect()
  const targetRect = target.getBoundingClientRect()
  const x = (targetRect.left - sourceRect.left) / scaleX
  const y = (targetRect.top - sourceRect.top) / scaleY
  if (x === 0 && y === 0) return undefined

  // The copies have to be taken before `hide` runs below, or they would inherit the inline
  // `visibility: hidden` and stay invisible.
  const sourceCopy = createArchiveExchangeSnapshot(source, sourceRect, rootRect, scaleX, scaleY, 'source')
  const targetCopy = createArchiveExchangeSnapshot(target, targetRect, rootRect, scaleX, scaleY, 'target')
  const layer = document.createElement('div')
  layer.className = 'vui-save-exchange-layer'
  layer.setAttribute('data-visual-ui-save-exchange-layer', '')
  layer.append(sourceCopy, targetCopy)
  root.append(layer)

  // Both cells are hidden while this list is built, and each entry is the step that reverses one
  // change.
  const undo = [() => layer.remove(), hide(source), hide(target)]
  const cleanup = () => {
    // `splice(0)` empties the list as it hands out the steps, so a second call finds nothing to
    // do.
    for (const step of undo.splice(0)) step()
  }
  function travel(copy: HTMLElement, direction: number, startOpacity: number): Promise<unknown> {
    // Both copies cover the same distance: the source with direction 1 and the target with -1.
    // With x = 200 the source moves 200px right and the target 200px left.
    const transform = ['translate3d(0, 0, 0)', `translate3d(${x * direction}px, ${y * direction}px, 0)`]
    const animation = copy.animate({ transform, opacity: [startOpacity, 1] }, TIMING)
    undo.push(() => animation.cancel())
    // Cancelling an animation rejects its `finished` promise. Swallowing that here keeps the
    // combined promise from rejecting when `cleanup` interrupts the movement.
    return animation.finished.catch(() => {})
  }

  try {
    return { finished: Promise.all([travel(sourceCopy, 1, HELD_OPACITY), travel(targetCopy, -1, 1)]), cleanup }
  } catch {
    // If `animate` throws, the layer is already in the page and the cells are hidden, so both have
    // to be undone before returning.
    cleanup()
    return undefined
  }
}

function createArchiveExchangeSnapshot(
  cell: HTMLElement,
  cellRect: DOMRect,
  rootRect: DOMRect,
  scaleX: number,
  scaleY: number,
  role: 'source' | 'target',
): HTMLElement {
  // A deep import copies markup and attributes but not event listeners.
  const copy = document.importNode(cell, true)
  // Removes the ids from the copy and its descendants, so that lookups by id or slot still find
  // only the real cell.
  for (const part of [copy, ...copy.querySelectorAll('*')]) {
    part.removeAttribute('id')
    part.removeAttribute(SLOT_ID_ATTRIBUTE)
  }
  copy.inert = true
  copy.setAttribute('aria-hidden', 'true')
  copy.setAttribute('data-visual-ui-save-exchange-snapshot', role)
  copy.classList.add('vui-save-exchange-snapshot', 'vui-save-shadowless')
  // Positions are relative to the root and divided by the scale, matching the coordinates the
  // movement uses. The source copy lies above the target copy where their paths cross.
  Object.assign(copy.style, {
    position: 'absolute',
    left: `${(cellRect.left - rootRect.left) / scaleX}px`,
    top: `${(cellRect.top - rootRect.top) / scaleY}px`,
    width: `${cellRect.width / scaleX}px`,
    height: `${cellRect.height / scaleY}px`,
    zIndex: role === 'source' ? '2' : '1',
  })
  return copy
}

/**
 * Hidden visibility keeps the cell's space in the layout, which `display: none` would not. The
 * earlier inline value is remembered and put back, even if it was empty.
 */
function hide({ style }: HTMLElement): () => void {
  const { visibility } = style
  style.visibility = 'hidden'
  return () => {
    style.visibility = visibility
  }
}
