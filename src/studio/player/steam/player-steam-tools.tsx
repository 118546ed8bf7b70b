import { translateSteamTools } from '@engine/i18n/steam-text'
import { PAGE_CAPTURE_OVERLAY_ATTRIBUTE } from '@engine/types/host'
import type { SteamConfig } from '@engine/types/project'
import { type SyntheticEvent, useEffect, useRef, useState } from 'react'
import { initialLocale } from './initial-locale'
import { STEAM_TOOLS_ACTIVE_EVENT, STEAM_TOOLS_OPEN_ATTRIBUTE } from './overlay-suspension'
import styles from './panel/panel.module.css'
import { PanelDialog, type PanelTab } from './panel/panel-dialog'
import { useModalPanel } from './panel/use-modal-panel'
import { useSteamActions } from './panel/use-steam-actions'

/** Long enough for the closed panel to be gone from the screen. */
const SCREENSHOT_DELAY_MS = 100

/** The launcher in the corner of the window, and the dialog in which a player looks after the Steam connection. */
export function PlayerSteamTools({ config }: { config: SteamConfig }) {
  const rootRef = useRef<HTMLDivElement>(null)
  const [isOpen, setIsOpen] = useState(false)
  const [tab, setTab] = useState<PanelTab>('diagnostics')
  const [language, setLanguage] = useState(() => initialLocale())
  const actions = useSteamActions()
  const translate = (source: string) => translateSteamTools(source, language)
  useModalPanel(rootRef, isOpen)

  useEffect(() => {
    signalActive(isOpen)
    return () => signalActive(false)
  }, [isOpen])

  function takeScreenshot(): void {
    setIsOpen(false)
    setTimeout(() => void actions.run({ type: 'screenshot' }), SCREENSHOT_DELAY_MS)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the events of its controls from the game
    <div
      ref={rootRef}
      className="qev-steam-tools"
      // The page may be in a language that is written from right to left, and the panel has its own.
      dir="ltr"
      lang={language}
      data-studio-i18n="off"
      {...{ [STEAM_TOOLS_OPEN_ATTRIBUTE]: isOpen, [PAGE_CAPTURE_OVERLAY_ATTRIBUTE]: true }}
      onKeyDown={stopPropagation}
      onMouseDown={stopPropagation}
      onClick={stopPropagation}
    >
      {isOpen ? (
        <PanelDialog
          {...{ config, actions, tab, language, translate }}
          onTab={setTab}
          onLanguage={setLanguage}
          onScreenshot={takeScreenshot}
          onClose={() => setIsOpen(false)}
        />
      ) : (
        <button
          type="button"
          className={styles.launcher}
          aria-label={translate('游戏内 Steam 面板')}
          // A press would take the focus from the game's own field before the panel could remember that.
          onMouseDown={preventDefault}
          onClick={() => setIsOpen(true)}
        >
          Steam
        </button>
      )}
    </div>
  )
}

/** The engine pauses playback by it. */
function signalActive(isActive: boolean): void {
  window.dispatchEvent(new CustomEvent(STEAM_TOOLS_ACTIVE_EVENT, { detail: isActive }))
}

function stopPropagation(event: SyntheticEvent): void {
  event.stopPropagation()
}

function preventDefault(event: SyntheticEvent): void {
  event.preventDefault()
}
