import { type DesktopIpc, tryGetDesktopIpc } from '@engine/application/host/desktop-shell'
import { readRecord } from '@engine/content/read'
import type { ScriptModesApi } from '@engine/types/scripting'
import type { SteamAdapter } from '@engine/types/steam'

export const STEAM_OVERLAY_CHANNEL = 'steam:overlay-active'

/** Window event whose detail tells whether the in-game Steam panel is open. */
export const STEAM_TOOLS_ACTIVE_EVENT = 'qev:steam-tools-active'

/** "true" on the panel's root element while it is open. */
export const STEAM_TOOLS_OPEN_ATTRIBUTE = 'data-steam-tools-open'

/** Holds playback while the Steam overlay or the in-game Steam panel covers the game. Returns the remover. */
export function suspendUnderSteamOverlay(
  scripting: Pick<ScriptModesApi, 'setExternalPlaybackSuspended'>,
  steam: Pick<SteamAdapter, 'request'>,
  ipc: Pick<DesktopIpc, 'on'> | null = tryGetDesktopIpc(),
): () => void {
  let areToolsOpen = document.querySelector(`[${STEAM_TOOLS_OPEN_ATTRIBUTE}="true"]`) !== null
  let isOverlayActive = false
  let wantsDiagnostics = true
  const apply = () => scripting.setExternalPlaybackSuspended(isOverlayActive || areToolsOpen)

  function learnOverlay(active: boolean): void {
    // A late answer must not overwrite a newer event.
    wantsDiagnostics = false
    isOverlayActive = active
    apply()
  }

  function onTools(event: Event): void {
    areToolsOpen = event instanceof CustomEvent && event.detail === true
    apply()
  }

  apply()
  const stopListening = ipc?.on(STEAM_OVERLAY_CHANNEL, (active) => {
    if (typeof active === 'boolean') learnOverlay(active)
  })
  window.addEventListener(STEAM_TOOLS_ACTIVE_EVENT, onTools)
  steam
    .request({ type: 'diagnostics' })
    .then(({ status, data }) => {
      if (status === 'ok' && wantsDiagnostics) learnOverlay(readRecord(data).overlayActive === true)
    })
    .catch(() => {})

  return () => {
    wantsDiagnostics = false
    stopListening?.()
    window.removeEventListener(STEAM_TOOLS_ACTIVE_EVENT, onTools)
    scripting.setExternalPlaybackSuspended(false)
  }
}
