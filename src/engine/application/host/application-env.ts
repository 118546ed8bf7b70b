/*
 * Works out the host from the window's process, the host process and the navigator. Each source
 * may be absent, so the helpers fall back to undefined or an empty string instead of throwing. The
 * tests are kept in one table of functions, which are asked anew each time and also supply the
 * environment report.
 */
import { isRecord } from '@engine/base/records'
import { getHostProcess } from './desktop-shell'

const PAGE_ROLE = 'renderer'
const SHELL_USER_AGENT = /\bQEVDesktopShell\//
const MOBILE_USER_AGENT = /android|webos|iphone|ipad|ipod|blackberry|iemobile|opera mini/i

const pageNavigator = () => (typeof navigator === 'undefined' ? undefined : navigator)
const userAgent = () => pageNavigator()?.userAgent ?? ''

function windowProcess(): { type?: unknown } | undefined {
  const hostProcess: unknown = typeof window === 'undefined' ? undefined : Reflect.get(window, 'process')
  return isRecord(hostProcess) ? hostProcess : undefined
}

function isPlatform(pageName: string, processName: string): boolean {
  const platform = pageNavigator()?.platform
  // The navigator decides whenever it names a platform, by a partial match: 'Win32' contains
  // 'Win'. Only without such a name is the process platform compared, and then exactly.
  return platform ? platform.includes(pageName) : getHostProcess()?.platform === processName
}

function isDesktopShell(): boolean {
  if (windowProcess()?.type === PAGE_ROLE) return true
  return Boolean(getHostProcess()?.versions?.qevShell) || SHELL_USER_AGENT.test(userAgent())
}

const isBrowser = () => typeof window !== 'undefined' && !isDesktopShell()
const isDevelopment = (): boolean => true

const HOST_TESTS = {
  isDesktopShell,
  isWindows: () => isPlatform('Win', 'win32'),
  isMacOS: () => isPlatform('Mac', 'darwin'),
  isDevelopment,
  isProduction: () => !isDevelopment(),
  // A shell whose host process does not call itself a renderer counts as the main side.
  isDesktopShellMain: () => isDesktopShell() && getHostProcess()?.type !== PAGE_ROLE,
  isDesktopShellPage: () => windowProcess()?.type === PAGE_ROLE || SHELL_USER_AGENT.test(userAgent()),
  isBrowser,
  // The shell is ruled out explicitly, so a Node version alone is not enough.
  isScriptProcess: () => Boolean(getHostProcess()?.versions?.node) && !isDesktopShell(),
  // The vendor is tested only if the user agent is empty.
  isMobile: () => isBrowser() && MOBILE_USER_AGENT.test(userAgent() || (pageNavigator()?.vendor ?? '')),
}

/** Tells the hosts apart. */
export const ApplicationEnv = {
  ...HOST_TESTS,

  getEnvironmentInfo(): Record<string, boolean | string | undefined> {
    // Each test is run here, so the report holds answers and not functions.
    const answers = Object.entries(HOST_TESTS).map(([name, ask]) => [name, ask()])
    return { ...Object.fromEntries(answers), userAgent: userAgent(), runtimeVersion: getHostProcess()?.versions?.node }
  },
}
