import { dropAbsent } from '@engine/base/records'
import type { ScheduleFrame } from '@engine/types/scripting'
import { log } from '../log'
import { assertFitsSavedSchedule } from '../restore/checks'
import { notifySeekEnd } from '../seek/commit'
import type { RuntimeState } from '../state'
import { publishExecutionContext } from './execution-context'

export type SchedulePlayer = (frame: ScheduleFrame, restored: boolean) => Promise<void>

/** Gives a schedule the frame in which it keeps its progress: the saved one, when a save was made inside it. */
export async function withScheduleFrame(state: RuntimeState, schedulerId: string, play: SchedulePlayer): Promise<void> {
  const signal = state.run.signal
  signal.throwIfAborted()
  const saved = state.isCurrentCallerInSeek ? undefined : takeSavedFrame(state, schedulerId)
  const frame = saved ?? { kind: 'schedule', id: schedulerId, phase: 'resolving', linearCursor: 0, cycle: 0 }
  state.frames.enter(frame)
  try {
    publishExecutionContext(state)
    // Saved between chapters or while one was loading: no list below would end the seek before the player is asked.
    if (saved && !state.restore.hasFrames) await notifySeekEnd(state, signal)
    await play(frame, saved !== undefined)
    state.run.throwIfStale(signal)
  } finally {
    state.frames.leave(frame)
    publishExecutionContext(state)
  }
}

function takeSavedFrame(state: RuntimeState, schedulerId: string): ScheduleFrame | undefined {
  const saved = state.restore.nextFrame
  if (!saved) return undefined
  assertFitsSavedSchedule(saved, schedulerId)
  state.restore.takeFrame()
  log.debug('📂 [脚本系统] 恢复根调度节点', saved)
  return dropAbsent(saved)
}
