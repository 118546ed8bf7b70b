import { createDeferred } from '@engine/base/deferred'
import type { SteamRequest } from '@engine/types/steam'
import { expect, onTestFinished, test, vi } from 'vitest'
import { PlayerSteamAdapter } from './steam-adapter'

const READ_STAT: SteamRequest = { type: 'stat.get', name: 'letters' }

test.each([
  ['a reply without data', { status: 'ok' }, { status: 'ok' }],
  [
    'a refusal with its details',
    { status: 'failed', data: 3, message: 'm' },
    { status: 'failed', data: 3, message: 'm' },
  ],
  ['an unknown status', { status: 'ready', data: 3 }, { status: 'failed' }],
  ['no record', 'ok', { status: 'failed' }],
  ['nothing', undefined, { status: 'failed' }],
])('%s', async (_, reply, expected) => {
  const invoke = vi.fn(async () => reply)
  expect(await new PlayerSteamAdapter(invoke).request(READ_STAT)).toEqual(expected)
  expect(invoke).toHaveBeenCalledExactlyOnceWith('steam:request', READ_STAT)
})

test.each([
  ['rejects', async () => Promise.reject(new Error('closed'))],
  [
    'throws',
    () => {
      throw new Error('closed')
    },
  ],
  ['is missing', undefined],
])('a host that %s counts as absent', async (_, invoke) => {
  const steam = new PlayerSteamAdapter(invoke)
  expect(await steam.getStat('letters')).toEqual({ status: 'unavailable' })
  expect(await steam.unlockAchievement('FIRST_LETTER')).toEqual({ status: 'unavailable' })
})

test('a host that does not answer is given up after 15 s, whatever it says later', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const reply = createDeferred<unknown>()
  const steam = new PlayerSteamAdapter(() => reply.promise)
  const answers = Promise.all([steam.request(READ_STAT), steam.unlockAchievement('FIRST_LETTER')])
  const settled = vi.fn()
  void answers.then(settled)
  await vi.advanceTimersByTimeAsync(14_999)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  reply.resolve({ status: 'ok' })
  expect(await answers).toEqual([
    { status: 'unavailable', message: 'steam-request-timeout' },
    { status: 'unavailable' },
  ])
})

test.each([
  [' FIRST_LETTER ', { status: 'queued', message: 7 }, ['FIRST_LETTER'], { status: 'queued' }],
  ['FIRST_LETTER', { status: 'failed', message: 'full' }, ['FIRST_LETTER'], { status: 'failed', message: 'full' }],
  ['FIRST_LETTER', { status: 'ok' }, ['FIRST_LETTER'], { status: 'failed' }],
  ['  ', { status: 'unlocked' }, [], { status: 'invalid' }],
])('unlocking "%s" where the host answers %j', async (name, reply, sent, expected) => {
  const invoke = vi.fn(async (_channel: string, _name: unknown) => reply)
  expect(await new PlayerSteamAdapter(invoke).unlockAchievement(name)).toEqual(expected)
  expect(invoke.mock.calls).toEqual(sent.map((text) => ['steam:unlock-achievement', text]))
})
