import { uuid } from './uuid'

const AES_KEY_START_LENGTH = 25

/**
 * The fixed start of the key of every encrypted file. A build without one gets a start that lasts as long as the
 * page, which serves only for what is not stored.
 */
export const AES_KEY_START: string = import.meta.env.VITE_AES_KEY_START || uuid().slice(0, AES_KEY_START_LENGTH)

export function hasConfiguredAesKey(): boolean {
  return Boolean(import.meta.env.VITE_AES_KEY_START)
}

/** Where play statistics go unless the project names an endpoint. Empty: nowhere. */
export const GAME_STATS_INGEST_URL: string = import.meta.env.VITE_GAME_STATS_INGEST_URL ?? ''

/** The origin from which the Android host serves the app's files: by default the one that Android reserves for this. */
export const ANDROID_ASSET_ORIGIN: string =
  import.meta.env.VITE_ANDROID_ASSET_ORIGIN || 'https://appassets.androidplatform.net'

/** The domain suffix, beginning with ".", under which a project may name a statistics endpoint. Empty: none. */
export const OFFICIAL_ENDPOINT_SUFFIX: string = import.meta.env.VITE_OFFICIAL_ENDPOINT_SUFFIX ?? ''

/** Raises the version of the browser database. A lower one than the engine's own changes nothing. */
export const ARCHIVE_DB_VERSION = Number(import.meta.env.VITE_ARCHIVE_DB_VERSION) || 0
