import { Listeners } from '@engine/base/listeners'
import { createLogger } from '@engine/base/log'

const log = createLogger('[activeVideoElement]')

/** The element of the video that was shown last, for as long as that video lasts. */
export class ActiveVideoElement {
  private readonly listeners = new Listeners<HTMLVideoElement | undefined>('[activeVideoElement] listener threw:')
  private element?: HTMLVideoElement

  subscribe(listener: (element: HTMLVideoElement | undefined) => void): () => void {
    return this.listeners.add(listener)
  }

  set(element: HTMLVideoElement | undefined): void {
    log.debug(() => `set src=${element?.src.slice(-40) ?? 'null'}`)
    this.element = element
    this.listeners.notify(element)
  }

  clear(element: HTMLVideoElement): void {
    if (element === this.element) this.set(undefined)
  }
}
