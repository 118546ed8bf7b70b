import { createEngine } from '@engine/create-engine'
import type { ManifestDataSource, ManifestVoiceResolver, PlayerRuntimeContext } from '@engine/types/project'
import { loadMeta } from '../project/load-meta'

const HOLDER_ID = 'qev-player-stage'

export interface StartEngineOptions {
  /** "debug" is the run inside the studio. */
  mode?: 'production' | 'debug'
  /** With one, the project's metadata is not loaded. */
  dataSource?: ManifestDataSource
  voiceResolver?: ManifestVoiceResolver
}

export interface PlayerEngineHandle {
  /** Fails when a run does, be it the first or one that a load or a reload began. Ends when the engine is destroyed. */
  readonly ended: Promise<void>
  /** May come at any time, and more than once. */
  destroy(): void
}

/** Makes a running engine of a loaded project. A start that fails leaves nothing behind. */
export async function startEngine(
  holder: HTMLElement,
  { config, resolver }: PlayerRuntimeContext,
  options: StartEngineOptions = {},
): Promise<PlayerEngineHandle> {
  holder.id = HOLDER_ID
  if (!options.dataSource) await loadMeta(resolver)
  const engine = createEngine({
    holderSelector: `#${HOLDER_ID}`,
    config: {
      title: config.title,
      gameId: config.gameId,
      ...config.resolution,
      graphicsRendering: config.graphicsRendering,
      assets_server: config.assetsUrl,
      background_color: config.backgroundColor,
      cursor: config.cursor,
    },
  })
  try {
    await engine.whenReady()
  } catch (error) {
    engine.destroy()
    throw error
  }
  const ended = new Promise<void>((resolve, reject) => {
    engine.on('run_failed', reject)
    engine.onDestroy(resolve)
  })
  return { ended, destroy: () => engine.destroy() }
}
