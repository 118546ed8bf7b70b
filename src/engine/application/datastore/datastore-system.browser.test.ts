/*
 * Runs the data store in a real browser with no file system adapter given, and checks that rows
 * survive a restart and stay within their game. The game id decides the namespace, so launching
 * twice with one id reopens the same data, while a fresh uuid gives an empty store.
 */
import { uuid } from '@engine/base/uuid'
import { createTestEngine } from '@engine/testing/test-engine'
import { GAME_SETTINGS_TABLE, SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { expect, test } from 'vitest'
import { QEVDataStoreSystem } from './datastore-system'
import { createGameDataNamespace } from './game-data-location'

async function launch(gameId: string) {
  const { engine } = createTestEngine({ config: { game_data_namespace: await createGameDataNamespace(gameId) } })
  const store = new QEVDataStoreSystem(engine)
  await store.initialize()
  return store
}

const profile = (id: string | number) => ({ id, version: 1, variables: { 好感: 3 }, modifiedTime: 0 })

test("rows outlast their engine in the browser's database, and each game has its own", async () => {
  const gameId = uuid()
  const store = await launch(gameId)
  await store.put(GAME_SETTINGS_TABLE, { volume: 3 }, 'settings')
  // The number 1 and the string '1' are different keys, so deleting 1 must leave '1' alone.
  for (const id of [1, '1', 2]) await store.put(SHARED_PROFILE_TABLE, profile(id))
  await store.delete(SHARED_PROFILE_TABLE, 1)
  // Rows of this table do not carry their key, so it has to be passed.
  await expect(store.put(GAME_SETTINGS_TABLE, {})).rejects.toThrow()
  store.destroy()

  const restarted = await launch(gameId)
  expect(await restarted.get(GAME_SETTINGS_TABLE, 'settings')).toEqual({ volume: 3 })
  // Rows come back in key order, numbers before strings, although '1' was put before 2.
  expect(await restarted.getAll(SHARED_PROFILE_TABLE)).toEqual([profile(2), profile('1')])
  expect(await (await launch(uuid())).exists(SHARED_PROFILE_TABLE, 2)).toBe(false)
  await restarted.clear(SHARED_PROFILE_TABLE)
  expect(await restarted.exists(SHARED_PROFILE_TABLE, 2)).toBe(false)
})
