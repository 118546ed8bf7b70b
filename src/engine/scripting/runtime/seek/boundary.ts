/*
 * Opens and gives up the span of a seek in which a replay is recorded instead of shown. Opening
 * starts the stage, sound and presentation records, switches the render layers and then batches
 * the notifications of history and variables. Giving up drops the records and deferred
 * transactions, but still ends the batches and publishes the held cursor, because those describe
 * state that has really changed. The flags, the target and the deferred transactions live in
 * `RuntimeState`, so each step can check whether a boundary is open.
 */
import { attempt } from '@engine/base/errors'
import { QEVRenderLayers } from '@engine/types/engine'
import type { SeekDeferredTransaction, SoundSeekReplayMode } from '@engine/types/seek'
import { flushPendingSeekCursorChange, publishCursorChange } from '../cursor'
import { log } from '../log'
import type { RuntimeState } from '../state'
import { seekParticipants } from './participants'
import { settleStalledTweens } from './stalled-tweens'
import { beginSeekPerformance, finishSeekPerformance } from './timing'

const LAYERS_BACK_TO_FRONT = [
  QEVRenderLayers.Scene,
  QEVRenderLayers.NormalCharacter,
  QEVRenderLayers.OverlayCharacter,
  QEVRenderLayers.Widgets,
  QEVRenderLayers.UI,
  QEVRenderLayers.Curtain,
]

/** From here until the commit or the abandonment, the stage only records. A second call joins the open boundary. */
export function beginSeekBoundary(state: RuntimeState, target: number, soundMode: SoundSeekReplayMode): void {
  // The open boundary keeps its sound mode; the target and mode of the joining call are not used
  // here.
  if (state.hasActiveSeekBoundary) return
  beginSeekPerformance(state, target)
  state.events.emit('seek-start', target)
  setRenderLayersSeekMode(state, true, soundMode)
  beginSeekNotificationBatches(state)
  publishCursorChange(state, state.currentCursorIndex, true)
}

/** Turning it on opens the transactions; turning it off leaves closing them to the commit or the abandonment. */
export function setRenderLayersSeekMode(state: RuntimeState, on: boolean, soundMode: SoundSeekReplayMode = 'delta') {
  // A repeated call must end here: opening the transactions again would first discard the deferred
  // ones already registered.
  if (on === state.renderLayersSeekMode) return
  if (on) beginTransactions(state, soundMode)
  for (const layer of LAYERS_BACK_TO_FRONT) state.engine.getRenderLayer(layer)?.setSeekMode(on)
  state.renderLayersSeekMode = on
  // The previous watch over stalled tweens ends before a new one starts, so that two never run
  // side by side.
  state.stopSettlingTweens?.()
  state.stopSettlingTweens = on ? settleStalledTweens(state.engine) : undefined
  log.debug(`Render layers seek mode: ${on}`)
}

function beginTransactions(state: RuntimeState, replayMode: SoundSeekReplayMode): void {
  state.preloader.invalidateResourcePreload()
  // Leftovers from an earlier seek must not be committed together with this one.
  discardDeferredTransactions(state)
  const { sound, stage } = seekParticipants(state.engine)
  beginStageRecords(state)
  sound.beginSeekSoundTransaction({ replayMode })
  stage.beginSeekPresentationBatch()
}

function beginStageRecords(state: RuntimeState): void {
  const { scenes, characters, effects } = seekParticipants(state.engine)
  scenes.beginSeekSceneTransaction()
  characters.beginSeekCharacterTransaction()
  effects.beginSeekParticleTransaction()
  effects.beginSeekVideoTransaction()
}

function discardStageRecords(state: RuntimeState): void {
  const { scenes, characters, effects } = seekParticipants(state.engine)
  // Each step is guarded separately, so a failure is logged and the remaining records are still
  // dropped.
  discard(() => scenes.discardPendingSeekScenes())
  discard(() => characters.discardPendingSeekCharacters())
  discard(() => effects.discardSeekParticleTransaction())
  discard(() => effects.discardSeekVideoTransaction())
}

/** For a replay that starts over on an empty stage: what it has passed so far must not appear at the commit. */
export function restartStageRecords(state: RuntimeState): void {
  // The sound transaction, the presentation batch and the notification batches stay open, and no
  // second `seek-start` is sent.
  discardStageRecords(state)
  discardDeferredTransactions(state)
  beginStageRecords(state)
}

export function registerSeekDeferredTransaction(
  state: RuntimeState,
  key: string,
  transaction: SeekDeferredTransaction,
): boolean {
  if (!key || !state.hasActiveSeekBoundary) return false
  // The first transaction under a key wins. If A and then B register as `last-text`, both get
  // true, but only A is kept.
  if (!state.seekDeferredTransactions.has(key)) state.seekDeferredTransactions.set(key, transaction)
  return true
}

/** Does nothing for the signal of an older run cycle: the boundary belongs to the newer one. Never throws. */
export function abortSeekBoundary(state: RuntimeState, signal = state.run.signal): void {
  // Without an argument the signal is the current one, so only the check for an open boundary can
  // end the call.
  if (signal !== state.run.signal || !state.hasActiveSeekBoundary) return
  discardSeekBoundary(state)
  state.events.emit('seek-abort', state.currentCursorIndex)
  finishSeekPerformance(state, 'aborted', state.currentCursorIndex)
}

/** Drops what the replay recorded and publishes what was held back. */
export function discardSeekBoundary(state: RuntimeState): void {
  const { sound, stage } = seekParticipants(state.engine)
  discardStageRecords(state)
  discard(() => sound.discardSeekSoundTransaction())
  discardDeferredTransactions(state)
  // Ending the batches can throw. Caught here, it cannot keep the held cursor from being published
  // or the layers from leaving seek mode.
  attempt(
    () => endSeekNotificationBatches(state),
    (error) => log.error('[脚本系统] 发布 seek 最终状态通知失败', error),
  )
  flushPendingSeekCursorChange(state)
  discard(() => stage.completeSeekPresentationBatch())
  setRenderLayersSeekMode(state, false)
  state.seekIndex = 0
  state.seekModeStats = undefined
}

function discardDeferredTransactions(state: RuntimeState): void {
  const transactions = [...state.seekDeferredTransactions.values()]
  // Emptied before the first discard runs, so that a discard which leads back here finds nothing
  // to drop twice.
  state.seekDeferredTransactions.clear()
  for (const transaction of transactions) discard(() => transaction.discard())
}

function discard(step: () => void): void {
  attempt(step, (error) => log.error('[脚本系统] 丢弃 seek 延迟事务失败', error))
}

function beginSeekNotificationBatches(state: RuntimeState): void {
  const { history, variables } = seekParticipants(state.engine)
  const purpose = state.activeSeekPurpose ?? 'navigation'
  history.beginSeekNotificationBatch(purpose)
  variables.beginSeekNotificationBatch(purpose)
}

/** Ends both batches whatever happens, then throws the first failure. */
export function endSeekNotificationBatches(state: RuntimeState): void {
  const { history, variables } = seekParticipants(state.engine)
  const failures: unknown[] = []
  for (const system of [history, variables]) {
    attempt(
      () => system.endSeekNotificationBatch(),
      (error) => failures.push(error),
    )
  }
  // If both systems fail, the error from history is thrown, as it ends first, and the one from
  // variables is lost.
  if (failures.length > 0) throw failures[0]
}
