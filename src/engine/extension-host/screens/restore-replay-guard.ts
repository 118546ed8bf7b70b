import type { UILifecycleEvent } from '@engine/types/ui'
import type { RestoreReplayRunner } from './host-options'

/**
 * Remembers which lifecycle hooks of one screen belong to restoring a save. The show hook runs only after React has
 * drawn the screen, long after the call that opened it has returned.
 */
export class UIExtensionRestoreReplayGuard {
  private readonly pendingPhases = new Set<UILifecycleEvent>()
  private lifecycleDepth = 0

  constructor(private readonly runner: RestoreReplayRunner = (_restoreReplay, run) => run()) {}

  /** True during the synchronous part of a marked hook. */
  readonly isActive = (): boolean => this.lifecycleDepth > 0

  mark(restoreReplay: boolean, phases: readonly UILifecycleEvent[]): void {
    if (!restoreReplay) return
    for (const phase of phases) this.pendingPhases.add(phase)
  }

  runLifecycle<Result>(phase: UILifecycleEvent, run: () => Result): Result {
    if (!this.pendingPhases.delete(phase)) return run()
    this.lifecycleDepth++
    try {
      return this.runner(true, run)
    } finally {
      this.lifecycleDepth--
    }
  }
}
