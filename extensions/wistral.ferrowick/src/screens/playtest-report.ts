/*
 * Shows the final report in a modal document and resolves when it has closed. The report is worked
 * out once from the schedule before the document opens, so the texts, the ability values and the
 * colour of the award all come from the same result.
 */
import type { EngineSDKContext } from '@qev-studio/sdk'
import { 生成试玩评测 } from '../schedule/playtest'
import type { DaySchedule, PlaytestReport, PlaytestTitle } from '../schedule/records'
import { PLAYTEST_TARGET } from '../schedule/tables'
import { 可视化界面 } from './documents'
import { closeOnClick, limitPercent, 写文字, 写进度条 } from './elements'
import { 等待可视化界面 } from './modal'
import { readStudioName } from './studio-name'

/**
 * Typed by the award's own kinds, so a new kind does not compile until it has a colour.
 */
const 称号配色: Readonly<Record<PlaytestTitle['类型'], string>> = {
  balanced: '#85351e',
  specialist: '#a8202c',
  delivery: '#963625',
  prototype: '#355968',
  rookie: '#4f5555',
}

/** The closing judgement of the eight days. */
export function 显示试玩评测(context: EngineSDKContext, schedule: DaySchedule): Promise<void> {
  const report = 生成试玩评测(schedule)
  const ink = 称号配色[report.称号.类型]
  return 等待可视化界面(
    context,
    可视化界面.试玩评测,
    (document) => {
      const texts = {
        'report-studio': readStudioName(context),
        'report-progress': `${report.进度} / ${PLAYTEST_TARGET}`,
        'report-verdict': report.评价,
        'report-budget': String(report.经费),
        'report-affection': describeAffection(report),
        'report-next': report.下一版,
        'award-title': report.称号.名称,
        'award-reason': report.称号.理由,
      }
      for (const [id, text] of Object.entries(texts)) 写文字(document, id, text)
      for (const { 标识: key, 名称: name, 数值: value } of report.能力) {
        写文字(document, `report-${key}-label`, name)
        写文字(document, `report-${key}-value`, String(value))
      }
      写进度条(document, 'report-progress-fill', limitPercent(report.进度))
      document.get('award-title')?.setStyle({ color: ink })
      document.get('award-panel')?.setStyle({ borderColor: ink })
      document.get('award-ribbon')?.setStyle({ fill: ink })
      // The right-click way out is switched off below, which leaves this button for the player to
      // close the report.
      closeOnClick(document, 'report-close')
    },
    { closeOnContextMenu: false },
  )
}

/**
 * Several heroines can share the highest value. Two are both named, as in 真琴、惠娜 · 3 点; from three
 * on, the first name and the number of heroines stand for all. Without a highest value a fixed
 * text is returned.
 */
function describeAffection({ 最高好感: highest }: PlaytestReport): string {
  if (!highest) return '暂无好感记录'
  const { 名单: names, 数值: value } = highest
  const companions = names.length > 2 ? `${names[0]}等 ${names.length} 人` : names.join('、')
  return `${companions} · ${value} 点`
}
