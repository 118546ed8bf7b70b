import { focusEngineElement } from '@engine/application/input/focus'
import { FOCUSABLE_SELECTOR, moveFocusInto } from '../ui/modal-focus'
import { POINTER_IN_USE_ATTRIBUTE } from './focus-ring'

/**
 * The game hears keys only while the focus is inside its view, and a modal only while it is inside the modal. This
 * undoes the three ways in which the browser takes it from there unasked. Returns the remover.
 */
export function keepFocusInGame(root: HTMLElement, modalViewport: () => HTMLElement | undefined): () => void {
  let lastFocused: Node | null = null
  const onFocusIn = () => {
    lastFocused = document.activeElement
  }

  // A control that leaves the page drops the focus on the body, and no event tells of it.
  const removals = new MutationObserver(() => {
    if (lastFocused?.isConnected !== false || document.activeElement !== document.body) return
    const viewport = modalViewport()
    if (viewport) moveFocusInto(viewport)
    else focusEngineElement(root)
  })

  // So does a button that is disabled while its action runs. A modal takes the focus back by itself, and a player who
  // has clicked meanwhile may have left the game.
  const enablings = new MutationObserver((changes) => {
    if (document.activeElement !== document.body || !changes.some(({ target }) => target === lastFocused)) return
    if (modalViewport() || !document.hasFocus() || root.hasAttribute(POINTER_IN_USE_ATTRIBUTE)) return
    focusEngineElement(root)
  })

  // The press that ends a line opens the next question at once; the browser would then focus the stage it fell on.
  const onMouseDown = (event: MouseEvent) => {
    if (!modalViewport()?.contains(document.activeElement) || !document.hasFocus()) return
    const receiver = event
      .composedPath()
      .find((target) => target instanceof Element && target.matches(FOCUSABLE_SELECTOR))
    if (receiver === root) event.preventDefault()
  }

  root.addEventListener('focusin', onFocusIn)
  removals.observe(root, { childList: true, subtree: true })
  enablings.observe(root, { attributeFilter: ['disabled'], subtree: true })
  // On the window, to come after the listeners that advance the story.
  window.addEventListener('mousedown', onMouseDown)
  return () => {
    root.removeEventListener('focusin', onFocusIn)
    removals.disconnect()
    enablings.disconnect()
    window.removeEventListener('mousedown', onMouseDown)
  }
}
