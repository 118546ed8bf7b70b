import type { EngineSDKContext } from '@qev-studio/sdk'
import { sleep } from '../page/signals'

const PAUSE_MS = 1000

/**
 * A chapter whose screen could not open ends, and the schedule starts it again. The pause keeps that from spinning, and
 * a short gap in the network heals meanwhile.
 */
export const pauseAfterFailure = (signal: AbortSignal): Promise<void> => sleep(PAUSE_MS, signal)

export async function pausingAfterFailure(context: EngineSDKContext, act: () => Promise<void>): Promise<void> {
  const { signal } = context.flow
  try {
    await act()
  } catch (error) {
    if (!mustPassOn(error)) await pauseAfterFailure(signal)
    throw error
  }
}

/** An abandoned run, and fragments that call each other without end, stop the story. No method may go on after them. */
export const mustPassOn = (error: unknown): boolean =>
  error instanceof Error && ['AbortError', 'FragmentCallSafetyError'].includes(error.name)
