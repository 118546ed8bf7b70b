import type { QEVEngine } from '@engine/types/engine'
import type { InputChannelType } from '@engine/types/input'
import type { ContentUIStatus } from '@engine/types/kinds'
import type { TypewriterMode } from '@engine/types/text-reveal'

/** "rest" is for all else that auto mode sits out; "content" for a text that has taken the place of another. */
type ReadTextEvent = 'status' | 'hidden' | 'rest' | 'content'

/** A text that is read step by step: the line in the dialogue box, or the page of paragraphs. */
export interface ReadText {
  readonly engine: QEVEngine
  readonly channel: Exclude<InputChannelType, 'modal'>
  getStatus(): ContentUIStatus
  isHidden(): boolean
  /** False while a voice or a motion goes on that auto mode must not cut short. */
  isAtRest(): boolean
  /** Does what comes next: shows a hidden text again, completes what is being typed, or moves on. Never fails. */
  advance(mode?: TypewriterMode): Promise<void>
  showAtOnce(): void
  /** Returns the remover. */
  watch(event: ReadTextEvent, listener: () => void): () => void
}
