import { formatUuidV4, UUID_BYTES } from '@engine/base/uuid'
import type { ManifestChapter } from '@engine/types/project'
import type { GameStatsStorage } from './storage'

const GAME_STATS_ID_PATTERN = /^[\w.:-]{1,64}$/
const GAME_STATS_GAME_ID_PATTERN = /^[\w-]{1,64}$/
const GAME_STATS_UUID_PATTERN = /^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/i

const DEVICE_RECORD = 'device'

const matches =
  (pattern: RegExp) =>
  (value: unknown): value is string =>
    typeof value === 'string' && pattern.test(value)

/** The rule for the ids of sessions, chapters, fragments, blocks and choices. */
export const isGameStatsId = matches(GAME_STATS_ID_PATTERN)
export const isGameStatsGameId = matches(GAME_STATS_GAME_ID_PATTERN)
export const isGameStatsUuid = matches(GAME_STATS_UUID_PATTERN)

export interface RandomSource {
  randomUUID?(): string
  getRandomValues?(bytes: Uint8Array<ArrayBuffer>): unknown
}

/** Takes the best source of chance that works; never fails. */
export function createRandomUUID(source?: RandomSource): string {
  return platformUuid(source) ?? formatUuidV4(randomBytes(source))
}

/** When it cannot be stored, the id serves for this run only. */
export function getOrCreateDeviceId(storage: GameStatsStorage, createUuid: () => string): string {
  const stored = storage.read(DEVICE_RECORD, null)
  if (isGameStatsUuid(stored)) return stored
  const deviceId = createUuid()
  storage.write(DEVICE_RECORD, deviceId)
  return deviceId
}

/** Authors know their chapters by the ids of the source, not by those that the build gave them. */
export function createStatsChapterIdResolver(
  chapters: readonly Pick<ManifestChapter, 'id' | 'sourceId'>[],
): (chapterId: string) => string {
  const sourceIds = new Map<string, string>()
  for (const { id, sourceId } of chapters) {
    if (id) sourceIds.set(id, typeof sourceId === 'string' && sourceId.trim() ? sourceId : id)
  }
  return (chapterId) => sourceIds.get(chapterId) ?? chapterId
}

function platformUuid(source?: RandomSource): string | undefined {
  try {
    const id = source?.randomUUID?.()
    return isGameStatsUuid(id) ? id.toLowerCase() : undefined
  } catch {
    return undefined
  }
}

function randomBytes(source?: RandomSource): Uint8Array {
  const bytes = Uint8Array.from({ length: UUID_BYTES }, () => Math.floor(Math.random() * 256))
  try {
    source?.getRandomValues?.(bytes)
  } catch {
    // The bytes from `Math.random` are random enough to tell devices apart.
  }
  return bytes
}
