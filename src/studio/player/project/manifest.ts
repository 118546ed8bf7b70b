/*
 * Fetches manifest.json from the asset base and admits it only if its outline fits this player and
 * the game that config.json names. loadManifest hands the parsed value to validateManifest, which
 * throws a ManifestLoadError at the first check that fails and otherwise returns the same object.
 * Unusable chapters and assets are filtered out after that, so a direct caller of validateManifest
 * gets the unfiltered lists.
 */
import { assertValidPlayerGameId } from '@engine/application/datastore/game-data-location'
import { errorMessage } from '@engine/base/errors'
import { isObject } from '@engine/base/records'
import { readList, readRecord, readText, recordsOf } from '@engine/content/read'
import type { PlayerConfig, PlayerManifest } from '@engine/types/project'
import { type Fetch, fetchJson, pageFetch } from './fetch-file'

const MANIFEST_SCHEMA_VERSION = 1

class ManifestLoadError extends Error {
  override readonly name = 'ManifestLoadError'
}

export async function loadManifest(
  config: Pick<PlayerConfig, 'assetsUrl' | 'gameId'>,
  fetchImpl: Fetch = pageFetch,
): Promise<PlayerManifest> {
  // Plain joining works because the settings are refused unless assetsUrl ends with a slash.
  const url = `${config.assetsUrl}manifest.json`
  const value = await fetchJson(fetchImpl, url, {
    error: ManifestLoadError,
    unreachable: (reason) => `无法连接资源服务器：${url}（${reason}）`,
    unsuccessful: (status) => `manifest.json 加载失败：HTTP ${status}`,
    notJson: 'manifest.json 不是合法 JSON',
  })
  return withoutUnusableEntries(validateManifest(value, config.gameId))
}

/** Leaves out chapters without an id and assets without a file, so that nobody who lists them has to check. */
function withoutUnusableEntries(manifest: PlayerManifest): PlayerManifest {
  // Validation looked at the container alone, so a single asset may still be anything here,
  // whatever its type says.
  const assets = Object.entries(manifest.assets).filter(([, asset]) => typeof readRecord(asset).file === 'string')
  const chapters = recordsOf(manifest.chapters).filter(({ id }) => typeof id === 'string')
  return { ...manifest, chapters, assets: Object.fromEntries(assets) }
}

/** Checks the outline and returns the value itself, with the members that have no check. */
export function validateManifest(value: unknown, expectedGameId: string): PlayerManifest {
  assertManifest(value, expectedGameId)
  // The assertion above has narrowed the value to PlayerManifest, so no cast is needed.
  return value
}

function assertManifest(value: unknown, expectedGameId: string): asserts value is PlayerManifest {
  check(isObject(value), 'manifest 必须是对象')
  const raw = readRecord(value)
  // The version comes before the other members, so a manifest of another schema is reported as
  // such and not by whatever it lacks.
  check(raw.version === MANIFEST_SCHEMA_VERSION, `manifest version 不兼容：${String(raw.version)}`)
  // A gameId that isn't text, such as 7, is read as an empty string and reported as missing.
  checkGameId(readText(raw.gameId), expectedGameId)
  check(typeof raw.entryChapter === 'string', 'manifest 缺少 entryChapter')
  check(readList(raw.chapters).length > 0, 'manifest 至少需要一个 chapter')
  // The schedule may be absent, but null is refused.
  check(raw.schedule === undefined || isSchedule(raw.schedule), 'manifest.schedule 格式无效')
  check(isObject(raw.assets), 'manifest.assets 必须是对象')
  check(isObject(raw.meta), 'manifest.meta 必须是对象')
}

function checkGameId(gameId: string, expectedGameId: string): void {
  check(gameId !== '', 'manifest 缺少 gameId')
  try {
    assertValidPlayerGameId(gameId)
  } catch (cause) {
    throw new ManifestLoadError(`manifest.gameId 不是安全标识符：${errorMessage(cause)}`, { cause })
  }
  // The match is exact, case included: "Game" is a valid identifier and still differs from "game".
  check(gameId === expectedGameId, `config.json 与 manifest.json 的 gameId 不一致：${expectedGameId} !== ${gameId}`)
}

function isSchedule(value: unknown): boolean {
  const { entryChapterIds, scheduledChapterIds, strategy } = readRecord(value)
  return Array.isArray(entryChapterIds) && Array.isArray(scheduledChapterIds) && isObject(strategy)
}

function check(holds: boolean, message: string): void {
  if (!holds) throw new ManifestLoadError(message)
}
