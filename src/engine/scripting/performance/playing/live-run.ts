import { attempt } from '@engine/base/errors'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { log } from '../log'
import { buildPerformanceTerminalSteps } from '../planning/terminal-steps'
import { finishCameraMoves } from './camera-moves'
import { CameraTagPacer } from './camera-tags'
import { PerformanceSegmentScheduler } from './cue-scheduler'
import { finishDialogueTyping } from './finish-running'
import { preloadSegment } from './preload'
import type { PerformanceSegmentRun } from './segment-run'
import { finishSpriteAnimationBefore, finishSpriteAnimations } from './sprite-animations'
import { applyTerminalSteps } from './terminal-state'

const PROGRESS_INTERVAL_MS = 100
const SKIP_SETTLE_TIMEOUT_MS = 1000

/** Where a preview begins, and what of the segment stands already by then. */
export interface PerformanceStart {
  time: number
  preExecuted?: ReadonlySet<number>
  preStarted?: ReadonlyMap<number, Promise<unknown>>
  /** Called when the timeline is about to run. */
  onReady?(): void
  /** Ends what a preview has set in motion, when the run is cut short. */
  settle?(): Promise<void>
}

/** Plays the segment on the performance clock. Returns whether it ran to its end. */
export async function playLive(
  run: PerformanceSegmentRun,
  prepare: () => Promise<PerformanceStart> = async () => ({ time: 0 }),
): Promise<boolean> {
  const { engine, content, clock, signal } = run
  await preloadSegment(content, { engine, clock, signal })
  if (run.isInterrupted) return finishInterrupted(run)

  run.followPauses()
  const start = await prepare()
  if (run.isInterrupted) return finishInterrupted(run, start)

  const origin = clock.now() - start.time
  const cameraTags = new CameraTagPacer(content.plans, { clock, origin, signal }, run.runSignal)
  const scheduler = new PerformanceSegmentScheduler({
    plans: content.plans,
    clock,
    origin,
    preExecuted: start.preExecuted,
    preStarted: start.preStarted,
    executor: {
      onTurn: (plan) => run.onEnd(content.keepHistoryPlaces(engine, plan)),
      beforeBody: (plan) => finishSpriteAnimationBefore(plan, content, engine),
      runOp: (child, plan) =>
        cameraTags.whenDue(plan, () => content.runChild(engine, child, cameraTags.cameraOf(child))),
      finishDialogue: () => finishDialogueTyping(engine, 'normal'),
    },
  })
  run.play(scheduler)
  engine.getSubSystem(QEVEngineSubSystem.SoundSystem).endLingeringPreviewSilence()
  start.onReady?.()
  const timeline = clock.delay(origin + content.durationMs - clock.now(), signal)
  void reportProgress(run)
  // An interruption stops the scheduler and cuts the timeline short.
  await Promise.all([scheduler.start(), timeline])
  if (run.isInterrupted) return finishInterrupted(run, start)
  finishSpriteAnimations(content, engine)
  return true
}

async function reportProgress(run: PerformanceSegmentRun): Promise<void> {
  const { session, clock, signal } = run
  if (!session) return
  await clock.delay(PROGRESS_INTERVAL_MS, signal)
  while (!signal.aborted) {
    attempt(
      () => session.notifyProgress(run.time()),
      (error) => log.warn('演出进度通知失败', error),
    )
    await clock.delay(PROGRESS_INTERVAL_MS, signal)
  }
}

/** Brings a run that was cut short into the state of its end. An ended run cycle has no use for that. */
async function finishInterrupted(run: PerformanceSegmentRun, start?: PerformanceStart): Promise<false> {
  const { engine, content, clock, scripting, interruptReason, runSignal } = run
  const isLive = (interruptReason === 'skip' || interruptReason === 'seek') && !runSignal.aborted
  if (!isLive) return false
  run.stopSchedule()
  // Before the forced release, after which the music and videos that a menu has paused would stay paused.
  run.stopFollowingPauses()
  if (run.isCurrent) clock.forceRelease()
  if (interruptReason === 'seek' && !scripting.hasActiveSeekBoundary()) return false

  await finishDialogueTyping(engine, 'instant')
  await start?.settle?.()
  // Animations of their layers wait for these, and could otherwise begin after the end state stands.
  await engine.getSubSystem(QEVEngineSubSystem.SceneSystem).settleSceneTransitions(runSignal)
  await run.settleStartedChildren(SKIP_SETTLE_TIMEOUT_MS)
  if (runSignal.aborted) return false
  finishCameraMoves(content, engine)
  finishSpriteAnimations(content, engine)
  const steps = buildPerformanceTerminalSteps(content.plans, { executed: run.startedChildren })
  run.enter('terminal')
  const isSkipped = interruptReason === 'skip'
  await applyTerminalSteps(run, steps, { showsLastLine: isSkipped, isSkipped })
  return false
}
