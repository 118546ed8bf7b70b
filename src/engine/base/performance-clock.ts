import { Listeners } from './listeners'

/** Stands in for animation frames where the page has none. */
const FALLBACK_FRAME_MS = 16

export interface ClockPauseEvent {
  paused: boolean
  /** The change came from a forced release. */
  released: boolean
}

const defaultTimeSource = () => (typeof performance === 'undefined' ? Date.now() : performance.now())

/** A clock that stands still while any pause reason is set. All timed presentation reads it, in milliseconds. */
export class PerformanceClock {
  private readonly reasons = new Set<unknown>()
  private readonly listeners = new Listeners<ClockPauseEvent>('[PerformanceClock] 暂停监听器执行失败')
  private readonly forceReleaseListeners = new Listeners('[PerformanceClock] 强制放开监听器执行失败')
  private pausedAtMs: number | null = null
  private pausedTotalMs = 0

  constructor(private readonly source: () => number = defaultTimeSource) {}

  now(): number {
    return (this.pausedAtMs ?? this.source()) - this.pausedTotalMs
  }

  isPaused(): boolean {
    return this.isStopped()
  }

  getPauseReasons(): unknown[] {
    return [...this.reasons]
  }

  pause(reason: unknown): void {
    const wasPaused = this.isPaused()
    this.reasons.add(reason)
    this.pausedAtMs ??= this.source()
    if (!wasPaused) this.notify({ paused: true, released: false })
  }

  resume(reason: unknown): void {
    if (!this.reasons.delete(reason) || this.reasons.size > 0) return
    this.dropReasons()
    if (!this.isPaused()) this.notify({ paused: false, released: false })
  }

  forceRelease(): void {
    if (this.dropReasons() && !this.isPaused()) this.notify({ paused: false, released: true })
    this.forceReleaseListeners.notify()
  }

  subscribe(listener: (event: ClockPauseEvent) => void): () => void {
    return this.listeners.add(listener)
  }

  onForceRelease(listener: () => void): () => void {
    return this.forceReleaseListeners.add(listener)
  }

  /** Waits for that much clock time. An abort ends the wait early; it never fails. */
  delay(ms: number, signal?: AbortSignal): Promise<void> {
    if (signal?.aborted) return Promise.resolve()
    const dueMs = this.now() + (Number.isFinite(ms) ? Math.max(0, ms) : 0)
    return new Promise((resolve) => {
      let timer: ReturnType<typeof setTimeout> | undefined
      const finish = () => {
        clearTimeout(timer)
        unsubscribe()
        signal?.removeEventListener('abort', finish)
        resolve()
      }
      const check = () => {
        clearTimeout(timer)
        if (this.isPaused()) return
        const remainingMs = dueMs - this.now()
        if (remainingMs <= 0) return finish()
        timer = setTimeout(check, remainingMs)
      }
      const unsubscribe = this.subscribe(check)
      signal?.addEventListener('abort', finish)
      check()
    })
  }

  /** Calls back on the next frame with the clock's time, paused or not. Returns the cancel function. */
  requestFrame(callback: (nowMs: number) => void): () => void {
    const fire = () => callback(this.now())
    if (typeof requestAnimationFrame === 'undefined') {
      const timer = setTimeout(fire, FALLBACK_FRAME_MS)
      return () => clearTimeout(timer)
    }
    const frame = requestAnimationFrame(fire)
    return () => cancelAnimationFrame(frame)
  }

  /** Stopped by a reason of this clock's own. */
  protected isStopped(): boolean {
    return this.pausedAtMs !== null
  }

  /** Lets the time run on without telling anyone. Returns whether it stood still. */
  protected dropReasons(): boolean {
    this.reasons.clear()
    if (this.pausedAtMs === null) return false
    this.pausedTotalMs += this.source() - this.pausedAtMs
    this.pausedAtMs = null
    return true
  }

  protected notify(event: ClockPauseEvent): void {
    this.listeners.notify(event)
  }
}

/** The clock of animations: stops with its parent, and can be held alone so that only animations freeze. */
export class PerformanceAnimationClock extends PerformanceClock {
  constructor(private readonly parent: PerformanceClock) {
    super(() => parent.now())
    parent.subscribe((event) => {
      if (event.released) this.dropReasons()
      if (!this.isHeld()) this.notify(event)
    })
    parent.onForceRelease(() => this.forceRelease())
  }

  isHeld(): boolean {
    return this.isStopped()
  }

  override isPaused(): boolean {
    return this.parent.isPaused() || this.isHeld()
  }

  override getPauseReasons(): unknown[] {
    return [...this.parent.getPauseReasons(), ...super.getPauseReasons()]
  }
}
