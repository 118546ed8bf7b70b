import type { QEVEventEmitter } from '@engine/base/event-emitter'
import type {
  PerformanceSegmentInfo,
  PerformanceSegmentSession,
  PerformanceVariableSnapshot,
  ScriptingEvents,
} from '@engine/types/scripting'

interface ActiveSegment {
  info: PerformanceSegmentInfo
  pauseAllowed: boolean
  ended: boolean
}

/** The performance segment that is playing, the variables it began with, and the lock on the player's input. */
export class ActivePerformance {
  private active: ActiveSegment | undefined
  private snapshot: { values: PerformanceVariableSnapshot } | undefined
  private lockCount = 0
  private lockGeneration = 0

  constructor(private readonly events: QEVEventEmitter<ScriptingEvents>) {}

  get isInputLocked(): boolean {
    return this.lockCount > 0
  }

  get activeSegment(): PerformanceSegmentInfo | undefined {
    return this.active?.info
  }

  /** The nodes of a segment must not wait for the player, unless the segment itself lets them. */
  get refusesPause(): boolean {
    return this.active?.pauseAllowed === false
  }

  get variableSnapshot(): PerformanceVariableSnapshot | undefined {
    return this.snapshot?.values
  }

  /** Returns the release function, which acts once. */
  acquireInputLock(): () => void {
    const generation = this.lockGeneration
    let isReleased = false
    if (++this.lockCount === 1) this.events.emit('performance-input-lock', true)
    return () => {
      if (isReleased || generation !== this.lockGeneration) return
      isReleased = true
      if (--this.lockCount === 0) this.events.emit('performance-input-lock', false)
    }
  }

  /** The new generation turns the release functions that are still out there into no-ops. */
  resetInputLock(): void {
    const wasLocked = this.isInputLocked
    this.lockGeneration++
    this.lockCount = 0
    if (wasLocked) this.events.emit('performance-input-lock', false)
  }

  beginSegment(info: PerformanceSegmentInfo): PerformanceSegmentSession {
    this.endActiveSegment()
    const segment: ActiveSegment = { info, pauseAllowed: false, ended: false }
    const { id } = info
    const { events } = this
    this.active = segment
    events.emit('performance-segment-start', { id })

    return {
      isCurrent: () => !segment.ended,
      notifyPaused(paused) {
        if (!segment.ended) events.emit(paused ? 'performance-segment-pause' : 'performance-segment-resume', { id })
      },
      notifyProgress(time) {
        if (!segment.ended) events.emit('performance-segment-progress', { id, time })
      },
      notifyFrozen(time) {
        if (!segment.ended) events.emit('performance-segment-frozen', { id, time })
      },
      allowPause(action) {
        segment.pauseAllowed = true
        try {
          return action()
        } finally {
          segment.pauseAllowed = false
        }
      },
      end: () => this.end(segment),
    }
  }

  endActiveSegment(): void {
    if (this.active) this.end(this.active)
  }

  /** Returns the function that clears the snapshot, unless another has taken its place by then. */
  setVariableSnapshot(values: PerformanceVariableSnapshot): () => void {
    const holder = { values }
    this.snapshot = holder
    return () => {
      if (this.snapshot === holder) this.snapshot = undefined
    }
  }

  reset(): void {
    this.resetInputLock()
    this.endActiveSegment()
    this.snapshot = undefined
  }

  private end(segment: ActiveSegment): void {
    if (segment.ended) return
    segment.ended = true
    if (this.active === segment) this.active = undefined
    this.events.emit('performance-segment-end', { id: segment.info.id })
  }
}
