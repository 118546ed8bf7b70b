import { errorMessage } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import type { PlayerRuntimeContext } from '@engine/types/project'
import { useCallback, useLayoutEffect, useState } from 'react'
import { BootScreen } from './boot/boot-screen'
import { loadProject } from './boot/load-project'
import { DEFAULT_PLAYER_BACKGROUND_COLOR, loadPlayerConfig } from './project/player-config'
import { prefetchEngineCode } from './stage/engine-code'
import type { FailedPhase } from './stage/hold-engine'
import { PlayerStage } from './stage/player-stage'

const log = createLogger('[Player]')

const HEADINGS: Readonly<Record<FailedPhase, string>> = { start: '启动失败', game: '游戏无法继续' }

type BootState =
  | { kind: 'loading' }
  | { kind: 'error'; phase: FailedPhase; message: string }
  | { kind: 'ready'; ctx: PlayerRuntimeContext }

/** The whole page: the game's colour while the project loads, then the stage, or why there is none. */
export function PlayerApp() {
  const [state, setState] = useState<BootState>({ kind: 'loading' })
  const [backgroundColor, setBackgroundColor] = useState(DEFAULT_PLAYER_BACKGROUND_COLOR)

  const fail = useCallback((error: unknown, phase: FailedPhase) => {
    log.error(HEADINGS[phase], error)
    setState({ kind: 'error', phase, message: errorMessage(error) })
  }, [])

  const boot = useCallback(
    async (failed: FailedPhase = 'start') => {
      setState({ kind: 'loading' })
      try {
        if (failed === 'game') return await reloadPage()
        prefetchEngineCode()
        const config = await loadPlayerConfig()
        document.title = config.title
        setBackgroundColor(config.backgroundColor)
        setState({ kind: 'ready', ctx: await loadProject(config) })
      } catch (error) {
        fail(error, failed)
      }
    },
    [fail],
  )

  // Not after the first painting, which would only delay the requests.
  useLayoutEffect(() => void boot(), [boot])

  switch (state.kind) {
    case 'loading':
      return <div aria-busy style={{ position: 'fixed', inset: 0, background: backgroundColor }} />
    case 'error':
      return <BootScreen message={HEADINGS[state.phase]} error={state.message} onRetry={() => boot(state.phase)} />
    case 'ready':
      return <PlayerStage runtime={state.ctx} onFailure={fail} />
  }
}

/** After a game that ran, since only a new page brings its latest release. */
async function reloadPage(): Promise<void> {
  // Offline, the browser would show a page of its own, from which a frame has no way back.
  await loadPlayerConfig((url) => fetch(url, { cache: 'reload' }))
  location.reload()
}
