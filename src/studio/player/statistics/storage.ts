/*
 * Keeps the statistics of a game as JSON texts in a browser storage, under keys made of a prefix,
 * the game id and a record name. The plain operations may throw, for instance on a full storage or
 * a damaged text, and the guard around them turns that into a fallback or a false result.
 */
import { attempt } from '@engine/base/errors'
import { log } from './log'

const STORAGE_KEY_PREFIX = 'wistral-game-stats:v1:'
const PROBE_RECORD = 'probe'
const PROBE_TEXT = '1'

export type LocalStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** The named JSON records of one game's statistics. */
export interface GameStatsStorage {
  read(name: string, fallback: unknown): unknown
  /** Whether the value was stored. */
  write(name: string, value: unknown): boolean
  remove(name: string): void
}

function getGameStatsStorageKey(gameId: string, name: string): string {
  return `${STORAGE_KEY_PREFIX}${gameId}:${name}`
}

/** Its operations never throw. */
export function createGameStatsStorage(gameId: string, storage: LocalStorage | null | undefined): GameStatsStorage {
  const keyOf = (name: string) => getGameStatsStorageKey(gameId, name)
  return guardGameStatsStorage({
    read(name, fallback) {
      const text = storage?.getItem(keyOf(name))
      // A missing entry gives the fallback; text that is no JSON throws here, and the guard
      // returns the fallback too.
      return text ? JSON.parse(text) : fallback
    },
    write(name, value) {
      if (!storage) return false
      storage.setItem(keyOf(name), JSON.stringify(value))
      return true
    },
    remove: (name) => storage?.removeItem(keyOf(name)),
  })
}

/**
 * A failed read silently yields the fallback, while a failed write is logged and returns false, so
 * callers can keep their data for another try.
 */
export function guardGameStatsStorage(storage: GameStatsStorage): GameStatsStorage {
  return {
    read(name, fallback) {
      try {
        return storage.read(name, fallback)
      } catch {
        return fallback
      }
    },
    write(name, value) {
      try {
        return storage.write(name, value)
      } catch (error) {
        log.debug('本地存储写入失败', error)
        return false
      }
    },
    remove: (name) => attempt(() => storage.remove(name)),
  }
}

/** Private windows offer a storage that refuses or forgets every write. */
export function isGameStatsStorageAvailable(storage: LocalStorage | null | undefined, gameId: string): boolean {
  if (!storage) return false
  const key = getGameStatsStorageKey(gameId, PROBE_RECORD)
  try {
    storage.setItem(key, PROBE_TEXT)
    const text = storage.getItem(key)
    storage.removeItem(key)
    // Reading back finds a storage that accepts a write without keeping it.
    return text === PROBE_TEXT
  } catch {
    return false
  }
}
