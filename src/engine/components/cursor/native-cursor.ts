import { ApplicationEnv } from '@engine/application/host/application-env'
import { tryGetDesktopIpc } from '@engine/application/host/desktop-shell'

const GAME_CURSOR_NATIVE_VISIBILITY_CHANNEL = 'game-cursor-native:set-hidden'
const GAME_CURSOR_NATIVE_RESET_CHANNEL = 'game-cursor-native:reset'

let ownerSequence = 0

/** There the window puts the system's arrow back over a CSS cursor, so the page draws its own and the shell hides that. */
export function isMacDesktopShell(): boolean {
  return ApplicationEnv.isMacOS() && ApplicationEnv.isDesktopShell()
}

/** Asks the desktop shell on macOS to hide the system's cursor. Anywhere else it does nothing. */
export class GameCursorNativeOwner {
  private readonly ownerId = `cursor-${Date.now().toString(36)}-${(++ownerSequence).toString(36)}`
  private readonly ipc = isMacDesktopShell() ? tryGetDesktopIpc() : null
  private isHolding = false
  // After a reset the shell has forgotten the request, so there is nothing to release.
  private readonly stopListening = this.ipc?.on(GAME_CURSOR_NATIVE_RESET_CHANNEL, () => {
    this.isHolding = false
  })

  acquire(): void {
    if (!this.isHolding) this.send(true)
  }

  /** For a press, at which the system may have shown its cursor again. */
  reacquire(): void {
    this.send(true)
  }

  release(): void {
    if (this.isHolding) this.send(false)
  }

  dispose(): void {
    this.release()
    this.stopListening?.()
  }

  private send(hidden: boolean): void {
    this.isHolding = hidden
    this.ipc?.send(GAME_CURSOR_NATIVE_VISIBILITY_CHANNEL, { ownerId: this.ownerId, hidden })
  }
}
