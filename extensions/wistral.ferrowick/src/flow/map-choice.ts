/*
 * Turns the outcome of a map round into the next destination. A chosen event is first recorded in
 * the schedule as begun, and its story goes back to the caller; the studio view and a round
 * without a choice change nothing in the schedule.
 */
import type { EngineSDKContext } from '@qev-studio/sdk'
import { beginEncounter } from '../schedule/encounter'
import type { DaySchedule, RoundAction, StoryRef } from '../schedule/records'
import { setDestination } from './destination'
import type { ScheduleStore } from './schedule-module'

interface MapChoice {
  action: RoundAction | null
  schedule: DaySchedule
  store: ScheduleStore
}

/** Returns the event that runs now, if the player chose one. */
export function 记录地图选择(context: EngineSDKContext, { action, schedule, store }: MapChoice): StoryRef | undefined {
  if (action?.type === 'view' && action.view === 'studio') {
    setDestination(context, 'studio')
    return undefined
  }
  if (action?.type !== 'encounter') {
    setDestination(context, 'done')
    return undefined
  }
  const begun = beginEncounter(schedule, action.location, action.encounter)
  // The same object back means that nothing was begun, so nothing is stored.
  if (begun !== schedule) store.保存日程(begun)
  setDestination(context, 'map')
  return begun.encounter?.story
}
