import { createDeferred } from '@engine/base/deferred'
import { vi } from 'vitest'

const HAVE_ENOUGH_DATA = 4
const FAKE_VIDEO_SECONDS = 10

/**
 * Makes the video elements of jsdom play, until the test ends. Their time moves only when a test sets it, but one that
 * does not loop ends after `filmMs`, if that is given.
 */
export function installFakeVideos({ filmMs }: { filmMs?: number } = {}) {
  const playing = new WeakSet<HTMLMediaElement>()
  const delayed = new Map<string, Promise<void>>()
  const media = HTMLMediaElement.prototype
  vi.spyOn(media, 'load').mockImplementation(() => {})
  vi.spyOn(media, 'readyState', 'get').mockReturnValue(HAVE_ENOUGH_DATA)
  vi.spyOn(media, 'duration', 'get').mockReturnValue(FAKE_VIDEO_SECONDS)
  vi.spyOn(media, 'paused', 'get').mockImplementation(function (this: HTMLMediaElement) {
    return !playing.has(this)
  })
  vi.spyOn(media, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    playing.delete(this)
  })
  vi.spyOn(media, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    playing.add(this)
    await delayed.get(fileOf(this))
    if (filmMs !== undefined && !this.loop) setTimeout(() => this.dispatchEvent(new Event('ended')), filmMs)
  })

  return {
    /** The file starts playing only once the returned function is called. */
    delay(file: string): () => void {
      const { promise, resolve } = createDeferred()
      delayed.set(file, promise)
      return resolve
    },
  }
}

export function fileOf(video: HTMLMediaElement): string {
  return video.src.split('/').at(-1) ?? ''
}
