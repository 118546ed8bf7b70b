import { sleep } from '@engine/base/signals'

/**
 * How many animation frames the page requests from now until a frame has passed and `ms` more. Request ids count up,
 * so this also sees libraries that took their own reference to the function before any spy could.
 */
export async function countFrameRequests(ms: number): Promise<number> {
  let first = 0
  await new Promise((resolve) => {
    first = requestAnimationFrame(resolve)
  })
  await sleep(ms)
  const last = requestAnimationFrame(() => {})
  cancelAnimationFrame(last)
  return last - first - 1
}
