/*
 * Reduces a project's analytics settings to the values the player may use. Without the opt-in
 * there is no result at all; with it, version, key and endpoint are judged separately, so a bad
 * one is replaced or dropped and the others stand. A refused endpoint is also explained in the
 * debug log.
 */
import { GAME_STATS_INGEST_URL, OFFICIAL_ENDPOINT_SUFFIX } from '@engine/base/build-settings'
import { dropAbsent } from '@engine/base/records'
import { readRecord, readText, readTrimmed } from '@engine/content/read'
import type { GameStatsPlayerConfig } from '@engine/types/project'
import { MAX_GAME_VERSION_LENGTH } from '../statistics/events'
import { log } from '../statistics/log'

/**
 * The prefix is followed by exactly 32 letters, digits, underscores or hyphens, 36 characters in
 * all.
 */
const GAME_STATS_KEY_PATTERN = /^wtr_[\w-]{32}$/
/**
 * URL gives an IPv6 hostname with its brackets, so the entry here needs them as well.
 */
const LOCAL_ENDPOINT_HOSTS = ['localhost', '127.0.0.1', '[::1]']

/** Returns undefined unless the project has opted in. */
export function normalizeGameStatsPlayerConfig(value: unknown): GameStatsPlayerConfig | undefined {
  const raw = readRecord(value)
  if (raw.official !== true) return undefined
  const key = readText(raw.operationsKey)
  return dropAbsent<GameStatsPlayerConfig>({
    official: true,
    gameVersion: normalizeGameVersion(raw.gameVersion),
    operationsKey: GAME_STATS_KEY_PATTERN.test(key) ? key : undefined,
    endpoint: normalizeEndpoint(raw.endpoint),
  })
}

/**
 * The length counts UTF-16 units, and the limit itself is still allowed. A lone asterisk and
 * anything with a control character are refused.
 */
export function isValidGameStatsVersion(value: unknown, maxLength = MAX_GAME_VERSION_LENGTH): value is string {
  return (
    typeof value === 'string' && value !== '' && value.length <= maxLength && value !== '*' && !/\p{Cc}/u.test(value)
  )
}

export function normalizeGameVersion(value: unknown): string {
  const version = readTrimmed(value)
  return isValidGameStatsVersion(version) ? version : '0.0.0'
}

/** A project may send its statistics to the statistics service or to this machine, and nowhere else. */
export function normalizeEndpoint(value: unknown, officialSuffix = OFFICIAL_ENDPOINT_SUFFIX): string | undefined {
  const address = readTrimmed(value)
  if (!address) return undefined
  const url = parseUrl(address)
  if (url && isAllowedEndpoint(url, officialSuffix)) return url.href

  // Never the whole address: it may hold a password.
  const refused = url ? `${url.protocol}//${url.host}` : '不是合法的网址'
  const accepted = [...(officialSuffix ? [`https://*${officialSuffix}`] : []), ...LOCAL_ENDPOINT_HOSTS].join('、')
  log.debug(
    `上报地址覆盖（${refused}）不在允许范围内，已回退默认上报地址；仅接受 ${accepted}（默认：${GAME_STATS_INGEST_URL || '无'}）`,
  )
  return undefined
}

function isAllowedEndpoint({ username, password, protocol, hostname }: URL, officialSuffix: string): boolean {
  if (username || password) return false
  // The hostname has no port, so any port on this machine is accepted, and plain http is allowed
  // here alone.
  if (LOCAL_ENDPOINT_HOSTS.includes(hostname)) return protocol === 'http:' || protocol === 'https:'
  // With ".stats.test", "in.stats.test" passes. Every string ends with the empty string, so
  // without the middle check an empty suffix would admit any https host.
  return protocol === 'https:' && officialSuffix !== '' && hostname.endsWith(officialSuffix)
}

function parseUrl(address: string): URL | undefined {
  try {
    return new URL(address)
  } catch {
    return undefined
  }
}
