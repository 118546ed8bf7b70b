/*
 * Asks the Android host to end the app through a global bridge object, and answers false after
 * logging when the bridge is missing or throws.
 */
import { createLogger } from '@engine/base/log'

const log = createLogger('[Player]')

interface AndroidHost {
  killCurrentApp?: unknown
}

declare global {
  var QuorsaAndroidHost: AndroidHost | undefined
}

/** True when the Android host took the request. */
export function requestAndroidAppExit(scope: { QuorsaAndroidHost?: AndroidHost } = globalThis): boolean {
  const host = scope.QuorsaAndroidHost
  if (typeof host?.killCurrentApp !== 'function') {
    log.error('Android 原生退出桥不可用，无法结束当前应用')
    return false
  }
  try {
    // Called on the host object so that the method keeps its receiver.
    host.killCurrentApp()
    return true
  } catch (error) {
    log.error('Android 原生退出调用失败', error)
    return false
  }
}
