import { sleep } from './signals'

/** Frames can stop coming at any time, and nothing that waits for a paint may hang on that. */
const PAINT_TIMEOUT_MS = 100

/** Resolves once the page has had a chance to paint the element; at once when it is not being shown. */
export async function waitForPaint(element: Element): Promise<void> {
  if (!element.isConnected || element.ownerDocument.hidden || typeof requestAnimationFrame === 'undefined') return
  await waitForPaintedFrame(PAINT_TIMEOUT_MS)
}

/** The first frame callback comes before the next frame is painted, the second after it. */
export function waitForPaintedFrame(limitMs: number): Promise<void> {
  const painted = new AbortController()
  requestAnimationFrame(() => requestAnimationFrame(() => painted.abort()))
  return sleep(limitMs, painted.signal)
}
