/*
 * Covers which config.json contents are refused, which members fall back to a default or drop out,
 * and which statistics endpoints are admitted. Most cases override members of one smallest valid
 * file, then go through the loader with a fake server or straight to the validator. The debug case
 * also touches the console and the global logging switch, so it puts both back afterwards.
 */
import { setVerboseLogging } from '@engine/base/log'
import { expect, onTestFinished, test, vi } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { loadPlayerConfig, validatePlayerConfig } from './player-config'
import { normalizeEndpoint } from './statistics-config'

/**
 * The leading space of assetsUrl has to survive, since validation looks at the final slash and
 * trims nothing. An empty title is a valid string.
 */
const LEAST = { version: 1, assetsUrl: ' assets/', title: '', gameId: 'game_01.v2' }

// An array passes the object check, because its typeof is "object", and is then refused for its
// undefined version.
test.each([
  [new Error('offline'), '无法读取 config.json：offline'],
  [null, 'config.json 必须是对象'],
  [[], 'config.json version 不支持：undefined'],
  [{ ...LEAST, version: '1' }, 'config.json version 不支持：1'],
  [{ ...LEAST, assetsUrl: 'assets' }, 'config.json.assetsUrl 必须是以 / 结尾的字符串'],
  [{ ...LEAST, title: 1 }, 'config.json.title 必须是字符串'],
  [{ ...LEAST, gameId: '' }, 'config.json.gameId 必须是非空字符串'],
  [{ ...LEAST, gameId: 'CON.save' }, 'config.json.gameId 不是安全标识符：gameId 必须是 1-128 位'],
])('%j is refused', async (file, message) => {
  await expect(loadPlayerConfig(fakeServer({ './config.json': file }).fetchImpl)).rejects.toMatchObject({
    name: 'ConfigLoadError',
    message: expect.stringContaining(message),
  })
})

test('unknown members and unusable options are left out', () => {
  const config = validatePlayerConfig({ ...LEAST, other: 1, debug: 'true', textureVariantsUrl: ' ', analytics: {} })
  expect(config).toMatchObject({ ...LEAST, backgroundColor: '#000', encryption: null })
  // toMatchObject ignores extra members, so absence needs its own check; "in" would also find a
  // key that holds undefined.
  expect(['other', 'debug', 'textureVariantsUrl', 'analytics', 'steam'].filter((name) => name in config)).toEqual([])
})

// The two sides of a resolution are judged apart: 1280.6 rounds to 1281, while the text "720" is
// no number and gives 1080. The operations key has 31 characters after its prefix, one too few, so
// it drops out and the rest of the analytics settings stays.
test.each([
  ['resolution', { width: 1280.6, height: '720' }, { width: 1281, height: 1080 }],
  ['window', { launchMode: 'fullscreen', allowFullscreen: false }, expect.objectContaining({ launchMode: 'windowed' })],
  ['steam', true, { enabled: false, appId: '' }],
  ['steam', { enabled: true, appId: ' 7 ', cloud: false, tools: 1 }, { enabled: true, appId: '7', cloud: false }],
  ['encryption', { format: 'vornix', version: 2, container: '' }, null],
  [
    'analytics',
    { official: true, gameVersion: '*', operationsKey: `wtr_${'a'.repeat(31)}` },
    { official: true, gameVersion: '0.0.0' },
  ],
])('%s: %j', (member, value, expected) => {
  expect(validatePlayerConfig({ ...LEAST, [member]: value })).toHaveProperty(member, expected)
})

// The parser lowercases the host, which is how LOCALHOST passes. "evilstats.test" ends with the
// suffix except for its dot, and a user name rules out even a local address.
test.each([
  ['http://LOCALHOST:9/x', 'http://localhost:9/x'],
  ['http://[::1]/', 'http://[::1]/'],
  ['https://in.stats.test/x', 'https://in.stats.test/x'],
  ['http://in.stats.test/x', undefined],
  ['https://evilstats.test/x', undefined],
  ['http://me@localhost/', undefined],
  ['nonsense', undefined],
])('the statistics endpoint %s', (address, expected) => {
  expect(normalizeEndpoint(address, '.stats.test')).toBe(expected)
})

test.each([true, false])('with debug %s, a refused statistics endpoint is told accordingly', async (debug) => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {})
  // Registered before the assertion, so the spy and the switch are reset even if the test fails.
  onTestFinished(() => {
    log.mockRestore()
    setVerboseLogging(false)
  })
  const config = { ...LEAST, debug, analytics: { official: true, endpoint: 'https://anywhere.test/' } }
  // The refusal is logged during validation, so one message with debug on also proves that logging
  // was switched before it.
  await loadPlayerConfig(fakeServer({ './config.json': config }).fetchImpl)
  expect(log.mock.calls.length).toBe(debug ? 1 : 0)
})

test('a build without a statistics service admits no remote endpoint', () => {
  expect(normalizeEndpoint('https://anywhere.test/', '')).toBeUndefined()
})
