import { anySignal, sleep } from '@engine/base/signals'
import { abortable } from '@engine/scripting/flow/abortable'
import { showToast } from '@engine/ui/components/toast'
import { mayPass } from '../../project/fetch-file'

const FIRST_PAUSE_MS = 1_000
const LONGEST_PAUSE_MS = 15_000

/**
 * Loads what the running story needs next, and asks again while the failure may pass: the game would end, and with it
 * all that the player has not saved. The end of the run ends the wait.
 */
export async function untilItArrives<Result>(load: () => Promise<Result>, runOver: AbortSignal): Promise<Result> {
  for (let pauseMs = FIRST_PAUSE_MS; ; pauseMs = Math.min(2 * pauseMs, LONGEST_PAUSE_MS)) {
    runOver.throwIfAborted()
    try {
      return await abortable(load(), runOver)
    } catch (error) {
      if (!mayPass(error)) throw error
    }
    showToast('暂时无法获取后续剧情，正在重试…', { type: 'warn' })
    await sleepUnlessOnline(pauseMs, runOver)
  }
}

/** Ends early when the browser has its network back. */
async function sleepUnlessOnline(ms: number, signal: AbortSignal): Promise<void> {
  const online = new AbortController()
  addEventListener('online', () => online.abort(), { signal: online.signal })
  await sleep(ms, anySignal(signal, online.signal))
  // Also removes the listeners, whichever came first.
  online.abort()
}
