/*
 * Turns whatever the host answered into a record in which each field has the type the panel
 * expects, so the tabs can draw it without checks of their own. The outer record and its cloud
 * part are read apart, field by field, and a value that does not fit is replaced alone while its
 * neighbours stay.
 */
import { isPositive } from '@engine/base/numbers'
import { readList, readRecord, readText } from '@engine/content/read'

/** What the panel shows of the host's diagnostics. */
export interface ShownDiagnostics {
  status: string
  /**
   * A positive number from the host becomes its digits, so 480 is shown as '480'.
   */
  appId: string
  steamId: string
  playerName: string
  pendingCount: number
  nativeExtras: boolean
  overlayEnabled: boolean
  message: string
  cloud: {
    status: string
    lastSync: Date | undefined
    conflicts: string[]
    message: string
  }
}

/** Tolerant, because a player looks at them when something is wrong with the host. */
export function readDiagnostics(data: unknown): ShownDiagnostics {
  const { status, appId, steamId, playerName, pendingCount, nativeExtras, overlayEnabled, message, cloud } =
    readRecord(data)
  const { status: cloudStatus, lastSync, conflicts, message: cloudMessage } = readRecord(cloud)
  return {
    status: readText(status),
    appId: isPositive(appId) ? String(appId) : readText(appId),
    steamId: readText(steamId),
    playerName: readText(playerName),
    pendingCount: isPositive(pendingCount) ? pendingCount : 0,
    nativeExtras: nativeExtras === true,
    overlayEnabled: overlayEnabled === true,
    message: readText(message),
    cloud: {
      status: readText(cloudStatus),
      lastSync: readTime(lastSync),
      conflicts: readList(conflicts).filter((file) => typeof file === 'string'),
      message: readText(cloudMessage),
    },
  }
}

function readTime(value: unknown): Date | undefined {
  // A text or a positive number can be a time. A damaged value such as {} ends here.
  if (typeof value !== 'string' && !isPositive(value)) return undefined
  const time = new Date(value)
  // A text that is no date still makes a Date, but one whose time is NaN.
  return Number.isNaN(time.getTime()) ? undefined : time
}
