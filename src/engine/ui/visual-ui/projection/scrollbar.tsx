/*
 * Draws a vertical scrollbar from template elements and turns pointer, wheel and key input into
 * scroll positions. `useScrollMetrics` supplies the measurements of the box, from which the thumb
 * is sized and placed. Every input goes back through `scrollTo`, which clamps the target to the
 * range of the box and measures again; changed metrics then render the bar with its thumb moved.
 * So the handlers neither move the thumb nor check limits themselves.
 */
import { ownValue } from '@engine/base/records'
import { KEEPS_INPUT_ATTRIBUTE } from '@engine/types/input'
import type { VisualUIElement } from '@engine/types/visual-ui'
import { type KeyboardEvent, type PointerEvent, type ReactNode, type RefObject, useCallback, useRef } from 'react'
import type { TemplateCanvas } from '../templates/trees/part'
import { visualUISmartTemplateProjectionKeys } from './keys'
import { visualUISmartTemplateElementStyle } from './placement'
import {
  findTrackAndThumb,
  materializeVisualUISmartScrollbar,
  maxScrollOf,
  type RoleReader,
  THUMB_ROLE,
  TRACK_ROLE,
  type VisualUISmartScrollbarMetrics,
} from './scrollbar-geometry'
import { useScrollMetrics } from './use-scroll-metrics'
import './scrollbar.css'

/** For a scrolling box that has a smart scrollbar: hides the box's own. */
export const visualUISmartScrollbarViewportClass = 'vui-scrollbar-viewport'

const MIN_WIDTH_PX = 8
const ARROW_STEP_PX = 40
/** Rounding alone can make content this much taller than its box. */
const ROUNDING_PX = 1
const PRIMARY_BUTTON = 0

/**
 * Targets may lie outside the range, since `scrollTo` clamps them: ArrowUp at 10 asks for -30 and
 * arrives at 0.
 */
const TARGET_BY_KEY: Readonly<Record<string, (now: VisualUISmartScrollbarMetrics) => number>> = {
  ArrowUp: ({ scrollTop }) => scrollTop - ARROW_STEP_PX,
  ArrowDown: ({ scrollTop }) => scrollTop + ARROW_STEP_PX,
  PageUp: ({ scrollTop, clientHeight }) => scrollTop - clientHeight,
  PageDown: ({ scrollTop, clientHeight }) => scrollTop + clientHeight,
  Home: () => 0,
  End: maxScrollOf,
}

interface Props {
  scrollElementRef: RefObject<HTMLElement | null>
  /** Changes with the children of the scrolling box. */
  contentKey: string
  elements: readonly VisualUIElement[]
  /**
   * The coordinate space of the elements' rects. The height of the bar on screen stands for
   * `canvas.height`.
   */
  canvas: TemplateCanvas
  roleOf: RoleReader
  renderTemplateElement(element: VisualUIElement): ReactNode
  ariaLabel: string
}

