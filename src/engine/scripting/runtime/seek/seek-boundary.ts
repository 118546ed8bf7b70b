import { attempt } from '@engine/base/errors'
import { QEVRenderLayers } from '@engine/types/engine'
import type { SeekDeferredTransaction, SoundSeekReplayMode } from '@engine/types/seek'
import { log } from '../log'
import type { RuntimeState } from '../state'
import { seekParticipants } from './participants'
import { settleStalledTweens } from './stalled-tweens'

const LAYERS_BACK_TO_FRONT = [
  QEVRenderLayers.Scene,
  QEVRenderLayers.NormalCharacter,
  QEVRenderLayers.OverlayCharacter,
  QEVRenderLayers.Widgets,
  QEVRenderLayers.UI,
  QEVRenderLayers.Curtain,
]

/** While it is open, the stage only records. It closes with the commit of what was recorded, or is abandoned. */
export class SeekBoundary {
  /** Absent while it is not known what the layers were last told. */
  private layersInSeekMode: boolean | undefined
  /** Present while the layers are in seek mode. */
  private stopSettlingTweens: (() => void) | undefined
  private readonly deferred = new Map<string, SeekDeferredTransaction>()
  private soundReconciliation: AbortSignal | undefined

  constructor(private readonly state: RuntimeState) {}

  get isOpen(): boolean {
    return this.layersInSeekMode === true
  }

  /** A second call joins the open boundary. */
  begin(target: number, soundMode: SoundSeekReplayMode): void {
    if (this.isOpen) return
    this.state.seekTimes.begin(target)
    this.state.events.emit('seek-start', target)
    this.setLayersMode(true, soundMode)
    this.beginNotificationBatches()
    this.state.mainList.publishCursor()
  }

  /** Turning it on opens the transactions; turning it off leaves closing them to the commit or the abandonment. */
  setLayersMode(on: boolean, soundMode: SoundSeekReplayMode = 'delta'): void {
    if (on === this.layersInSeekMode) return
    const { engine } = this.state
    if (on) this.beginTransactions(soundMode)
    for (const layer of LAYERS_BACK_TO_FRONT) engine.getRenderLayer(layer)?.setSeekMode(on)
    this.layersInSeekMode = on
    this.stopSettlingTweens?.()
    this.stopSettlingTweens = on ? settleStalledTweens(engine) : undefined
    log.debug(`Render layers seek mode: ${on}`)
  }

  /** For a replay that starts over on an empty stage: what it has passed so far must not appear at the commit. */
  restartStageRecords(): void {
    this.discardStageRecords()
    this.discardDeferred()
    this.beginStageRecords()
  }

  registerDeferred(key: string, transaction: SeekDeferredTransaction): boolean {
    if (!key || !this.isOpen) return false
    if (!this.deferred.has(key)) this.deferred.set(key, transaction)
    return true
  }

  preflightDeferred(signal: AbortSignal): Promise<unknown> {
    return Promise.all(Array.from(this.deferred.values(), (transaction) => transaction.preflight?.(signal)))
  }

  async commitDeferred(signal: AbortSignal, throwIfGivenUp: () => void): Promise<void> {
    for (const transaction of this.deferred.values()) {
      await transaction.commit(signal)
      throwIfGivenUp()
    }
    this.deferred.clear()
  }

  /** Does nothing for the signal of an older run cycle: the boundary belongs to the newer one. Never throws. */
  abort(signal = this.state.run.signal): void {
    const { run, events, seekTimes, mainList } = this.state
    if (signal !== run.signal || !this.isOpen) return
    this.discard()
    events.emit('seek-abort', mainList.cursor)
    seekTimes.finish('aborted', mainList.cursor)
  }

  /** Drops what the replay recorded and publishes what was held back. */
  discard(): void {
    const { engine, mainList, seek, seekTimes } = this.state
    const { sound, stage } = seekParticipants(engine)
    this.discardStageRecords()
    discard(() => sound.discardSeekSoundTransaction())
    this.discardDeferred()
    attempt(
      () => this.endNotificationBatches(),
      (error) => log.error('[脚本系统] 发布 seek 最终状态通知失败', error),
    )
    mainList.publishHeldCursor()
    discard(() => stage.completeSeekPresentationBatch())
    this.setLayersMode(false)
    seek.abandon()
    seekTimes.stopTimingNodes()
  }

  /** Ends both batches whatever happens, then throws the first failure. */
  endNotificationBatches(): void {
    const { history, variables } = seekParticipants(this.state.engine)
    const failures: unknown[] = []
    for (const system of [history, variables]) {
      attempt(
        () => system.endSeekNotificationBatch(),
        (error) => failures.push(error),
      )
    }
    if (failures.length > 0) throw failures[0]
  }

  get isReconcilingSound(): boolean {
    return this.soundReconciliation !== undefined
  }

  /** A reload to the first node replays nothing, yet the sounds of before must end: this commits an empty replay. */
  async reconcileSoundAtReplayOrigin(signal: AbortSignal): Promise<void> {
    const { engine, run } = this.state
    const { sound } = seekParticipants(engine)
    this.soundReconciliation = signal
    try {
      sound.beginSeekSoundTransaction({ replayMode: 'full-replay' })
      run.throwIfStale(signal)
      await sound.completeSeekSoundTransaction({ signal })
      run.throwIfStale(signal)
    } catch (error) {
      if (signal === run.signal) sound.discardSeekSoundTransaction()
      throw error
    } finally {
      if (this.soundReconciliation === signal) this.soundReconciliation = undefined
    }
  }

  /** For another story, after `abort`. Whatever the layers were told is told to them again. */
  reset(): void {
    this.layersInSeekMode = undefined
    this.soundReconciliation = undefined
  }

  private beginTransactions(replayMode: SoundSeekReplayMode): void {
    this.state.preloader.invalidateResourcePreload()
    this.discardDeferred()
    const { sound, stage } = seekParticipants(this.state.engine)
    this.beginStageRecords()
    sound.beginSeekSoundTransaction({ replayMode })
    stage.beginSeekPresentationBatch()
  }

  private beginStageRecords(): void {
    const { scenes, characters, effects } = seekParticipants(this.state.engine)
    scenes.beginSeekSceneTransaction()
    characters.beginSeekCharacterTransaction()
    effects.beginSeekParticleTransaction()
    effects.beginSeekVideoTransaction()
  }

  private discardStageRecords(): void {
    const { scenes, characters, effects } = seekParticipants(this.state.engine)
    discard(() => scenes.discardPendingSeekScenes())
    discard(() => characters.discardPendingSeekCharacters())
    discard(() => effects.discardSeekParticleTransaction())
    discard(() => effects.discardSeekVideoTransaction())
  }

  private discardDeferred(): void {
    const transactions = [...this.deferred.values()]
    this.deferred.clear()
    for (const transaction of transactions) discard(() => transaction.discard())
  }

  private beginNotificationBatches(): void {
    const { history, variables } = seekParticipants(this.state.engine)
    const purpose = this.state.seek.purpose ?? 'navigation'
    history.beginSeekNotificationBatch(purpose)
    variables.beginSeekNotificationBatch(purpose)
  }
}

function discard(step: () => void): void {
  attempt(step, (error) => log.error('[脚本系统] 丢弃 seek 延迟事务失败', error))
}
