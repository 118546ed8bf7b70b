import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PlayerRuntimeContext } from '@engine/types/project'
import { useCallback, useLayoutEffect, useState } from 'react'
import { BootScreen } from './boot/boot-screen'
import { loadProject } from './boot/load-project'
import { DEFAULT_PLAYER_BACKGROUND_COLOR, loadPlayerConfig } from './project/player-config'
import { prefetchEngineCode } from './stage/engine-code'
import { PlayerStage } from './stage/player-stage'

const log = createLogger('[Player]')

type BootState = { kind: 'loading' } | { kind: 'error'; message: string } | { kind: 'ready'; ctx: PlayerRuntimeContext }

/** The whole page: the game's colour while the project loads, then the stage, or why there is none. */
export function PlayerApp() {
  const [state, setState] = useState<BootState>({ kind: 'loading' })
  const [backgroundColor, setBackgroundColor] = useState(DEFAULT_PLAYER_BACKGROUND_COLOR)

  const fail = useCallback((error: unknown) => {
    log.error('启动失败', error)
    setState({ kind: 'error', message: errorMessage(error) })
  }, [])

  const boot = useCallback(async () => {
    setState({ kind: 'loading' })
    try {
      prefetchEngineCode()
      const config = await loadPlayerConfig()
      document.title = config.title
      setBackgroundColor(config.backgroundColor)
      setState({ kind: 'ready', ctx: await loadProject(config) })
    } catch (error) {
      fail(error)
    }
  }, [fail])

  // Not after the first painting, which would only delay the requests.
  useLayoutEffect(() => void boot(), [boot])

  switch (state.kind) {
    case 'loading':
      return <div aria-busy style={{ position: 'fixed', inset: 0, background: backgroundColor }} />
    case 'error':
      return <BootScreen message="启动失败" error={state.message} onRetry={boot} />
    case 'ready':
      return <PlayerStage runtime={state.ctx} onFailure={fail} />
  }
}
