import { enginePreservesExternalFocus, focusEngineElement } from '@engine/application/input/focus'
import { GAME_VIEW_ID } from '@engine/types/engine'
import { UI_CONTAINER_ID_ATTRIBUTE } from '@engine/types/ui'

export const FOCUSABLE_SELECTOR =
  'a[href], button, input:not([type="hidden"]), select, textarea, summary, [tabindex], [contenteditable]:not([contenteditable="false"])'
const UNREACHABLE_SELECTOR = ':disabled, [tabindex^="-"], [inert], [inert] *, [hidden], [hidden] *'
/** What can make a control focusable: its coming, and the end of whatever `UNREACHABLE_SELECTOR` names. */
const REACHABILITY_CHANGES: MutationObserverInit = {
  subtree: true,
  childList: true,
  attributeFilter: ['disabled', 'tabindex', 'inert', 'hidden'],
}
const NORMAL_CONTAINER_SELECTOR = `[${UI_CONTAINER_ID_ATTRIBUTE}]`
/** The notice of a screen that could not load covers the whole game, whatever the screen itself would let through. */
const COVERING_NOTICE_SELECTOR = '[data-visual-ui-assets="error"]'

export function gameViewAround(element: Element): HTMLElement | null {
  return element.closest<HTMLElement>(`[id="${GAME_VIEW_ID}"]`)
}

/** By the option's first name, which older browsers know too. */
function isRendered(element: HTMLElement): boolean {
  return element.checkVisibility?.({ checkVisibilityCSS: true }) ?? true
}

function focusableElementsIn(scope: Element): HTMLElement[] {
  return [...scope.querySelectorAll<HTMLElement>(FOCUSABLE_SELECTOR)].filter(
    (element) => !element.matches(UNREACHABLE_SELECTOR) && isRendered(element),
  )
}

/** Blocked containers are inert, so these are the controls that the pointer can reach past a modal. */
function unblockedControlsAround(viewport: HTMLElement): HTMLElement[] {
  const containers = gameViewAround(viewport)?.querySelectorAll(NORMAL_CONTAINER_SELECTOR) ?? []
  return [...containers].flatMap(focusableElementsIn)
}

export function moveFocusInto(viewport: HTMLElement): void {
  if (viewport.contains(document.activeElement)) return
  focusEngineElement(focusableElementsIn(viewport)[0] ?? viewport, viewport)
}

/**
 * A screen may be drawn before its controls, whose code is fetched, and is inert while its pictures load. The modal
 * itself then has the keyboard, and hands it to the first control that can be used. Returns the way to stop waiting.
 */
export function moveFocusToFirstControl(viewport: HTMLElement): () => void {
  moveFocusInto(viewport)
  const observer = new MutationObserver(() => {
    const [control] = document.activeElement === viewport ? focusableElementsIn(viewport) : []
    if (control) focusEngineElement(control, viewport)
    if (document.activeElement !== viewport) observer.disconnect()
  })
  if (document.activeElement === viewport) observer.observe(viewport, REACHABILITY_CHANGES)
  return () => observer.disconnect()
}

/** Keeps Tab among the modal's controls, and those it leaves within the pointer's reach. */
export function trapTab(event: KeyboardEvent, viewport: HTMLElement, letsPointerThrough: boolean): void {
  const isPassable = letsPointerThrough && !viewport.querySelector(COVERING_NOTICE_SELECTOR)
  const outside = isPassable ? unblockedControlsAround(viewport) : []
  const ring = [...focusableElementsIn(viewport), ...outside]
  if (event.shiftKey) ring.reverse()
  const current = document.activeElement instanceof HTMLElement ? ring.indexOf(document.activeElement) : -1
  const browserKnowsTheWay = outside.length === 0 && current >= 0 && current < ring.length - 1
  if (browserKnowsTheWay) return
  event.preventDefault()
  focusEngineElement(ring[current + 1] ?? ring[0] ?? viewport, viewport)
}

/** Gives the keyboard back after a modal: to where it was, else to the game view, so that the keys keep working. */
export function restoreFocus(
  gameView: HTMLElement | null,
  previous: HTMLElement | null,
  focusWasInside: boolean,
): void {
  const staysInGame = focusWasInside && enginePreservesExternalFocus(gameView) && !gameView?.contains(previous)
  if (!previous?.isConnected) focusView(gameView)
  else if (!staysInGame) focusEngineElement(previous, gameView)
  // Focus left with the modal, and the remembered element was passed over, or is hidden or disabled by now.
  if (document.activeElement === document.body) focusView(gameView)
}

function focusView(gameView: HTMLElement | null): void {
  if (gameView?.isConnected) focusEngineElement(gameView)
}
