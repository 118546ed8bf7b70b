import { attempt } from '@engine/base/errors'
import { listenTo } from '@engine/base/event-emitter'
import { clamp } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import { onAbort } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PerformanceSegmentInfo, PerformanceSegmentSession, ScriptingSystemApi } from '@engine/types/scripting'
import { log } from '../log'
import type { SegmentContent } from '../segment-content'
import type { PerformanceSegmentScheduler } from './cue-scheduler'
import { PerformancePauseController } from './pause-controller'

/** "terminal": the stage is being put into the state of some moment at once. "frozen": a preview holds that moment. */
export type PerformanceRunPhase = 'running' | 'terminal' | 'frozen'
type PerformanceInterruption = 'abort' | 'stop' | 'seek' | 'skip'

/** One run of a segment: what it holds of the game while it lasts, and how it was interrupted. */
export class PerformanceSegmentRun {
  readonly scripting: ScriptingSystemApi
  readonly clock: PerformanceClock
  /** Its identity names the run cycle. */
  readonly runSignal: AbortSignal
  session: PerformanceSegmentSession | undefined
  interruptReason: PerformanceInterruption | undefined

  private readonly lifetime = new AbortController()
  private scheduler: PerformanceSegmentScheduler | undefined
  private pauses: PerformancePauseController | undefined
  /** What the run tells about itself while no schedule runs. */
  private shown: { time: number; cues: readonly number[] } = { time: 0, cues: [] }
  private releaseLock = () => {}
  private endSoundScope = () => {}
  private readonly cleanups: (() => void)[] = []

  constructor(
    readonly engine: QEVEngine,
    readonly content: SegmentContent,
    private currentPhase: PerformanceRunPhase,
  ) {
    this.scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    this.clock = engine.getPerformanceClock()
    this.runSignal = this.scripting.getRunSignal()
  }

  get phase(): PerformanceRunPhase {
    return this.currentPhase
  }

  /** Aborts when the run ends or is interrupted. */
  get signal(): AbortSignal {
    return this.lifetime.signal
  }

  get isInterrupted(): boolean {
    return this.interruptReason !== undefined
  }

  /** No newer run cycle and no newer segment has taken over. */
  get isCurrent(): boolean {
    const isOwnCycle = !this.runSignal.aborted && this.scripting.getRunSignal() === this.runSignal
    return isOwnCycle && this.session?.isCurrent() !== false
  }

  /** The player's presses wait, and extensions can neither call nor enter a fragment. */
  lockInput(): void {
    this.releaseLock = once(this.scripting.acquirePerformanceInputLock(), '释放演出输入锁失败')
  }

  /** Locks the input, and lets a save store the variables as they are now. */
  holdGame(): void {
    this.lockInput()
    try {
      const variables = this.engine.getSubSystem(QEVEngineSubSystem.VariableSystem).capturePerformanceSlotSnapshot()
      if (variables) this.cleanups.push(this.scripting.setActivePerformanceVariableSnapshot(variables))
    } catch (error) {
      log.warn('采集存档变量快照失败，演出期间存档将使用当前变量值', error)
    }
  }

  /** Tells the runtime, and through it extensions and play statistics, of this segment. */
  announce(scrubFrozen: (time: number) => boolean = () => false): void {
    const { clock, content } = this
    const { id, name } = content.data
    const info: PerformanceSegmentInfo = {
      id,
      ...(name && { name }),
      duration: content.durationMs,
      get paused() {
        return clock.isPaused()
      },
      time: () => this.time(),
      scrubFrozen,
      activeCueBlockIds: () => this.activeCueBlockIds(),
    }
    try {
      const session = this.scripting.beginPerformanceSegment(info)
      this.session = session
      this.cleanups.push(clock.subscribe(({ paused }) => session.notifyPaused(paused)))
    } catch (error) {
      log.warn('登记活动演出段失败', error)
    }
  }

