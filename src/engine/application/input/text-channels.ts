import { NanoEvent } from '@engine/base/nano-event'
import type { InputChannelEvents, InputChannelType } from '@engine/types/input'
import type { TextChannelType } from './channel-stack'
import { log } from './log'
import { MouseButton } from './page-input'
import { isEventInContainer } from './root-container'

type ChannelEvents = { [Name in keyof InputChannelEvents]: [InputChannelEvents[Name]] }

interface EventChannel {
  /** Only presses inside it reach the channel. */
  contextElement: Element | null
  events: NanoEvent<ChannelEvents>
}

/** The input channels of the dialogue box and the paragraph view. */
export class TextChannels {
  private readonly channels = new Map<InputChannelType, EventChannel>()
  private takesPresses = false

  get count(): number {
    return this.channels.size
  }

  /** A view that mounts again keeps its channel, so that no press is delivered twice. */
  register(type: TextChannelType, contextElement: Element | null): void {
    this.channels.set(type, { contextElement, events: this.channels.get(type)?.events ?? new NanoEvent() })
  }

  startTakingPresses(): void {
    this.takesPresses = true
  }

  on<Name extends keyof InputChannelEvents>(
    type: InputChannelType,
    name: Name,
    handler: (...args: ChannelEvents[Name]) => void,
  ): (() => void) | undefined {
    const channel = this.channels.get(type)
    if (!channel) log.warn(`未找到频道 ${type}，无法注册事件 ${name}`)
    return channel?.events.on(name, handler)
  }

  /** Keys go to every channel, presses only to the one on top. */
  deliver(top: TextChannelType, keyName: string, event: Event): void {
    if (keyName !== 'mousedown' && keyName !== 'contextmenu') {
      this.deliverKey(keyName)
      return
    }
    const channel = this.takesPresses ? this.channels.get(top) : undefined
    if (!channel || !(event instanceof MouseEvent) || !isEventInContainer(channel.contextElement, event)) return
    if (keyName === 'contextmenu') {
      if (event.button !== MouseButton.Secondary) return
      event.preventDefault()
    }
    channel.events.emit(keyName, event)
  }

  /** To every channel. Under a modal the texts take no pointer, so a press there counts as a key too. */
  deliverKey(keyName: string): void {
    for (const { events } of this.channels.values()) events.emit('keydown', keyName)
  }

  clear(): void {
    this.channels.clear()
    this.takesPresses = false
  }
}
