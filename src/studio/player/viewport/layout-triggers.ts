const CONTENT_EVENTS = [
  'input',
  'animationstart',
  'animationend',
  'animationcancel',
  'transitionrun',
  'transitionend',
  'transitioncancel',
  'load',
]
const ANY_MUTATION = { subtree: true, childList: true, characterData: true, attributes: true }

/** Calls back for all that can move the window, the keyboard or the focus. Returns the remover. */
export function watchWindow(onChange: () => void): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const listen = (target: EventTarget | null | undefined, ...types: string[]) => {
    for (const type of types) target?.addEventListener(type, onChange, { capture: true, signal })
  }
  listen(document, 'focusin', 'focusout')
  listen(document.fonts, 'loadingdone')
  listen(window, 'resize', 'orientationchange')
  listen(screen.orientation, 'change')
  listen(window.visualViewport, 'resize', 'scroll')
  listen(navigator.virtualKeyboard, 'geometrychange')
  return () => listening.abort()
}

/**
 * Calls back for all that can move a field within the stage. A playing game is full of such events, so this is only
 * for the time that a keyboard is open.
 */
export function watchField(stage: Element, field: Element, onChange: () => void): () => void {
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }
  document.addEventListener('selectionchange', onChange, options)
  for (const type of CONTENT_EVENTS) stage.addEventListener(type, onChange, options)

  const observer = new MutationObserver((mutations) => {
    // Changes to the stage element itself are the binding's own.
    if (mutations.some(({ target }) => target !== stage)) onChange()
  })
  observer.observe(stage, ANY_MUTATION)
  const root = field.getRootNode()
  if (root instanceof ShadowRoot) observer.observe(root, ANY_MUTATION)
  return () => {
    listening.abort()
    observer.disconnect()
  }
}
