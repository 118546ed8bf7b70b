import { createLogger } from '@engine/base/log'
import { yieldToEventLoop } from '@engine/base/signals'
import { snapshotArchiveForRestore } from '@engine/scripting/runtime/restore/archive-snapshot'
import { assertSavedPlaceExists } from '@engine/scripting/runtime/restore/saved-place'
import {
  BLANK_STORY,
  captureStoryState,
  restoreStoryState,
  type StoryState,
} from '@engine/scripting/runtime/seek/story-state'
import type { ArchiveRecord } from '@engine/types/archive'
import type { EngineReloadApi, QEVEngine, ReloadOptions } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import type { ScriptRunOptions } from '@engine/types/scripting'
import { type ArchiveState, applyArchiveState, collectArchiveState } from '../archive/archive-state'
import { countArchiveLoad } from '../variable/system-variables'
import type { PartRegistry } from './engine-parts'
import { StageClearing } from './stage-clearing'

const log = createLogger('[Engine Reload]')

/** One reload or restore. It is current until a newer one begins or the engine is destroyed. */
interface Pass {
  generation: number
  isCurrent(): boolean
  clearing: StageClearing
}

/** Clears the stage and starts the script anew, for jumps and for loading a save. */
export class Reloader implements EngineReloadApi {
  private nodesSnapshot: readonly OPNode[] | null = null
  private newGame: StoryState = BLANK_STORY
  private request = 0
  private generation = 0
  private preparingGeneration: number | null = null
  /** The game that a load has ended, until the loaded one stands at its saved place. */
  private replacedGame: ArchiveState | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly parts: PartRegistry,
  ) {}

  /** A restore starts this list again. */
  rememberNodes(nodes: readonly OPNode[]): void {
    this.nodesSnapshot = [...nodes]
  }

  /** Called before the first node of a new game. A reload replays the story from there. */
  async rememberNewGame(): Promise<void> {
    this.newGame = await captureStoryState(this.engine)
  }

  /** Returns the function that ends the preparation of the present pass, unless a newer one has begun by then. */
  preparationEnder(): () => void {
    const { generation } = this
    return () => {
      if (this.preparingGeneration === generation) this.preparingGeneration = null
    }
  }

  beginReloadRequest(): number | null {
    return this.engine.isDestroyed() ? null : ++this.request
  }

  isPreparingReload(): boolean {
    return this.preparingGeneration !== null
  }

  getReloadGeneration(): number {
    return this.generation
  }

  async reload(
    nodes: readonly OPNode[],
    seekNodeIndex = 0,
    { hard, ...options }: ReloadOptions = {},
  ): Promise<boolean> {
    if (this.beginReloadRequest() === null) return false
    this.rememberNodes(nodes)
    const pass = this.beginPass({ warns: true })
    log.debug('Reloading script...', { generation: pass.generation, nodeCount: nodes.length, seekNodeIndex, hard })
    return this.reportingFailure(pass, async () => {
      if (!(await this.clearStage(pass))) {
        log.debug('gen', pass.generation, '被更新的 reload 接管,放弃')
        return false
      }
      if (hard) pass.clearing.tolerate('stopAndUnloadAll ', () => this.parts.get('SoundSystem').stopAndUnloadAll())
      if (hard && seekNodeIndex === 0) this.forgetDecisions()
      await restoreStoryState(this.engine, this.newGame)
      if (!pass.isCurrent()) return false
      return this.restart(pass, nodes, seekNodeIndex, { ...options, soundSeekReplayMode: 'full-replay' })
    })
  }

  async reloadFromArchive(record: ArchiveRecord, request: number | null = this.beginReloadRequest()): Promise<boolean> {
    if (this.engine.isDestroyed() || request !== this.request) return false
    const archive = snapshotArchiveForRestore(record)
    const nodes = this.nodesSnapshot ?? [...this.parts.get('ScriptingSystem').getNodes()]
    await assertSavedPlaceExists(this.engine, nodes, archive)
    // A load that overtakes another has no game to save, but the one that the other has ended.
    const running = await collectArchiveState(this.engine).catch(() => this.replacedGame)
    if (this.engine.isDestroyed() || request !== this.request) return false

    const pass = this.beginPass({ warns: false })
    this.replacedGame = running
    this.nodesSnapshot = nodes
    log.debug('reloadFromArchive...', { id: archive.id, cursorIndex: archive.cursorIndex, nodeCount: nodes.length })
    try {
      if (!(await this.takeUp(pass, archive))) return false
      countArchiveLoad(this.parts.get('VariableSystem'))
      return await this.replayToSavedPlace(pass, nodes, archive.cursorIndex)
    } catch (error) {
      if (pass.isCurrent()) await this.bringBackReplacedGame(nodes, error)
      throw error
    } finally {
      if (request === this.request) this.replacedGame = undefined
    }
  }

  async resetPresentationForRuntimeSeek(): Promise<void> {
    const clearing = new StageClearing(this.engine, this.parts, { warns: false })
    await this.parts.get('SceneSystem').waitForSeekSceneReady()
    clearing.cancelAnimations()
    clearing.closeText()
    clearing.clearSprites()
    await clearing.destroyVideosAndScenes()
    clearing.resetDirection()
  }

  private beginPass({ warns }: { warns: boolean }): Pass {
    const generation = ++this.generation
    this.preparingGeneration = generation
    return {
      generation,
      isCurrent: () => !this.engine.isDestroyed() && this.generation === generation,
      clearing: new StageClearing(this.engine, this.parts, { warns }),
    }
  }

  /** What an extension does in the replay, for one, shows only when the running game has ended. */
  private async bringBackReplacedGame(nodes: readonly OPNode[], loadFailure: unknown): Promise<void> {
    const game = this.replacedGame
    if (!game) return this.engine.reportRunFailure(loadFailure)
    const pass = this.beginPass({ warns: false })
    await this.reportingFailure(
      pass,
      async () => (await this.takeUp(pass, game)) && this.replayToSavedPlace(pass, nodes, game.cursorIndex),
    )
  }

  /** The old game is gone by the time a pass fails, so besides the caller the host hears of it. */
  private async reportingFailure(pass: Pass, work: () => Promise<boolean>): Promise<boolean> {
    try {
      return await work()
    } catch (error) {
      if (pass.isCurrent()) this.engine.reportRunFailure(error)
      throw error
    }
  }

  /** False when a newer pass took over; that one does the rest. */
  private async clearStage({ clearing, isCurrent }: Pass): Promise<boolean> {
    const scripting = this.parts.get('ScriptingSystem')
    const scenes = this.parts.get('SceneSystem')
    const resetSignal = scripting.beginSoftReset()
    // A node that waits for a screen would hold the reset up until its time-out.
    clearing.closeScreens()
    clearing.cancelAnimations()
    scenes.beginSeekSceneTransaction()
    await scenes.waitForSeekSceneReady()
    if (!isCurrent()) return false
    scenes.discardPendingSeekScenes()
    clearing.closeText()
    if (!isCurrent()) return false
    await scripting.softReset(resetSignal)
    if (!isCurrent()) return false
    this.parts.get('ParagraphSystem').clearScriptOverrides()
    clearing.clearSprites()
    for (const layer of this.engine.getRenderLayers()) layer.stopOffscreenRendering()
    await clearing.destroyVideosAndScenes()
    if (!isCurrent()) return false
    clearing.resetDirection()
    return isCurrent()
  }

  private forgetDecisions(): void {
    const history = this.parts.get('HistorySystem')
    history.setHistoryChoiceDatas()
    history.setHistoryIfStatmentDatas()
    history.setHistoryInputBoxDatas()
  }

  private async takeUp(pass: Pass, archive: ArchiveState): Promise<boolean> {
    if (!(await this.clearStage(pass))) return false
    this.parts.get('SoundSystem').stopAndUnloadAll()
    if (!(await applyArchiveState(this.engine, archive, () => !pass.isCurrent()))) return false
    // The replay writes every line into the list again.
    this.parts.get('HistorySystem').clearHistoryData()
    this.parts.get('ContentReadSystem').startNewReadSession()
    return true
  }

  /** Resolves when the replay has arrived, not when the run ends: buttons wait for it. */
  private replayToSavedPlace(pass: Pass, nodes: readonly OPNode[], cursor: number): Promise<boolean> {
    return new Promise((resolve, reject) => {
      let hasArrived = false
      const options: ScriptRunOptions = {
        seekPurpose: 'archive-restore',
        yieldDuringSeek: true,
        async onTargetReached() {
          // A story that fails at once has not arrived: a schedule looks for its next chapter only now.
          await yieldToEventLoop()
          hasArrived = true
          resolve(pass.isCurrent())
        },
      }
      this.restart(pass, nodes, cursor, options).then(resolve, (error: unknown) => {
        if (hasArrived && pass.isCurrent()) this.engine.reportRunFailure(error)
        reject(error)
      })
    })
  }

  private async restart(pass: Pass, nodes: readonly OPNode[], cursor: number, options: ScriptRunOptions) {
    this.engine.restoreDialogueStyleBaseline?.()
    // In the order of a first run: a performance segment keeps the id that it was given last.
    this.engine.setContentNodeIds(nodes)
    this.parts.get('ScriptingSystem').addOPNode(nodes)
    return (await this.engine.start(cursor, options, pass.isCurrent)) && pass.isCurrent()
  }
}
