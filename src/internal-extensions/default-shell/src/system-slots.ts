import type { EngineSDKContext, InternalSystemSlot } from '@qev-studio/sdk'

const ENGINE_DESTROYED = 'Engine 已销毁'

/** Whether the error only says that the game ended while a screen was open or waiting to open. */
function isEngineDestroyedAbort(error: unknown): boolean {
  if (typeof error !== 'object' || error === null || !('name' in error) || !('message' in error)) return false
  const { name, message } = error
  if (name !== 'AbortError' || typeof message !== 'string') return false
  return message === ENGINE_DESTROYED || message.startsWith(`${ENGINE_DESTROYED}，`)
}

export async function awaitIgnoringEngineAbort(promise: Promise<unknown>): Promise<void> {
  try {
    await promise
  } catch (error) {
    if (!isEngineDestroyedAbort(error)) throw error
  }
}

interface SlotOpening {
  slot: InternalSystemSlot
  payload?: object
  modal: boolean
}

/** Opens a system screen for a key or button. Neither waits for it, so a failure is logged here. */
export function openSystemSlot({ system }: EngineSDKContext, { slot, payload, modal }: SlotOpening): void {
  awaitIgnoringEngineAbort(system.invoke(slot, payload, { modal })).catch((error: unknown) =>
    console.error(`[default-shell] failed to open ${slot}`, error),
  )
}
