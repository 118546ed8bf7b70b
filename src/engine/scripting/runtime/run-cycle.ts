import { anySignal } from '@engine/base/signals'
import { ScriptingRunAbortError } from './errors'

/**
 * Whether the script runs, and what ends it. A stop ends the run, after which another may begin; a reset ends the cycle,
 * whose signal tells whoever has waited that the runtime belongs to another game by now.
 */
export class RunCycle {
  private cycle = new AbortController()
  private stopping = new AbortController()
  /** Kept, so that asking for the joined signal does not pile listeners onto the two it joins. */
  private over: { cycle: AbortSignal; stop: AbortSignal; signal: AbortSignal } | undefined
  private phase: 'idle' | 'running' | 'destroyed' = 'idle'
  private isStopping = false
  private isFailed = false
  private fault: Error | undefined

  get signal(): AbortSignal {
    return this.cycle.signal
  }

  get stopSignal(): AbortSignal {
    return this.stopping.signal
  }

  get overSignal(): AbortSignal {
    const cycle = this.signal
    const stop = this.stopSignal
    if (this.over?.cycle !== cycle || this.over.stop !== stop) {
      this.over = { cycle, stop, signal: anySignal(cycle, stop) }
    }
    return this.over.signal
  }

  get isRunning(): boolean {
    return this.phase === 'running'
  }

  get isDestroyed(): boolean {
    return this.phase === 'destroyed'
  }

  /** The loops end at their next check. */
  get isStopRequested(): boolean {
    return this.isStopping
  }

  /** Nothing may be saved from a run that has failed. */
  get hasFailed(): boolean {
    return this.isFailed
  }

  /** What has tripped the safety breaker in this cycle. */
  get safetyFault(): Error | undefined {
    return this.fault
  }

  /** Whether the holder of this signal may still touch the state. */
  isOwnedBy(signal: AbortSignal): boolean {
    return signal === this.signal && !signal.aborted
  }

  throwIfStale(signal: AbortSignal): void {
    signal.throwIfAborted()
    if (signal !== this.signal) throw new ScriptingRunAbortError('旧 seek 已被新的脚本运行周期接管')
  }

  started(): void {
    this.phase = 'running'
    this.isStopping = false
    this.isFailed = false
    this.renewStopSignal()
  }

  ended(): void {
    if (this.isRunning) this.phase = 'idle'
  }

  /** Does nothing for the signal of an older cycle. */
  failed(signal: AbortSignal): void {
    if (signal === this.signal) this.isFailed = true
  }

  /** Leaves the cycle's signal alone: the running node finishes its step. */
  stop(): void {
    this.isStopping = true
    this.stopping.abort(new ScriptingRunAbortError('脚本执行已停止'))
  }

  abort(reason: string): void {
    this.cycle.abort(new ScriptingRunAbortError(reason))
    if (this.isRunning) this.isStopping = true
  }

  trip(fault: Error): void {
    this.fault = fault
    this.isStopping = true
  }

  /** After the run that tripped the breaker has been cleaned up. */
  abortTripped(signal: AbortSignal): void {
    if (signal === this.signal) this.cycle.abort(this.fault)
  }

  /** Begins the next cycle. */
  reset(): void {
    this.ended()
    this.isStopping = false
    this.isFailed = false
    this.fault = undefined
    this.cycle = new AbortController()
    this.renewStopSignal()
  }

  destroy(): void {
    this.phase = 'destroyed'
    this.isStopping = true
  }

  private renewStopSignal(): void {
    if (this.stopSignal.aborted) this.stopping = new AbortController()
  }
}
