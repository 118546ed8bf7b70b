/*
 * Drives the studio as a loop of rounds, each starting from the schedule that the last one left. A
 * job stores its outcome and begins another round, which shows the result; ending the day or
 * leaving sets a destination and returns. After each wait the abort signal is checked, so an
 * abandoned run sets no destination.
 */
import type { EngineSDKContext } from '@qev-studio/sdk'
import type { ScheduleResult } from '../schedule/records'
import { endDay, work } from '../schedule/workshop'
import { 合上场景帷幕, 场景离场时长 } from '../screens/curtain'
import { playDayTurn } from '../screens/day-turn'
import { setDestination } from './destination'
import { 准备界面日程 } from './prepare'
import type { ScheduleStore } from './schedule-module'
import { playStudioRound } from './studio-round'

/** Plays rounds in the studio until the player leaves it or ends the day. */
export async function runWorkshop(context: EngineSDKContext, store: ScheduleStore): Promise<void> {
  const { signal } = context.flow
  let schedule = await 准备界面日程(context, store.current())
  if (signal.aborted) return
  store.保存日程(schedule)

  let workResult: ScheduleResult | undefined
  while (!signal.aborted) {
    const { action, state } = await playStudioRound(context, { schedule, store, workResult })
    if (signal.aborted) return
    workResult = undefined
    switch (action?.type) {
      case 'work': {
        schedule = work(state, action.job)
        // An unchanged object means the job was refused, and the next round then has no result to
        // show.
        if (schedule !== state) workResult = schedule.results.at(-1)
        store.保存日程(schedule)
        break
      }
      case 'end-day': {
        schedule = endDay(state)
        // A refused end of day only leaves the switch, and the loop opens the studio again.
        if (schedule === state) break
        await playDayTurn(context, schedule.finished ? null : schedule.day)
        if (signal.aborted) return
        // Stored after the day turn, so a run abandoned during it has not yet saved the new day
        // here.
        store.保存日程(schedule)
        return setDestination(context, schedule.finished ? 'ending' : 'map')
      }
      case 'view':
        if (!context.flow.isRestoring) await 合上场景帷幕(context, 场景离场时长)
        if (!signal.aborted) setDestination(context, 'map')
        return
      default:
        return setDestination(context, 'done')
    }
  }
}
