import { useEffect, useEffectEvent } from 'react'

/** Listens while the view is mounted. It captures, since the game's containers keep some events from bubbling. */
export function useWindowEvent<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
): void {
  const onEvent = useEffectEvent(listener)
  useEffect(() => {
    const listening = new AbortController()
    window.addEventListener(type, (event) => onEvent(event), { capture: true, signal: listening.signal })
    return () => listening.abort()
  }, [type])
}

const MIDDLE_BUTTON = 1

/** Takes the middle click away from the browser, which would scroll or open a link. */
export function useMiddleClick(listener: () => void): void {
  useWindowEvent('auxclick', (event) => {
    if (event.button !== MIDDLE_BUTTON) return
    event.preventDefault()
    listener()
  })
}
