import { placeholder } from '@engine/base/placeholder'
import type { QEVEngine } from '@engine/types/engine'
import type { GameStatsPlayerConfig, PlayerConfig } from '@engine/types/project'
import { detectGameStatsPlatform, type GameStatsPlatform, type PageLocation, shouldEnableGameStats } from './gate'
import { createRandomUUID, getOrCreateDeviceId, isGameStatsGameId, type RandomSource } from './identifiers'
import { log } from './log'
import {
  createGameStatsStorage,
  type GameStatsStorage,
  isGameStatsStorageAvailable,
  type LocalStorage,
} from './storage'

/** Its operations never throw. */
export interface GameStatsHandle {
  /** A chapter that ran through a closure has returned. */
  notifyChapterReturned(chapterId: string): void
  dispose(): void
}

const NOOP_GAME_STATS_HANDLE: GameStatsHandle = { notifyChapterReturned() {}, dispose() {} }

export interface StatsWindow {
  document?: Document
  fetch?: typeof fetch
  location?: PageLocation
  localStorage?: LocalStorage
  crypto?: RandomSource
  QuorsaAndroidHost?: unknown
}

export interface GameStatsPageOptions {
  config: Pick<PlayerConfig, 'analytics' | 'gameId' | 'title'>
  /** The page's window when absent; given as nothing, there is none. */
  window?: StatsWindow | null
  location?: PageLocation
}

export interface GameStatsOptions extends GameStatsPageOptions {
  engine: QEVEngine
  hostChapters: readonly { id: string; name: string; startOpIndex: number }[]
  /** The index in the operation list at which the last start chapter ends. */
  chapterRangeEnd: number
  excludedChapterIds?: readonly string[]
  resolveChapterId?: (chapterId: string) => string
}

/** What the statistics of one launch are built on. */
export interface GameStatsContext {
  settings: GameStatsPlayerConfig
  gameId: string
  gameTitle: string
  window: StatsWindow
  platform: GameStatsPlatform
  storage: GameStatsStorage
  deviceId: string
  createUuid(): string
}

/** Never fails: when statistics are off or cannot be built, the handle does nothing. */
export function installGameStats(options: GameStatsOptions): GameStatsHandle {
  try {
    return openGameStats(options) ? placeholder<GameStatsHandle>('GameStatsTrackers') : NOOP_GAME_STATS_HANDLE
  } catch (error) {
    log.debug('玩家数据统计初始化失败，本次不统计', error)
    return NOOP_GAME_STATS_HANDLE
  }
}

/** Nothing unless this launch is one to count. The storage is not touched before that is known. */
export function openGameStats(options: GameStatsPageOptions): GameStatsContext | undefined {
  const { analytics: settings, gameId, title } = options.config
  const page: StatsWindow | null | undefined = 'window' in options ? options.window : globalThis.window
  const location = options.location ?? page?.location
  if (!settings || !page || !location || !shouldEnableGameStats(settings, location)) return undefined
  if (!isGameStatsGameId(gameId)) {
    log.debug('游戏编号不符合上报格式，本次不统计', gameId)
    return undefined
  }
  const localStorage = reachLocalStorage(page)
  if (!page.document || !page.fetch || !isGameStatsStorageAvailable(localStorage, gameId)) return undefined

  const storage = createGameStatsStorage(gameId, localStorage)
  const createUuid = () => createRandomUUID(page.crypto)
  return {
    settings,
    gameId,
    gameTitle: title,
    window: page,
    platform: detectGameStatsPlatform(page),
    storage,
    deviceId: getOrCreateDeviceId(storage, createUuid),
    createUuid,
  }
}

/** Merely reading the member throws where the browser blocks site data. */
function reachLocalStorage(page: StatsWindow): LocalStorage | undefined {
  try {
    return page.localStorage
  } catch {
    return undefined
  }
}
