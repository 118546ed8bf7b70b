import { installPlayerVisibilityAudioLifecycle } from '@engine/application/host/background-audio'
import { createDeferred } from '@engine/base/deferred'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { DEBUG_DECISION_PROVIDER_KEY, type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { DECISION_WAIT, type OPNode } from '@engine/types/operation'
import type { PlayerRuntimeContext } from '@engine/types/project'
import type { ScriptRunOptions } from '@engine/types/scripting'
import { createStatsChapterIdResolver } from '../statistics/identifiers'
import type { GameStatsHandle, installGameStats } from '../statistics/install-game-stats'
import { suspendUnderSteamOverlay } from '../steam/overlay-suspension'
import { DebugBridge } from './bridges/debug-bridge'
import { createHostControlBridge } from './bridges/host-control-bridge'
import { isHostControlEnabled } from './bridges/host-control-flag'
import { finishPendingWrites } from './exit-game'
import type { StartList } from './story/start-list'
import { preprocessingChapterIdOf } from './story/story-provider'

const log = createLogger('[player]')

export interface PlayerEngineHandle {
  /** In debug mode only. */
  readonly debugBridge?: DebugBridge
  /** Fails when a run does, be it the first or one that a load or a reload began. Ends when the engine is destroyed. */
  readonly ended: Promise<void>
  /** May come at any time, and more than once. */
  destroy(): void
}

/** Owns an engine and everything that the player attaches to it. */
export class EngineSession {
  stats?: GameStatsHandle

  private debugBridge?: DebugBridge
  private hostControl?: { dispose(): void }
  private hostControlEngineBridge?: DebugBridge
  private releaseBackgroundAudio?: () => void
  private releaseSteamOverlay?: () => void
  private isDestroyed = false
  /** Listened for from the start: the view may fail while the hosts are still being set up. */
  private readonly failure = createDeferred<{ error: unknown }>()
  private readonly fail = (error: unknown) => this.failure.resolve({ error })

  constructor(
    private readonly engine: QEVEngine,
    private readonly flushCloud?: () => void,
  ) {
    engine.on('run_failed', this.fail)
    engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).on('runtimeSafetyFault', { callback: this.fail })
  }

  /** Without `installStats`, nothing is counted. */
  attachServices(
    context: PlayerRuntimeContext,
    list: StartList,
    { isDebug, installStats }: { isDebug: boolean; installStats?: typeof installGameStats },
  ): void {
    if (isDebug) this.debugBridge = new DebugBridge(this.engine, list.nodes)
    else this.attachProductionServices(context, list, installStats)
    this.releaseBackgroundAudio = installPlayerVisibilityAudioLifecycle({
      enabled: context.androidShell?.pauseInBackground === true,
      soundSystem: this.engine.getSubSystem(QEVEngineSubSystem.SoundSystem),
    })
  }

  /** Returns at once, because a run may last for hours and the page must be able to end it. */
  run(nodes: readonly OPNode[], cursor: number, options?: ScriptRunOptions): PlayerEngineHandle {
    const ended = new Promise<void>((resolve, reject) => {
      void this.failure.promise.then(async ({ error }) => {
        // An ending may have been unlocked a moment ago, and the retry starts from what is stored.
        await finishPendingWrites(this.engine)
        reject(error)
        this.abandon()
      })
      this.engine.onDestroy(resolve)
      this.engine.run(nodes, cursor, options).catch(this.fail)
    })
    return { debugBridge: this.debugBridge, ended, destroy: () => this.destroy('engine destroy error:') }
  }

  /** After a failure: a retry must not find a second bridge or a second engine on the page. */
  abandon(): void {
    this.destroy('启动失败后的 Engine 清理异常:')
  }

  private attachProductionServices(
    { config, manifest }: PlayerRuntimeContext,
    { nodes, hostChapters, chapterRangeEnd }: StartList,
    installStats: typeof installGameStats | undefined,
  ): void {
    const { engine } = this
    if (isHostControlEnabled()) {
      // A jump stops at an undecided choice instead of deciding it for the player.
      engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, () => DECISION_WAIT)
      const bridge = new DebugBridge(engine, nodes)
      this.hostControlEngineBridge = bridge
      this.hostControl = createHostControlBridge({ bridge, chapters: hostChapters, totalOps: nodes.length })
    }

    const preprocessingId = preprocessingChapterIdOf(manifest)
    this.stats = installStats?.({
      engine,
      config,
      hostChapters,
      chapterRangeEnd,
      excludedChapterIds: preprocessingId ? [preprocessingId] : [],
      resolveChapterId: createStatsChapterIdResolver(manifest.chapters),
    })

    const steam = engine.getAdapter('Steam')
    if (steam && (config.steam?.overlay || config.steam?.tools)) {
      const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
      this.releaseSteamOverlay = suspendUnderSteamOverlay(scripting, steam)
    }
  }

  private destroy(engineWarning: string): void {
    if (this.isDestroyed) return
    this.isDestroyed = true
    const tolerate = (warning: string, step: () => void) => attempt(step, (error) => log.warn(warning, error))
    this.releaseBackgroundAudio?.()
    this.releaseSteamOverlay?.()
    this.flushCloud?.()
    tolerate('host-control-bridge dispose error:', () => this.hostControl?.dispose())
    tolerate('host-control engine bridge dispose error:', () => this.hostControlEngineBridge?.dispose())
    tolerate('debug-bridge dispose error:', () => this.debugBridge?.dispose())
    tolerate('game-stats dispose error:', () => this.stats?.dispose())
    tolerate(engineWarning, () => this.engine.destroy())
  }
}
