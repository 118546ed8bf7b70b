/*
 * Loads config.json and turns it into the settings the player runs on. loadPlayerConfig fetches
 * the file, sets verbose logging from it and passes the value to validatePlayerConfig, which
 * throws a ConfigLoadError for an unusable version, asset base, title or game id. The remaining
 * members are normalized one by one, so a bad value there costs a single setting and not the start
 * of the game. The result is built afresh, which keeps unknown members of the file out of it.
 */
import { assertValidPlayerGameId } from '@engine/application/datastore/game-data-location'
import { errorMessage } from '@engine/base/errors'
import { setVerboseLogging } from '@engine/base/log'
import { isPositive } from '@engine/base/numbers'
import { dropAbsent } from '@engine/base/records'
import { normalizeGameCursorSettings } from '@engine/content/display/cursor'
import { normalizeGraphicsRenderingSettings } from '@engine/content/display/graphics'
import { readBoolean, readRecord, readText, readTrimmed } from '@engine/content/read'
import type {
  PlayerConfig,
  PlayerEncryption,
  PlayerResolution,
  PlayerWindowSettings,
  SteamConfig,
} from '@engine/types/project'
import { type Fetch, fetchJson, pageFetch } from './fetch-file'
import { normalizeGameStatsPlayerConfig } from './statistics-config'

const CONFIG_URL = './config.json'
export const DEFAULT_PLAYER_BACKGROUND_COLOR = '#000'
const DEFAULT_PLAYER_RESOLUTION: Readonly<PlayerResolution> = { width: 1920, height: 1080 }

class ConfigLoadError extends Error {
  override readonly name = 'ConfigLoadError'
}

/** Turns the page's debug log on or off as well, in time for what is to be said about the settings. */
export async function loadPlayerConfig(fetchImpl: Fetch = pageFetch): Promise<PlayerConfig> {
  const value = await fetchJson(fetchImpl, CONFIG_URL, {
    error: ConfigLoadError,
    unreachable: (reason) => `无法读取 config.json：${reason}`,
    unsuccessful: (status) => `config.json 加载失败：HTTP ${status}`,
    notJson: 'config.json 不是合法 JSON',
  })
  // This has to precede validation, which may log a refused statistics endpoint at debug level.
  // The value is still unchecked, so a file holding null passes through here and is refused in the
  // next step.
  setVerboseLogging(readRecord(value).debug === true)
  return validatePlayerConfig(value)
}

/** Fails for what no game can do without; everything else takes its default. */
export function validatePlayerConfig(value: unknown): PlayerConfig {
  // Arrays get past this check and fail at the version below.
  if (typeof value !== 'object' || value === null) throw new ConfigLoadError('config.json 必须是对象')
  const raw = readRecord(value)
  const { version, assetsUrl, title } = raw
  if (version !== 1) throw new ConfigLoadError(`config.json version 不支持：${String(version)}`)
  // The slash matters because addresses are made by appending file names directly to assetsUrl.
  if (typeof assetsUrl !== 'string' || !assetsUrl.endsWith('/')) {
    throw new ConfigLoadError('config.json.assetsUrl 必须是以 / 结尾的字符串')
  }
  if (typeof title !== 'string') throw new ConfigLoadError('config.json.title 必须是字符串')

  // Trimming serves to detect a blank colour; any other text is kept as written, spaces included.
  const color = readText(raw.backgroundColor)
  // Members that come out undefined are left out of the object altogether, so testing with "in"
  // works. A null, as for absent encryption, stays.
  return dropAbsent<PlayerConfig>({
    version,
    assetsUrl,
    title,
    gameId: validateGameId(raw.gameId),
    resolution: normalizePlayerResolution(raw.resolution),
    graphicsRendering: normalizeGraphicsRenderingSettings(raw.graphicsRendering),
    backgroundColor: color.trim() ? color : DEFAULT_PLAYER_BACKGROUND_COLOR,
    window: normalizePlayerWindowSettings(raw.window),
    cursor: normalizeGameCursorSettings(raw.cursor),
    encryption: normalizePlayerEncryption(raw.encryption),
    textureVariantsUrl: readTrimmed(raw.textureVariantsUrl) || undefined,
    analytics: normalizeGameStatsPlayerConfig(raw.analytics),
    steam: 'steam' in raw ? normalizeSteamConfig(raw.steam) : undefined,
    debug: raw.debug === true || undefined,
  })
}

function validateGameId(value: unknown): string {
  const gameId = readText(value)
  // A value that isn't text ends up here too, since it is read as an empty string.
  if (!gameId) throw new ConfigLoadError('config.json.gameId 必须是非空字符串(由构建期 copy-shell 注入)')
  try {
    assertValidPlayerGameId(gameId)
  } catch (cause) {
    // The validator's own error becomes the cause, and its text is appended so that the broken
    // rule shows in the message.
    throw new ConfigLoadError(`config.json.gameId 不是安全标识符：${errorMessage(cause)}`, { cause })
  }
  return gameId
}

function normalizePlayerResolution(value: unknown): PlayerResolution {
  const raw = readRecord(value)
  // Each side falls back by itself: a file with just { width: 800 } gives 800 by 1080.
  const side = (name: keyof PlayerResolution) => {
    const px = raw[name]
    return isPositive(px) ? Math.round(px) : DEFAULT_PLAYER_RESOLUTION[name]
  }
  return { width: side('width'), height: side('height') }
}

function normalizePlayerWindowSettings(value: unknown): PlayerWindowSettings {
  const raw = readRecord(value)
  // Read ahead of the result because the launch mode depends on it: a request for fullscreen turns
  // into "windowed" where fullscreen isn't allowed.
  const allowFullscreen = readBoolean(raw.allowFullscreen, true)
  return {
    lockAspectRatio: readBoolean(raw.lockAspectRatio, false),
    allowMaximize: readBoolean(raw.allowMaximize, true),
    allowFullscreen,
    launchMode: allowFullscreen && raw.launchMode === 'fullscreen' ? 'fullscreen' : 'windowed',
  }
}

/**
 * All or nothing: one missing or mistyped member gives null, never a partly filled object.
 */
function normalizePlayerEncryption(value: unknown): PlayerEncryption | null {
  const { format, version, container } = readRecord(value)
  // The last operand refuses an empty container. TypeScript carries checks stored in a const over
  // to the const variables they test, which is why the next line needs no casts.
  const isComplete = format === 'vornix' && typeof version === 'number' && typeof container === 'string' && container
  return isComplete ? { format, version, container } : null
}

/**
 * Called whenever the file has a steam member, whatever it holds: "steam": true gives a disabled
 * entry with an empty appId.
 */
function normalizeSteamConfig(value: unknown): SteamConfig {
  const raw = readRecord(value)
  const config: SteamConfig = { enabled: raw.enabled === true, appId: readTrimmed(raw.appId) }
  // A feature that isn't given as a boolean stays absent, so "not set" can be told from "off".
  for (const feature of ['cloud', 'overlay', 'screenshots', 'tools'] as const) {
    const isOn = raw[feature]
    if (typeof isOn === 'boolean') config[feature] = isOn
  }
  return config
}
