import type { ExternalUrlAdapter } from '@engine/types/host'
import { tryGetDesktopShell } from './desktop-shell'

const WEB_PROTOCOLS = ['http:', 'https:']

/** Only web addresses leave the game: any other scheme would run a script, or open a file or a program. */
export function normalizeExternalHttpUrl(address: string): string {
  const url = new URL(address.trim())
  if (!WEB_PROTOCOLS.includes(url.protocol)) throw new Error(`只能打开 http 或 https 链接: ${address}`)
  return url.href
}

export const externalUrlAdapter: ExternalUrlAdapter = {
  async openExternal(address) {
    const url = normalizeExternalHttpUrl(address)
    const shell = tryGetDesktopShell()
    if (shell?.openExternal) await shell.openExternal(url)
    else window.open(url, '_blank', 'noopener,noreferrer')
  },
}
