export interface PageProbe {
  reactCommits: number
  layoutReads: number
  /** Since the page was asked for. */
  gameViewAtMs?: number
  firstGlyphAtMs?: number
  pressToGlyphMs: number[]
}

declare global {
  var probe: PageProbe
}

// These functions are sent to the page as text and run before its scripts, so they can use nothing from outside.

export function installProbe(): void {
  globalThis.probe = { reactCommits: 0, layoutReads: 0, pressToGlyphMs: [] }
}

/** Costs script time at every change of the page, so it stays out of the count per glyph. */
export function watchFirstGlyphs(): void {
  let pressedAtMs: number | undefined
  addEventListener(
    'keydown',
    (event) => {
      pressedAtMs = event.timeStamp
    },
    { capture: true },
  )
  const isShownGlyph = ({ type, target }: MutationRecord) =>
    type === 'attributes' && target instanceof Element && target.matches('.typewriter-char-visible')
  new MutationObserver((changes) => {
    const nowMs = performance.now()
    if (document.getElementById('game-view')) probe.gameViewAtMs ??= nowMs
    if (!changes.some(isShownGlyph)) return
    probe.firstGlyphAtMs ??= nowMs
    if (pressedAtMs !== undefined) probe.pressToGlyphMs.push(nowMs - pressedAtMs)
    pressedAtMs = undefined
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['class'] })
}

export function countReactCommitsAndLayoutReads(): void {
  // React reports to its developer tools in a production build too.
  Reflect.set(globalThis, '__REACT_DEVTOOLS_GLOBAL_HOOK__', {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: () => probe.reactCommits++,
  })
  const readsLayout =
    /^((offset|client|scroll)(Width|Height|Top|Left)|get(BoundingClientRect|ClientRects|ComputedStyle))$/
  for (const owner of [Element.prototype, HTMLElement.prototype, Range.prototype, window]) {
    for (const [name, descriptor] of Object.entries(Object.getOwnPropertyDescriptors(owner))) {
      if (!readsLayout.test(name)) continue
      const member = descriptor.get ? 'get' : 'value'
      const counted = new Proxy(descriptor[member], {
        apply(read, self, parameters) {
          probe.layoutReads++
          return Reflect.apply(read, self, parameters)
        },
      })
      Object.defineProperty(owner, name, { ...descriptor, [member]: counted })
    }
  }
}
