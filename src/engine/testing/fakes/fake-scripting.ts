import { QEVEventEmitter } from '@engine/base/event-emitter'
import type { ScriptingEvents, ScriptingSystemApi } from '@engine/types/scripting'
import { fake } from './fake'

/** A script runtime that runs nothing: a node can pause in it, and the test sets its modes and sends its events. */
export class FakeScripting {
  readonly events = new QEVEventEmitter<ScriptingEvents>()
  inSeek = false
  skipMode = false
  autoMode = false
  private cycle = new AbortController()
  private resume: (() => void) | null = null

  readonly api: ScriptingSystemApi = fake<ScriptingSystemApi>({
    pause: () =>
      new Promise((resolve) => {
        this.resume = resolve
      }),
    continue: async () => this.release(),
    isInSeek: () => this.inSeek,
    isCurrentCallerInSeek: () => this.inSeek,
    hasActiveSeekBoundary: () => this.inSeek,
    isInSkipMode: () => this.skipMode,
    isInAutoMode: () => this.autoMode,
    getRunSignal: () => this.cycle.signal,
    getStopSignal: () => this.cycle.signal,
    getRunOverSignal: () => this.cycle.signal,
    throwIfRunCycleStale: (signal) => signal.throwIfAborted(),
    getNodes: () => [],
    addOPNode: () => this.api,
    clearNodes: () => this.api,
    on: (event, subscription) => {
      this.events.on(event, subscription)
      return this.api
    },
    off: (event, key, callback) => {
      this.events.off(event, key, callback)
      return this.api
    },
  })

  get isPaused(): boolean {
    return this.resume !== null
  }

  /** Ends the run cycle, as a load does. */
  abortRun(): void {
    this.cycle.abort()
    this.cycle = new AbortController()
    this.release()
  }

  private release(): void {
    this.resume?.()
    this.resume = null
  }
}
