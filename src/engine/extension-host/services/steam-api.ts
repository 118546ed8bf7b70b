/*
 * Carries extension calls to the shell's adapter and turns its replies into results with `ok` true
 * or false. Most methods check their arguments and hand a request and a reader to `ask`, which
 * sends it and lets `readReply` choose between the reader's success and a failure reason.
 * Unlocking an achievement uses an adapter function of its own and reads the reply itself. The
 * adapter is fetched anew for each call, so it may appear or vanish between calls. An adapter that
 * throws or rejects gives an 'unavailable' result, not a rejected promise.
 */
import { unlessFailing } from '@engine/base/errors'
import { isPositive } from '@engine/base/numbers'
import { deepFreeze, isRecord, type UnknownRecord } from '@engine/base/records'
import { isOneOf, readRecord, readText, readTrimmed } from '@engine/content/read'
import type { SteamAchievement, SteamAdapter, SteamRequest } from '@engine/types/steam'
import type {
  SteamAPI,
  SteamAPIFailure,
  SteamAPIResult,
  SteamFailureReason,
  SteamStatus,
  SteamUnlockOutcome,
} from '../../../sdk/api/steam'

const OVERLAY_TARGETS = ['friends', 'community', 'achievements', 'store'] as const
const UNLOCK_OUTCOMES = ['unlocked', 'already-unlocked', 'queued'] as const

/**
 * This object and `INVALID` are handed to many callers, so they are frozen to keep one caller from
 * changing another's result.
 */
const UNAVAILABLE = Object.freeze(failure('unavailable'))
const INVALID = Object.freeze(failure('invalid'))

/** Turns a reply's data into a success, or returns undefined when the data cannot be used. */
type Reader<Success> = (data: unknown) => Success | undefined

/** Arguments come from extension code and replies from the shell, so both are checked whatever their types say. */
export function createSteamAPI(getAdapter: () => Partial<SteamAdapter> | null | undefined): SteamAPI {
  async function ask<Success>(request: SteamRequest, read: Reader<Success>): Promise<Success | SteamAPIFailure> {
    const adapter = unlessFailing(getAdapter)
    if (!adapter) return UNAVAILABLE
    // Having an adapter without this function differs from having none: the first is
    // 'unsupported', the second 'unavailable'.
    if (typeof adapter.request !== 'function') return failure('unsupported')
    try {
      // The `await` must stay inside the `try`, or a rejected request would pass by the `catch`
      // and reach the extension.
      return readReply(request, await adapter.request(request), read)
    } catch {
      return UNAVAILABLE
    }
  }

  async function unlock(apiName: string): Promise<SteamAPIResult<SteamUnlockOutcome>> {
    // ' END ' is sent as 'END', and a name of spaces only ends up empty and is refused.
    const name = readTrimmed(apiName)
    if (!name) return INVALID
    try {
      // Called inside the `try`, so a getter that throws gives the same result as a missing
      // adapter.
      const adapter = getAdapter()
      if (!adapter?.unlockAchievement) return UNAVAILABLE
      const { status, message } = readRecord(await adapter.unlockAchievement(name))
      if (isOneOf(status, UNLOCK_OUTCOMES)) return { ok: true, data: status }
      // A reply without a status is 'failed', while one with an unfamiliar status such as
      // 'disabled' goes through `reasonOf` and becomes 'unavailable'.
      return status ? failure(reasonOf(status), message) : failure('failed')
    } catch {
      return UNAVAILABLE
    }
  }

  // Only the types are checked, so an empty name and a negative value are still sent.
  const writeStat = (type: 'stat.set' | 'stat.add') => async (name: string, value: number) =>
    isText(name) && isInteger(value) ? ask({ type, name, value }, readNumber) : INVALID

  return deepFreeze<SteamAPI>({
    // Tells only whether there is an adapter. An empty object counts, although `getStatus` would
    // then answer 'unsupported'.
    isAvailable: () => !!unlessFailing(getAdapter),
    getStatus: () => ask({ type: 'diagnostics' }, readStatus),
    achievements: {
      list: () => ask({ type: 'achievement.list' }, readAchievements),
      unlock,
      async showProgress(name, current, maximum) {
        if (!isText(name) || !isInteger(current) || !isInteger(maximum)) return INVALID
        return ask({ type: 'achievement.progress', name, current, maximum }, readNothing)
      },
    },
    stats: {
      get: async (name) => (isText(name) ? ask({ type: 'stat.get', name }, readNumber) : INVALID),
      set: writeStat('stat.set'),
      add: writeStat('stat.add'),
    },
    richPresence: {
      set: async (key, value) =>
        isText(key) && isText(value) ? ask({ type: 'presence.set', key, value }, readNothing) : INVALID,
      clear: () => ask({ type: 'presence.clear' }, readNothing),
    },
    overlay: {
      async open(target, options) {
        // Read once, so the value that is checked is also the value that is sent. The `?.` lets
        // the options be left out.
        const appId = options?.appId
        if (!isOneOf(target, OVERLAY_TARGETS) || (appId !== undefined && !isInteger(appId))) return INVALID
        // The test is against `undefined` and not for truth, so an `appId` of 0 is still sent, and
        // an absent one leaves no key in the request.
        return ask({ type: 'overlay.open', target, ...(appId !== undefined && { appId }) }, readNothing)
      },
    },
    async takeScreenshot(caption) {
      // An absent caption gives a request without the key, whereas an empty string is text and is
      // sent along.
      if (caption === undefined) return ask({ type: 'screenshot' }, readNothing)
      return isText(caption) ? ask({ type: 'screenshot', caption }, readNothing) : INVALID
    },
  })
}

