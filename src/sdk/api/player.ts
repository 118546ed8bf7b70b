import type { PlayerSettings } from '@engine/types/settings'
import type { HistoryEntrySummary } from '@engine/types/visual-ui-runtime'

export interface SDKHistorySnapshot {
  entries: HistoryEntrySummary[]
  /** The option last taken, by choice id. */
  choices: Record<string, number>
  /** The last result, by condition id. */
  ifResults: Record<string, boolean>
  /** The text last entered, by input id. */
  inputs: Record<string, string>
}

/** What the player has read and decided. Everything returned is a copy. */
export interface HistoryAPI {
  /** Adds an entry to the history. */
  append(entry: HistoryEntrySummary): void
  /** Adds several entries, with one change notice. */
  appendBatch(entries: readonly HistoryEntrySummary[]): void
  /** Returns the entries, oldest first. */
  entries(): SDKHistorySnapshot['entries']
  /** Returns the options taken. */
  choices(): SDKHistorySnapshot['choices']
  /** Returns the results of conditions. */
  ifResults(): SDKHistorySnapshot['ifResults']
  /** Returns the texts entered. */
  inputs(): SDKHistorySnapshot['inputs']
  /**
   * Plays an entry's voice in place of the one replayed before. Resolves when it starts or is stopped, and rejects when
   * it cannot be played.
   */
  replayVoice(voiceUri: string | undefined): Promise<void>
  /** A React hook: all of the above, kept current. */
  useSnapshot(): SDKHistorySnapshot
}

export type SDKConfigSnapshot = Pick<
  PlayerSettings,
  | 'skipMode'
  | 'textSpeed'
  | 'autoModeTextSpeed'
  | 'stopVoiceOnNextDialogue'
  | 'masterVolume'
  | 'bgmVolume'
  | 'seVolume'
  | 'voiceVolume'
>

/**
 * The player's own preferences, which are kept on the device. An extension can store options of its own under
 * keys that are not in `SDKConfigSnapshot`.
 */
export interface ConfigAPI {
  /** Returns the option's value. */
  get<Key extends string>(key: Key): PlayerSettings[Key]
  /** Changes the option at once, and resolves when it is stored. */
  set<Key extends string>(key: Key, value: PlayerSettings[Key]): Promise<void>
  /** Puts the options of `snapshot` back to their defaults. */
  reset(): Promise<void>
  /** Returns the built-in options. */
  snapshot(): SDKConfigSnapshot
  /** A React hook: the option's value and its setter. */
  useValue<Key extends string>(key: Key): [value: PlayerSettings[Key], set: (value: PlayerSettings[Key]) => void]
}

/** Failures are logged, never thrown. */
export interface GameWindowAPI {
  /** Returns whether the host and the project allow full screen. */
  canFullscreen(): boolean
  /** Resolves to whether the game fills the screen. */
  getFullscreen(): Promise<boolean>
  /** Enters or leaves full screen. */
  setFullscreen(fullscreen: boolean): Promise<void>
  /** Switches between full screen and the window. */
  toggleFullscreen(): Promise<void>
  /** A React hook: whether the game fills the screen, and the setter. */
  useFullscreen(): [fullscreen: boolean, set: (fullscreen: boolean) => void]
}

export interface GameAPI {
  /** Leaves the game, once pending saves are written. A browser may refuse to close its tab. */
  exit(): void
  /** Returns the game's title. */
  title(): string
  /** The window that the game runs in. */
  window: GameWindowAPI
}
