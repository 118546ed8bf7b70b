import { ApplicationEnv } from '@engine/application/host/application-env'
import { focusGameView } from '@engine/application/input/focus'
import { hasCoarsePointer } from '@engine/base/coarse-pointer'
import { createLogger } from '@engine/base/log'
import { GAME_VIEW_ID } from '@engine/types/engine'
import type { PlayerRuntimeContext } from '@engine/types/project'
import { fetchedComponent } from '@engine/ui/components/fetched-component'
import { type MouseEvent, useEffect, useLayoutEffect, useRef } from 'react'
import { bindPlayerViewport } from '../viewport/bind-viewport'
import { loadEngineCode } from './engine-code'
import { type FailedPhase, holdEngine } from './hold-engine'
import styles from './player-stage.module.css'

const log = createLogger('[Player]')

/** Only the desktop player fetches it. A game plays on without it. */
const PlayerSteamTools = fetchedComponent(async () => (await import('../steam/player-steam-tools')).PlayerSteamTools, {
  Component: () => null,
  onFailure: (error) => log.warn('Steam 面板加载失败', error),
})

interface PlayerStageProps {
  runtime: PlayerRuntimeContext
  /** The engine did not start, or cannot go on. A new function starts a new engine, so keep it the same. */
  onFailure: (error: unknown, phase: FailedPhase) => void
}

/** The frame of the design resolution, fitted to the window. It owns the engine for as long as it shows a project. */
export function PlayerStage({ runtime, onFailure }: PlayerStageProps) {
  const frame = useRef<HTMLDivElement>(null)
  const holder = useRef<HTMLDivElement>(null)
  const { config, androidShell } = runtime
  const { steam } = config
  const { width, height } = config.resolution

  useLayoutEffect(() => {
    if (!frame.current) return
    return bindPlayerViewport(frame.current, { width, height }, androidShell !== null || hasCoarsePointer())
  }, [width, height, androidShell])

  useEffect(() => {
    const element = holder.current
    if (!element) return
    const start = async () => (await loadEngineCode()).startEngine(element, runtime)
    return holdEngine(start(), onFailure)
  }, [runtime, onFailure])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the margin does nothing; it only declines the focus
    <div
      id="qev-player-root"
      className={styles.root}
      style={{ background: config.backgroundColor }}
      onMouseDown={keepKeyboardInGame}
    >
      {steam?.enabled && steam.tools && ApplicationEnv.isDesktopShell() && <PlayerSteamTools config={steam} />}
      <div ref={frame} data-qev-player-stage="true" className={styles.frame} style={{ width, height }}>
        <div ref={holder} className={styles.holder} />
      </div>
    </div>
  )
}

/** A press beside the stage would give the keys to the page, where F5 reloads instead of saving. */
function keepKeyboardInGame(event: MouseEvent): void {
  if (event.target !== event.currentTarget) return
  event.preventDefault()
  const focused = document.activeElement
  if (focused instanceof HTMLElement && focused.closest(`#${GAME_VIEW_ID}`)) focused.focus({ preventScroll: true })
  else focusGameView()
}
