import { listPerformancePreviewAnimations } from '@engine/application/render/preview-animations'
import { attempt, unlessFailing } from '@engine/base/errors'
import type { PerformanceAnimationClock } from '@engine/base/performance-clock'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { PreviewAnimationHandle } from '@engine/types/render'
import { log } from '../log'
import type { PerformanceCuePlan } from '../planning/cue-plan'
import type { PerformanceSegmentRun } from '../playing/segment-run'
import { poseChannels } from './preroll-selection'

const HOLD_REASON = 'performance-preview'
/** In wall time, as the animations stand still. */
const CUE_START_TIMEOUT_MS = 2000
/** A cue has brought all its animations when none has come for so many frames. */
const QUIET_FRAMES = 2
const CHAIN_ROUNDS = 8
const CHAIN_FRAMES = 3
const SETTLE_ROUNDS = 8

const SCENE_OP_TYPES: ReadonlySet<string> = new Set([OPType.OP_ChangeScene, OPType.OP_AddScene, OPType.OP_DestroyScene])

interface Entry {
  animation: PreviewAnimationHandle
  cueStart: number
}

/** Animations started for real, and held at the moment of a preview. */
export class PerformancePreroll {
  /** What the timeline has to wait for instead of starting these children itself. */
  readonly tasks = new Map<number, Promise<unknown>>()
  private readonly clock: PerformanceAnimationClock
  private readonly baseline: ReadonlySet<unknown>
  private readonly entries: Entry[] = []
  /** An animation was followed by another, so moving back in time is impossible. */
  private isChained = false
  private isHeld = false

  constructor(private readonly run: PerformanceSegmentRun) {
    this.clock = run.engine.getPerformanceAnimationClock()
    this.baseline = this.presentKeys()
  }

  async start(cues: readonly PerformanceCuePlan[], time: number): Promise<void> {
    if (cues.length === 0 || this.isOver) return
    attempt(
      () => {
        this.clock.pause(HOLD_REASON)
        this.isHeld = true
      },
      (error) => log.warn('冻结画面动画失败，预览快进可能有偏差', error),
    )
    const poses: Entry[] = []
    for (const cue of cues) {
      if (this.isOver) return
      const isPose = poseChannels(this.run.content, cue) !== undefined
      // A pose begins where the earlier ones stand at that moment.
      if (isPose) seekAll(poses, cue.start)
      const before = this.presentKeys()
      try {
        await this.startCue(cue, before)
      } catch (error) {
        log.warn(`预览预滚指令（来源块 ${cue.cue.sourceBlockId}）启动失败`, error)
      }
      const started = this.newSince(before).map((animation) => ({ animation, cueStart: cue.start }))
      this.entries.push(...started)
      if (isPose) poses.push(...started)
      else seekAll(started, time)
      await this.followChains(started, Math.max(0, time - cue.start))
    }
    seekAll(poses, time)
  }

  /** Ends the caught animations. With frames, also those that follow them. */
  async settle({ waitsForFrames }: { waitsForFrames: boolean }): Promise<void> {
    for (let round = 0; round < SETTLE_ROUNDS; round++) {
      const later = waitsForFrames ? this.newSince(this.baseline) : []
      const alive = [...new Set([...this.entries.map(({ animation }) => animation), ...later])].filter(isAlive)
      for (const animation of alive) attempt(() => animation.settle())
      if (alive.length === 0 || !waitsForFrames) return
      await this.nextFrame()
    }
  }

  release(): void {
    if (!this.isHeld) return
    this.isHeld = false
    attempt(
      () => this.clock.resume(HOLD_REASON),
      (error) => log.warn('解冻画面动画失败', error),
    )
  }

  /** Returns false when the picture of that time would need a new preview. */
  moveTo(time: number): boolean {
    const own = new Set(this.entries.map(({ animation }) => animation.key))
    const hasOthers = this.newSince(this.baseline).some(({ key }) => !own.has(key))
    if (this.isChained || hasOthers || !this.entries.every(({ animation }) => isAlive(animation))) return false
    seekAll(this.entries, time)
    return true
  }

  private get isOver(): boolean {
    return this.run.isInterrupted || this.run.runSignal.aborted
  }

  private async startCue(cue: PerformanceCuePlan, before: ReadonlySet<unknown>): Promise<void> {
    const { engine, content } = this.run
    const deadline = performance.now() + CUE_START_TIMEOUT_MS
    const isWaiting = () => !this.isOver && performance.now() < deadline
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    const changesScene = cue.bodyIndices.some((child) => SCENE_OP_TYPES.has(content.typeOf(child)))
    const awaitsScene = changesScene && !scenes.hasPendingSceneOperations()

    for (const child of cue.bodyIndices) {
      let isDone = false
      const task = Promise.resolve()
        .then(() => content.runChild(engine, child))
        .catch((error: unknown) => log.warn(`预览预滚子指令 #${child} 执行失败`, error))
        .then(() => {
          isDone = true
        })
      this.tasks.set(child, task)
      while (!isDone && isWaiting() && this.newSince(before).length === 0) {
        await Promise.race([task, this.nextFrame()])
      }
    }

    let count = this.newSince(before).length
    for (let quietFrames = 0; quietFrames < QUIET_FRAMES && isWaiting(); ) {
      await this.nextFrame()
      const now = this.newSince(before).length
      const isLoadingScene = awaitsScene && now === 0 && scenes.hasPendingSceneOperations()
      quietFrames = now === count && !isLoadingScene ? quietFrames + 1 : 0
      count = now
    }
  }

  /** A motion that was over by then may have led to another, which is caught where it would stand. */
  private async followChains(started: readonly Entry[], elapsedMs: number): Promise<void> {
    let current = started
    let elapsed = elapsedMs
    for (let round = 0; round < CHAIN_ROUNDS; round++) {
      const ended = current.filter(({ animation }) => !isAlive(animation))
      const overshoots = ended.map(({ animation }) => unlessFailing(() => animation.overshoot?.(elapsed)) ?? 0)
      elapsed = Math.max(0, ...overshoots)
      if (elapsed === 0) return
      const before = this.presentKeys()
      for (let frame = 0; frame < CHAIN_FRAMES && this.newSince(before).length === 0; frame++) {
        if (this.isOver) return
        await this.nextFrame()
      }
      const next = this.newSince(before)
      if (next.length === 0) return
      this.isChained = true
      for (const animation of next) attempt(() => animation.seek(elapsed))
      current = next.map((animation) => ({ animation, cueStart: 0 }))
      this.entries.push(...current)
    }
  }

  private presentKeys(): ReadonlySet<unknown> {
    return new Set(listPerformancePreviewAnimations(this.clock).map(({ key }) => key))
  }

  private newSince(before: ReadonlySet<unknown>): PreviewAnimationHandle[] {
    return listPerformancePreviewAnimations(this.clock).filter(({ key }) => !before.has(key))
  }

  private nextFrame(): Promise<void> {
    return new Promise((resolve) => {
      this.clock.requestFrame(() => resolve())
    })
  }
}

function isAlive(animation: PreviewAnimationHandle): boolean {
  return unlessFailing(() => animation.isAlive()) === true
}

function seekAll(entries: readonly Entry[], time: number): void {
  for (const { animation, cueStart } of entries) {
    if (isAlive(animation)) attempt(() => animation.seek(Math.max(0, time - cueStart)))
  }
}
