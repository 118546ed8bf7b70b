import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { NanoEvent } from '@engine/base/nano-event'

const log = createLogger('[activeVideoElement]')

/** The element of the video that was shown last, for as long as that video lasts. */
export class ActiveVideoElement {
  private readonly events = new NanoEvent<{ changed: [element: HTMLVideoElement | undefined] }>()
  private element?: HTMLVideoElement

  subscribe(listener: (element: HTMLVideoElement | undefined) => void): () => void {
    return this.events.on('changed', (element) =>
      attempt(
        () => listener(element),
        (error) => log.error('listener threw:', error),
      ),
    )
  }

  set(element: HTMLVideoElement | undefined): void {
    log.debug(() => `set src=${element?.src.slice(-40) ?? 'null'}`)
    this.element = element
    this.events.emit('changed', element)
  }

  clear(element: HTMLVideoElement): void {
    if (element === this.element) this.set(undefined)
  }
}
