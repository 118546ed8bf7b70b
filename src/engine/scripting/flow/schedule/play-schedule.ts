/*
 * Drives a schedule as a loop of three phases kept in its frame: `resolving` asks a source for a
 * chapter, `preprocessing` plays what comes before it, `chapter` plays it and counts it. The phase
 * is written before the next step begins, so a restored frame enters the loop at the step it was
 * saved in. Linear, graph and extension strategies differ only in the source they supply. After
 * each wait the run checks whether it may go on before it touches the frame.
 */
import { dropAbsent } from '@engine/base/records'
import { yieldToEventLoop } from '@engine/base/signals'
import {
  getPortraitPerformanceRuntimeState,
  setPortraitPerformanceRuntimeState,
} from '@engine/content/performance/runtime-state'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { ScheduleContinuation } from '@engine/types/schedule'
import type { ScheduleFrame, ScriptingSystemApi } from '@engine/types/scripting'
import { abortable } from '../abortable'
import {
  type ChapterSource,
  createLinearSource,
  createStrategyInput,
  enabledChapters,
  isRestore,
  type Schedule,
} from './chapter-source'
import { chapterOutsideScheduleError } from './extension-strategies'
import { graphSourceCode } from './graph-source-code'

/** Plays chapter after chapter in one schedule frame, until the strategy ends it. */
export function playSchedule(schedule: Schedule, continuation?: ScheduleContinuation): Promise<void> {
  return new ScheduleRun(schedule, continuation).play()
}

/**
 * Serves one run: signals and seek purposes are read once, in the constructor, and the progress
 * that a save needs is kept in the frame, not here.
 */
class ScheduleRun {
  private readonly scripting: ScriptingSystemApi
  private readonly runSignal: AbortSignal
  /** Also aborted by a stop, after which a chapter returns as if it had been played to its end. */
  private readonly runOver: AbortSignal
  /**
   * Combined with the current seek purpose for each question to an extension. `restoreReplay` is
   * thus true while the restoring seek lasts, and a later seek cannot turn it on for a run that
   * began without one.
   */
  private readonly beganInRestoreReplay: boolean
  private readonly runStartedAsRestore: boolean
  /** The chapter of a continuation has been played already. */
  private previewedChapterId: string | undefined

  constructor(
    private readonly schedule: Schedule,
    private readonly continuation?: ScheduleContinuation,
  ) {
    const scripting = schedule.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    this.scripting = scripting
    this.runSignal = scripting.getRunSignal()
    this.runOver = scripting.getRunOverSignal()
    this.beganInRestoreReplay = isRestore(scripting.getActiveSeekPurpose())
    // The purpose at the start of the run comes first, since the active one may have changed by
    // the time the schedule is reached.
    this.runStartedAsRestore = isRestore(scripting.getRunStartSeekPurpose() ?? scripting.getActiveSeekPurpose())
  }

  play(): Promise<void> {
    return this.scripting.withScheduleFrame(this.schedule.data.schedulerId, async (frame, restored) => {
      // Must come before the source is made: a graph source compares the frame's phase and chapter
      // with its own position at once.
      this.takeUp(frame, restored)
      const source = await this.createSource(frame, restored)
      while (this.mayGoOn()) {
        // These are successive checks, not alternatives. A new frame passes through all three
        // steps in one round, while one restored in `chapter` goes straight to playing, without
        // asking the strategy again.
        if (frame.phase === 'resolving' && !(await this.chooseChapter(frame, source))) return
        if (frame.phase === 'preprocessing' && !(await this.preprocess(frame))) return
        if (!(await this.playChapter(frame, source))) return
        // A strategy may name an empty chapter again and again. The frame has moved on, so a save here is sound.
        await yieldToEventLoop()
      }
    })
  }

  private takeUp(frame: ScheduleFrame, restored: boolean): void {
    if (!restored) {
      this.enterPhase(frame, 'resolving')
      // A continuation applies to a new frame only; a restored one already carries its progress.
      if (this.continuation) this.continueFrom(frame, this.continuation)
    } else if (frame.portraitPerformance) {
      // The chapter is compiled from this state, and must come out as it did when the save was made.
      setPortraitPerformanceRuntimeState(this.schedule.engine, frame.portraitPerformance)
    }
    // Without a chosen chapter there is nothing to prepare for, so the choice is made again.
    if (frame.phase === 'preprocessing' && !frame.activeChapterId) frame.phase = 'resolving'
  }

