import type { SteamAchievement, SteamOverlayTarget } from '@engine/types/steam'

export type { SteamAchievement, SteamOverlayTarget }

/**
 * "unavailable": the game runs without Steam. "invalid": the arguments were refused. "failed": Steam or the shell
 * failed. "unsupported": the shell lacks the operation.
 */
export type SteamFailureReason = 'unavailable' | 'invalid' | 'failed' | 'unsupported'

export interface SteamAPIFailure {
  /** False: the call had no effect. */
  ok: false
  /** Why not. */
  reason: SteamFailureReason
  /** Details for a log, when there are any. */
  message?: string
}

/** Test `ok` first. A success has `data` unless the operation returns nothing. */
export type SteamAPIResult<Data = undefined> =
  ([Data] extends [undefined] ? { ok: true } : { ok: true; data: Data }) | SteamAPIFailure

export interface SteamStatus {
  /** Whether the shell is connected to Steam. */
  connected: boolean
  /** The game's app id, or 0 when it is not known. */
  appId: number
  /** The player's Steam name. */
  playerName?: string
  /** The language that the player chose in Steam. */
  language?: string
  /** Whether the Steam overlay can be opened. */
  overlayEnabled: boolean
  /** Whether it is open now. */
  overlayActive: boolean
}

/** "queued" means that the unlock is delivered once Steam can be reached. */
export type SteamUnlockOutcome = 'unlocked' | 'already-unlocked' | 'queued'

export interface SteamAchievementsAPI {
  /** Returns the game's achievements, and which of them the player has. */
  list(): Promise<SteamAPIResult<SteamAchievement[]>>
  /** Unlocks the achievement of this API name. */
  unlock(apiName: string): Promise<SteamAPIResult<SteamUnlockOutcome>>
  /** Shows Steam's progress notice, such as "3 of 10". Both numbers are integers. It unlocks nothing. */
  showProgress(name: string, current: number, maximum: number): Promise<SteamAPIResult>
}

export interface SteamStatsAPI {
  /** Returns the value of a statistic. */
  get(name: string): Promise<SteamAPIResult<number>>
  /** Sets a statistic to an integer and returns its new value. */
  set(name: string, value: number): Promise<SteamAPIResult<number>>
  /** Adds an integer to a statistic and returns its new value. */
  add(name: string, increment: number): Promise<SteamAPIResult<number>>
}

export interface SteamRichPresenceAPI {
  /** Sets one entry of what friends see about the player's game. */
  set(key: string, value: string): Promise<SteamAPIResult>
  /** Removes all entries. */
  clear(): Promise<SteamAPIResult>
}

export interface SteamOverlayAPI {
  /** Opens a page of the Steam overlay. `appId` names another game's store page. */
  open(target: SteamOverlayTarget, options?: { appId?: number }): Promise<SteamAPIResult>
}

/** Steam. No call throws or rejects: without Steam, each resolves to a failure with the reason "unavailable". */
export interface SteamAPI {
  /** Whether the game runs in a desktop shell with Steam switched on. */
  isAvailable(): boolean
  /** Returns the state of the connection and who is playing. */
  getStatus(): Promise<SteamAPIResult<SteamStatus>>
  /** Lists and unlocks achievements. */
  readonly achievements: SteamAchievementsAPI
  /** Reads and writes the player's statistics. */
  readonly stats: SteamStatsAPI
  /** Tells friends what the player is doing. */
  readonly richPresence: SteamRichPresenceAPI
  /** Opens the Steam overlay. */
  readonly overlay: SteamOverlayAPI
  /** Adds a picture of the game to the player's Steam screenshots. */
  takeScreenshot(caption?: string): Promise<SteamAPIResult>
}
