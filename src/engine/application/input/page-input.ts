import { type InputChannelType, KEEPS_INPUT_ATTRIBUTE, TAKES_PRESS_ATTRIBUTE } from '@engine/types/input'
import { listenInContainer } from './root-container'

/** One flick of a wheel or a touchpad sends dozens of steps. */
const WHEEL_ADVANCE_INTERVAL_MS = 200

export const HYPERLINK_SELECTOR = '[data-dialogue-hyperlink]'
const CONTROL_ROLES = ['button', 'checkbox', 'combobox', 'menuitem', 'option', 'radio', 'slider', 'switch', 'tab']
export const CONTROL_SELECTOR = [
  'a[href], button, input, textarea, summary',
  `[${TAKES_PRESS_ATTRIBUTE}]`,
  ...CONTROL_ROLES.map((role) => `[role="${role}"]`),
].join()
const KEEPS_INPUT_SELECTOR = `[${KEEPS_INPUT_ATTRIBUTE}]`
/** They press a button, or go on to the next one. */
const BUTTON_KEYS = ['Enter', ' ', 'Tab', 'Shift']
/** What a style draws beside the text. It keeps every wheel step, or one over its slider would turn the page. */
const BESIDE_TEXT_SELECTOR = '[data-dialogue-visual-ui-supplemental], [data-paragraph-visual-ui-supplemental]'
const FUNCTION_KEY = /^F\d+$/
/** For `overflowX` and `overflowY`. */
const SCROLLS = /auto|scroll/

export const MouseButton = { Primary: 0, Middle: 1, Secondary: 2 } as const

interface InputRouter {
  currentChannel(): InputChannelType
  isBoundToAction(keyName: string): boolean
  route(keyName: string, event: Event): void
}

function shouldDispatchWheelAdvance(last: number | undefined, now: number): boolean {
  return last === undefined || now < last || now - last >= WHEEL_ADVANCE_INTERVAL_MS
}

/** Turns the page's events inside the container into key names for the router. Returns the remover. */
export function listenForInput(container: HTMLElement, router: InputRouter): () => void {
  let lastWheelDispatchAt: number | undefined

  const isOnHyperlink = (event: Event) => router.currentChannel() === 'dialogue' && isInside(event, HYPERLINK_SELECTOR)

  function onKeyDown(event: KeyboardEvent): void {
    const { key } = event
    // F5 saves the game and must not reload the page too, whichever screen or button has the focus.
    if (FUNCTION_KEY.test(key) && router.isBoundToAction(key)) event.preventDefault()
    else if (isKeptByControl(event)) return
    if ((key === 'Enter' || key === ' ') && isOnHyperlink(event)) return
    router.route(key, event)
  }

  function onMouseDown(event: MouseEvent): void {
    if (isKeptByControl(event) || isOnHyperlink(event)) return
    if (event.button === MouseButton.Primary) router.route('mousedown', event)
    if (event.button === MouseButton.Middle) router.route('middleclick', event)
  }

  function onContextMenu(event: MouseEvent): void {
    if (!isKeptByControl(event)) router.route('contextmenu', event)
  }

  function onWheel(event: WheelEvent): void {
    // With Ctrl it zooms the page. Browsers report two fingers that pinch a touchpad in the same way.
    if (event.ctrlKey || isInside(event, BESIDE_TEXT_SELECTOR)) return
    // Another control on the stage, such as the toolbar, keeps only the steps that it uses itself.
    if (event.defaultPrevented || !shouldDispatchWheelAdvance(lastWheelDispatchAt, event.timeStamp)) return
    // Beside the story a page may be open on which the player reads a long list.
    if (router.currentChannel() !== 'modal' && isOverScroller(event, container)) return
    lastWheelDispatchAt = event.timeStamp
    router.route('wheel', event)
    if (event.deltaY > 0) router.route('wheeldown', event)
    if (event.deltaY < 0) router.route('wheelup', event)
  }

  const removers = [
    listenInContainer(container, 'keydown', onKeyDown),
    listenInContainer(container, 'mousedown', onMouseDown),
    listenInContainer(container, 'contextmenu', onContextMenu),
    listenInContainer(container, 'wheel', onWheel, { passive: false }),
  ]
  return () => {
    for (const remove of removers) remove()
  }
}

export function isKeptByControl(event: Event): boolean {
  const control = event
    .composedPath()
    .find((target): target is Element => target instanceof Element && target.matches(KEEPS_INPUT_SELECTOR))
  if (!control) return false
  const keepsAllKeys = control.getAttribute(KEEPS_INPUT_ATTRIBUTE) !== 'press'
  return keepsAllKeys || !(event instanceof KeyboardEvent) || BUTTON_KEYS.includes(event.key)
}

function isOverScroller(event: Event, container: Element): boolean {
  const path = event.composedPath()
  return path
    .slice(0, path.indexOf(container))
    .some(
      (target) =>
        target instanceof Element &&
        ((target.scrollHeight > target.clientHeight && SCROLLS.test(getComputedStyle(target).overflowY)) ||
          (target.scrollWidth > target.clientWidth && SCROLLS.test(getComputedStyle(target).overflowX))),
    )
}

export function isInside(event: Event, selector: string): boolean {
  return event.composedPath().some((target) => target instanceof Element && target.matches(selector))
}
