/*
 * Turns loosely typed save data and settings into the short texts on a card, giving an empty
 * string or dashes where a value is unusable.
 */
import { clamp, isFiniteNumber, isNonNegative } from '@engine/base/numbers'
import { readLooseNumber } from '@engine/content/read'

const DEFAULT_SUMMARY_LENGTH = 24
const ELLIPSIS = '...'

export function pad2(value: number): string {
  return value < 10 ? `0${value}` : String(value)
}

/** Local time, such as "2026/03/07 09:05". */
export function formatArchiveTime(timeMs: unknown): string {
  if (!isFiniteNumber(timeMs) || timeMs === 0) return ''
  const date = new Date(timeMs)
  const day = [date.getFullYear(), pad2(date.getMonth() + 1), pad2(date.getDate())].join('/')
  return `${day} ${pad2(date.getHours())}:${pad2(date.getMinutes())}`
}

/**
 * Hours are not wrapped at 24, so 360000 seconds reads 100:00:00. Each part is floored: 3725.9
 * gives 1, 2 and 5, hence 01:02:05.
 */
export function formatArchiveDuration(seconds: unknown): string {
  if (!isNonNegative(seconds)) return '--:--:--'
  return [seconds / 3600, (seconds / 60) % 60, seconds % 60].map((part) => pad2(Math.floor(part))).join(':')
}

export function archiveSummaryLimit(maxLength: unknown): number {
  // Zero takes the default before the clamp. The floor of 4 leaves room for one character before
  // the three dots.
  return clamp(Math.floor(readLooseNumber(maxLength, 0) || DEFAULT_SUMMARY_LENGTH), 4, 200)
}

/** Counts code points, and the ellipsis counts towards the limit. */
export function truncateArchiveSummary(text: string, maxLength: unknown): string {
  const limit = archiveSummaryLimit(maxLength)
  const characters = [...text]
  return characters.length <= limit ? text : characters.slice(0, limit - ELLIPSIS.length).join('') + ELLIPSIS
}
