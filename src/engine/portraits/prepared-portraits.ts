import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { PortraitDisplay } from '@engine/types/portrait-display'

const log = createLogger('[立绘]')

type CreateDisplay = () => Promise<PortraitDisplay>

interface PreparedPortrait {
  task: Promise<PortraitDisplay>
  /** Takes the entry out of the store; the display is the caller's from then on. */
  withdraw(): void
}

const stores = new WeakMap<AssetsServerSystemApi, Map<string, PreparedPortrait>>()

/** Builds a display ahead of time and parks it. It is destroyed if the signal aborts before a host takes it. */
export async function preparePortrait(
  assets: AssetsServerSystemApi,
  key: string,
  create: CreateDisplay,
  signal: AbortSignal,
): Promise<void> {
  signal.throwIfAborted()
  const store = getOrCreate(stores, assets, () => new Map())
  const parked = store.get(key)
  if (parked) {
    await parked.task
    return
  }

  const task = Promise.resolve().then(create)
  const withdraw = () => {
    signal.removeEventListener('abort', discard)
    if (store.get(key)?.task === task) store.delete(key)
  }
  const discard = () => {
    withdraw()
    task
      .catch(() => undefined)
      .then((display) => display?.destroy())
      .catch((error: unknown) => log.warn('释放预载立绘失败', error))
  }
  store.set(key, { task, withdraw })
  signal.addEventListener('abort', discard)
  try {
    await task
  } catch (error) {
    withdraw()
    throw error
  }
}

/**
 * Hands out the display parked under the key, else a new one. `adopt` fits a parked display to the taker's wishes;
 * when it refuses, or the preparation failed, a new one is built, so that any error is the taker's own.
 */
export async function takePreparedPortrait(
  assets: AssetsServerSystemApi,
  key: string,
  create: CreateDisplay,
  adopt: (display: PortraitDisplay) => boolean = () => true,
): Promise<PortraitDisplay> {
  const parked = stores.get(assets)?.get(key)
  if (!parked) return create()
  parked.withdraw()
  const display = await parked.task.catch(() => undefined)
  if (!display) return create()

  let isAdopted = false
  try {
    isAdopted = adopt(display)
  } finally {
    if (!isAdopted) display.destroy()
  }
  return isAdopted ? display : create()
}
