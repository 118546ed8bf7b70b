import { ANDROID_ASSET_ORIGIN } from '@engine/base/build-settings'
import { createLogger } from '@engine/base/log'
import { readBoolean, readRecord } from '@engine/content/read'
import type { AndroidShellRuntimeConfig } from '@engine/types/project'
import { type Fetch, fetchJson, PLAIN_FAILURES, pageFetch } from './fetch-file'

const log = createLogger('[Player]')

const ANDROID_PLAYER_PATH_PREFIX = '/assets/www/'
const ANDROID_SHELL_CONFIG_PATH = '/assets/shell-config.json'
const DEFAULT_ANDROID_SHELL_RUNTIME_CONFIG: Readonly<AndroidShellRuntimeConfig> = { pauseInBackground: true }

function isAndroidPlayerPage(address: string): boolean {
  try {
    const { origin, pathname } = new URL(address)
    return origin === ANDROID_ASSET_ORIGIN && pathname.startsWith(ANDROID_PLAYER_PATH_PREFIX)
  } catch {
    return false
  }
}

/** Null on every other host. Never fails. */
export async function loadAndroidShellRuntimeConfig(
  pageAddress = globalThis.location?.href ?? '',
  fetchImpl: Fetch = pageFetch,
): Promise<AndroidShellRuntimeConfig | null> {
  if (!isAndroidPlayerPage(pageAddress)) {
    if ('QuorsaAndroidHost' in globalThis) log.warn('页面地址与 VITE_ANDROID_ASSET_ORIGIN 不符，Android 宿主将被忽略')
    return null
  }
  const url = new URL(ANDROID_SHELL_CONFIG_PATH, pageAddress).href
  const defaults = DEFAULT_ANDROID_SHELL_RUNTIME_CONFIG
  try {
    const raw = readRecord(await fetchJson(fetchImpl, url, PLAIN_FAILURES))
    return { pauseInBackground: readBoolean(raw.pauseInBackground, defaults.pauseInBackground) }
  } catch (error) {
    log.warn('Android 壳配置不可用，按默认后台暂停处理', { url, error })
    return { ...defaults }
  }
}
