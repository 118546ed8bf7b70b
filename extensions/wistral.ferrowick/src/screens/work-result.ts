import type { EngineSDKContext } from '@qev-studio/sdk'
import type { DaySchedule, ScheduleResult } from '../schedule/records'
import { signed } from '../schedule/results'
import { STAT_KEYS, STAT_NAMES } from '../schedule/tables'
import { 可视化界面 } from './documents'
import { closeOnClick, INK, RED, 写文字 } from './elements'
import { 写日程 } from './header'
import { 等待可视化界面 } from './modal'

interface WorkResult {
  schedule: DaySchedule
  studioName: string
  result: ScheduleResult
}

/** Shows what the day's studio job has brought. */
export function 显示工作结算(context: EngineSDKContext, { schedule, studioName, result }: WorkResult): Promise<void> {
  const stat = STAT_KEYS.find((key) => result.stats[key] !== undefined)
  return 等待可视化界面(
    context,
    可视化界面.工作结算,
    (document) => {
      写日程(document, schedule, studioName)
      写文字(document, 'result-title', result.label)
      写文字(document, 'result-stat', stat ? STAT_NAMES[stat] : '能力')
      写文字(document, 'result-stat-value', signed((stat && result.stats[stat]) ?? 0))
      写文字(document, 'result-progress', signed(result.progress))
      写文字(document, 'result-budget', signed(result.budget))
      document.get('result-budget')?.setStyle({ color: result.budget > 0 ? RED : INK })
      closeOnClick(document, 'continue')
    },
    { closeOnContextMenu: true },
  )
}
