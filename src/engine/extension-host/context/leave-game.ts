import { showToast } from '@engine/ui/components/toast'

/** How long the player may need to read what to do. */
const NOTICE_MS = 6000

/** A browser closes only windows that a script has opened, and ignores the request for any other. */
export function closeGameWindow(): void {
  window.close()
  if (!window.closed) askPlayerToClose()
}

/** For a host that cannot end the game, when the player has asked for it. */
export function askPlayerToClose(): void {
  showToast('无法自动退出游戏，请自行关闭', { type: 'warn', durationMs: NOTICE_MS })
}
