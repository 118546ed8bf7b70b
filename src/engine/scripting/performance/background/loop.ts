/*
 * Plays one segment's cues round after round on the performance clock until its lifetime signal
 * aborts. The constructor sets `live` going, which waits for an earlier loop's stop, preloads, and
 * then gives each round a scheduler of its own. `stop` leads to `end`, which aborts the lifetime
 * first, so that no further round begins, and on request brings the current round to its end
 * state. Both sides share the lifetime and the latest scheduler, whose record of executed cues
 * decides what is still to be applied.
 */
import { nonNegativeNumberOr } from '@engine/base/numbers'
import type { PerformanceClock } from '@engine/base/performance-clock'
import { onAbort, untilAborted } from '@engine/base/signals'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { OPCompletion, OPNode } from '@engine/types/operation'
import type { BackgroundPerformance } from '@engine/types/scripting'
import { OPShowFloatingText } from '../../operations/effect/show-floating-text'
import { log } from '../log'
import { buildPerformanceTerminalSteps } from '../planning/terminal-steps'
import { finishCameraMoves } from '../playing/camera-moves'
import { PerformanceSegmentScheduler } from '../playing/cue-scheduler'
import { preloadSegment } from '../playing/preload'
import { finishSpriteAnimationBefore, finishSpriteAnimations } from '../playing/sprite-animations'
import type { SegmentContent } from '../segment-content'

/** Anything shorter would keep the page busy without showing a difference. It plays once. */
const SHORTEST_LOOP_MS = 100
const SETTLE_TIMEOUT_MS = 1000

/** Plays a segment's cues round after round until it is stopped or the run cycle ends. */
export class BackgroundPerformanceLoop implements BackgroundPerformance {
  /** Settles when the loop's life is over. Never rejects. */
  readonly done: Promise<void>
  /**
   * Aborted by a stop and also when `live` is over, so a stop that comes after the natural end has
   * nothing left to settle.
   */
  private readonly lifetime = new AbortController()
  private readonly clock: PerformanceClock
  private readonly runSignal: AbortSignal
  /**
   * Kept across rounds, so a text counts as repeated from its second show on.
   */
  private readonly shown = new Set<OPShowFloatingText>()
  /**
   * Replaced at each round. While it is undefined no round has begun, and a stop applies nothing.
   */
  private scheduler: PerformanceSegmentScheduler | undefined
  private stopping: Promise<void> | undefined

  constructor(
    private readonly engine: QEVEngine,
    private readonly content: SegmentContent,
    after: Promise<void> | undefined,
  ) {
    this.clock = engine.getPerformanceClock()
    this.runSignal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    const stopListening = onAbort(this.runSignal, () => void this.stop({ settle: false }))
    // The catch stands before the cleanup, so a failed round is logged, the cleanup still runs and
    // `done` resolves.
    this.done = this.live(after)
      .catch((error: unknown) => log.warn(`后台演出 ${this.id} 运行出错，已停止`, error))
      .then(() => {
        stopListening()
        this.lifetime.abort()
        this.scheduler?.stop()
      })
  }

  /** With `settle`, the rest of the round is applied at once, so that it does not matter when a loop was stopped. */
  stop({ settle }: { settle: boolean }): Promise<void> {
    // The first call decides: later ones get the same promise, whatever their `settle`. The
    // lifetime is read here, before `end` aborts it.
    this.stopping ??= this.end(settle && !this.lifetime.signal.aborted)
    return this.stopping
  }

  private get id(): string {
    return this.content.data.id
  }

  private async live(after: Promise<void> | undefined): Promise<void> {
    const { clock, content, engine } = this
    const { signal } = this.lifetime
    if (after) await untilAborted(after, signal)
    if (signal.aborted) return
    await preloadSegment(content, { engine, clock, signal })

    const roundMs = nonNegativeNumberOr(content.data.duration, 0)
    // A duration of 1000 repeats. One of 60, or a missing one that counts as 0, plays a single
    // round.
    const repeats = roundMs >= SHORTEST_LOOP_MS
    // A round of 1000 ms from origin 5000 that is over only at 6200 puts the next origin at 6200,
    // not at 6000.
    let origin = clock.now()
    do {
      if (signal.aborted) return
      await this.playRound(origin, roundMs)
      // A round that took longer is not caught up with.
      origin = Math.max(origin + roundMs, clock.now())
    } while (repeats)
  }

  private async playRound(origin: number, roundMs: number): Promise<void> {
    const { clock, content, engine } = this
    this.scheduler = new PerformanceSegmentScheduler({
      plans: content.plans,
      clock,
      origin,
      executor: {
        beforeBody: (plan) => finishSpriteAnimationBefore(plan, content, engine),
        runOp: (child) => this.runChild(child),
      },
      warn: (message, error) => log.warn(`${this.id}: ${message}`, error),
    })
    // Waits for both: cues that end early do not shorten the round, and cues that run long stretch
    // it.
    await Promise.all([this.scheduler.start(), clock.delay(origin + roundMs - clock.now(), this.lifetime.signal)])
    if (!this.lifetime.signal.aborted) finishSpriteAnimations(content, engine)
  }

  private runChild(index: number): unknown {
    const { content, engine } = this
    const node = content.runnable(index)
    if (!(node instanceof OPShowFloatingText)) return content.runChild(engine, index)
    // A menu suspends the floating texts, and those of every round would pile up behind it.
    const isSuspended = engine.getSubSystem(QEVEngineSubSystem.UISystem).hasInteractiveModal()
    return isSuspended ? this.applyAtOnce(node) : node.run(engine, this.nextShow(node))
  }

  private applyAtOnce(node: OPNode): OPCompletion {
    const { engine } = this
    return node instanceof OPShowFloatingText
      ? node.runImmediately(engine, this.nextShow(node))
      : node.runImmediately(engine)
  }

  /**
   * Asks before it adds. The other way round, the first show would already count as a repeat.
   */
  private nextShow(text: OPShowFloatingText): { isRepeated: boolean } {
    const isRepeated = this.shown.has(text)
    this.shown.add(text)
    return { isRepeated }
  }

  private async end(settles: boolean): Promise<void> {
    this.lifetime.abort()
    const { scheduler, runSignal, engine, content } = this
    scheduler?.stop()
    // After the run cycle has ended, the stage is left as it is.
    if (!settles || !scheduler || runSignal.aborted) return
    try {
      finishCameraMoves(content, engine)
      await engine.getSubSystem(QEVEngineSubSystem.SceneSystem).settleSceneTransitions(runSignal)
      await scheduler.settleInFlight(SETTLE_TIMEOUT_MS, runSignal)
      // Not earlier: one may have waited for its layer until now.
      finishSpriteAnimations(content, engine)
      await this.applyRest(scheduler.executedNodeIndices())
    } catch (error) {
      log.warn(`后台演出 ${this.id} 停止时摆终态失败`, error)
    }
  }

  /**
   * Stopped 500 ms into a round with cues at 0 and 900, it applies only the second. Each child has
   * its own catch, so one failure does not keep the others from their end state.
   */
  private async applyRest(executed: ReadonlySet<number>): Promise<void> {
    const { content, runSignal } = this
    for (const { nodeIndex } of buildPerformanceTerminalSteps(content.plans, { executed })) {
      if (runSignal.aborted) return
      const node = content.runnable(nodeIndex)
      try {
        if (node) await this.applyAtOnce(node)
        this.engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).endHeldMotions()
      } catch (error) {
        log.warn(`后台演出 ${this.id} 的子指令 #${nodeIndex}（${content.typeOf(nodeIndex)}）终态执行失败`, error)
      }
    }
  }
}