  /**
   * Without a previewed frame the schedule begins at `resolving`, and the previewed chapter is
   * passed over when it is first chosen. With one, the frame takes over its phase and progress,
   * provided that it belongs to this schedule and stands at the completed chapter.
   */
  private continueFrom(frame: ScheduleFrame, { frame: previewed, completedChapterId }: ScheduleContinuation): void {
    this.previewedChapterId = completedChapterId
    if (!previewed) return
    if (previewed.id !== frame.id || previewed.activeChapterId !== completedChapterId) {
      throw new Error('预览章节与后续流程的运行位置不一致')
    }
    Object.assign(frame, dropAbsent(previewed))
  }

  private async createSource(frame: ScheduleFrame, restored: boolean): Promise<ChapterSource> {
    const { schedule, runStartedAsRestore } = this
    const { data, strategies } = schedule
    if (data.strategy.type === 'linear') return createLinearSource(data, frame)
    if (data.strategy.type === 'graph') {
      // The graph code is fetched only for a graph strategy, and a stop ends the wait for it.
      const { createGraphSource } = await abortable(graphSourceCode.fetch(), this.runOver)
      return createGraphSource(schedule, frame, { runStartedAsRestore, restored })
    }
    // There is no `completed` here: the input is built from the frame for each question, and so
    // shows the new cycle and last chapter by itself.
    return {
      next: (signal) =>
        strategies.ask({
          target: data.strategy.target ?? '',
          input: createStrategyInput(data.schedulerId, enabledChapters(data), frame),
          restoreReplay: this.beganInRestoreReplay && isRestore(this.scripting.getActiveSeekPurpose()),
          signal,
        }),
    }
  }

  /** This and the next two return whether the schedule goes on. */
  private async chooseChapter(frame: ScheduleFrame, source: ChapterSource): Promise<boolean> {
    const decision = await source.next(this.runOver)
    // The decision is dropped when a jump came in meanwhile. The frame is then still in
    // `resolving`, as if nothing had been chosen.
    if (!this.mayGoOn() || decision.kind === 'end') return false
    const { chapterId } = decision
    if (!enabledChapters(this.schedule.data).some(({ id }) => id === chapterId)) {
      throw chapterOutsideScheduleError(chapterId)
    }
    frame.activeChapterId = chapterId
    this.enterPhase(frame, 'preprocessing')
    return true
  }

  private async preprocess(frame: ScheduleFrame): Promise<boolean> {
    const { runtime, data } = this.schedule
    // `beforeChapter` takes precedence over the schedule's own preprocessing chapter. With
    // neither, the phase passes without a wait.
    if (runtime.beforeChapter) await this.untilPlayed(runtime.beforeChapter())
    else if (data.preprocessingChapterId) await this.untilPlayed(runtime.executeChapter(data.preprocessingChapterId))
    if (!this.mayGoOn()) return false
    this.enterPhase(frame, 'chapter')
    return true
  }

  private async playChapter(frame: ScheduleFrame, source: ChapterSource): Promise<boolean> {
    const chapterId = frame.activeChapterId
    if (!chapterId) throw new Error('调度帧处于 chapter 阶段但没有 activeChapterId')
    // Cleared on use, so the same chapter is played if it is chosen again later. A skipped chapter
    // is still counted below.
    if (chapterId === this.previewedChapterId) this.previewedChapterId = undefined
    else await this.untilPlayed(this.schedule.runtime.executeChapter(chapterId))
    // Has to precede the bookkeeping: a stopped chapter returns like a finished one, and would be
    // saved as completed. A schedule ended from inside does not count its last chapter either.
    if (!this.mayGoOn() || this.schedule.wasEndedFromInside?.()) return false

    // No await stands between here and the new phase, so other code does not get to run while the
    // chapter is half counted.
    frame.lastCompletedChapterId = chapterId
    source.completed?.(chapterId)
    delete frame.activeChapterId
    frame.cycle++
    this.enterPhase(frame, 'resolving')
    return true
  }

  /** After a mere stop the chapter is waited for: left behind, it would play on into the next run. */
  private untilPlayed(chapter: Promise<void>): Promise<void> {
    return abortable(chapter, this.runSignal)
  }

  /** Throws once the run is over. */
  private mayGoOn(): boolean {
    // A finished run rejects, whereas a pending jump or a continuation that declines lets `play`
    // return normally.
    this.runOver.throwIfAborted()
    return !this.scripting.hasPendingJump() && (this.continuation?.shouldContinue() ?? true)
  }

  /**
   * Records the portrait state at the start of a phase, not at the moment of a save. If a chapter
   * switches the camera on and is saved after that, the frame still holds the state it was
   * compiled from. The field is deleted when no state is in force, so that an older one is not
   * restored.
   */
  private enterPhase(frame: ScheduleFrame, phase: ScheduleFrame['phase']): void {
    frame.phase = phase
    const inForce = getPortraitPerformanceRuntimeState(this.schedule.engine)
    if (inForce) frame.portraitPerformance = inForce
    else delete frame.portraitPerformance
  }
}