/** Drawn from a template, beside its scrolling box in a flex row. Draws nothing while the content fits. */
export function VisualUISmartScrollbar(props: Props) {
  const { canvas, roleOf } = props
  const { metrics, scrollTo } = useScrollMetrics(props.scrollElementRef, props.contentKey)
  // A ref, because following a drag needs no render of its own; the scrolling brings that about.
  const drag = useRef<{ pointerId: number; startY: number; startScrollTop: number }>(undefined)

  // React's own wheel listener is passive, and could not keep an outer box from scrolling too.
  const listenToWheel = useCallback(
    (bar: HTMLDivElement) => {
      // The callback is memoized so that React does not take the listener off and add it again at
      // each render. The returned function removes it when the bar goes, as it does once the
      // content fits.
      const onWheel = (event: WheelEvent) => {
        event.preventDefault()
        scrollTo(({ scrollTop }) => scrollTop + event.deltaY)
      }
      bar.addEventListener('wheel', onWheel, { passive: false })
      return () => bar.removeEventListener('wheel', onWheel)
    },
    [scrollTo],
  )

  const maxScroll = maxScrollOf(metrics)
  // With a canvas and track 200 high, an authored thumb of 20, a box of 200 and content of 800,
  // the thumb becomes 200 * 200 / 800 = 50 high. At `scrollTop` 300 of 600 it sits at 150 * 0.5 =
  // 75.
  const placed = materializeVisualUISmartScrollbar(props.elements, canvas, roleOf, metrics)
  const parts = findTrackAndThumb(placed, roleOf)
  // Stays below the hooks, which must run at every render.
  if (maxScroll <= ROUNDING_PX || !parts) return null
  const { track, thumb } = parts

  /** In screen pixels, since the page is scaled. Returns undefined for a bar without height. */
  function measureTravel({ currentTarget }: PointerEvent) {
    // The handlers sit on the direct children of the bar, so the parent is the bar itself. If a
    // canvas of 200 is shown 100 pixels high, a thumb of 50 in a track of 200 travels 150 * 0.5 =
    // 75 pixels; for a maximum of 600 each pixel scrolls 8. The lower limit of 1 avoids dividing
    // by zero when the thumb fills the track.
    const bar = currentTarget.parentElement?.getBoundingClientRect()
    if (!bar || bar.height <= 0) return undefined
    const scale = bar.height / canvas.height
    return {
      firstCenterY: bar.top + (track.y + thumb.h / 2) * scale,
      scrollPerPixel: maxScroll / Math.max(1, (track.h - thumb.h) * scale),
    }
  }

  function jump(event: PointerEvent): void {
    // Brings the centre of the thumb to the pointer. At 8 per pixel, a press 30 pixels below the
    // first centre scrolls to 240.
    const travel = takePrimaryPress(event) && measureTravel(event)
    if (travel) scrollTo(() => (event.clientY - travel.firstCenterY) * travel.scrollPerPixel)
  }
  function startDrag(event: PointerEvent): void {
    if (!takePrimaryPress(event)) return
    // Captured, the pointer keeps sending its moves and its release to the thumb after leaving it.
    event.currentTarget.setPointerCapture(event.pointerId)
    drag.current = { pointerId: event.pointerId, startY: event.clientY, startScrollTop: metrics.scrollTop }
  }
  function followDrag(event: PointerEvent): void {
    // Ignores moves without a drag and those of a second finger, whose `pointerId` differs.
    if (drag.current?.pointerId !== event.pointerId) return
    const { startY, startScrollTop } = drag.current
    const travel = measureTravel(event)
    // Counts from the start of the drag, not from the last move, so a pointer that overshoots an
    // end and returns finds the thumb where it left it.
    if (travel) scrollTo(() => startScrollTop + (event.clientY - startY) * travel.scrollPerPixel)
  }
  function endDrag({ pointerId }: PointerEvent): void {
    if (drag.current?.pointerId === pointerId) drag.current = undefined
  }
  function onKeyDown(event: KeyboardEvent): void {
    const target = ownValue(TARGET_BY_KEY, event.key)
    // Keys without an entry keep what the browser does with them.
    if (!target) return
    event.preventDefault()
    scrollTo(target)
  }

  const inputByRole = {
    [TRACK_ROLE]: { className: 'vui-scrollbar-track', onPointerDown: jump },
    [THUMB_ROLE]: {
      className: 'vui-scrollbar-thumb',
      onPointerDown: startDrag,
      onPointerMove: followDrag,
      onPointerUp: endDrag,
      onPointerCancel: endDrag,
    },
  }
  const keys = visualUISmartTemplateProjectionKeys(placed)
  return (
    <div
      ref={listenToWheel}
      // biome-ignore lint/a11y/useAriaPropsForRole: the caller's scrolling box has no id for `aria-controls`.
      role="scrollbar"
      className="vui-scrollbar"
      data-visual-ui-smart-scrollbar="true"
      {...{ [KEEPS_INPUT_ATTRIBUTE]: '' }}
      aria-label={props.ariaLabel}
      aria-orientation="vertical"
      aria-valuemin={0}
      aria-valuemax={Math.round(maxScroll)}
      aria-valuenow={Math.round(metrics.scrollTop)}
      tabIndex={0}
      onKeyDown={onKeyDown}
      style={{ width: Math.max(MIN_WIDTH_PX, canvas.width) }}
    >
      {placed.map((element, index) =>
        element.hidden ? null : (
          <div
            key={keys[index]}
            {...(ownValue(inputByRole, roleOf(element) ?? '') ?? { className: 'vui-scrollbar-decoration' })}
            style={visualUISmartTemplateElementStyle(element, canvas)}
          >
            {props.renderTemplateElement(element)}
          </div>
        ),
      )}
    </div>
  )
}

/**
 * Claims the event only for the primary button; other presses travel on to the enclosing elements
 * unchanged.
 */
function takePrimaryPress(event: PointerEvent): boolean {
  if (event.button !== PRIMARY_BUTTON) return false
  event.preventDefault()
  event.stopPropagation()
  return true
}
