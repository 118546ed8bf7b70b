/*
 * Lets extensions follow the current run, call or jump to story fragments, and restart. Both
 * fragment calls are turned down with a warning during a performance segment or without a host.
 */
import { reloadPage } from '@engine/scripting/runtime/restart'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { FragmentFlowHost } from '@engine/types/story'
import type { FlowAPI } from '../../../sdk/api/flow'
import type { ContextEvents } from './events'
import { log } from './log'
import { isPerformanceSegmentRunning } from './performance'

export type FragmentFlow = Pick<FragmentFlowHost, 'callFragment' | 'unsafeGoToFragment'>

export function createFlowAPI(engine: QEVEngine, events: ContextEvents, host: FragmentFlow | undefined): FlowAPI {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  return {
    // A getter, so each read gives the signal of the run then under way. Spreading this object
    // would freeze one signal.
    get signal() {
      return scripting.getRunSignal()
    },
    get isRestoring() {
      return scripting.isRestoringSavedExecution()
    },
    async callFragment(fragmentId, target) {
      // Kept across the wait, so the later check concerns the run that made the call.
      const signal = scripting.getRunSignal()
      signal.throwIfAborted()
      if (isPerformanceSegmentRunning(scripting)) {
        return log.warn('flow.callFragment(rejected): 演出进行中，不能调用剧情片段', fragmentId)
      }
      if (!host) return log.warn('flow.callFragment(noop): fragment flow host is unavailable', fragmentId)
      // Raised after the refusals, so each entry is matched by the exit in `finally`, also when
      // the fragment fails.
      events.raise('fragment:entered')
      try {
        await host.callFragment(fragmentId, target)
        // Stops the caller from going on in a run that ended meanwhile.
        signal.throwIfAborted()
      } finally {
        events.raise('fragment:exited')
      }
    },
    unsafe_goToFragment(fragmentId, target) {
      if (isPerformanceSegmentRunning(scripting)) {
        return log.warn('flow.unsafe_goToFragment(rejected): 演出进行中，不能跳转剧情片段', fragmentId)
      }
      if (!host) return log.warn('flow.unsafe_goToFragment(noop): fragment flow host is unavailable', fragmentId)
      host.unsafeGoToFragment(fragmentId, target)
    },
    restart: () => void reloadPage(engine),
  }
}
