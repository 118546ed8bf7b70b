import { sleep } from './signals'

/** Frames can stop coming at any time, and nothing that waits for a paint may hang on that. */
const PAINT_TIMEOUT_MS = 100

/** Resolves once the page has had a chance to paint the element; at once when it is not being shown. */
export async function waitForPaint(element: Element): Promise<void> {
  if (!element.isConnected || element.ownerDocument.hidden || typeof requestAnimationFrame === 'undefined') return
  const painted = new AbortController()
  requestAnimationFrame(() => requestAnimationFrame(() => painted.abort()))
  await sleep(PAINT_TIMEOUT_MS, painted.signal)
}
