import { ApplicationEnv } from '@engine/application/host/application-env'
import { ANDROID_ASSET_ORIGIN } from '@engine/base/build-settings'
import { isHostControlEnabled } from '../start/bridges/host-control-flag'
import { log } from './log'

const LOCAL_HOSTNAMES = ['localhost', '[::1]', '::1', '0.0.0.0']
const LOOPBACK_ADDRESS = /^127(?:\.\d{1,3}){3}$/
const PLAYTEST_PATH = '/.studio/playtest/'

export const GAME_STATS_PLATFORMS = ['android', 'desktop', 'web'] as const
export type GameStatsPlatform = (typeof GAME_STATS_PLATFORMS)[number]
export type PageLocation = Partial<Pick<Location, 'hostname' | 'href' | 'search' | 'origin'>>

/** Only published builds that real players run are counted: no local server, no play-test, no embedding studio. */
export function shouldEnableGameStats(settings: { official?: unknown } | undefined, location: PageLocation): boolean {
  const { hostname = '', href = '', search = '' } = location
  return (
    settings?.official === true &&
    !isLocalHostname(hostname) &&
    !href.includes(PLAYTEST_PATH) &&
    !isHostControlEnabled(search)
  )
}

function isLocalHostname(hostname: string): boolean {
  const name = hostname.trim().toLowerCase()
  return LOCAL_HOSTNAMES.includes(name) || name.endsWith('.localhost') || LOOPBACK_ADDRESS.test(name)
}

export function detectGameStatsPlatform(page: {
  QuorsaAndroidHost?: unknown
  location?: PageLocation
}): GameStatsPlatform {
  try {
    if (page.QuorsaAndroidHost || page.location?.origin === ANDROID_ASSET_ORIGIN) return 'android'
    return ApplicationEnv.isDesktopShell() ? 'desktop' : 'web'
  } catch (error) {
    log.debug('平台识别失败，按网页处理', error)
    return 'web'
  }
}
