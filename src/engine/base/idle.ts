const DEADLINE_MS = 700
/** Where the browser has no idle callbacks. */
const FALLBACK_DELAY_MS = 80

/** Calls the function once the page has nothing else to do, or at the deadline. Returns the cancel action. */
export function whenIdle(run: () => void): () => void {
  if (typeof requestIdleCallback !== 'function') {
    const timer = setTimeout(run, FALLBACK_DELAY_MS)
    return () => clearTimeout(timer)
  }
  const request = requestIdleCallback(run, { timeout: DEADLINE_MS })
  return () => cancelIdleCallback(request)
}
