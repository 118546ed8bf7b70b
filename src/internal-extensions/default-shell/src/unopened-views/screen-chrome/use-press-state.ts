/*
 * Tells whether an element is being pressed, and stretches short presses to 80 ms. The element's
 * own handler starts a press, and a release comes from leaving the element or from a window event.
 * One timer at most holds a release back, and a new press cancels it.
 */
import { useCallback, useEffect, useRef, useState } from 'react'

/** A tap shorter than this would end before its feedback is seen. */
const SHORTEST_PRESS_MS = 80

interface PressState {
  pressed: boolean
  handlers: { onPointerDown(): void; onPointerLeave(): void }
}

export function usePressState(): PressState {
  const [pressed, setPressed] = useState(false)
  const pressedAtMs = useRef(0)
  const releaseTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const cancelRelease = useCallback(() => {
    clearTimeout(releaseTimer.current)
    releaseTimer.current = undefined
  }, [])

  const release = useCallback(() => {
    // Leaving the element and lifting the pointer can both release one press, and the first has
    // already set the timer.
    if (releaseTimer.current !== undefined) return
    const remainingMs = pressedAtMs.current + SHORTEST_PRESS_MS - performance.now()
    if (remainingMs <= 0) return setPressed(false)
    releaseTimer.current = setTimeout(() => {
      releaseTimer.current = undefined
      setPressed(false)
    }, remainingMs)
  }, [])

  useEffect(() => {
    if (!pressed) return
    const listening = new AbortController()
    for (const type of ['pointerup', 'pointercancel']) {
      // The window hears a pointer that is lifted outside the element.
      window.addEventListener(type, release, { capture: true, signal: listening.signal })
    }
    return () => listening.abort()
  }, [pressed, release])

  useEffect(() => cancelRelease, [cancelRelease])

  function press(): void {
    cancelRelease()
    pressedAtMs.current = performance.now()
    setPressed(true)
  }

  return { pressed, handlers: { onPointerDown: press, onPointerLeave: release } }
}
