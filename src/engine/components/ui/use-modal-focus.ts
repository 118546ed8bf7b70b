import type { UIContainerNode } from '@engine/types/ui'
import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { gameViewAround, moveFocusToFirstControl, restoreFocus } from './modal-focus'

/** Takes the keyboard while the modal is active and interactable, and gives it back. Each waits for the draw. */
export function useModalFocus(viewportRef: RefObject<HTMLElement | null>, node: UIContainerNode, active: boolean) {
  const interactable = node.ui.isInteractable()
  const holdsFocus = useRef(false)

  const giveBack = useEffectEvent((gameView: HTMLElement | null, focusWasInside: boolean) => {
    if (holdsFocus.current) queueMicrotask(() => restoreFocus(gameView, node.restoreFocusTo, focusWasInside))
  })

  useLayoutEffect(() => {
    const viewport = viewportRef.current
    if (!viewport) return
    if (!interactable) giveBack(gameViewAround(viewport), false)
    holdsFocus.current = active && interactable
    let isCurrent = holdsFocus.current
    let stopWaiting: (() => void) | undefined
    queueMicrotask(() => {
      if (isCurrent) stopWaiting = moveFocusToFirstControl(viewport)
    })
    return () => {
      isCurrent = false
      stopWaiting?.()
    }
  }, [viewportRef, active, interactable])

  useLayoutEffect(() => {
    const gameView = viewportRef.current && gameViewAround(viewportRef.current)
    // A layout effect ends while the element is still in the page, so the focus has not been lost yet.
    return () => giveBack(gameView, gameView?.contains(document.activeElement) ?? false)
  }, [viewportRef])
}
