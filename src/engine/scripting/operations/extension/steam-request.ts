import { isInputValue } from '@engine/content/input-value'
import { isOneOf } from '@engine/content/read'
import type { SteamOverlayTarget, SteamRequest } from '@engine/types/steam'

const PLACEHOLDER = /\$\{([^{}]+)\}/g
const OVERLAY_TARGETS: readonly SteamOverlayTarget[] = ['friends', 'community', 'achievements', 'store']

/** `name`, `value` and `maximum` may hold variable placeholders. */
export interface SteamActionData {
  action?: string
  name?: string
  value?: string
  maximum?: string
  resultVariable?: string
}

/** The request that an authored action stands for, with its variables filled in, or undefined for an unknown action. */
export function steamStoryRequest(
  data: SteamActionData,
  readVariable: (name: string) => unknown,
): SteamRequest | undefined {
  const fill = (text = '') =>
    text.replace(PLACEHOLDER, (_, variable: string) => {
      const current = readVariable(variable.trim())
      return isInputValue(current) ? String(current) : ''
    })
  const { action: type = 'presence.set', maximum = '100' } = data
  const name = fill(data.name).trim()
  const value = fill(data.value)
  const isBlank = value.trim() === ''

  switch (type) {
    case 'presence.set':
      return { type, key: name, value }
    case 'presence.clear':
      return { type }
    case 'stat.get':
      return { type, name }
    case 'stat.set':
    case 'stat.add':
      // The host refuses what is no number; a blank read as 0 would wipe the statistic.
      return { type, name, value: isBlank ? Number.NaN : Number(value) }
    case 'achievement.progress':
      return { type, name, current: Number(value), maximum: Number(fill(maximum)) }
    case 'overlay.open':
      if (!isOneOf(name, OVERLAY_TARGETS)) return undefined
      return isBlank ? { type, target: name } : { type, target: name, appId: Number(value) }
    case 'screenshot':
      return { type, caption: value }
    default:
      return undefined
  }
}
