import { GAME_VIEW_ID } from '@engine/types/engine'
import { getEngineRootElement } from './root-element'

/** The element inside which input counts as the game's, made able to take the keyboard: an engine's own, if it has one. */
export function getEngineRootContainer(own?: HTMLElement | null): HTMLElement {
  const container =
    own ?? getEngineRootElement() ?? document.getElementById(GAME_VIEW_ID) ?? document.getElementById('game-container')
  if (!container) {
    throw new Error(
      'Engine root container element not found. Please ensure the engine is initialized and #game-view or #game-container exists in the DOM.',
    )
  }
  if (!container.hasAttribute('tabindex')) container.setAttribute('tabindex', '-1')
  if (!container.style.outline) container.style.outline = 'none'
  return container
}

/** Keys count where the focus is, everything else where it happened. */
export function isEventInContainer(container: Element | null | undefined, event: Event): boolean {
  if (!container) return false
  if (event instanceof KeyboardEvent) return container.contains(container.ownerDocument.activeElement)
  // The path still holds when a handler nearer to the target has taken it off the page.
  return event.composedPath().includes(container)
}

/** Listens for the events that count as the container's. Returns the remover. */
export function listenInContainer<Type extends keyof HTMLElementEventMap>(
  container: HTMLElement,
  type: Type,
  handler: (event: HTMLElementEventMap[Type]) => void,
  options?: boolean | AddEventListenerOptions,
): () => void {
  const listener = (event: HTMLElementEventMap[Type]) => {
    if (isEventInContainer(container, event)) handler(event)
  }
  container.addEventListener(type, listener, options)
  return () => container.removeEventListener(type, listener, options)
}
