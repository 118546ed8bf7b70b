import { type EngineSDKContext, INTERNAL_SYSTEM_SLOT, type MessageInvocation } from '@qev-studio/sdk'
import { 读取空场事件 } from '../data/empty-visits'
import { 更新已排事件引用, 读取事件日程 } from '../data/event-schedule'
import type { DaySchedule } from '../schedule/records'
import { mustPassOn, pauseAfterFailure } from './failures'

/** Adds what the project's chapters offer on the map. Rejects when a chapter of events cannot be loaded. */
export async function 准备事件日程(context: EngineSDKContext, schedule: DaySchedule): Promise<DaySchedule> {
  const { finished, seed, 每日事件: days } = schedule
  if (finished) return schedule
  const [每日事件, 空场事件] = await Promise.all([
    days ? 更新已排事件引用(context, days) : 读取事件日程(context, seed),
    读取空场事件(context),
  ])
  return { ...schedule, 每日事件, 空场事件 }
}

/**
 * Prepares the schedule for a screen that is about to open. The player is told of a failure and tries again: drawn
 * without its chapters, the eight days would stay poor for the rest of the game.
 */
export async function 准备界面日程(context: EngineSDKContext, schedule: DaySchedule): Promise<DaySchedule> {
  const { signal } = context.flow
  while (true) {
    try {
      return await 准备事件日程(context, schedule)
    } catch (error) {
      if (signal.aborted || mustPassOn(error)) throw error
      console.error('[ferrowick] 事件日程读取失败', error)
    }
    await askToRetry(context)
    if (signal.aborted) return schedule
  }
}

async function askToRetry(context: EngineSDKContext): Promise<void> {
  const message: MessageInvocation = {
    mode: 'alert',
    title: '小镇事件读取失败',
    message: '请检查网络，然后重试。',
    confirmText: '重试',
    tone: 'warning',
  }
  try {
    await context.system.invoke(INTERNAL_SYSTEM_SLOT.Message, message, { modal: true })
  } catch (error) {
    console.error('[ferrowick] 消息框无法打开', error)
    await pauseAfterFailure(context.flow.signal)
  }
}
