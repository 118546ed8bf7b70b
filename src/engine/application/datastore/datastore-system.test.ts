/*
 * Tests the data store on real files in a temporary directory, which is made before and removed
 * after each test. Launching again reads the file afresh and so stands for a restart. Tests plant
 * file contents beforehand or swap single file operations to provoke damage, failed writes and
 * kills, then look at the rows or at the raw text.
 */
import * as fs from 'node:fs/promises'
import { tmpdir } from 'node:os'
import * as path from 'node:path'
import { createTestEngine } from '@engine/testing/test-engine'
import { DATA_STORE_SCHEMA, GAME_SETTINGS_TABLE, SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DesktopFsAdapter } from '../host/desktop-fs-adapter'
import type { DesktopFiles } from '../host/desktop-shell'
import { QEVDataStoreSystem } from './datastore-system'
import { qevDecrypt, qevEncrypt } from './record-encryption'

const NAMESPACE = `g-v1-${'a'.repeat(64)}`
const FILE_NAME = 'QUORSA_ENGINE_COMMON_DB.json'

let baseDir: string
let dbDir: string

beforeEach(async () => {
  baseDir = await fs.mkdtemp(path.join(tmpdir(), 'qev-datastore-'))
  dbDir = path.join(baseDir, 'game_data/games', NAMESPACE, 'db')
})
afterEach(() => fs.rm(baseDir, { recursive: true }))

/** The store works on `files`, so a test can swap an operation at any time. */
async function launch(files: DesktopFiles = { ...fs }) {
  const { engine } = createTestEngine({
    config: { game_data_dir: './game_data', game_data_namespace: NAMESPACE },
    adapters: { FileSystem: new DesktopFsAdapter({ baseDir }, { fs: files, path }) },
  })
  const store = new QEVDataStoreSystem(engine)
  await store.initialize()
  return { store, files }
}

/**
 * Puts a file in place before the first launch, so the directory has to be made here too.
 */
async function plant(text: string) {
  await fs.mkdir(dbDir, { recursive: true })
  await fs.writeFile(path.join(dbDir, FILE_NAME), text)
}

const readText = (name = FILE_NAME) => fs.readFile(path.join(dbDir, name), 'utf8')
const profile = (id: string | number, version = 1) => ({ id, version, variables: {}, modifiedTime: 0 })

test('rows are there after a restart', async () => {
  const { store } = await launch()
  // The first start already writes a file, with an empty list for each table of the schema.
  expect(Object.entries(Object(qevDecrypt(await readText())))).toEqual(
    Object.keys(DATA_STORE_SCHEMA).map((table) => [table, []]),
  )
  await store.put(GAME_SETTINGS_TABLE, { volume: 3 }, 'settings')
  for (const id of [1, '1', 2]) await store.put(SHARED_PROFILE_TABLE, profile(id))
  await store.delete(SHARED_PROFILE_TABLE, 1)

  const { store: restarted } = await launch()
  // The file keeps only rows, so a key that was passed separately is stored in the row as _id and
  // is still there when it is read.
  expect(await restarted.get(GAME_SETTINGS_TABLE, 'settings')).toEqual({ volume: 3, _id: 'settings' })
  // A file keeps the order in which rows were put, and 1 and '1' are separate keys here as well.
  expect(await restarted.getAll(SHARED_PROFILE_TABLE)).toEqual([profile('1'), profile(2)])
  await restarted.clear(SHARED_PROFILE_TABLE)
  expect(await restarted.exists(SHARED_PROFILE_TABLE, 2)).toBe(false)
})

test('a write replaces a row in its place, drops its twins and keeps unknown tables', async () => {
  // Key 1 occurs twice, as versions 1 and 9. Putting version 5 takes the first position and
  // removes the other, leaving versions 5 and 1 for keys 1 and 2.
  await plant(qevEncrypt({ shared_profile: [profile(1), profile(2), profile(1, 9)], later: 'kept' }))
  const { store } = await launch()
  await store.put(SHARED_PROFILE_TABLE, profile(1, 5))
  expect(qevDecrypt(await readText())).toMatchObject({ shared_profile: [profile(1, 5), profile(2)], later: 'kept' })
})

test('what is no row among the rows of a file is passed over', async () => {
  await plant(qevEncrypt({ shared_profile: [null, profile(1), 'x'] }))
  const { store } = await launch()
  expect(await store.getAll(SHARED_PROFILE_TABLE)).toEqual([profile(1)])
})

test('a write without a usable key is refused', async () => {
  const { store } = await launch()
  await expect(store.put(GAME_SETTINGS_TABLE, {})).rejects.toThrow('缺少显式主键')
  // JSON.parse returns any, which lets a row without an id past the type check.
  await expect(store.put(SHARED_PROFILE_TABLE, JSON.parse('{}'))).rejects.toThrow('缺少内联主键字段 id')
  // A key passed along with a row must equal the one inside it, and the string '1' does not equal
  // the number 1.
  await expect(store.put(SHARED_PROFILE_TABLE, profile(1), '1')).rejects.toThrow('不一致')
})

