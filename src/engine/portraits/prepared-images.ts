import { createDeferred } from '@engine/base/deferred'
import { decodeImage } from '@engine/base/images'
import { getOrCreate } from '@engine/base/maps'
import type { AssetsServerSystemApi } from '@engine/types/assets'

const LOAD_TIMEOUT_MS = 15_000

export interface PreparedPortraitImage {
  image: HTMLImageElement
  /** The image once it is decoded; null when it could not be loaded or was given up. */
  promise: Promise<HTMLImageElement | null>
}

interface ParkedImage extends PreparedPortraitImage {
  isTaken: boolean
  withdraw(): void
}

const stores = new WeakMap<AssetsServerSystemApi, Map<string, ParkedImage>>()

/** Decodes a speaker's picture ahead of time and parks it until the dialogue box takes it or the signal aborts. */
export async function prepareDialoguePortraitImage(
  assets: AssetsServerSystemApi,
  url: string,
  signal: AbortSignal,
): Promise<void> {
  if (signal.aborted) throw signal.reason
  if (typeof Image === 'undefined') return
  const store = getOrCreate(stores, assets, () => new Map())

  const parked = store.get(url) ?? park(store, url, signal)
  const image = await parked.promise
  if (signal.aborted && !parked.isTaken) throw signal.reason
  if (!image) throw new Error('对白头像图片预加载失败')
}

/** The picture is the taker's from now on, even if it is still loading. */
export function takePreparedDialoguePortraitImage(
  assets: AssetsServerSystemApi,
  url: string,
): PreparedPortraitImage | undefined {
  const parked = stores.get(assets)?.get(url)
  if (!parked) return undefined
  parked.isTaken = true
  parked.withdraw()
  return parked
}

function park(store: Map<string, ParkedImage>, url: string, signal: AbortSignal): ParkedImage {
  const image = new Image()
  const { promise, resolve: settle } = createDeferred<HTMLImageElement | null>()
  const withdraw = () => {
    signal.removeEventListener('abort', giveUp)
    if (store.get(url)?.image === image) store.delete(url)
  }
  const giveUp = () => {
    withdraw()
    settle(null)
    image.removeAttribute('src')
  }

  const timer = setTimeout(giveUp, LOAD_TIMEOUT_MS)
  void promise.then(() => clearTimeout(timer))
  signal.addEventListener('abort', giveUp)
  image.src = url
  decodeImage(image).then(() => settle(image), giveUp)

  const parked = { image, promise, isTaken: false, withdraw }
  store.set(url, parked)
  return parked
}
