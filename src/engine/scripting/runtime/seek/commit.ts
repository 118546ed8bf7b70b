import { untilAborted, withinTime } from '@engine/base/signals'
import { flushPendingSeekCursorChange } from '../cursor'
import { ScriptingRunAbortError } from '../errors'
import { log } from '../log'
import type { RuntimeState } from '../state'
import { announceArrival } from './arrival'
import { abortSeekBoundary, beginSeekBoundary, endSeekNotificationBatches, setRenderLayersSeekMode } from './boundary'
import { seekParticipants } from './participants'
import { printPerformanceReport } from './replay-report'
import { finishSeekPerformance, measureSeekPhase, measureSeekPhaseSync } from './timing'

/** A loaded stage should not show without its lenses first. Those that take longer appear when they arrive. */
const LENS_WAIT_LIMIT_MS = 3000

/** Finishes the seek at the main cursor, or at the cursor that a fragment names. */
export function notifySeekEnd(
  state: RuntimeState,
  signal = state.run.signal,
  cursor = state.currentCursorIndex,
): Promise<void> {
  log.debug(`✨ [脚本系统] 定位完成，到达目标位置 ${state.seekIndex}`)
  if (state.seekModeStats?.size) printPerformanceReport(state.seekModeStats)
  state.seekModeStats = undefined
  return finishSeek(state, cursor, signal)
}

/** Makes real what the replay recorded. With no boundary open there is nothing to commit, but the events are sent. */
export async function finishSeek(state: RuntimeState, cursor: number, signal = state.run.signal): Promise<void> {
  const committedTarget = state.seekIndex
  const hadBoundary = state.hasActiveSeekBoundary
  const throwIfGivenUp = () => {
    state.run.throwIfStale(signal)
    // A stop abandons the boundary but leaves the signal alone.
    if (hadBoundary && !state.hasActiveSeekBoundary && state.run.isStopRequested) {
      throw new ScriptingRunAbortError('脚本执行已停止')
    }
  }
  try {
    await commitRecordedState(state, signal, throwIfGivenUp)
    throwIfGivenUp()
    resumePresentation(state)
  } catch (error) {
    abortSeekBoundary(state, signal)
    throw error
  }

  state.preloader.preloadCurrentExecutionResources()
  state.events.emit('progressChange', 100)
  state.events.emit('seek-end', cursor)
  if (state.activeSeekPurpose !== 'performance-terminal') state.modes.alignAutoModeWithScriptLock()
  state.activeSeekPurpose = undefined
  state.restore.seekEnded()
  finishSeekPerformance(state, 'completed', cursor)

  // `seekTo` accepts a new target while the commit waits; that request must not be lost.
  if (state.seekIndex !== committedTarget && state.isInSeek) beginSeekBoundary(state, state.seekIndex, 'delta')
  else state.seekIndex = 0
  announceArrival(state)
}

async function commitRecordedState(
  state: RuntimeState,
  signal: AbortSignal,
  throwIfGivenUp: () => void,
): Promise<void> {
  const { scenes, characters, effects, sound, stage } = seekParticipants(state.engine)
  const deferred = state.seekDeferredTransactions
  const phase = (name: string, work: () => Promise<unknown> | undefined) => {
    throwIfGivenUp()
    return measureSeekPhase(state, name, work)
  }

  // Textures come first and all at once, so that the flushes do not wait for one after another.
  // Nothing is on stage yet, so a newer load need not sit these downloads out.
  await phase('resource-preflight', () => {
    const downloads = Promise.all([
      scenes.preflightPendingSeekSceneTextures(),
      characters.preflightPendingSeekCharacterTextures(),
      effects.preflightPendingSeekParticleTextures(),
      ...Array.from(deferred.values(), (transaction) => transaction.preflight?.(signal)),
    ])
    return untilAborted(downloads, signal)
  })
  await phase('scene-flush', () => scenes.flushPendingSeekScenes())
  await phase('character-flush', () => characters.flushPendingSeekCharacters())

  throwIfGivenUp()
  measureSeekPhaseSync(state, 'presentation-finalize', () => {
    stage.completeSeekPresentationBatch()
    stage.renderNow()
  })

  await phase('scene-final-textures', () => scenes.prepareFinalSeekSceneTextures())
  await phase('character-final-textures', () => characters.prepareFinalSeekCharacterTextures())
  await phase('lens-finalize', () => {
    const lenses = state.engine.getLensEffects().whenLoaded()
    return lenses && withinTime(untilAborted(lenses, signal), LENS_WAIT_LIMIT_MS)
  })
  await phase('particle-finalize', () =>
    effects.completeSeekParticleTransaction({ deferPopulation: state.yieldDuringSeek }),
  )
  await phase('deferred-state-commit', async () => {
    for (const transaction of deferred.values()) {
      await transaction.commit(signal)
      throwIfGivenUp()
    }
    deferred.clear()
  })
  await phase('video-finalize', () => effects.completeSeekVideoTransaction({ signal }))
  await phase('sound-finalize', () => sound.completeSeekSoundTransaction({ signal }))
}

/** Runs in one go, so that no listener sees half of the new state. */
function resumePresentation(state: RuntimeState): void {
  const { scenes, characters, stage } = seekParticipants(state.engine)
  measureSeekPhaseSync(state, 'transaction-complete', () => {
    scenes.completeSeekSceneTransaction()
    characters.completeSeekCharacterTransaction()
  })
  measureSeekPhaseSync(state, 'state-notifications', () => endSeekNotificationBatches(state))
  flushPendingSeekCursorChange(state)
  measureSeekPhaseSync(state, 'render-layer-resume', () => {
    setRenderLayersSeekMode(state, false)
    // The seek's sprites have joined their layers only now, so no earlier projection could order them by depth.
    stage.renderNow()
  })
}

/** A reload to the first node replays nothing, yet the sounds of before must end: this commits an empty replay. */
export async function reconcileSoundAtReplayOrigin(state: RuntimeState, signal: AbortSignal): Promise<void> {
  const { sound } = seekParticipants(state.engine)
  state.reconcilingSoundAtReplayOrigin = signal
  try {
    sound.beginSeekSoundTransaction({ replayMode: 'full-replay' })
    state.run.throwIfStale(signal)
    await sound.completeSeekSoundTransaction({ signal })
    state.run.throwIfStale(signal)
  } catch (error) {
    if (signal === state.run.signal) sound.discardSeekSoundTransaction()
    throw error
  } finally {
    if (state.reconcilingSoundAtReplayOrigin === signal) state.reconcilingSoundAtReplayOrigin = undefined
  }
}
