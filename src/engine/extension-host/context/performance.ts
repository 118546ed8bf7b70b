/*
 * Tells extensions whether a performance segment runs, how far it is and when it changes.
 * Questions go straight to the scripting system, while changes come from its four segment events
 * through one list of listeners. Reads that fail count as no segment, and the list is emptied when
 * the engine is destroyed.
 */
import { unlessFailing } from '@engine/base/errors'
import { listenTo } from '@engine/base/event-emitter'
import { Listeners } from '@engine/base/listeners'
import { readStrictNumber, readText } from '@engine/content/read'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { PerformanceSegmentInfo, ScriptingSystemApi } from '@engine/types/scripting'
import type { PerformanceAPI, PerformanceChange, PerformanceInfo } from '../../../sdk/api/flow'

type PerformanceSource = Pick<ScriptingSystemApi, 'getActivePerformanceSegment' | 'isPerformanceInputLocked'>

const PERFORMANCE_CHANGE_EVENTS = [
  ['performance-segment-start', 'start'],
  ['performance-segment-end', 'end'],
  ['performance-segment-pause', 'pause'],
  ['performance-segment-resume', 'resume'],
] as const

/** Extensions ask at any time, also while the engine is being torn down; that must not fail them. */
function readActiveSegment(scripting: PerformanceSource | undefined): PerformanceSegmentInfo | undefined {
  return unlessFailing(() => scripting?.getActivePerformanceSegment()) ?? undefined
}

/**
 * Either sign is enough: locked input counts as running even when no segment is active. The flow
 * and the dialogue use this to turn down requests.
 */
export function isPerformanceSegmentRunning(scripting: PerformanceSource | undefined): boolean {
  return (
    unlessFailing(() => scripting?.isPerformanceInputLocked()) === true || readActiveSegment(scripting) !== undefined
  )
}

/**
 * Fields may be missing, so each is read with a fallback. `time` is a function and is called once,
 * which makes the result a fixed moment; an empty name is left out.
 */
export function snapshotPerformanceSegment(segment: Partial<PerformanceSegmentInfo>): PerformanceInfo {
  const time = unlessFailing(() => segment.time?.())
  const name = readText(segment.name)
  return {
    id: readText(segment.id),
    time: readStrictNumber(time, 0, 0),
    duration: readStrictNumber(segment.duration, 0, 0),
    paused: segment.paused === true,
    ...(name && { name }),
  }
}

export function createEnginePerformanceRuntime(engine: QEVEngine): PerformanceAPI {
  const scripting = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  const listeners = new Listeners<PerformanceChange>('[sdk-context] performance.onChange 回调抛错:')

  // A pause of segment "a" thus reaches listeners as `{ type: 'pause', id: 'a' }`.
  for (const [event, type] of PERFORMANCE_CHANGE_EVENTS) {
    engine.onDestroy(listenTo(scripting, event, ({ id }) => listeners.notify({ type, id })))
  }
  engine.onDestroy(() => listeners.clear())

  return {
    isActive: () => isPerformanceSegmentRunning(scripting),
    // False also when no segment is active.
    isPaused: () => readActiveSegment(scripting)?.paused === true,
    getInfo() {
      const segment = readActiveSegment(scripting)
      return segment ? snapshotPerformanceSegment(segment) : null
    },
    onChange(listener) {
      // A caller without a usable listener, or one that comes after the engine's end, still gets a
      // function to call for removal.
      return typeof listener === 'function' && !engine.isDestroyed() ? listeners.add(listener) : () => {}
    },
  }
}
