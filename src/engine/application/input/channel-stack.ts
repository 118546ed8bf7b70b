import { NanoEvent } from '@engine/base/nano-event'
import type { InputChannelType } from '@engine/types/input'
import { log } from './log'

export type TextChannelType = Exclude<InputChannelType, 'modal'>

/** Who is addressed by input: one text channel, and above it an entry for every open modal screen. */
export class ChannelStackManager {
  private readonly events = new NanoEvent<{ 'channel-changed': [top: InputChannelType] }>()
  private textChannel: TextChannelType = 'dialogue'
  private modalCount = 0

  get top(): InputChannelType {
    return this.modalCount > 0 ? 'modal' : this.textChannel
  }

  /** A text channel takes the place of the other one, also below open modals. */
  push(type: InputChannelType): void {
    if (type === 'modal') this.modalCount++
    else this.textChannel = type
    this.notify()
  }

  pop(): void {
    if (this.modalCount > 0) this.modalCount--
    else this.textChannel = 'dialogue'
    this.notify()
  }

  onChanged(listener: (top: InputChannelType) => void): () => void {
    return this.events.on('channel-changed', listener)
  }

  private notify(): void {
    log.debug(() => `频道: ${this.textChannel}，模态层数 ${this.modalCount}`)
    this.events.emit('channel-changed', this.top)
  }
}