// The first two texts fail to decrypt. The last two decrypt well but have the wrong shape, and
// both kinds end in the same recovery.
test.each([
  ['is no encrypted record', 'garbage'],
  ['is empty', ''],
  ['holds a list', qevEncrypt([])],
  ['holds a table that is no list', qevEncrypt({ shared_profile: {} })],
])('a file that %s is set aside and the game starts', async (_, text) => {
  await plant(text)
  const { store } = await launch()
  const backup = (await fs.readdir(dbDir)).find((name) => name.startsWith(`${FILE_NAME}.corrupted-`))
  // The copy must hold the damaged text exactly, since the original is replaced by an empty
  // database.
  expect(await readText(backup)).toBe(text)
  expect(await store.getAll(SHARED_PROFILE_TABLE)).toEqual([])
})

// In the first case nothing is known about the contents, so replacing them could destroy good
// data. In the second the damage is certain, but without a copy the file must not be overwritten.
test.each([
  ['cannot be read', 'readFile', 'denied'],
  ['is damaged and cannot be set aside', 'open', '数据库损坏且自动恢复失败'],
] as const)('a file that %s stops the start and stays as it is', async (_, operation, message) => {
  await plant('precious')
  await expect(launch({ ...fs, [operation]: () => Promise.reject(new Error('denied')) })).rejects.toThrow(message)
  expect(await readText()).toBe('precious')
})

test('changes made during a write share the next one', async () => {
  const { store, files } = await launch()
  const rename = vi.spyOn(files, 'rename')
  const first = store.put(SHARED_PROFILE_TABLE, profile(0))
  // Lets the first write begin. Without this turn all four puts would still be waiting for the
  // same write, and there would be one rename instead of two.
  await Promise.resolve()
  await Promise.all([first, ...[1, 2, 3].map((id) => store.put(SHARED_PROFILE_TABLE, profile(id)))])
  expect(rename).toHaveBeenCalledTimes(2)
  expect(await (await launch()).store.getAll(SHARED_PROFILE_TABLE)).toHaveLength(4)
})

test('a write waits for another program that has the file open', async () => {
  const { store, files } = await launch()
  const inUse = Object.assign(new Error('operation not permitted'), { code: 'EPERM' })
  // Both rejections are used up by one put, which has to try a third time to succeed.
  vi.spyOn(files, 'rename').mockRejectedValueOnce(inUse).mockRejectedValueOnce(inUse)
  await store.put(SHARED_PROFILE_TABLE, profile(1))
  expect(await (await launch()).store.getAll(SHARED_PROFILE_TABLE)).toEqual([profile(1)])
})

test('a failed write leaves no litter, and its row goes with the next', async () => {
  const { store, files } = await launch()
  vi.spyOn(files, 'rename').mockRejectedValueOnce(new Error('disk full'))
  await expect(store.put(SHARED_PROFILE_TABLE, profile(1))).rejects.toThrow('disk full')
  // The text goes to a temporary file first, and that file must be gone after the failed rename.
  expect(await fs.readdir(dbDir)).toEqual([FILE_NAME])
  await store.put(SHARED_PROFILE_TABLE, profile(2))
  // Row 1 stayed in memory when its write failed, and every write carries all rows.
  expect(await (await launch()).store.getAll(SHARED_PROFILE_TABLE)).toEqual([profile(1), profile(2)])
})

// The rename is the moment of change: killed before it, the next start finds version 1, and after
// it version 2.
test.each([
  ['with half of the text written', 1],
  ['before the rename', 1],
  ['after the rename', 2],
])('a game killed %s finds a whole file at its next start', async (moment, version) => {
  const { store, files } = await launch()
  await store.put(SHARED_PROFILE_TABLE, profile(0, 1))

  // Resolves when the chosen moment is reached, not when the put is done, because that put never
  // settles.
  await new Promise<void>((killed) => {
    // Nothing runs after a kill, so the operation never answers.
    const dieIf = async (now: string) => void (now === moment && (await new Promise(() => killed())))
    files.open = async (file) => ({
      async writeFile(content) {
        // Half of the text really lands on the disk, so a write straight into the database file
        // would leave it damaged.
        await fs.writeFile(file, content.slice(0, content.length / 2))
        await dieIf('with half of the text written')
        await fs.writeFile(file, content)
      },
      sync: async () => {},
      close: async () => {},
    })
    files.rename = async (from, to) => {
      await dieIf('before the rename')
      await fs.rename(from, to)
      await dieIf('after the rename')
    }
    void store.put(SHARED_PROFILE_TABLE, profile(0, 2))
  })

  // This launch gets fresh file operations, so the hanging ones play no part in the restart.
  expect(await (await launch()).store.getAll(SHARED_PROFILE_TABLE)).toEqual([profile(0, version)])
})
