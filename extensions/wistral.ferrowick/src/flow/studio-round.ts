/*
 * Plays one stay in the studio and returns the player's action with the schedule as it then
 * stands. The result of the previous job, if there is one, is shown before the studio opens.
 */
import type { EngineSDKContext } from '@qev-studio/sdk'
import type { DaySchedule, ScheduleResult } from '../schedule/records'
import { readStudioName } from '../screens/studio-name'
import { 显示工作结算 } from '../screens/work-result'
import { 显示工作室 } from '../screens/workshop'
import { Round, type RoundResult } from './round'
import type { ScheduleStore } from './schedule-module'

interface StudioRound {
  schedule: DaySchedule
  store: ScheduleStore
  /** The result of the job that the last round chose. */
  workResult?: ScheduleResult
}

export async function playStudioRound(
  context: EngineSDKContext,
  { schedule, store, workResult }: StudioRound,
): Promise<RoundResult> {
  const { signal } = context.flow
  if (signal.aborted) return { action: null, state: schedule }
  const round = new Round(context, { signal, schedule, store })
  const studioName = readStudioName(context)
  if (workResult) await 显示工作结算(context, { schedule, studioName, result: workResult })
  // The studio gets the schedule as a getter, and end reads it after the screen has closed, so
  // items used there are in the returned state.
  return round.end(await 显示工作室(context, { schedule: round.schedule, studioName, subScreens: round.subScreens }))
}
