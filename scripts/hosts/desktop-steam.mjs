// Stands in for the desktop shell's Steam side, with a made-up account that lasts as long as the shell.
import { cp, mkdir } from 'node:fs/promises'
import { join, resolve } from 'node:path'

const STEAM_ID = '76561190000000042'
const APP_ID = 480000
/** There is no overlay to close, so it goes by itself. */
const OVERLAY_SHOWS_MS = 4000

/**
 * @import { SteamAchievement, SteamDiagnostics, SteamRequest, SteamResponse, SteamUnlockResult } from '@engine/types/steam'
 * @typedef {Awaited<ReturnType<typeof import('./desktop-shell.mjs').attachDesktopShell>>} DesktopShell
 * @typedef {Extract<SteamRequest, { type: 'cloud.resolve' }>} ConflictChoice
 */

/** @type {SteamResponse} */
const DONE = { status: 'ok' }
/** @type {SteamResponse} */
const INVALID = { status: 'invalid' }

/** @type {(apiName: string, name: string, description: string) => [string, SteamAchievement]} */
const achievement = (apiName, name, description) => [
  apiName,
  { apiName, name, description, hidden: false, unlocked: false },
]

/**
 * @param {import('playwright').Page} page
 * @param {DesktopShell} shell
 * @param {{ userDataDir: string, conflicts?: string[], isConnected?: boolean }} options `conflicts` names the saves
 * whose cloud copy differs.
 */
export function attachSteam(page, shell, { userDataDir, conflicts = [], isConnected = true }) {
  // Inside the user data folder, because the page's file channels reach no further.
  const folder = resolve(userDataDir, 'steam')
  const accountFolder = join(folder, STEAM_ID)
  const offlineFolder = join(folder, 'offline')

  const achievements = new Map([
    achievement('FIRST_LETTER', '第一封信', '寄出一封信'),
    achievement('REGULAR', '常客', '在邮局盖三次邮戳'),
  ])
  /** @type {Map<string, number>} */
  const stats = new Map()
  /** @type {Map<string, string>} */
  const presence = new Map()
  /** @type {Set<string>} Unlocks that wait for the connection. */
  const pending = new Set()
  /** @type {SteamRequest[]} */
  const requests = []
  /** @type {string[]} */
  const unlocks = []
  /** @type {SteamDiagnostics['cloud']} */
  const cloud = { status: conflicts.length > 0 ? 'conflict' : 'idle', conflicts: [...conflicts] }
  let screenshots = 0
  let overlayActive = false

  /** @param {string} apiName */
  function deliver(apiName) {
    const known = achievements.get(apiName) ?? achievement(apiName, apiName, '')[1]
    achievements.set(apiName, { ...known, unlocked: true, unlockTime: Math.round(Date.now() / 1000) })
  }

  /** @param {boolean} active */
  async function showOverlay(active) {
    overlayActive = active
    await shell.emit('steam:overlay-active', active)
  }

  /** @type {() => SteamResponse} */
  function synchronise() {
    cloud.status = cloud.conflicts.length > 0 ? 'conflict' : 'synced'
    cloud.lastSync = Date.now()
    return { status: 'ok', data: { status: cloud.status } }
  }

  /** @type {(request: ConflictChoice) => SteamResponse} */
  function settle({ file, choice }) {
    if (!cloud.conflicts.includes(file)) return INVALID
    cloud.conflicts = cloud.conflicts.filter((other) => other !== file)
    synchronise()
    return { status: 'ok', data: { restartRequired: choice === 'remote' } }
  }

  /** @type {(from: string) => Promise<SteamResponse>} */
  async function importSaves(from) {
    try {
      await cp(from, accountFolder, { recursive: true, force: false })
      return { status: 'ok', data: { restartRequired: true } }
    } catch {
      return { status: 'ok', data: { status: 'failed', message: 'no-saves-to-import' } }
    }
  }

  /** @type {(name: string, value: number) => SteamResponse} */
  function writeStat(name, value) {
    // What was no number in the page arrives as null.
    if (!name || !Number.isFinite(value)) return INVALID
    stats.set(name, value)
    return { status: 'ok', data: value }
  }

  /** @type {() => SteamDiagnostics} */
  const diagnostics = () => ({
    status: isConnected ? 'ready' : 'unavailable',
    appId: APP_ID,
    steamId: isConnected ? STEAM_ID : '',
    playerName: isConnected ? '测试玩家' : '',
    language: 'schinese',
    pendingCount: pending.size,
    nativeExtras: isConnected,
    overlayEnabled: isConnected,
    overlayActive,
    cloud,
  })

  /** @type {(request: SteamRequest) => SteamResponse | Promise<SteamResponse>} */
  async function answer(request) {
    switch (request.type) {
      case 'diagnostics':
        return { status: 'ok', data: diagnostics() }
      case 'reconnect':
        isConnected = true
        for (const apiName of pending) deliver(apiName)
        pending.clear()
        return DONE
      case 'storage.prepare': {
        const gameDataDir = isConnected ? accountFolder : offlineFolder
        await mkdir(gameDataDir, { recursive: true })
        return { status: 'ok', data: { gameDataDir } }
      }
    }
    if (!isConnected) return { status: 'unavailable' }
    switch (request.type) {
      case 'achievement.list':
        return { status: 'ok', data: [...achievements.values()] }
      case 'achievement.progress':
        return request.name && request.maximum > 0 ? DONE : INVALID
      case 'stat.get':
        return { status: 'ok', data: stats.get(request.name) ?? 0 }
      case 'stat.set':
        return writeStat(request.name, request.value)
      case 'stat.add':
        return writeStat(
          request.name,
          request.value === null ? Number.NaN : (stats.get(request.name) ?? 0) + request.value,
        )
      case 'presence.set':
        presence.set(request.key, request.value)
        return DONE
      case 'presence.clear':
        presence.clear()
        return DONE
      case 'overlay.open':
        await showOverlay(true)
        setTimeout(() => showOverlay(false).catch(() => {}), OVERLAY_SHOWS_MS)
        return DONE
      case 'screenshot':
        await page.screenshot({ path: join(folder, 'screenshots', `${++screenshots}.png`), caret: 'initial' })
        return DONE
      case 'cloud.sync':
        return synchronise()
      case 'cloud.import-local':
        return importSaves(request.source === 'offline' ? offlineFolder : resolve(userDataDir, 'game_data'))
      case 'cloud.resolve':
        return settle(request)
      default:
        return INVALID
    }
  }

  /** @type {(apiName: string) => SteamUnlockResult} */
  function unlock(apiName) {
    if (achievements.get(apiName)?.unlocked) return { status: 'already-unlocked' }
    if (isConnected) deliver(apiName)
    else pending.add(apiName)
    return { status: isConnected ? 'unlocked' : 'queued' }
  }

  shell.handle('steam:request', (payload) => {
    const request = /** @type {SteamRequest} */ (payload)
    requests.push(request)
    return answer(request)
  })
  shell.handle('steam:unlock-achievement', (apiName) => {
    unlocks.push(String(apiName))
    return unlock(String(apiName))
  })

  return {
    /** Everything that the page has asked for, in order. */
    requests,
    unlocks,
    stats,
    presence,
    folder,
    showOverlay,
  }
}
