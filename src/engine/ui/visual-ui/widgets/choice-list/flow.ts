// How the options flow through a list, in design pixels.
import { positiveOr } from '@engine/base/numbers'
import { readNumeric } from '@engine/content/read'
import type { VisualUIElement, VisualUIProps, VisualUIRect } from '@engine/types/visual-ui'
import type { CSSProperties } from 'react'

/**
 * The menu passes this to the style sheet as `--vui-choice-padding`, so the positions computed
 * here and the rendered padding agree.
 */
export const FLOW_PADDING_PX = 4
const DEFAULT_OPTION_HEIGHT_PX = 76
const MIN_BUILT_IN_HEIGHT_PX = 44
const MIN_SHARED_WIDTH_PX = 180

export interface ChoiceFlow {
  direction: 'vertical' | 'horizontal'
  gap: number
  optionHeight: number
  /** Absent where the options share the list's width. */
  optionWidth?: number
}

export function readLength(value: unknown, fallback: number): number {
  // A negative length becomes 0. An explicit 0 is kept, as the fallback serves just for values
  // that are not numeric.
  return Math.max(0, readNumeric(value) ?? fallback)
}

export function builtInFlow(props: VisualUIProps = {}): ChoiceFlow {
  return {
    direction: props.direction === 'horizontal' ? 'horizontal' : 'vertical',
    gap: readLength(props.gap, 14),
    optionHeight: Math.max(MIN_BUILT_IN_HEIGHT_PX, positiveOr(readNumeric(props.itemHeight), DEFAULT_OPTION_HEIGHT_PX)),
  }
}

/**
 * Direction and gap come from the list as in the built-in flow, but the size comes from the item's
 * rect, without the minimum height of 44. Without an item the width stays undefined and the
 * options share the list.
 */
export function templateFlow(props: VisualUIProps | undefined, item: VisualUIElement | undefined): ChoiceFlow {
  return {
    ...builtInFlow(props),
    optionHeight: positiveOr(item?.rect.h, DEFAULT_OPTION_HEIGHT_PX),
    optionWidth: item && positiveOr(item.rect.w, MIN_SHARED_WIDTH_PX),
  }
}

/** Where the flow puts the first of `count` options, from the list's corner. */
export function previewFirstItemOrigin(host: VisualUIRect, flow: ChoiceFlow, count: number): { x: number; y: number } {
  const options = Math.max(1, count)
  const gaps = flow.gap * (options - 1)
  const room = (length: number) => Math.max(0, length - 2 * FLOW_PADDING_PX)
  // Centers the options in the room between the paddings. In a height of 410, three options of 76
  // with gaps of 14 leave 402 - 228 - 28 = 146, so the first starts at 4 + 73 = 77. Options that
  // overflow start at the padding.
  const start = (length: number, each: number) =>
    FLOW_PADDING_PX + Math.max(0, (room(length) - each * options - gaps) / 2)
  if (flow.direction === 'vertical') return { x: FLOW_PADDING_PX, y: start(host.h, flow.optionHeight) }
  const width = flow.optionWidth ?? Math.max(MIN_SHARED_WIDTH_PX, (room(host.w) - gaps) / options)
  return { x: start(host.w, width), y: FLOW_PADDING_PX }
}

export function optionBoxStyle({ direction, optionHeight: height, optionWidth }: ChoiceFlow): CSSProperties {
  // An authored width is fixed in both directions. Without one, a column's options take the full
  // width and a row's grow evenly from a minimum.
  if (optionWidth !== undefined) return { flex: 'none', width: optionWidth, height }
  if (direction === 'vertical') return { flex: 'none', width: '100%', minWidth: 0, height }
  return { flex: '1 1 0', minWidth: MIN_SHARED_WIDTH_PX, height }
}

/** Scrolls the list alone: `scrollIntoView` would also move the page that holds the game. */
export function revealOption(menu: HTMLElement, option: HTMLElement): void {
  // Moves no further than needed. With a view of 100 scrolled to 0, an option at 120 of size 50
  // gives 120 + 50 + 4 - 100 = 74. The minimum is taken last, so an option larger than the view
  // shows its start.
  const nearest = (scrolled: number, view: number, start: number, size: number) =>
    Math.min(Math.max(scrolled, start + size + FLOW_PADDING_PX - view), start - FLOW_PADDING_PX)
  if (menu.ariaOrientation === 'horizontal') {
    menu.scrollLeft = nearest(menu.scrollLeft, menu.clientWidth, option.offsetLeft, option.offsetWidth)
  } else {
    menu.scrollTop = nearest(menu.scrollTop, menu.clientHeight, option.offsetTop, option.offsetHeight)
  }
}
