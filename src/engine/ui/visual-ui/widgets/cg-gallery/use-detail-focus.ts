import { focusEngineElement } from '@engine/application/input/focus'
import { type RefObject, useLayoutEffect } from 'react'

/**
 * Takes the focus into the view, keeps it there and gives it back to the opener. Otherwise Enter would press the card
 * behind the picture again.
 */
export function useDetailFocus(viewRef: RefObject<HTMLElement | null>, opener: HTMLElement): void {
  useLayoutEffect(() => {
    const view = viewRef.current
    if (!view) return
    const behind = [...(view.parentElement?.children ?? [])].filter(
      (sibling) => sibling !== view && !sibling.hasAttribute('inert'),
    )
    focusEngineElement(view)
    for (const sibling of behind) sibling.setAttribute('inert', '')

    return () => {
      const hadFocus = view.contains(document.activeElement)
      for (const sibling of behind) sibling.removeAttribute('inert')
      if (hadFocus) focusEngineElement(opener)
    }
  }, [viewRef, opener])
}
