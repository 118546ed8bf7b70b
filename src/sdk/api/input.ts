export interface InputActionDefinition {
  /** The extension's id, "." and a name of your choice. */
  id: string
  /** What a key settings screen calls the action. */
  label: string
  /** The `key` values of keyboard events, such as "F5", or "mousedown", "middleclick", "contextmenu" or "wheelup". */
  defaultKeys: readonly string[]
}

export interface InputActionInfo extends InputActionDefinition {
  /** The keys bound now, which the project or the player may have changed. */
  activeKeys: string[]
  /** Whether the engine or an extension registered the action. */
  source: 'engine' | 'extension'
  /** The extension that registered it. */
  extensionId?: string
}

/** Keyboard and mouse. A shortcut is fixed and works everywhere; an action can be rebound and works during the story. */
export interface InputAPI {
  /**
   * Calls the handler on a shortcut such as "Ctrl+Shift+KeyK", "F5" or "MouseBack", and returns the unbinder.
   *
   * A shortcut is any of "Ctrl", "Shift", "Alt" and "Meta", then one key: the `code` of a keyboard event, a single
   * letter or digit, or "MouseLeft", "MouseMiddle", "MouseRight", "MouseBack" or "MouseForward". Keys do not fire
   * while a text field has the focus, and mouse buttons fire only over the game. A later binding of the same shortcut
   * replaces the earlier one, which does not return when the later one is removed. An invalid shortcut is logged and
   * binds nothing.
   */
  bindShortcut(shortcut: string, handler: () => unknown): () => void
  /** Declares an action, which fires while dialogue or a paragraph takes input. */
  registerAction(action: InputActionDefinition): void
  /** Removes an action. */
  unregisterAction(id: string): void
  /** Calls the handler whenever the action fires, and returns its remover. */
  onAction(id: string, handler: (event: Event) => void): () => void
  /** Returns the actions of the engine and of all extensions. */
  listActions(): InputActionInfo[]
  /** Returns the keys that are bound to the action now. */
  getActiveKeys(id: string): string[]
}
