/** A mouse counts as a gesture when it goes down, a finger only when it lifts. */
const GESTURES = ['pointerdown', 'pointerup', 'keydown']

/** Whether a finger has raised the event. */
export function isTouch(event: Event): boolean {
  return event instanceof PointerEvent && event.pointerType === 'touch'
}

/** Calls the listener at every input after which a browser may allow sound. Returns the remover. */
export function onGestures(listener: (event: Event) => void): () => void {
  if (typeof window === 'undefined') return () => {}
  for (const gesture of GESTURES) window.addEventListener(gesture, listener, true)
  return () => {
    for (const gesture of GESTURES) window.removeEventListener(gesture, listener, true)
  }
}
