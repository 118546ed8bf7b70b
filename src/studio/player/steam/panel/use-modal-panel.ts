import { focusGameView } from '@engine/application/input/focus'
import { type KeyboardEvent, type RefObject, useLayoutEffect } from 'react'

const CONTROLS = ':is(button, input, select, textarea, [tabindex="0"]):not(:disabled)'

/**
 * Makes everything beside the panel inert while it is open. Otherwise a screen that the story opens meanwhile would
 * take the focus, and with it the keys. Closing gives the keyboard back to the game, to the field that had it.
 */
export function useModalPanel(panelRef: RefObject<HTMLElement | null>, isOpen: boolean): void {
  useLayoutEffect(() => {
    const panel = panelRef.current
    if (!isOpen || !panel) return
    const previous = document.activeElement
    const game = [...(panel.parentElement?.children ?? [])].filter((element) => element !== panel)
    for (const element of game) element.toggleAttribute('inert', true)
    return () => {
      for (const element of game) element.toggleAttribute('inert', false)
      focusGameView()
      // Another screen may have come meanwhile, which then has the keyboard.
      const isStillThere = document.activeElement?.contains(previous)
      if (isStillThere && previous instanceof HTMLElement) previous.focus({ preventScroll: true })
    }
  }, [panelRef, isOpen])
}

/** Tab goes round among the dialog's controls. */
export function keepTabInside(event: KeyboardEvent<HTMLElement>): void {
  const dialog = event.currentTarget
  const controls = [...dialog.querySelectorAll<HTMLElement>(CONTROLS)]
  const [first, last] = [controls[0], controls.at(-1)]
  const focused = document.activeElement
  const next = event.shiftKey ? (focused === first || focused === dialog) && last : focused === last && first
  if (!next) return
  event.preventDefault()
  next.focus()
}
