import { shouldPreserveExternalFocus } from '@engine/application/input/focus'
import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useEscapeHandler } from '../../../use-escape-handler'

interface Options {
  onClose(): void
  /** Only for an album. */
  onTurn: ((by: 1 | -1) => void) | undefined
}

/** Arrow keys turn the pictures and Escape closes the view, wherever in the game the focus is. */
export function useDetailKeys(viewRef: RefObject<HTMLElement | null>, { onClose, onTurn }: Options): void {
  // A modal hears Escape before the listener below, and would close the whole gallery.
  useEscapeHandler(() => {
    onClose()
    return true
  })

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const view = viewRef.current
    const belongsToOthers = !view || view.closest('[inert]') !== null || shouldPreserveExternalFocus(view)
    if (belongsToOthers) return
    if (event.key === 'Escape') {
      event.stopImmediatePropagation()
      onClose()
    } else if (onTurn && (event.key === 'ArrowRight' || event.key === 'ArrowLeft')) {
      event.preventDefault()
      event.stopImmediatePropagation()
      onTurn(event.key === 'ArrowRight' ? 1 : -1)
    }
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event)
    window.addEventListener('keydown', listener, true)
    return () => window.removeEventListener('keydown', listener, true)
  }, [])
}
