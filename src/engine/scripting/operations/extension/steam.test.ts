/*
 * Checks how authored Steam actions become requests, and that a statistic still gets a value when
 * no answer comes. The first table calls the translation directly; the second runs the whole
 * operation against a recorded engine.
 */
import { createRecordingEngine } from '@engine/testing/rigs/recording-engine'
import { afterEach, expect, test, vi } from 'vitest'
import { OPSteamAction } from './steam'
import { type SteamActionData, steamStoryRequest } from './steam-request'

afterEach(() => void vi.useRealTimers())

/**
 * The list under `items` is no input value, so its placeholder is filled with nothing and the
 * first row gives "Day 3".
 */
const VARIABLES: Record<string, unknown> = { day: 3, items: ['key'] }
/**
 * The escaped dollar keeps the placeholder as text: `day` gives ${day}.
 */
const variable = (name: string) => `\${${name}}`

test.each<[SteamActionData, object | undefined]>([
  [
    { name: ' status ', value: `Day ${variable(' day ')}${variable('items')}` },
    { type: 'presence.set', key: 'status', value: 'Day 3' },
  ],
  [
    { action: 'stat.set', name: 'n', value: ' ' },
    { type: 'stat.set', name: 'n', value: Number.NaN },
  ],
  [
    { action: 'achievement.progress', name: 'n', value: variable('day') },
    { type: 'achievement.progress', name: 'n', current: 3, maximum: 100 },
  ],
  [
    { action: 'overlay.open', name: 'store', value: '10' },
    { type: 'overlay.open', target: 'store', appId: 10 },
  ],
  [{ action: 'overlay.open', name: 'shop' }, undefined],
  [{ action: 'cloud.sync' }, undefined],
])('the request for %j', (data, request) => {
  expect(steamStoryRequest(data, (name) => VARIABLES[name])).toEqual(request)
})

test.each([
  ['never answers', () => new Promise(() => {})],
  ['fails', () => Promise.reject(new Error('offline'))],
])('a statistic is 0 when Steam %s', async (_, request) => {
  vi.useFakeTimers()
  const { engine, calls } = createRecordingEngine({ 'steam.request': request })
  const done = new OPSteamAction({ action: 'stat.get', name: 'wins', resultVariable: 'n' }).run(engine)
  // Moves the clock up to the answer limit. Awaiting `done` before this would hang in the row that
  // never answers.
  await vi.advanceTimersByTimeAsync(3000)
  await done
  expect(calls.at(-1)).toEqual(['variable.setValue', 'n', 0])
})
