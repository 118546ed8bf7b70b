import { deepFreeze } from '@engine/base/records'
import { muteConsole } from '@engine/testing/probes/console'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { DataDependency } from '@engine/types/extension'
import type { SeekPurpose } from '@engine/types/seek'
import { expect, test, vi } from 'vitest'
import type { DatabaseCollection } from '../../../sdk/api/database'
import { createPlayerScopedDatabaseFactory } from './database-factory'
import { readProjectDatabase } from './project-database'

const POLICIES = ['readonly', 'session', 'archive', 'profile']
const byPolicy = <Value>(make: (policy: string) => Value) => Object.fromEntries(POLICIES.map((p) => [p, make(p)]))
const dependency = (access?: DataDependency['access']): DataDependency => ({ contract: 'items', version: '1', access })

/** One table for each policy, under the policy's name. */
const PROJECT = deepFreeze({
  bindings: { town: { ...byPolicy((policy) => policy), view: 'session', lost: 'constructor' } },
  collections: byPolicy((runtimePolicy) => ({
    runtimePolicy,
    schema: { columns: [{ key: 'count', label: 'Count', type: 'number' }] },
    documents: [
      { id: 'key', name: 'key', count: 0, tags: [] },
      { id: '__proto__', name: 'map' },
    ],
  })),
})
const MANIFEST = {
  id: 'town',
  dataDependencies: { ...byPolicy(() => dependency('runtime-write')), view: dependency(), lost: dependency() },
}

async function launch(device = createDevice('browser'), project: unknown = PROJECT) {
  const game = await launchGame(device)
  await game.archive.loadSharedProfile()
  const findManifest = (id: string) => (id === MANIFEST.id ? MANIFEST : undefined)
  const factory = createPlayerScopedDatabaseFactory(readProjectDatabase(project), findManifest, game.engine)
  return { ...game, factory, table: factory('town').collection }
}

const names = async (table: DatabaseCollection) => (await table.find()).map(({ name }) => name)

test('changes lie over the authored rows, and callers only ever hold copies', async () => {
  const items = (await launch()).table(' archive ')
  const input = { id: 'key', name: 'coin' }
  const inserting = items.insertOne(input)
  input.name = 'changed by the caller'
  const coin = await inserting
  expect(await items.updateOne({ name: 'map' }, { $set: { name: 'chart' } })).toEqual({
    matchedCount: 1,
    modifiedCount: 1,
  })
  for (const row of [coin, await items.getById(coin.id), ...(await items.find())])
    Object.assign(row ?? {}, { name: '' })
  expect(await names(items)).toEqual(['key', 'chart', 'coin'])

  for (const id of ['__proto__', coin.id]) {
    expect(await items.deleteOne({ id })).toEqual({ matchedCount: 1, modifiedCount: 1 })
    expect(await items.getById(id)).toBeNull()
  }
  expect(await items.deleteOne({ id: coin.id })).toEqual({ matchedCount: 0, modifiedCount: 0 })
  expect(await names(items)).toEqual(['key'])
  expect(await items.getById('constructor')).toBeNull()
})

test.each(['session', 'archive'])('changes started together all count in a "%s" table', async (policy) => {
  const { table } = await launch()
  await Promise.all([1, 2, 3].map(() => table(policy).updateOne({ id: 'key' }, { $inc: { count: 1 } })))
  expect(await table(policy).getById('key')).toMatchObject({ count: 3 })
})

test('a caller may fill the same filter and update again without waiting', async () => {
  const items = (await launch()).table('session')
  const filter = { id: '' }
  const update = { $set: { name: '' } }
  const requests: Promise<unknown>[] = []
  for (const id of ['key', '__proto__']) {
    filter.id = id
    update.$set.name = `new ${id}`
    requests.push(items.updateOne(filter, update), items.find(filter))
  }
  const [, key, , map] = await Promise.all(requests)
  expect([key, map]).toMatchObject([[{ name: 'new key' }], [{ name: 'new __proto__' }]])
})

