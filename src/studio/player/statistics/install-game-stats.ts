import { GAME_STATS_INGEST_URL } from '@engine/base/build-settings'
import { attempt, unlessFailing } from '@engine/base/errors'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { SDK_VERSION } from '@engine/types/extension'
import type { GameStatsPlayerConfig, PlayerConfig } from '@engine/types/project'
import { detectGameStatsPlatform, type GameStatsPlatform, type PageLocation, shouldEnableGameStats } from './gate'
import { createRandomUUID, getOrCreateDeviceId, isGameStatsGameId, type RandomSource } from './identifiers'
import { log } from './log'
import { GameStatsSession } from './session'
import {
  createGameStatsStorage,
  type GameStatsStorage,
  isGameStatsStorageAvailable,
  type LocalStorage,
} from './storage'
import { StoryTracker } from './story-tracker'
import { GameStatsTransport } from './transport'

/** Its operations never throw. */
export interface GameStatsHandle {
  /** A chapter that ran through a closure has returned. */
  notifyChapterReturned(chapterId: string): void
  dispose(): void
}

const NOOP_GAME_STATS_HANDLE: GameStatsHandle = { notifyChapterReturned() {}, dispose() {} }

export interface StatsWindow extends Pick<Window, 'addEventListener' | 'removeEventListener'> {
  document?: Document
  navigator?: Pick<Navigator, 'sendBeacon'>
  fetch?: typeof fetch
  location?: PageLocation
  localStorage?: LocalStorage
  crypto?: RandomSource
  QuorsaAndroidHost?: unknown
}

export interface GameStatsPageOptions {
  config: Pick<PlayerConfig, 'analytics' | 'gameId' | 'title'>
  /** The page's window by default. Null stands for a page without one. */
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
  /** Where the batches go. */
  endpoint: string
  gameId: string
  gameTitle: string
  window: StatsWindow
  document: Document
  platform: GameStatsPlatform
  storage: GameStatsStorage
  deviceId: string
  createUuid(): string
}

/** Never fails: when statistics are off or cannot be built, the handle does nothing. */
export function installGameStats(options: GameStatsOptions): GameStatsHandle {
  const parts: { dispose(): void }[] = []
  const dispose = () => {
    for (const part of parts.splice(0).reverse())
      attempt(
        () => part.dispose(),
        (error) => log.debug('释放统计组件失败', error),
      )
  }
  try {
    const launch = openGameStats(options)
    if (!launch) return NOOP_GAME_STATS_HANDLE
    const transport = createTransport(launch)
    parts.push(transport)
    const session = createSession(launch, transport)
    parts.push(session)
    // Without a key nobody could see what the tracker reports.
    const tracker = launch.settings.operationsKey ? createTracker(options, launch, transport, session) : undefined
    if (tracker) parts.push(tracker)
    return {
      notifyChapterReturned(chapterId) {
        if (parts.length > 0) tracker?.notifyChapterReturned(chapterId)
      },
      dispose,
    }
  } catch (error) {
    log.debug('玩家数据统计初始化失败，本次不统计', error)
    dispose()
    return NOOP_GAME_STATS_HANDLE
  }
}

function createTransport({ window: page, settings, createUuid, ...launch }: GameStatsContext): GameStatsTransport {
  const { navigator } = page
  return new GameStatsTransport({
    ...launch,
    config: settings,
    engineVersion: SDK_VERSION,
    fetchImpl: page.fetch?.bind(page),
    sendBeacon: navigator?.sendBeacon?.bind(navigator),
    now: Date.now,
    randomUUID: createUuid,
  })
}

function createSession(launch: GameStatsContext, transport: GameStatsTransport): GameStatsSession {
  return new GameStatsSession({
    storage: launch.storage,
    transport,
    now: Date.now,
    randomUUID: launch.createUuid,
    document: launch.document,
    window: launch.window,
    operations: launch.settings.operationsKey !== undefined,
    versions: transport.versions,
  })
}

function createTracker(
  { engine, hostChapters, chapterRangeEnd, excludedChapterIds, resolveChapterId }: GameStatsOptions,
  { storage, window: page, document }: GameStatsContext,
  transport: GameStatsTransport,
  session: GameStatsSession,
): StoryTracker {
  return new StoryTracker({
    scripting: unlessFailing(() => engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)),
    archive: unlessFailing(() => engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem)),
    hostChapters,
    chapterRangeEnd,
    excludedChapterIds,
    resolveChapterId,
    session,
    transport,
    storage,
    now: Date.now,
    window: page,
    document,
  })
}

/** Returns undefined for a launch that is not counted, without touching the storage. */
export function openGameStats(options: GameStatsPageOptions): GameStatsContext | undefined {
  const { analytics: settings, gameId, title } = options.config
  const page: StatsWindow | null | undefined = 'window' in options ? options.window : globalThis.window
  const location = options.location ?? page?.location
  if (!settings || !page || !location || !shouldEnableGameStats(settings, location)) return undefined
  if (!isGameStatsGameId(gameId)) {
    log.debug('游戏编号不符合上报格式，本次不统计', gameId)
    return undefined
  }
  // Without an address the batches would go to the game's own, which would seem to accept them.
  const endpoint = settings.endpoint || GAME_STATS_INGEST_URL
  if (!endpoint) return undefined
  const localStorage = reachLocalStorage(page)
  if (!page.document || !page.fetch || !isGameStatsStorageAvailable(localStorage, gameId)) return undefined

  const storage = createGameStatsStorage(gameId, localStorage)
  const createUuid = () => createRandomUUID(page.crypto)
  return {
    settings,
    endpoint,
    gameId,
    gameTitle: title,
    window: page,
    document: page.document,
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
