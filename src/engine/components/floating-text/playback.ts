import { nonNegativeNumberOr } from '@engine/base/numbers'
import { PerformanceClock } from '@engine/base/performance-clock'
import { ReactiveStore } from '@engine/base/reactive-store'
import { schedulePerformanceTimeout } from '@engine/base/timeouts'
import type { PreviewAnimationHandle } from '@engine/types/render'
import {
  type FloatingTextPhase,
  type FloatingTextTimeline,
  floatingTextEffectAmount,
  floatingTextTimelineAt,
  type TimelinePoint,
} from './timeline'

/** What the view draws. */
export interface FloatingTextState {
  phase: FloatingTextPhase
  effectAmount: number
  /** How long the page takes to get to that amount. */
  transitionMs: number
  isSuspended: boolean
}

interface PlaybackListeners {
  /** The text has stood in full before the player. Called at most once. */
  onTextComplete(): void
  onDone(): void
}

const SUSPENSION = 'suspension'

/** Takes one text through its phases. It is its own preview handle. */
export class FloatingTextPlayback implements PreviewAnimationHandle {
  readonly key: unknown = this
  readonly store = new ReactiveStore<FloatingTextState>({
    phase: 'entering',
    effectAmount: 1,
    transitionMs: 0,
    isSuspended: false,
  })
  /** Wall time that only a suspension stops. */
  private readonly clock = new PerformanceClock()
  private cancelNextStep: () => void
  private hasBegun = false
  private previewPoint?: TimelinePoint
  private completion: 'pending' | 'due' | 'reported' = 'pending'

  constructor(
    private readonly timeline: FloatingTextTimeline,
    private readonly listeners: PlaybackListeners,
  ) {
    // A transition needs a painted state to start from.
    this.cancelNextStep = this.clock.requestFrame(() => {
      this.cancelNextStep = this.clock.requestFrame(() => this.play('entering', timeline.inDuration))
    })
  }

  get isInfinite(): boolean {
    return this.timeline.infinite
  }

  isAlive(): boolean {
    return this.store.state.phase !== 'done'
  }

  /** A text that has not begun to enter has nothing to take back. */
  requestExit(): void {
    if (!this.hasBegun) this.settle()
    else if (this.isAlive() && this.store.state.phase !== 'exiting') this.play('exiting', this.timeline.outDuration)
  }

  setSuspended(isSuspended: boolean): void {
    if (isSuspended) this.clock.pause(SUSPENSION)
    else this.clock.resume(SUSPENSION)
    this.change({ isSuspended })
    this.reportCompletion()
  }

  /** Holds the text at that moment until `previewResume`. */
  seek(elapsedMs: number): void {
    if (!this.isAlive()) return
    const point = floatingTextTimelineAt(this.timeline, elapsedMs)
    if (point.phase === 'done') {
      this.settle()
      return
    }
    this.enter(point.phase, floatingTextEffectAmount(point), 0)
    this.previewPoint = point
    if (point.phase !== 'entering') this.complete()
  }

  previewResume(): void {
    if (this.previewPoint) this.play(this.previewPoint.phase, this.previewPoint.remaining)
  }

  /** Ends the text at once. */
  settle(): void {
    if (!this.isAlive()) return
    this.enter('done', 1, 0)
    this.listeners.onDone()
  }

  private play(phase: FloatingTextPhase, duration: number): void {
    const durationMs = nonNegativeNumberOr(duration, 0)
    const after = (next: () => void) => {
      this.cancelNextStep = schedulePerformanceTimeout(this.clock, next, durationMs)
    }
    switch (phase) {
      case 'entering':
        this.enter(phase, 0, durationMs)
        after(() => this.play('staying', this.timeline.duration))
        break
      case 'staying':
        this.enter(phase, 0, 0)
        if (!this.timeline.infinite) after(() => this.play('exiting', this.timeline.outDuration))
        this.complete()
        break
      case 'exiting':
        this.enter(phase, 1, durationMs)
        after(() => this.settle())
        break
      case 'done':
        this.settle()
    }
  }

  private enter(phase: FloatingTextPhase, effectAmount: number, transitionMs: number): void {
    this.cancelNextStep()
    this.hasBegun = true
    this.previewPoint = undefined
    this.change({ phase, effectAmount, transitionMs })
  }

  private complete(): void {
    if (this.completion === 'pending') this.completion = 'due'
    this.reportCompletion()
  }

  /** Nobody reads a text that lies under a menu. */
  private reportCompletion(): void {
    if (this.completion !== 'due' || this.clock.isPaused()) return
    this.completion = 'reported'
    this.listeners.onTextComplete()
  }

  private change(state: Partial<FloatingTextState>): void {
    this.store.update((draft) => void Object.assign(draft, state))
  }
}
