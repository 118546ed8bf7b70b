import { createDeferred, type Deferred } from '@engine/base/deferred'
import type { PerformanceClock } from '@engine/base/performance-clock'
import { log } from '../log'
import type { PerformanceCuePlan, PerformanceCueRelease } from '../planning/cue-plan'
import { withinClockTime } from './clock-wait'

/** How long a cue's end waits for a body that is still at work. */
const BODY_SETTLE_TIMEOUT_MS = 3000
/** A line may stop again at an inline wait, so finishing it is repeated. */
const DIALOGUE_FINISH_POLL_MS = 50
/**
 * How long a text lets others enter first. The styles that come with a line pass over whoever is not on stage yet, who
 * would stay lit beside the dimmed ones. A loaded picture needs a few frames; a late one must not cost the text its time.
 */
const TEXT_PATIENCE_MS = 200

interface PerformanceCueExecutor {
  /** The cue's time has come. Cues are announced in their order, whatever they have to wait for now. */
  onTurn?(plan: PerformanceCuePlan): void
  /** The cue's turn has come, and none of its children has started. */
  beforeBody?(plan: PerformanceCuePlan): void
  runOp(childIndex: number, plan: PerformanceCuePlan, phase: 'body' | 'wrapUp'): unknown
  /** Completes the line that the plan's cue is typing. */
  finishDialogue?(plan: PerformanceCuePlan): unknown
}

interface PerformanceSchedulerOptions {
  plans: readonly PerformanceCuePlan[]
  clock: PerformanceClock
  /** The clock's time at the beginning of the timeline. */
  origin: number
  executor: PerformanceCueExecutor
  /** Children that have been applied already. */
  preExecuted?: ReadonlySet<number>
  /** Children that are at work already. */
  preStarted?: ReadonlyMap<number, Promise<unknown>>
  warn?(message: string, error?: unknown): void
}

interface CueState {
  /** The body has taken effect: cues that need the same things may begin. */
  committed: Deferred<void>
  released: Deferred<void>[]
  completed: Deferred<void>
}

interface CueBody {
  isDone: boolean
  ended: Promise<void>
}

/** Plays the cues of a segment once. Between cues it waits on one timer each and asks for no frames. */
export class PerformanceSegmentScheduler {
  private readonly abort = new AbortController()
  private readonly executed: Set<number>
  private readonly inFlight = new Set<Promise<unknown>>()
  private readonly active = new Set<number>()
  private states: CueState[] = []
  private done: Promise<void> | undefined

  constructor(private readonly options: PerformanceSchedulerOptions) {
    this.executed = new Set(options.preExecuted)
  }

  get signal(): AbortSignal {
    return this.abort.signal
  }

  get isStopped(): boolean {
    return this.signal.aborted
  }

  /** Settles when every cue has ended, or when the schedule is stopped. */
  start(): Promise<void> {
    this.done ??= this.begin()
    return this.done
  }

  /** Starts nothing more. Children that are at work go on. */
  stop(): void {
    this.abort.abort()
    for (const { committed, released, completed } of this.states) {
      for (const { resolve } of [committed, ...released, completed]) resolve()
    }
  }

  time(): number {
    return this.options.clock.now() - this.options.origin
  }

  /** Children that were started here or before, and so must not be applied again. */
  executedNodeIndices(): ReadonlySet<number> {
    return this.executed
  }

  activeCueIndices(): number[] {
    return [...this.active].sort((first, second) => first - second)
  }

  /** Waits for the children that were started. */
  settleInFlight(timeoutMs: number, signal: AbortSignal): Promise<void> {
    if (this.inFlight.size === 0) return Promise.resolve()
    return withinClockTime(Promise.all(this.inFlight), timeoutMs, { clock: this.options.clock, signal })
  }

  private async begin(): Promise<void> {
    const { plans } = this.options
    this.states = plans.map(({ releases }) => ({
      committed: createDeferred(),
      released: releases.map(() => createDeferred()),
      completed: createDeferred(),
    }))
    if (this.isStopped) return
    void this.dispatch().catch((error: unknown) => this.warn('派发指令时发生未预期错误', error))
    await Promise.all(this.states.map(({ completed }) => completed.promise))
  }

  private async dispatch(): Promise<void> {
    for (const [index, plan] of this.options.plans.entries()) {
      await this.reach(plan.start)
      const state = this.states[index]
      if (this.isStopped || !state) return
      this.options.executor.onTurn?.(plan)
      void this.launch(plan, state)
    }
  }

  private async launch(plan: PerformanceCuePlan, state: CueState): Promise<void> {
    const committed = (cue: number) => this.states[cue]?.committed.promise
    const needs = [
      ...plan.predecessors.map(committed),
      ...plan.releaseDependencies.map(({ cue, release }) => this.states[cue]?.released[release]?.promise),
    ]
    if (needs.length > 0) await Promise.all(needs)
    const patience = plan.start + TEXT_PATIENCE_MS - this.time()
    if (plan.companions.length > 0) await this.within(Promise.all(plan.companions.map(committed)), patience)
    try {
      await this.execute(plan, state)
    } catch (error) {
      this.warn(`指令（来源块 ${plan.cue.sourceBlockId}）执行失败`, error)
    } finally {
      // Later cues wait for these, whatever became of this one.
      state.committed.resolve()
      for (const released of state.released) released.resolve()
      state.completed.resolve()
    }
  }

