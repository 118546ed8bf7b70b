import { untilAborted } from '@engine/base/signals'
import { log } from './log'

interface LoadingScreen {
  /** The signal aborts when the wait is over. */
  show(signal: AbortSignal): Promise<void>
  hide(): Promise<void>
}

/** Waits for the loading, and puts the screen up only if that takes longer than the delay. */
export async function waitForResourceLoading(
  loading: Promise<void>,
  signal: AbortSignal,
  delayMs: number,
  screen: LoadingScreen,
): Promise<void> {
  const waiting = new AbortController()
  let showing: Promise<void> | undefined
  const timer = setTimeout(() => {
    showing = show(screen, waiting.signal)
  }, delayMs)

  try {
    await untilAborted(loading, signal)
    signal.throwIfAborted()
  } finally {
    clearTimeout(timer)
    waiting.abort()
    if (showing) {
      await showing
      await screen.hide()
    }
  }
}

async function show(screen: LoadingScreen, signal: AbortSignal): Promise<void> {
  try {
    await screen.show(signal)
  } catch (error) {
    if (!signal.aborted) log.warn('[Loading] 无法显示加载界面', error)
  }
}
