import { type RefCallback, useCallback } from 'react'

const PRESS_EVENTS = ['pointerdown', 'mousedown', 'click', 'keydown', 'keyup'] as const
const FUNCTION_KEY = /^F\d+$/

export type PressHandlers = { [Type in (typeof PRESS_EVENTS)[number]]?: (event: HTMLElementEventMap[Type]) => void }

/**
 * Returns a ref that keeps presses on its element from the game, and gives them to the handlers instead. Without
 * handlers it does nothing. The listeners are native, because the game view hears an event before React does.
 */
export function useInputCapture(handlers: PressHandlers | undefined): RefCallback<HTMLElement> {
  return useCallback(
    (element) => {
      if (!element || !handlers) return
      const listening = new AbortController()
      const listen = <Type extends keyof PressHandlers>(type: Type, handler: PressHandlers[Type]) => {
        const listener = (event: HTMLElementEventMap[Type]) => {
          stopGameInput(event)
          handler?.(event)
        }
        element.addEventListener(type, listener, { signal: listening.signal })
      }
      for (const type of PRESS_EVENTS) listen(type, handlers[type])
      return () => listening.abort()
    },
    [handlers],
  )
}

/** Function keys pass: it is the game that keeps F5 from reloading the page. */
function stopGameInput(event: Event): void {
  if (!(event instanceof KeyboardEvent && FUNCTION_KEY.test(event.key))) event.stopPropagation()
}
