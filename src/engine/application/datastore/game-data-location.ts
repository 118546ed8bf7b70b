import { sha256Hash } from '@engine/base/sha256'

export const DEFAULT_GAME_DATA_DIR = './game_data'

const GAME_ID_MAX_LENGTH = 128
const GAME_ID_PATTERN = /^[A-Za-z0-9][A-Za-z0-9._-]*$/
const WINDOWS_RESERVED_NAME = /^(con|prn|aux|nul|(com|lpt)[1-9])(\..*)?$/i
const GAME_DATA_NAMESPACE_PATTERN = /^g-v1-[0-9a-f]{64}$/

/** A game id becomes the name of a folder, so it has to be a safe one on every system. */
export function assertValidPlayerGameId(gameId: string): void {
  const isSafe =
    gameId.length <= GAME_ID_MAX_LENGTH &&
    GAME_ID_PATTERN.test(gameId) &&
    !gameId.endsWith('.') &&
    !WINDOWS_RESERVED_NAME.test(gameId)
  if (isSafe) return
  throw new Error('gameId 必须是 1-128 位的安全标识符，仅可包含字母、数字、点、下划线和连字符，且不能以点结尾')
}

export async function createGameDataNamespace(gameId: string): Promise<string> {
  assertValidPlayerGameId(gameId)
  return `g-v1-${sha256Hash(gameId)}`
}

function assertValidGameDataNamespace(namespace: string): void {
  if (!GAME_DATA_NAMESPACE_PATTERN.test(namespace)) throw new Error(`非法的游戏存储命名空间: ${namespace}`)
}

export function resolveNamespacedGameDataDir(dir = DEFAULT_GAME_DATA_DIR, namespace?: string): string {
  if (!namespace) return dir
  assertValidGameDataNamespace(namespace)
  return pathJoin(dir, 'games', namespace)
}

export function resolveNamespacedDatabaseName(name: string, namespace?: string): string {
  if (!namespace) return name
  assertValidGameDataNamespace(namespace)
  return `${name}__${namespace}`
}

/** Joins with single slashes. A rooted first part stays rooted; backslashes are no separators. */
export function pathJoin(...parts: string[]): string {
  const root = parts[0]?.match(/^\/+/)?.[0] ?? ''
  const names = parts.map((part) => part.replace(/^\/+|\/+$/g, '')).filter((name) => name !== '')
  return root + names.join('/')
}
