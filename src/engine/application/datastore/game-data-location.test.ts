import { expect, test } from 'vitest'
import {
  assertValidPlayerGameId,
  createGameDataNamespace,
  pathJoin,
  resolveNamespacedDatabaseName,
  resolveNamespacedGameDataDir,
} from './game-data-location'

test.each(['', '..', '../other', 'game.', 'CON', 'lpt1.txt', 'a'.repeat(129)])('"%s" is no game id', (id) => {
  expect(() => assertValidPlayerGameId(id)).toThrow('gameId')
})

test('a namespace sets a game apart, and a malformed one is refused', async () => {
  const namespace = await createGameDataNamespace('console.demo-1')
  expect(resolveNamespacedGameDataDir('./data/', namespace)).toBe(`./data/games/${namespace}`)
  expect(resolveNamespacedDatabaseName('DB', namespace)).toBe(`DB__${namespace}`)
  expect(resolveNamespacedGameDataDir('./data')).toBe('./data')
  expect(() => resolveNamespacedGameDataDir('./data', '../..')).toThrow('非法的游戏存储命名空间')
})

test.each([
  [[], ''],
  [['/', 'a'], '/a'],
  [['//host/share/', '', '/a/'], '//host/share/a'],
  [['C:\\data', 'a'], 'C:\\data/a'],
])('pathJoin of %j', (parts, path) => expect(pathJoin(...parts)).toBe(path))
