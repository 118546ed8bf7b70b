/*
 * Writes the parts of the day's state that several screens show alike, into whichever document is
 * handed in. The full header draws the action pips first and adds title and counter; the pips can
 * also be drawn alone.
 */
import type { VisualUIHandle } from '@qev-studio/sdk'
import type { DaySchedule } from '../schedule/records'
import { 剩余剧情行动, 已经营 } from '../schedule/state'
import { DAILY_EVENTS, LAST_DAY, PLAYTEST_TARGET } from '../schedule/tables'
import { INK, RED, 写文字 } from './elements'

const STUDIO_WORK_PIP = DAILY_EVENTS + 1
const STUDIO_WORK_BORDER = '#764915'
const USED_FILL = '#fffdfa'

/** Shows what is left of the day: a pip for each event, which are used up from the left, and one for the studio work. */
export function 写行动点(document: VisualUIHandle, schedule: DaySchedule): void {
  // With two events a day and one left, `used` is 1: pip 1 turns pale and pip 2 stays red.
  const used = DAILY_EVENTS - 剩余剧情行动(schedule)
  for (let pip = 1; pip <= DAILY_EVENTS; pip++) {
    const isLeft = pip > used
    document.get(`action-point-${pip}`)?.setStyle({
      fill: isLeft ? RED : USED_FILL,
      borderColor: isLeft ? INK : '#83776e',
    })
  }
  // A finished schedule takes no more work, even if the last day's work was not done.
  const canWork = !schedule.finished && !已经营(schedule)
  document.get(`action-point-${STUDIO_WORK_PIP}`)?.setStyle({
    fill: canWork ? '#ffcc62' : USED_FILL,
    borderColor: STUDIO_WORK_BORDER,
  })
}

export function 写日程(document: VisualUIHandle, schedule: DaySchedule, studioName: string): void {
  const { day, budget, progress, finished } = schedule
  写行动点(document, schedule)
  写文字(document, 'title', finished ? '试玩会' : studioName)
  写文字(
    document,
    'counter',
    [`日程 ${day}/${LAST_DAY} 天`, `经费 ${budget}`, `进度 ${progress}/${PLAYTEST_TARGET}`].join('\u3000'),
  )
}