  private async execute(plan: PerformanceCuePlan, state: CueState): Promise<void> {
    if (this.isStopped) return
    this.active.add(plan.index)
    try {
      this.options.executor.beforeBody?.(plan)
      const body = this.startBody(plan, state)
      for (const [index, release] of plan.releases.entries()) {
        await this.reach(release.time)
        if (this.isStopped) return
        await this.awaitBody(plan, release, body, state)
        if (this.isStopped) return
        await this.runAll(release.wrapUpIndices, plan, 'wrapUp')
        state.released[index]?.resolve()
      }
    } finally {
      this.active.delete(plan.index)
    }
  }

  private startBody(plan: PerformanceCuePlan, state: CueState): CueBody {
    const body: CueBody = { isDone: false, ended: Promise.resolve() }
    body.ended = this.runAll(plan.bodyIndices, plan, 'body', state)
      .catch((error: unknown) => this.warn(`指令（来源块 ${plan.cue.sourceBlockId}）主体执行失败`, error))
      .then(() => {
        body.isDone = true
        state.committed.resolve()
      })
    return body
  }

  private async awaitBody(
    plan: PerformanceCuePlan,
    release: PerformanceCueRelease,
    body: CueBody,
    { committed }: CueState,
  ): Promise<void> {
    if (!release.final) {
      await this.within(committed.promise, BODY_SETTLE_TIMEOUT_MS)
      return
    }
    await this.settleBody(plan, body)
    if (!this.isStopped && !body.isDone) {
      const source = plan.cue.sourceBlockId
      this.warn(`指令（来源块 ${source}）在收尾时刻后 ${BODY_SETTLE_TIMEOUT_MS}ms 仍未完成，继续执行收尾`)
    }
  }

  private async settleBody(plan: PerformanceCuePlan, body: CueBody): Promise<void> {
    // An ended body is known only after its promises have had their turn.
    await Promise.resolve()
    const deadline = this.time() + BODY_SETTLE_TIMEOUT_MS
    const types = plan.cue.kind === 'dialogue' || plan.typingIndices.length > 0
    if (!types || !this.options.executor.finishDialogue) {
      if (!body.isDone) await this.within(body.ended, BODY_SETTLE_TIMEOUT_MS)
      return
    }
    while (!body.isDone && !this.isStopped && this.time() < deadline) {
      await this.finishDialogue(plan)
      if (body.isDone || this.isStopped) break
      await this.within(body.ended, DIALOGUE_FINISH_POLL_MS)
    }
    if (!this.isStopped) await this.finishDialogue(plan)
  }

  private async finishDialogue(plan: PerformanceCuePlan): Promise<void> {
    try {
      await this.options.executor.finishDialogue?.(plan)
    } catch (error) {
      this.warn(`补完对白（来源块 ${plan.cue.sourceBlockId}）失败`, error)
    }
  }

  /** One after another. With a state, a child that types lets later cues begin as soon as it has started. */
  private async runAll(
    children: readonly number[],
    plan: PerformanceCuePlan,
    phase: 'body' | 'wrapUp',
    state?: CueState,
  ): Promise<void> {
    const { preStarted, preExecuted } = this.options
    for (const child of children) {
      if (this.isStopped) return
      const started = phase === 'body' ? preStarted?.get(child) : undefined
      if (!started && preExecuted?.has(child)) continue
      const task = started ? this.track(started) : this.startChild(child, plan, phase)
      if (plan.typingIndices.includes(child)) state?.committed.resolve()
      try {
        await task
      } catch (error) {
        this.warnChild(child, plan, error)
      }
    }
  }

  private startChild(child: number, plan: PerformanceCuePlan, phase: 'body' | 'wrapUp'): Promise<unknown> | undefined {
    this.executed.add(child)
    try {
      return this.track(Promise.resolve(this.options.executor.runOp(child, plan, phase)))
    } catch (error) {
      this.warnChild(child, plan, error)
      return undefined
    }
  }

  private track(task: Promise<unknown>): Promise<unknown> {
    const forget = () => void this.inFlight.delete(settled)
    const settled: Promise<void> = task.then(forget, forget)
    this.inFlight.add(settled)
    return task
  }

  private async reach(time: number): Promise<void> {
    const ahead = time - this.time()
    if (ahead > 0 && !this.isStopped) await this.options.clock.delay(ahead, this.signal)
  }

  private within(work: Promise<unknown>, limitMs: number): Promise<void> {
    return withinClockTime(work, limitMs, { clock: this.options.clock, signal: this.signal })
  }

  private warnChild(child: number, { cue }: PerformanceCuePlan, error: unknown): void {
    this.warn(`子指令 #${child}（来源块 ${cue.sourceBlockId}）执行失败`, error)
  }

  private warn(message: string, error?: unknown): void {
    const report = this.options.warn ?? log.warn
    if (error === undefined) report(message)
    else report(message, error)
  }
}
