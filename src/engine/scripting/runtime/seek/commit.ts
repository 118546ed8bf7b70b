import { untilAborted, withinTime } from '@engine/base/signals'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { ScriptingRunAbortError } from '../errors'
import { log } from '../log'
import type { RuntimeState } from '../state'
import { announceArrival } from './arrival'
import { seekParticipants } from './participants'

/** A loaded stage should not show without its lenses first. Those that take longer appear when they arrive. */
const LENS_WAIT_LIMIT_MS = 3000

/** Finishes the seek at the main cursor, or at the cursor that a fragment names. */
export function notifySeekEnd(
  state: RuntimeState,
  signal = state.run.signal,
  cursor = state.mainList.cursor,
): Promise<void> {
  log.debug(`✨ [脚本系统] 定位完成，到达目标位置 ${state.seek.index}`)
  state.seekTimes.reportNodes()
  return finishSeek(state, cursor, signal)
}

/** Makes real what the replay recorded. With no boundary open there is nothing to commit, but the events are sent. */
export async function finishSeek(state: RuntimeState, cursor: number, signal = state.run.signal): Promise<void> {
  const committedTarget = state.seek.index
  const hadBoundary = state.boundary.isOpen
  const throwIfGivenUp = () => {
    state.run.throwIfStale(signal)
    // A stop abandons the boundary but leaves the signal alone.
    if (hadBoundary && !state.boundary.isOpen && state.run.isStopRequested) {
      throw new ScriptingRunAbortError('脚本执行已停止')
    }
  }
  try {
    await commitRecordedState(state, signal, throwIfGivenUp)
    throwIfGivenUp()
    resumePresentation(state)
  } catch (error) {
    state.boundary.abort(signal)
    throw error
  }

  state.preloader.preloadCurrentExecutionResources()
  state.events.emit('progressChange', 100)
  state.events.emit('seek-end', cursor)
  if (state.seek.purpose !== 'performance-terminal') state.modes.alignAutoModeWithScriptLock()
  state.seek.committed()
  state.restore.seekEnded()
  state.seekTimes.finish('completed', cursor)

  // `seekTo` accepts a new target while the commit waits; that request must not be lost.
  if (state.seek.index !== committedTarget && state.isInSeek) state.boundary.begin(state.seek.index, 'delta')
  else state.seek.abandon()
  announceArrival(state)
}

async function commitRecordedState(
  state: RuntimeState,
  signal: AbortSignal,
  throwIfGivenUp: () => void,
): Promise<void> {
  const { scenes, characters, effects, sound, stage } = seekParticipants(state.engine)
  const { boundary, seekTimes } = state
  const phase = (name: string, work: () => Promise<unknown> | undefined) => {
    throwIfGivenUp()
    return seekTimes.measure(name, work)
  }

  // Textures come first and all at once, so that the flushes do not wait for one after another.
  // Nothing is on stage yet, so a newer load need not sit these downloads out.
  await phase('resource-preflight', () => {
    const downloads = Promise.all([
      scenes.preflightPendingSeekSceneTextures(),
      characters.preflightPendingSeekCharacterTextures(),
      effects.preflightPendingSeekParticleTextures(),
      boundary.preflightDeferred(signal),
    ])
    return untilAborted(downloads, signal)
  })
  await phase('scene-flush', () => scenes.flushPendingSeekScenes())
  await phase('character-flush', () => characters.flushPendingSeekCharacters())
  state.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).endHeldMotions()

  throwIfGivenUp()
  seekTimes.measureSync('presentation-finalize', () => {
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
    effects.completeSeekParticleTransaction({ deferPopulation: state.pace.isResponsive }),
  )
  await phase('deferred-state-commit', () => boundary.commitDeferred(signal, throwIfGivenUp))
  await phase('video-finalize', () => effects.completeSeekVideoTransaction({ signal }))
  await phase('sound-finalize', () => sound.completeSeekSoundTransaction({ signal }))
}

/** Runs in one go, so that no listener sees half of the new state. */
function resumePresentation(state: RuntimeState): void {
  const { boundary, seekTimes, mainList } = state
  const { scenes, characters, stage } = seekParticipants(state.engine)
  seekTimes.measureSync('transaction-complete', () => {
    scenes.completeSeekSceneTransaction()
    characters.completeSeekCharacterTransaction()
  })
  seekTimes.measureSync('state-notifications', () => boundary.endNotificationBatches())
  mainList.publishHeldCursor()
  seekTimes.measureSync('render-layer-resume', () => {
    boundary.setLayersMode(false)
    // The seek's sprites have joined their layers only now, so no earlier projection could order them by depth.
    stage.renderNow()
  })
}