test('each table lasts as long as its policy says', async () => {
  const device = createDevice('browser')
  const policies = ['session', 'archive', 'profile']
  const first = await launch(device)
  const insertEverywhere = (name: string) => Promise.all(policies.map((p) => first.table(p).insertOne({ name })))
  const inserted = ({ table }: typeof first) => Promise.all(policies.map(async (p) => (await names(table(p))).slice(2)))
  await insertEverywhere('early')
  await first.archive.save(1)
  await insertEverywhere('late')

  const watcher = vi.fn()
  first.table('archive').watch(watcher)
  await first.archive.restoreArchiveData(1)
  expect(watcher).toHaveBeenCalled()
  expect(await inserted(first)).toEqual([['early', 'late'], ['early'], ['early', 'late']])

  await first.archive.flushSharedProfile()
  const second = await launch(device)
  expect(await inserted(second)).toEqual([[], [], ['early', 'late']])
  await second.archive.restoreArchiveData(1)
  expect(await inserted(second)).toEqual([[], ['early'], ['early', 'late']])
})

test.each<[string, SeekPurpose | undefined, boolean]>([
  ['archive', 'archive-restore', false],
  ['profile', 'archive-restore', false],
  ['archive', undefined, false],
  ['archive', 'snapshot-restore', true],
  ['session', 'archive-restore', true],
])('an insert into a "%s" table in a restore with the seek purpose %s is stored: %s', async (policy, purpose, kept) => {
  const { engine, table } = await launch()
  let isRestoring = true
  Object.assign(engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem), {
    isRestoringSavedExecution: () => isRestoring,
    getActiveSeekPurpose: () => purpose,
  })
  const inserting = table(policy).insertOne({ name: 'coin' })
  isRestoring = false
  const coin = await inserting
  expect(coin.name).toBe('coin')
  expect(await table(policy).getById(coin.id)).toEqual(kept ? coin : null)
})

test.each(['session', 'archive'])('watchers of a "%s" table hear of real changes only', async (policy) => {
  const logged = muteConsole('error')
  const { table } = await launch()
  const watcher = vi.fn()
  table(policy).watch(() => {
    throw new Error('broken watcher')
  })
  const stop = table(policy).watch(watcher)
  const setCount = (count: unknown) => table(policy).updateOne({ id: 'key' }, { $set: { count } })

  expect(await setCount(0)).toEqual({ matchedCount: 1, modifiedCount: 0 })
  await expect(setCount('many')).rejects.toThrow('[database] 文档校验失败：Count Count应为数字')
  await table('profile').insertOne({})
  expect(watcher).not.toHaveBeenCalled()

  await setCount(1)
  expect(logged).toHaveBeenCalledOnce()
  stop()
  await setCount(2)
  expect(watcher).toHaveBeenCalledOnce()
})

test.each([
  ['view', '当前扩展只声明了只读访问'],
  ['readonly', '运行时策略是 readonly'],
])('the table "%s" can be read but not changed', async (alias, message) => {
  const items = (await launch()).table(alias)
  for (const change of [() => items.insertOne({}), () => items.updateOne({}, {}), () => items.deleteOne({})]) {
    await expect(change()).rejects.toThrow(message)
  }
  expect(await names(items)).toEqual(['key', 'map'])
})

test.each([
  ['town', ' ', PROJECT, 'alias 不能为空'],
  ['city', 'archive', PROJECT, '找不到扩展 city'],
  ['town', 'toString', PROJECT, '未在 manifest.dataDependencies 声明 "toString"'],
  ['town', 'lost', PROJECT, '"lost" 尚未绑定 collection'],
  ['town', 'archive', null, '"archive" 尚未绑定 collection'],
  ['town', 'archive', { bindings: { town: 3 }, collections: [] }, '"archive" 尚未绑定 collection'],
])('%s cannot open "%s"', async (extensionId, alias, project, message) => {
  const { factory } = await launch(undefined, project)
  expect(() => factory(extensionId).collection(alias)).toThrow(message)
})

test('rows without an id and a damaged overlay are passed over', async () => {
  muteConsole('warn')
  const documents = [null, { name: 'no id' }, { id: 'key', name: 'key' }]
  const { table, variables } = await launch(undefined, { ...PROJECT, collections: { archive: { documents } } })
  for (const overlay of ['junk', { upserts: {}, deleted: ['key', 1] }, { upserts: { key: 1, x: null }, deleted: [] }]) {
    variables.setValue('__qev_database__.archive', overlay)
    expect(await names(table('archive'))).toEqual(['key'])
  }
})
