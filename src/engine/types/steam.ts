export type SteamOverlayTarget = 'friends' | 'community' | 'achievements' | 'store'

export type SteamRequest =
  | { type: 'diagnostics' }
  | { type: 'reconnect' }
  | { type: 'achievement.list' }
  | { type: 'achievement.progress'; name: string; current: number; maximum: number }
  | { type: 'stat.get'; name: string }
  | { type: 'stat.set'; name: string; value: number }
  | { type: 'stat.add'; name: string; value: number }
  | { type: 'presence.set'; key: string; value: string }
  | { type: 'presence.clear' }
  | { type: 'overlay.open'; target: SteamOverlayTarget; appId?: number }
  | { type: 'screenshot'; caption?: string }
  | { type: 'cloud.sync' }
  | { type: 'cloud.import-local'; source?: 'offline' }
  | { type: 'cloud.resolve'; file: string; choice: 'local' | 'remote' }
  | { type: 'storage.prepare' }

export const STEAM_RESPONSE_STATUSES = ['ok', 'disabled', 'unavailable', 'invalid', 'failed'] as const
type SteamResponseStatus = (typeof STEAM_RESPONSE_STATUSES)[number]

export interface SteamResponse {
  status: SteamResponseStatus
  /** Comes from the host unchecked; its shape depends on the request. */
  data?: unknown
  message?: string
}

/** @public For hosts: their answer to "diagnostics". */
export interface SteamDiagnostics {
  /** "ready" when the host is connected to Steam. */
  status: string
  appId: number
  steamId: string
  playerName: string
  language: string
  /** Unlocks that still wait to be delivered. */
  pendingCount: number
  nativeExtras: boolean
  overlayEnabled: boolean
  overlayActive: boolean
  message?: string
  cloud: {
    status: 'idle' | 'synced' | 'conflict' | 'failed'
    lastSync?: number | string
    /** Files whose cloud and local copies disagree. */
    conflicts: string[]
    message?: string
  }
}

export interface SteamAchievement {
  /** The name by which the game unlocks it. */
  apiName: string
  /** The name that the player sees. */
  name: string
  /** The text that the player sees. */
  description: string
  /** Whether Steam hides it until it is unlocked. */
  hidden: boolean
  /** Whether the player has it. */
  unlocked: boolean
  /** When it was unlocked, as Steam reports it. */
  unlockTime?: number
}

export const STEAM_UNLOCK_STATUSES = [
  'unlocked',
  'already-unlocked',
  'queued',
  'unavailable',
  'disabled',
  'invalid',
  'failed',
] as const

export interface SteamUnlockResult {
  status: (typeof STEAM_UNLOCK_STATUSES)[number]
  message?: string
}

/** None of these rejects: a failure is a status. */
export interface SteamAdapter {
  request(request: SteamRequest): Promise<SteamResponse>
  unlockAchievement(apiName: string): Promise<SteamUnlockResult>
  showAchievementProgress(name: string, current: number, maximum: number): Promise<SteamResponse>
  getStat(name: string): Promise<SteamResponse>
  setStat(name: string, value: number): Promise<SteamResponse>
  addStat(name: string, value: number): Promise<SteamResponse>
  setRichPresence(key: string, value: string): Promise<SteamResponse>
  clearRichPresence(): Promise<SteamResponse>
  takeScreenshot(caption?: string): Promise<SteamResponse>
}
