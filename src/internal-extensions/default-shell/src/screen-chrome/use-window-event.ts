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
