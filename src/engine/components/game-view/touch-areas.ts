import { focusEngineElement } from '@engine/application/input/focus'
import { CONTROL_SELECTOR, HYPERLINK_SELECTOR } from '@engine/application/input/page-input'
import type { Point } from '@engine/base/coordinates'
import { isTouch } from '@engine/base/gestures'
import { clamp } from '@engine/base/numbers'
import { FOCUSABLE_SELECTOR } from '../ui/modal-focus'

/** What a finger hits without aiming, in CSS pixels. Controls are drawn smaller, above all on a phone. */
const FINGER_PX = 44
/** The right and the lower edge of a box lie outside of it. */
const EDGE_PX = 1

/** These keep the presses that fall on them too, but reach no further: a finger beside them reads or scrolls. */
const EXACT_SELECTOR = `select, [role="scrollbar"], ${HYPERLINK_SELECTOR}`

const PRESS_EVENTS = ['pointerdown', 'pointerup', 'pointercancel', 'mousedown', 'mouseup', 'click'] as const

interface Landing {
  control: Element
  /** The part of the control that the press reaches. */
  part: Element
}

/**
 * Lets a touch that misses a small control by a little press the nearest one, as if it had landed there. Nothing is
 * laid over the page, so looks, layout and scrolling stay as they are. Returns the remover.
 */
export function widenTouchAreas(root: HTMLElement): () => void {
  let landing: Landing | undefined
  let isResending = false

  function onPress(event: PointerEvent | MouseEvent): void {
    if (isResending || !isOfFirstFinger(event)) return
    if (event.type === 'pointerdown') landing = isTouch(event) ? findLanding(root, event) : undefined
    if (!landing) return
    const { control, part } = landing
    if (event.type === 'click' || event.type === 'pointercancel') landing = undefined
    // A slider captures the pointer, and then gets the rest by itself.
    if (event.target instanceof Node && control.contains(event.target)) return

    event.stopImmediatePropagation()
    if (event.type === 'click' && part.closest(':disabled')) return
    isResending = true
    const isAccepted = part.dispatchEvent(copyOf(event))
    isResending = false
    if (event.type === 'mousedown') {
      event.preventDefault()
      if (isAccepted) focusEngineElement(part.closest<HTMLElement>(FOCUSABLE_SELECTOR))
    } else if (!isAccepted) event.preventDefault()
  }

  // The browser reads `touch-action` where the finger is, and would scroll the page instead of moving the slider.
  function onTouchMove(event: TouchEvent): void {
    if (landing && event.cancelable && getComputedStyle(landing.control).touchAction === 'none') event.preventDefault()
  }

  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  for (const type of PRESS_EVENTS) window.addEventListener(type, onPress, options)
  window.addEventListener('touchmove', onTouchMove, { ...options, passive: false })
  return () => listening.abort()
}

/** Only the first finger presses. A key or a script that clicks a control does so without a count of clicks. */
function isOfFirstFinger(event: PointerEvent | MouseEvent): boolean {
  if (event.type === 'click') return event.detail > 0
  return !(event instanceof PointerEvent) || event.isPrimary
}

function copyOf(event: PointerEvent | MouseEvent): Event {
  return event instanceof PointerEvent ? new PointerEvent(event.type, event) : new MouseEvent(event.type, event)
}

/** Undefined where the press shall stay: on a control, or out of reach of all others. */
function findLanding(root: HTMLElement, { target, clientX: x, clientY: y }: MouseEvent): Landing | undefined {
  // The margins around the game count, since controls at its edge have no room on the other side.
  if (!(target instanceof Element) || !(root.contains(target) || target.contains(root))) return undefined
  const pressed = target.closest(`${CONTROL_SELECTOR}, ${EXACT_SELECTOR}`)?.getBoundingClientRect()

  const near: { control: Element; box: DOMRect; distance: number }[] = []
  for (const control of root.querySelectorAll(CONTROL_SELECTOR)) {
    const box = control.getBoundingClientRect()
    if (!isWithinReach(box, x, y) || control.contains(target)) continue
    if (control.checkVisibility?.({ checkOpacity: true }) === false) continue
    // Of a save slot, the button that deletes it takes the corner around it. Neighbours take nothing from each other.
    if (pressed && !encloses(pressed, box)) continue
    const nearest = nearestPoint(box, x, y)
    near.push({ control, box, distance: Math.hypot(x - nearest.x, y - nearest.y) })
  }
  near.sort((a, b) => a.distance - b.distance)
  for (const { control, box } of near) {
    const part = partAt(control, nearestPoint(box, x, y)) ?? partAt(control, centerOf(box))
    if (part) return { control, part }
  }
  return undefined
}

function isWithinReach(box: DOMRect, x: number, y: number): boolean {
  return (
    isInSpan(x, box.left, box.right, document.documentElement.clientWidth) &&
    isInSpan(y, box.top, box.bottom, document.documentElement.clientHeight)
  )
}

/** Whether a finger at the place means the control from `start` to `end`. At the edge of the screen all room is inside. */
function isInSpan(place: number, start: number, end: number, screenSize: number): boolean {
  if (end <= start) return false
  const size = Math.max(end - start, FINGER_PX)
  const first = clamp((start + end - size) / 2, Math.min(0, start), Math.max(screenSize, end) - size)
  return place >= first && place <= first + size
}

function encloses(outer: DOMRect, inner: DOMRect): boolean {
  return (
    inner.left >= outer.left && inner.right <= outer.right && inner.top >= outer.top && inner.bottom <= outer.bottom
  )
}

const centerOf = ({ left, right, top, bottom }: DOMRect) => ({ x: (left + right) / 2, y: (top + bottom) / 2 })

function nearestPoint(box: DOMRect, x: number, y: number) {
  const [insetX, insetY] = [Math.min(EDGE_PX, box.width / 2), Math.min(EDGE_PX, box.height / 2)]
  return {
    x: clamp(x, box.left + insetX, box.right - insetX),
    y: clamp(y, box.top + insetY, box.bottom - insetY),
  }
}

/** Undefined where the control is covered, cut off, or takes no presses. */
function partAt(control: Element, { x, y }: Point): Element | undefined {
  const part = document.elementFromPoint(x, y)
  return part && control.contains(part) ? part : undefined
}
