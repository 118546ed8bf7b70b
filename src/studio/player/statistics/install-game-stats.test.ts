import { fake } from '@engine/testing/fakes/fake'
import { expect, test } from 'vitest'
import { createStatsChapterIdResolver } from './identifiers'
import { type GameStatsPageOptions, openGameStats, type StatsWindow } from './install-game-stats'

const CONFIG: GameStatsPageOptions['config'] = {
  gameId: 'town',
  title: 'Town',
  analytics: { official: true, gameVersion: '1.0', endpoint: 'http://localhost/stats' },
}
const DEVICE_KEY = 'wistral-game-stats:v1:town:device'
const VERSION_4_UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/

function refuse(): never {
  throw new Error('refused')
}

function createPage(address = 'https://games.test/town/') {
  const records = new Map<string, string>()
  const localStorage = {
    getItem: (key: string) => records.get(key) ?? null,
    setItem: (key: string, text: string) => void records.set(key, text),
    removeItem: (key: string) => void records.delete(key),
  }
  const page: StatsWindow = {
    ...fake<StatsWindow>({ addEventListener() {}, removeEventListener() {} }),
    document: fake(),
    fetch,
    location: new URL(address),
    localStorage,
  }
  return { page, records, localStorage, open: (config = CONFIG) => openGameStats({ config, window: page }) }
}

test.each([
  ['https://localhost.games.test/', true],
  ['https://games.test/?hostControl=0', true],
  ['http://localhost:8080/', false],
  ['http://town.localhost/', false],
  ['http://127.1.2.3/', false],
  ['http://[::1]/', false],
  ['https://games.test/p/.studio/playtest/index.html', false],
  ['https://games.test/?a=b&hostControl=1', false],
])('a launch at %s is counted: %s', (address, counted) => {
  const { open, records } = createPage(address)
  expect(open() !== undefined).toBe(counted)
  expect([...records.keys()]).toEqual(counted ? [DEVICE_KEY] : [])
})

test('nothing is counted without consent, a reportable game id, an address, a window or a working storage', () => {
  const { page, records, localStorage, open } = createPage()
  expect(open({ ...CONFIG, analytics: undefined })).toBeUndefined()
  expect(open({ ...CONFIG, gameId: 'my.town' })).toBeUndefined()
  expect(open({ ...CONFIG, analytics: { official: true, gameVersion: '1.0' } })).toBeUndefined()
  expect(records.size).toBe(0)
  expect(openGameStats({ config: CONFIG, window: null, location: page.location })).toBeUndefined()
  localStorage.setItem = refuse
  expect(open()).toBeUndefined()
  Object.defineProperty(page, 'localStorage', { get: refuse })
  expect(open()).toBeUndefined()
})

test('a corrupt device id is replaced, even without a source of chance, and then kept', () => {
  const { page, records, open } = createPage()
  page.crypto = { randomUUID: refuse, getRandomValues: refuse }
  records.set(DEVICE_KEY, '{broken')
  const deviceId = open()?.deviceId
  expect(deviceId).toMatch(VERSION_4_UUID)
  expect(open()?.deviceId).toBe(deviceId)
})

test('a storage that fails later answers with fallbacks', () => {
  const { localStorage, open } = createPage()
  const storage = open()?.storage
  Object.assign(localStorage, { getItem: refuse, setItem: refuse, removeItem: refuse })
  storage?.remove('queue')
  expect([storage?.write('queue', [1]), storage?.read('queue', 'none')]).toEqual([false, 'none'])
})

test('the Android host is told from a browser', () => {
  const { page, open } = createPage()
  expect(open()?.platform).toBe('web')
  page.QuorsaAndroidHost = {}
  expect(open()?.platform).toBe('android')
})

test('chapters are reported by the ids of their source', () => {
  const resolve = createStatsChapterIdResolver([
    { id: 'c1', sourceId: 'opening' },
    { id: 'c2', sourceId: ' ' },
  ])
  expect(['c1', 'c2', 'c3'].map(resolve)).toEqual(['opening', 'c2', 'c3'])
})
