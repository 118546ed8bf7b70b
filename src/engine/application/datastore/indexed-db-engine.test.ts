import { indexedDB } from 'fake-indexeddb'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { IndexedDBEngine } from './indexed-db-engine'

const SCHEMA = { saves: 'id', settings: '' }

beforeEach(() => {
  vi.stubGlobal('indexedDB', indexedDB)
})

let databases = 0
const newName = () => `database ${++databases}`

async function open(name: string, version = 2) {
  const engine = new IndexedDBEngine(name, version, SCHEMA)
  await engine.initialize()
  return engine
}

/** A database as the page's browser holds it, with one save. */
function store(name: string, version: number, tables: Record<string, string | null>) {
  return new Promise<void>((resolve, reject) => {
    const request = indexedDB.open(name, version)
    request.onerror = () => reject(request.error)
    request.onupgradeneeded = () => {
      for (const [table, keyPath] of Object.entries(tables)) request.result.createObjectStore(table, { keyPath })
      request.transaction?.objectStore('saves').put({ id: 1, text: 'kept' })
    }
    request.onsuccess = () => {
      request.result.close()
      resolve()
    }
  })
}

test.each([
  ['of the same version', 20, { saves: 'id', settings: null }],
  ['of an older version, without a table', 10, { saves: 'id' }],
  ['of the same version, without a table', 20, { saves: 'id' }],
  ['to which a table was added without a new version', 21, { saves: 'id', settings: null }],
  ['of a newer version, with another table', 30, { saves: 'id', settings: null, later: 'id' }],
  ['of a newer version, without a table', 30, { saves: 'id' }],
])('a stored database %s opens with its rows', async (_, version, tables) => {
  const name = newName()
  await store(name, version, tables)
  const engine = await open(name)
  await engine.put('settings', { volume: 3 }, 'normal')
  const again = await open(name)
  expect([await again.getAll('saves'), await again.get('settings', 'normal')]).toEqual([
    [{ id: 1, text: 'kept' }],
    { volume: 3 },
  ])
})

test('an open page lets another upgrade the database, and works on', async () => {
  const name = newName()
  const first = await open(name)
  await first.put('saves', { id: 1 })
  const second = await open(name, 3)
  await Promise.all([first.put('saves', { id: 2 }), second.put('saves', { id: 3 })])
  expect(await first.getAll('saves')).toEqual([{ id: 1 }, { id: 2 }, { id: 3 }])
})

test('a page that an older release keeps waiting says so, and opens once that is closed', async () => {
  const name = newName()
  await store(name, 20, { saves: 'id', settings: null })
  const older = await new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open(name)
    request.onsuccess = () => resolve(request.result)
  })
  for (const _ of [1, 2]) await expect(open(name, 3)).rejects.toThrow('仍在其他标签页中打开')
  older.close()
  const engine = await vi.waitFor(() => open(name, 3))
  expect(await engine.getAll('saves')).toHaveLength(1)
  // What the first try has opened in the meantime blocks nobody.
  await open(name, 4)
})

test('two rows that are put together are never seen apart', async () => {
  const name = newName()
  const [engine, other] = [await open(name), await open(name)]
  await engine.put('saves', { id: 1, text: 'a' })
  const [, seen] = await Promise.all([
    engine.putBoth('saves', { id: 1, text: 'b' }, { id: 2, text: 'a' }),
    other.getAll('saves'),
  ])
  expect(seen).toEqual([
    { id: 1, text: 'b' },
    { id: 2, text: 'a' },
  ])
})

test('a row is stored as it was when the write was asked for, and a refused write fails', async () => {
  const engine = await open(newName())
  const row = { id: 1, text: 'before' }
  const writing = engine.put('saves', row)
  row.text = 'after'
  await writing
  expect(await engine.get('saves', 1)).toEqual({ id: 1, text: 'before' })
  await expect(engine.put('settings', {})).rejects.toThrow()
  await expect(engine.put('saves', { id: 2, text: () => {} })).rejects.toThrow()
  expect(await engine.getAll('saves')).toHaveLength(1)
})

test('a page that may store nothing says what to do about it', async () => {
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError')
  }
  vi.stubGlobal('indexedDB', { open: refuse })
  const { localStorage } = globalThis
  Object.defineProperty(globalThis, 'localStorage', { configurable: true, get: refuse })
  onTestFinished(() => void Object.defineProperty(globalThis, 'localStorage', { value: localStorage }))
  await expect(open(newName())).rejects.toThrow('Please allow this page to store data')
})
