import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord } from '@engine/base/records'
import { distinctBy, presentMembers } from '@engine/content/members'
import { isOneOf, readList, readRecord, readTrimmed } from '@engine/content/read'
import type { GameStatsPlayerConfig } from '@engine/types/project'
import { isValidGameStatsVersion, normalizeGameVersion } from '../project/statistics-config'
import { type GameStatsEvent, isValidIngestEvent, MAX_ENGINE_VERSION_LENGTH, MAX_GAME_TITLE_LENGTH } from './events'
import { GAME_STATS_PLATFORMS, type GameStatsPlatform } from './gate'
import { isGameStatsUuid } from './identifiers'

const FORMAT_VERSION = 1

export interface GameStatsVersions {
  gameVersion: string
  engineVersion: string
}

/** What all batches of one launch have in common. */
export interface GameStatsHeader extends GameStatsVersions {
  v: typeof FORMAT_VERSION
  gameId: string
  gameTitle?: string
  deviceId: string
  platform: GameStatsPlatform
  operationsKey?: string
}

export interface GameStatsBatch extends GameStatsHeader {
  /** Tells the service that it has seen a batch before. */
  batchId: string
  /** Recorded under the batch's two versions, oldest first. */
  events: GameStatsEvent[]
}

/** An event with the versions under which it happened. */
interface QueuedEvent extends GameStatsVersions {
  event: GameStatsEvent
}

/** Times are in milliseconds since the epoch. */
export interface PendingBatch {
  batch: GameStatsBatch
  createdAt: number
  /** The service asked for the batch to come back later. */
  retryAt?: number
}

/** What the header is made from. */
export interface GameStatsLaunch {
  config: GameStatsPlayerConfig
  gameId: string
  gameTitle: string
  deviceId: string
  platform: GameStatsPlatform
  engineVersion: string
}

export function buildHeader(launch: GameStatsLaunch): GameStatsHeader {
  const engineVersion = launch.engineVersion.trim()
  return presentMembers({
    v: FORMAT_VERSION,
    gameId: launch.gameId,
    gameTitle: truncateText(launch.gameTitle.trim(), MAX_GAME_TITLE_LENGTH) || undefined,
    deviceId: launch.deviceId,
    platform: launch.platform,
    gameVersion: normalizeGameVersion(launch.config.gameVersion),
    engineVersion: isValidGameStatsVersion(engineVersion, MAX_ENGINE_VERSION_LENGTH) ? engineVersion : 'unknown',
    operationsKey: launch.config.operationsKey,
  })
}

/** Never cuts a character in two. */
function truncateText(text: string, maxLength: number): string {
  if (text.length <= maxLength) return text
  const endsInPair = /[\uD800-\uDBFF]/.test(text.charAt(maxLength - 1))
  return text.slice(0, endsInPair ? maxLength - 1 : maxLength)
}

/** The request's body. The service knows its members by name, and expects no others. */
export function serializeBatch(batch: GameStatsBatch, sentAt: number): string {
  return JSON.stringify({
    v: batch.v,
    batchId: batch.batchId,
    gameId: batch.gameId,
    gameTitle: batch.gameTitle || undefined,
    deviceId: batch.deviceId,
    platform: batch.platform,
    gameVersion: batch.gameVersion,
    engineVersion: batch.engineVersion,
    operationsKey: batch.operationsKey,
    sentAt,
    events: batch.events,
  })
}

/** What is missing or unusable is taken from `fallback`. */
export function readVersions(value: unknown, fallback: GameStatsVersions): GameStatsVersions {
  const { gameVersion, engineVersion } = readRecord(value)
  return {
    gameVersion: isValidGameStatsVersion(gameVersion) ? gameVersion : fallback.gameVersion,
    engineVersion: isValidGameStatsVersion(engineVersion, MAX_ENGINE_VERSION_LENGTH)
      ? engineVersion
      : fallback.engineVersion,
  }
}

export function readQueue(stored: unknown, fallback: GameStatsVersions): QueuedEvent[] {
  return readList(stored).flatMap((entry) => {
    const { event } = readRecord(entry)
    return isValidIngestEvent(event) ? { event, ...readVersions(entry, fallback) } : []
  })
}

/** Oldest first. Another page may have stored the same batch. */
export function readPending(stored: unknown): PendingBatch[] {
  const pending = readList(stored).flatMap((entry) => {
    const { batch: raw, createdAt, retryAt } = readRecord(entry)
    const batch = readBatch(raw)
    if (!batch || !isFiniteNumber(createdAt)) return []
    return isFiniteNumber(retryAt) ? { batch, createdAt, retryAt } : { batch, createdAt }
  })
  return distinctBy(pending, ({ batch }) => batch.batchId).toSorted((one, other) => one.createdAt - other.createdAt)
}

function readBatch(value: unknown): GameStatsBatch | undefined {
  if (!isRecord(value) || value.v !== FORMAT_VERSION || !isGameStatsUuid(value.batchId)) return undefined
  const { gameId, deviceId, gameVersion, engineVersion, platform } = value
  const areTexts =
    typeof gameId === 'string' &&
    typeof deviceId === 'string' &&
    typeof gameVersion === 'string' &&
    typeof engineVersion === 'string'
  const events = readList(value.events).filter(isValidIngestEvent)
  if (!areTexts || !isOneOf(platform, GAME_STATS_PLATFORMS) || events.length === 0) return undefined
  return presentMembers({
    v: FORMAT_VERSION,
    batchId: value.batchId,
    gameId,
    gameTitle: readTrimmed(value.gameTitle) || undefined,
    deviceId,
    platform,
    gameVersion,
    engineVersion,
    operationsKey: readTrimmed(value.operationsKey) || undefined,
    events,
  })
}
