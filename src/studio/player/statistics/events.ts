import { isNonNegative, isPositive } from '@engine/base/numbers'
import { isRecord, type UnknownRecord } from '@engine/base/records'
import { isGameStatsId } from './identifiers'

const MAX_SESSION_SECONDS = 86_400
export const MAX_COUNTER_VALUE = 100_000
export const MAX_CHOICE_OPTION = 63
export const MAX_GAME_TITLE_LENGTH = 80
export const MAX_GAME_VERSION_LENGTH = 64
export const MAX_ENGINE_VERSION_LENGTH = 32
export const MAX_BATCH_EVENTS = 100
/** Of the serialised batch, in UTF-8. */
export const MAX_BATCH_BYTES = 65_536

export const GAME_STATS_COUNTER_NAMES = ['skips', 'autos', 'saves', 'loads'] as const
const LAST_POSITION_FIELDS = ['lastChapterId', 'lastFragmentId', 'lastBlockId'] as const

export type GameStatsCounters = Record<(typeof GAME_STATS_COUNTER_NAMES)[number], number>
type LastPosition = Record<(typeof LAST_POSITION_FIELDS)[number], string>

/** `t` is in milliseconds since the epoch, `duration` in seconds of active play. */
export type GameStatsEvent = { t: number } & (
  | { type: 'session_start'; sid: string }
  | ({ type: 'session_end'; sid: string; duration: number } & Partial<GameStatsCounters & LastPosition>)
  | { type: 'chapter_enter' | 'chapter_complete'; chapterId: string }
  | { type: 'choice'; branchId: string; option: number }
)

/** Asked before an event is queued, and again when it is read back from the local storage. */
export function isValidIngestEvent(value: unknown): value is GameStatsEvent {
  if (!isRecord(value) || !isTimestamp(value.t)) return false
  switch (value.type) {
    case 'session_start':
      return isGameStatsId(value.sid)
    case 'session_end':
      return isValidSessionEnd(value)
    case 'chapter_enter':
    case 'chapter_complete':
      return isGameStatsId(value.chapterId)
    case 'choice':
      return isGameStatsId(value.branchId) && isIntegerInRange(value.option, MAX_CHOICE_OPTION)
    default:
      return false
  }
}

function isTimestamp(value: unknown): value is number {
  return isNumberInRange(value, Infinity)
}

export function isIntegerInRange(value: unknown, max: number): value is number {
  return Number.isInteger(value) && isNumberInRange(value, max)
}

export function clampSessionSeconds(seconds: number): number {
  return isPositive(seconds) ? Math.min(Math.round(seconds), MAX_SESSION_SECONDS) : 0
}

function isValidSessionEnd(event: UnknownRecord): boolean {
  return (
    isGameStatsId(event.sid) &&
    isNumberInRange(event.duration, MAX_SESSION_SECONDS) &&
    GAME_STATS_COUNTER_NAMES.every(
      (name) => event[name] === undefined || isIntegerInRange(event[name], MAX_COUNTER_VALUE),
    ) &&
    LAST_POSITION_FIELDS.every((field) => event[field] === undefined || isGameStatsId(event[field]))
  )
}

function isNumberInRange(value: unknown, max: number): value is number {
  return isNonNegative(value) && value <= max
}