  /** Sounds and everything timed follow the performance clock, which menus stop once `followPauses` is called. */
  takeClock(): void {
    const { engine, scripting, clock } = this
    try {
      const end = engine.getSubSystem(QEVEngineSubSystem.SoundSystem).beginPerformanceSoundScope()
      this.endSoundScope = once(end, '结束演出声音作用域失败')
    } catch (error) {
      log.warn('开启演出声音作用域失败，演出声音不会随菜单暂停', error)
    }
    const screens = engine.getSubSystem(QEVEngineSubSystem.UISystem)
    const page = typeof document === 'undefined' ? undefined : document
    this.pauses = new PerformancePauseController({ clock, scripting, screens, page })
  }

  followPauses(): void {
    this.pauses?.activate()
  }

  /** What a menu has paused goes on, also when the menu is still open. */
  stopFollowingPauses(): void {
    this.pauses?.deactivate()
  }

  /** `maySkip` is asked when the player turns skip mode on. */
  listenForInterruptions(maySkip: () => boolean): void {
    const { scripting, cleanups } = this
    const letGo = (reason: 'abort' | 'stop') => () => {
      this.interrupt(reason)
      this.releaseAtOnce()
    }
    cleanups.push(
      onAbort(this.runSignal, letGo('abort')),
      onAbort(scripting.getStopSignal(), letGo('stop')),
      listenTo(scripting, 'seek-start', () => {
        // That one is the segment's own.
        const isOwn = scripting.getActiveSeekPurpose() === 'performance-terminal'
        if (!isOwn && this.phase !== 'frozen') this.interrupt('seek')
      }),
      listenTo(scripting, 'skipMode', (isOn) => {
        if (isOn && this.phase === 'running' && scripting.isInSkipMode() && maySkip()) this.interrupt('skip')
      }),
    )
  }

  /** The first interruption counts. */
  interrupt(reason: PerformanceInterruption): void {
    if (this.interruptReason) return
    this.interruptReason = reason
    this.stop()
  }

  play(scheduler: PerformanceSegmentScheduler): void {
    this.scheduler = scheduler
    this.enter('running')
  }

  enter(phase: PerformanceRunPhase): void {
    this.currentPhase = phase
  }

  /** Ends the schedule but none of the children that are at work. */
  stopSchedule(): void {
    this.scheduler?.stop()
  }

  /** Children that a schedule has started. */
  get startedChildren(): ReadonlySet<number> {
    return this.scheduler?.executedNodeIndices() ?? new Set()
  }

  async settleStartedChildren(timeoutMs: number): Promise<void> {
    await this.scheduler?.settleInFlight(timeoutMs, this.runSignal)
  }

  /** What the run shows while no schedule runs. */
  standAt(time: number, cues: readonly number[] = []): void {
    this.shown = { time, cues }
  }

  time(): number {
    return clamp(this.scheduler?.time() ?? this.shown.time, 0, this.content.durationMs)
  }

  onEnd(cleanup: () => void): void {
    this.cleanups.push(cleanup)
  }

  releaseInput(): void {
    this.releaseLock()
  }

  /** The order matters: whoever hears of the end must find the clock running and the input free. */
  end(): void {
    const { isCurrent } = this
    this.stop()
    this.releaseLock()
    this.stopFollowingPauses()
    // The clock is everybody's: a newer run may have stopped it for reasons of its own.
    if (isCurrent && this.pauses) this.clock.forceRelease()
    this.endSoundScope()
    for (const cleanup of this.cleanups.splice(0).reverse()) {
      attempt(cleanup, (error) => log.warn('演出段收尾清理失败', error))
    }
    this.session?.end()
  }

  private stop(): void {
    this.lifetime.abort()
    this.scheduler?.stop()
  }

  /** For a run cycle that is over: nobody waits for the segment any more. */
  private releaseAtOnce(): void {
    this.scheduler?.stop()
    this.clock.forceRelease()
    this.pauses?.deactivate()
    this.endSoundScope()
    this.releaseLock()
  }

  private activeCueBlockIds(): string[] {
    const indices = this.scheduler?.activeCueIndices() ?? this.shown.cues
    return indices.flatMap((index) => this.content.plans[index]?.cue.sourceBlockId || [])
  }
}

function once(release: () => void, failure: string): () => void {
  let isReleased = false
  return () => {
    if (isReleased) return
    isReleased = true
    attempt(release, (error) => log.warn(failure, error))
  }
}
