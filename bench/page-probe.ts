export interface PageProbe {
  reactCommits: number
  layoutReads: number
  /** Since the page was asked for. */
  gameViewAtMs?: number
  titleAtMs?: number
  firstGlyphAtMs?: number
  pressToGlyphMs: number[]
  pressToSaveScreenMs: number[]
  pageCaptures: number
  /** Ids of screen elements, once for each of their nodes that React has drawn again. */
  redrawnElements: string[]
}

/** What is read here of a node of React's tree. */
interface Fiber {
  child: Fiber | null
  sibling: Fiber | null
  /** The same node before the commit. */
  alternate: Fiber | null
  memoizedProps: unknown
  stateNode: unknown
}

declare global {
  var probe: PageProbe
}

// These functions are sent to the page as text and run before its scripts, so they can use nothing from outside.

export function installProbe(): void {
  globalThis.probe = {
    reactCommits: 0,
    layoutReads: 0,
    pressToGlyphMs: [],
    pressToSaveScreenMs: [],
    pageCaptures: 0,
    redrawnElements: [],
  }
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

/** Starts the game in the frame after the title has become usable, so that no waiting of a test is in the figures. */
export function watchTitleAndStart(): void {
  function look(): void {
    const buttons = document.querySelectorAll<HTMLElement>(
      '[data-visual-ui-assets="ready"] :is(button, [role="button"])',
    )
    const start = [...buttons].find(({ textContent }) => textContent === '开始游戏')
    if (start) {
      probe.titleAtMs = performance.now()
      start.click()
    } else requestAnimationFrame(look)
  }
  look()
}

export function watchSaveScreen(): void {
  const shownGrid = () => document.querySelector('[data-visual-ui-assets="ready"] .vui-save-cell')
  function timeOpening({ target, timeStamp }: MouseEvent): void {
    if (!(target instanceof Element && target.closest('[aria-label="存档"]'))) return
    const look = () =>
      shownGrid() ? probe.pressToSaveScreenMs.push(performance.now() - timeStamp) : requestAnimationFrame(look)
    look()
  }
  addEventListener('click', timeOpening, { capture: true })
  // The page is captured from a copy of it in a frame.
  new MutationObserver((changes) => {
    const added = changes.flatMap(({ addedNodes }) => [...addedNodes])
    probe.pageCaptures += added.filter((node) => node instanceof HTMLIFrameElement).length
  }).observe(document, { subtree: true, childList: true })
}

export function watchRedrawnElements(): void {
  function visit(fiber: Fiber): void {
    const { alternate, stateNode } = fiber
    if (stateNode instanceof Element && fiber.memoizedProps !== alternate?.memoizedProps) {
      const id = stateNode.closest('[data-visual-ui-id]')?.getAttribute('data-visual-ui-id')
      probe.redrawnElements.push(id ?? 'the page')
    }
    if (fiber.child === alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) visit(child)
  }
  Reflect.set(globalThis, '__REACT_DEVTOOLS_GLOBAL_HOOK__', {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_renderer: number, root: { current: Fiber }) => visit(root.current),
  })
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
