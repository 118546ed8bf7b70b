import type { SubSystem } from './engine'

export type InputChannelType = 'dialogue' | 'paragraph' | 'modal'

export interface InputChannelEvents {
  mousedown: MouseEvent
  contextmenu: MouseEvent
  /** The key name, which may also be "middleclick" or one of the wheel's. Both text channels get every one. */
  keydown: string
}

export const BuiltinInputAction = {
  Advance: 'internal.input.advance',
  Skip: 'internal.input.skip',
  AutoToggle: 'internal.input.auto-toggle',
  HideDialogue: 'internal.input.hide-dialogue',
  ReplayVoice: 'internal.input.replay-voice',
} as const
export type BuiltinInputAction = (typeof BuiltinInputAction)[keyof typeof BuiltinInputAction]

/**
 * Marks a control on the stage that keeps presses and keys to itself. Stopping the event does not work: React's
 * handlers run after the game view's native ones, and a native stop silences React's. With the value "press" it keeps
 * only the keys that operate a button, and the others go on working for the story.
 */
export const KEEPS_INPUT_ATTRIBUTE = 'data-qev-keeps-input'

/**
 * Marks what is moving in or out. Its controls take no presses yet, nor Enter and Space: the player who pressed them
 * meant what was there before.
 */
export const IN_MOTION_ATTRIBUTE = 'data-qev-in-motion'

/** Marks an element that a press acts on, where neither its tag nor its role says so. */
export const TAKES_PRESS_ATTRIBUTE = 'data-qev-takes-press'

/**
 * Action id to key names. A key name is a keyboard event's `key`, or one of "mousedown", "middleclick",
 * "contextmenu", "wheel", "wheeldown" and "wheelup".
 */
export type KeyBindings = Record<string, string[]>

export interface InputAction {
  id: string
  /** The action fires only while one of these is the current channel. */
  channels: readonly InputChannelType[]
  label: string
  default_keys: readonly string[]
  multi_bind: boolean
}

export type InputActionCallback = (event: Event) => void

export interface DeviceInputSystemApi extends SubSystem {
  registerDialogueChannel(): void
  registerParagraphChannel(): void
  /** From now on presses on the channels' layers reach them. */
  registerEvents(): void
  /** Returns undefined when no channel of that type is registered. */
  on<E extends keyof InputChannelEvents>(
    channel: InputChannelType,
    event: E,
    handler: (event: InputChannelEvents[E]) => void,
  ): (() => void) | undefined

  pushChannel(channel: InputChannelType): void
  popChannel(): void
  getCurrentChannel(): InputChannelType
  onEventChannelChanged(listener: (channel: InputChannelType) => void): () => void
  /** Under a modal screen these two choose the channel that follows when it closes. */
  switchToDialogueChannel(): void
  switchToParagraphChannel(): void
  switchToModalChannel(): void

  registerKeyEvent(keys: string | readonly string[], ui: object, callback: InputActionCallback): void
  unregisterKeyEvent(keys: string | readonly string[], ui: object): void
  unregisterKeyForUI(ui: object): void

  /** The handler is called only for events inside this engine's root container. */
  addEventListener<T extends keyof HTMLElementEventMap>(
    type: T,
    handler: (event: HTMLElementEventMap[T]) => void,
    options?: boolean | AddEventListenerOptions,
  ): void
  removeEventListener<T extends keyof HTMLElementEventMap>(
    type: T,
    handler: (event: HTMLElementEventMap[T]) => void,
    options?: boolean | EventListenerOptions,
  ): void

  registerAction(action: InputAction): void
  unregisterAction(id: string): void
  listActions(): InputAction[]
  onAction(id: string, owner: object, callback: InputActionCallback): void
  offAction(id: string, owner: object, callback: InputActionCallback): void
  unregisterActionForUI(owner: object): void
  /** Also ends when the signal aborts, the action is unregistered or the engine is destroyed. */
  waitForAction(id: string, signal?: AbortSignal): Promise<void>
  dispatchAction(keyName: string, event: Event): void

  rebindAction(id: string, keys: readonly string[]): void
  /** Without an id, forgets every binding of the player. */
  resetActionBindings(id?: string): void
  /** The player's binding, else the author's, else the action's default keys. */
  getActiveKeysForAction(id: string): string[]
  serializeUserBindings(): KeyBindings
  serializeAuthorBindings(): KeyBindings
  loadUserBindings(bindings: KeyBindings): void
  loadAuthorBindings(bindings: Record<string, unknown>): void
}
