import { onAbort, sleep } from '@engine/base/signals'

const VIDEO_FRAME_CALLBACK_TIMEOUT_MS = 500
const VIDEO_RENDERABLE_DATA_TIMEOUT_MS = 2000
const VIDEO_COMPOSITE_FRAME_TIMEOUT_MS = 100
const HAVE_CURRENT_DATA = 2
const DATA_EVENTS = ['loadeddata', 'canplay', 'playing']

/**
 * Returns what `listen` reports, or nothing once the time is up or the signal aborts. In every case `over` aborts
 * afterwards, which is when the listener must let go.
 */
export async function waitWithin<Result>(
  limitMs: number,
  signal: AbortSignal,
  listen: (report: (result: Result) => void, over: AbortSignal) => void,
): Promise<Result | undefined> {
  const over = new AbortController()
  const stopListening = onAbort(signal, () => over.abort())
  try {
    return await new Promise<Result | undefined>((resolve) => {
      listen(resolve, over.signal)
      void sleep(limitMs, over.signal).then(() => resolve(undefined))
    })
  } finally {
    stopListening()
    over.abort()
  }
}

/** Returns true once the playing video has a picture to show. A browser may present no frames of an unseen video. */
export async function waitForFirstPresentedFrame(video: HTMLVideoElement, signal: AbortSignal): Promise<boolean> {
  if (await waitForVideoFrameCallback(video, signal)) return true
  if (!(await waitForRenderableVideoData(video, signal))) return false
  await waitForCompositeFrame(signal)
  await waitForCompositeFrame(signal)
  return true
}

async function waitForVideoFrameCallback(video: HTMLVideoElement, signal: AbortSignal): Promise<true | undefined> {
  if (typeof video.requestVideoFrameCallback !== 'function') return undefined
  return waitWithin<true>(VIDEO_FRAME_CALLBACK_TIMEOUT_MS, signal, (report, over) => {
    const request = video.requestVideoFrameCallback(() => report(true))
    onAbort(over, () => video.cancelVideoFrameCallback(request))
  })
}

async function waitForRenderableVideoData(video: HTMLVideoElement, signal: AbortSignal): Promise<boolean> {
  if (video.readyState >= HAVE_CURRENT_DATA) return true
  const hasData = await waitWithin<true>(VIDEO_RENDERABLE_DATA_TIMEOUT_MS, signal, (report, over) => {
    const onData = () => report(true)
    for (const name of DATA_EVENTS) {
      video.addEventListener(name, onData)
      onAbort(over, () => video.removeEventListener(name, onData))
    }
  })
  return hasData ?? video.readyState >= HAVE_CURRENT_DATA
}

function waitForCompositeFrame(signal: AbortSignal): Promise<unknown> {
  return waitWithin(VIDEO_COMPOSITE_FRAME_TIMEOUT_MS, signal, (report, over) => {
    const request = requestAnimationFrame(report)
    onAbort(over, () => cancelAnimationFrame(request))
  })
}
