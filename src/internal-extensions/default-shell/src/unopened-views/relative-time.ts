/**
 * Words the age of a timestamp in minutes or hours, rounded down, and gives the local date and
 * time from 24 hours on. A timestamp in the future has a negative age and reads as just now.
 */
const MINUTE_MS = 60_000

export function formatRelativeTime(timestampMs: number): string {
  const minutes = (Date.now() - timestampMs) / MINUTE_MS
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${Math.floor(minutes)} 分钟前`
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)} 小时前`
  return new Date(timestampMs).toLocaleString('zh-CN', {
    year: '2-digit',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
}
