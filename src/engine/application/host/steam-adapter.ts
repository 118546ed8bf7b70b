import { withinTime } from '@engine/base/signals'
import { isOneOf, readRecord, readTrimmed } from '@engine/content/read'
import {
  STEAM_RESPONSE_STATUSES,
  STEAM_UNLOCK_STATUSES,
  type SteamAdapter,
  type SteamRequest,
  type SteamResponse,
  type SteamUnlockResult,
} from '@engine/types/steam'
import { tryGetDesktopIpc } from './desktop-shell'

/** The host may have to wait for Steam itself, for instance while it reconnects. */
const REPLY_LIMIT_MS = 15_000

type Invoke = (channel: string, payload: unknown) => Promise<unknown>

const STEAM_REQUEST_CHANNEL = 'steam:request'
const STEAM_UNLOCK_ACHIEVEMENT_CHANNEL = 'steam:unlock-achievement'

/** The page's end of the desktop host's Steam channels. No call rejects, and none waits for ever. */
export class PlayerSteamAdapter implements SteamAdapter {
  constructor(private readonly invoke: Invoke = invokeHost) {}

  async request(request: SteamRequest): Promise<SteamResponse> {
    const answer = await this.ask(STEAM_REQUEST_CHANNEL, request)
    if (answer === 'no-host') return { status: 'unavailable' }
    if (answer === 'timeout') return { status: 'unavailable', message: 'steam-request-timeout' }
    return isSteamResponse(answer.reply) ? answer.reply : { status: 'failed' }
  }

  async unlockAchievement(apiName: string): Promise<SteamUnlockResult> {
    const name = readTrimmed(apiName)
    if (!name) return { status: 'invalid' }
    const answer = await this.ask(STEAM_UNLOCK_ACHIEVEMENT_CHANNEL, name)
    if (typeof answer === 'string') return { status: 'unavailable' }
    const { status, message } = readRecord(answer.reply)
    if (!isOneOf(status, STEAM_UNLOCK_STATUSES)) return { status: 'failed' }
    return typeof message === 'string' ? { status, message } : { status }
  }

  showAchievementProgress(name: string, current: number, maximum: number): Promise<SteamResponse> {
    return this.request({ type: 'achievement.progress', name, current, maximum })
  }

  getStat(name: string): Promise<SteamResponse> {
    return this.request({ type: 'stat.get', name })
  }

  setStat(name: string, value: number): Promise<SteamResponse> {
    return this.request({ type: 'stat.set', name, value })
  }

  addStat(name: string, value: number): Promise<SteamResponse> {
    return this.request({ type: 'stat.add', name, value })
  }

  setRichPresence(key: string, value: string): Promise<SteamResponse> {
    return this.request({ type: 'presence.set', key, value })
  }

  clearRichPresence(): Promise<SteamResponse> {
    return this.request({ type: 'presence.clear' })
  }

  takeScreenshot(caption?: string): Promise<SteamResponse> {
    return this.request({ type: 'screenshot', caption })
  }

  private async ask(channel: string, payload: unknown): Promise<{ reply: unknown } | 'timeout' | 'no-host'> {
    try {
      const asking = this.invoke(channel, payload).then((reply) => ({ reply }))
      return (await withinTime(asking, REPLY_LIMIT_MS)) ?? 'timeout'
    } catch {
      return 'no-host'
    }
  }
}

async function invokeHost(channel: string, payload: unknown): Promise<unknown> {
  const ipc = tryGetDesktopIpc()
  if (!ipc) throw new Error('The page has no desktop host.')
  return ipc.invoke(channel, payload)
}

function isSteamResponse(reply: unknown): reply is SteamResponse {
  return isOneOf(readRecord(reply).status, STEAM_RESPONSE_STATUSES)
}