function readReply<Success>({ type }: SteamRequest, reply: unknown, read: Reader<Success>): Success | SteamAPIFailure {
  if (!isRecord(reply)) return failure('failed')
  const { status, message, data } = reply
  // The statistic has its new value, and the shell delivers it to Steam later.
  const isStorePending =
    (type === 'stat.set' || type === 'stat.add') && status === 'failed' && message === 'steam-stat-store-pending'
  // This must come before the general failure below, since a pending write has the status
  // 'failed'. A 'stat.set' reply with that message and data 7 gives `{ ok: true, data: 7 }`. Data
  // that the reader refuses is a failure even when the status is 'ok'.
  if (status === 'ok' || isStorePending) return read(data) ?? failure('failed', 'steam-response-invalid')
  // A shell that cannot list achievements does not know the request.
  if (type === 'achievement.list' && status === 'invalid') return failure('unsupported')
  return failure(reasonOf(status), message)
}

/**
 * The message may come straight from a reply, so anything but a string is dropped, and the key
 * with it.
 */
function failure(reason: SteamFailureReason, message?: unknown): SteamAPIFailure {
  return isText(message) ? { ok: false, reason, message } : { ok: false, reason }
}

/**
 * Only 'invalid' and 'failed' pass through; everything else, a missing status included, becomes
 * 'unavailable'.
 */
function reasonOf(status: unknown): SteamFailureReason {
  return status === 'invalid' || status === 'failed' ? status : 'unavailable'
}

/**
 * Only data that is no record is refused. Single bad fields fall back: an `appId` that is not an
 * integer becomes 0, flags must be exactly `true`, and empty names are left out.
 */
function readStatus(data: unknown): SteamAPIResult<SteamStatus> | undefined {
  if (!isRecord(data)) return undefined
  const playerName = readText(data.playerName)
  const language = readText(data.language)
  const status = {
    connected: data.status === 'ready',
    appId: isInteger(data.appId) ? data.appId : 0,
    ...(playerName && { playerName }),
    ...(language && { language }),
    overlayEnabled: data.overlayEnabled === true,
    overlayActive: data.overlayActive === true,
  }
  return { ok: true, data: status }
}

/**
 * One bad entry does not spoil the list: entries that are no records or have no `apiName` are
 * skipped. Data that is no array fails as a whole.
 */
function readAchievements(data: unknown): SteamAPIResult<SteamAchievement[]> | undefined {
  if (!Array.isArray(data)) return undefined
  const achievements = data.filter(isRecord).map(readAchievement)
  return { ok: true, data: achievements.filter(({ apiName }) => apiName !== '') }
}

function readAchievement(item: UnknownRecord): SteamAchievement {
  // The time is passed on only for an unlocked achievement, so `{ unlockTime: 5 }` alone yields no
  // `unlockTime`.
  const unlocked = item.unlocked === true
  return {
    apiName: readText(item.apiName),
    name: readText(item.name),
    description: readText(item.description),
    hidden: item.hidden === true,
    unlocked,
    ...(unlocked && isPositive(item.unlockTime) && { unlockTime: item.unlockTime }),
  }
}

/**
 * The number is wrapped in an object, so a value of 0 is not mistaken for unusable data.
 */
function readNumber(data: unknown): SteamAPIResult<number> | undefined {
  return typeof data === 'number' ? { ok: true, data } : undefined
}

/**
 * Ignores the data, so a call that expects none succeeds whatever comes with an 'ok'.
 */
function readNothing(): SteamAPIResult {
  return { ok: true }
}

function isText(value: unknown): value is string {
  return typeof value === 'string'
}

/**
 * Refuses numeric strings, fractions, `NaN` and the infinities without converting them.
 */
function isInteger(value: unknown): value is number {
  return Number.isInteger(value)
}
