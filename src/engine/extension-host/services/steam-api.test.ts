/*
 * Runs `createSteamAPI` against a mocked adapter that gives a fixed reply. One table checks the
 * request that a call sends, the next checks the result that a reply is turned into, and the last
 * test covers adapters that are absent, throw or lack functions.
 */
import { expect, test, vi } from 'vitest'
import type { SteamAPI } from '../../../sdk/api/steam'
import { createSteamAPI } from './steam-api'

type Call = (steam: SteamAPI) => Promise<unknown>

/**
 * One mock stands behind both adapter functions, so `request.mock.calls` records an unlock just
 * like any other call.
 */
function steamAnswering(reply: unknown) {
  const request = vi.fn().mockResolvedValue(reply)
  return { request, steam: createSteamAPI(() => ({ request, unlockAchievement: request })) }
}

/**
 * The `message` key is left out when there is none, because `toStrictEqual` treats a key holding
 * `undefined` as a difference.
 */
const refused = (reason: string, message?: string) => ({ ok: false, reason, ...(message && { message }) })
const getStatus: Call = (steam) => steam.getStatus()
const list: Call = (steam) => steam.achievements.list()
const unlock: Call = (steam) => steam.achievements.unlock(' END ')
const addStat: Call = (steam) => steam.stats.add('steps', 2)
const PENDING = { status: 'failed', message: 'steam-stat-store-pending' }

test.each<[unknown, Call]>([
  ['END', unlock],
  [{ type: 'stat.add', name: 'steps', value: 2 }, addStat],
  [{ type: 'stat.set', name: '', value: -1 }, (steam) => steam.stats.set('', -1)],
  [{ type: 'achievement.progress', name: 'a', current: 1, maximum: 3 }, (s) => s.achievements.showProgress('a', 1, 3)],
  [{ type: 'presence.set', key: 'a', value: 'b' }, (steam) => steam.richPresence.set('a', 'b')],
  [{ type: 'overlay.open', target: 'store', appId: 480 }, (steam) => steam.overlay.open('store', { appId: 480 })],
  [{ type: 'overlay.open', target: 'friends' }, (steam) => steam.overlay.open('friends', {})],
  [{ type: 'screenshot' }, (steam) => steam.takeScreenshot()],
])('the shell is sent %j', async (sent, call) => {
  const { request, steam } = steamAnswering({ status: 'ok' })
  await call(steam)
  // Exactly one call with one argument is allowed, and the strict comparison also rejects an
  // `appId: undefined` in the 'friends' row.
  expect(request.mock.calls).toStrictEqual([[sent]])
})

// Wrong types are not converted: the appId '480' is a string and becomes 0, and an `overlayActive`
// of 1 becomes false. Of the three listed achievements only 'END' has a name to be known by, and
// its `unlockTime` is dropped because it is not marked unlocked. The pending message counts as
// success only for a stat write that comes with a number, and 0 is such a number.
test.each<[unknown, Call, unknown]>([
  [
    { status: 'ok', data: { status: 'ready', appId: '480', playerName: '', language: 'en', overlayActive: 1 } },
    getStatus,
    { ok: true, data: { connected: true, appId: 0, language: 'en', overlayEnabled: false, overlayActive: false } },
  ],
  [
    { status: 'ok', data: [null, { name: 'x' }, { apiName: 'END', unlockTime: 5 }] },
    list,
    { ok: true, data: [{ apiName: 'END', name: '', description: '', hidden: false, unlocked: false }] },
  ],
  [{ status: 'ok', data: 1 }, (steam) => steam.richPresence.clear(), { ok: true }],
  [{ status: 'ok', data: [] }, getStatus, refused('failed', 'steam-response-invalid')],
  [{ status: 'invalid' }, list, refused('unsupported')],
  [{ status: 'invalid' }, addStat, refused('invalid')],
  [{ status: 'disabled', message: 'off' }, addStat, refused('unavailable', 'off')],
  [{ ...PENDING, data: 0 }, addStat, { ok: true, data: 0 }],
  [PENDING, addStat, refused('failed', 'steam-response-invalid')],
  [{ ...PENDING, data: 1 }, (steam) => steam.stats.get('steps'), refused('failed', PENDING.message)],
  [null, addStat, refused('failed')],
  [{ status: 'already-unlocked' }, unlock, { ok: true, data: 'already-unlocked' }],
  [{ status: 'disabled' }, unlock, refused('unavailable')],
  [undefined, unlock, refused('failed')],
])('the reply %j', async (reply, call, expected) => {
  expect(await call(steamAnswering(reply).steam)).toStrictEqual(expected)
})

test('without a working adapter every call answers, and bad arguments are told first', async () => {
  const fail = () => {
    throw new Error('gone')
  }
  // The third adapter has a `request` that throws and no `unlockAchievement`, so the two calls
  // reach 'unavailable' by different paths.
  for (const getAdapter of [() => undefined, fail, () => ({ request: fail })]) {
    const steam = createSteamAPI(getAdapter)
    for (const call of [getStatus, unlock]) expect(await call(steam)).toEqual(refused('unavailable'))
    // No adapter works here, so 'invalid' can only come out if the arguments are checked before
    // the adapter is used.
    const badCalls = [steam.stats.set('a', 0.5), steam.achievements.unlock(' '), steam.overlay.open('bank' as 'store')]
    for (const result of await Promise.all(badCalls)) expect(result).toEqual(refused('invalid'))
  }
  expect(createSteamAPI(fail).isAvailable()).toBe(false)
  // An adapter that exists but has no `request` is 'unsupported', not 'unavailable'.
  expect(await createSteamAPI(() => ({})).getStatus()).toEqual(refused('unsupported'))
})
