import type { EventSource } from '../base/event-emitter'
import type { SubSystem } from './engine'
import type { KeyBindings } from './input'

/** "read" stops skip mode at unread content, "all" never does. */
type SkipModeSetting = 'read' | 'all'

export interface PlayerSettings {
  skipMode: SkipModeSetting
  /** 0 to 100, which is instant. */
  textSpeed: number
  autoModeTextSpeed: number
  stopVoiceOnNextDialogue: boolean
  /** Volumes are percentages, stored as given and clamped when applied. */
  masterVolume: number
  bgmVolume: number
  /** Sound effects and ambience together. */
  seVolume: number
  voiceVolume: number
  userKeyBindings?: KeyBindings
  /** Screens and extensions may store options of their own. */
  [key: string]: unknown
}

/** Plays authored intervals unchanged. */
export const NEUTRAL_TEXT_SPEED_SETTING = 50

export const DEFAULT_PLAYER_SETTINGS: Readonly<PlayerSettings> = {
  skipMode: 'read',
  textSpeed: NEUTRAL_TEXT_SPEED_SETTING,
  autoModeTextSpeed: NEUTRAL_TEXT_SPEED_SETTING,
  stopVoiceOnNextDialogue: false,
  masterVolume: 100,
  bgmVolume: 100,
  seVolume: 100,
  voiceVolume: 100,
}

export interface ConfigEvents {
  update: PlayerSettings
}

export interface ConfigSystemApi extends SubSystem, EventSource<ConfigEvents> {
  /** The live record. */
  getAllSettings(): PlayerSettings
  getOption<K extends string>(key: K): PlayerSettings[K]
  updateOption<K extends string>(key: K, value: PlayerSettings[K]): Promise<void>
  updateOptions(patch: Partial<PlayerSettings>): Promise<void>
  /** Applies the volumes and the player's key bindings. */
  syncSettings(): void
  syncVolumes(): void
  persistUserKeyBindings(): Promise<void>
}
