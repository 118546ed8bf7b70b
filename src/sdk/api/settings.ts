import type { UnknownRecord } from '@engine/base/records'

/**
 * The settings that the game's author gave this extension. A key without "." belongs to the calling class. A value
 * that is missing or null reads as a copy of the declared default.
 */
export interface SettingsAPI {
  /** Returns the setting's value. */
  get(key: string): unknown
  /** Changes the setting until the page is closed; nothing is written to the project or a save. */
  set(key: string, value: unknown): void
  /** Returns all settings of the extension, by their full keys. */
  snapshot(): UnknownRecord
  /** A React hook: the setting's value and its setter. */
  useValue(key: string): [value: unknown, set: (value: unknown) => void]
  /** A React hook over `snapshot`. */
  useSnapshot(): UnknownRecord
  /** Calls the listener with the value whenever it is set. Returns the remover. */
  subscribe(key: string, listener: (value: unknown) => void): () => void
  /** The same for the settings of another class of this extension, named by its id. */
  cross: {
    get(uiId: string, key: string): unknown
    set(uiId: string, key: string, value: unknown): void
    subscribe(uiId: string, key: string, listener: (value: unknown) => void): () => void
  }
}
