import type { EngineSDKContext, VisualUIHandle } from '@qev-studio/sdk'
import { getVerdict } from '../schedule/playtest'
import type { DaySchedule, RoundAction } from '../schedule/records'
import { signed } from '../schedule/results'
import { 今日可访问事件, 剩余剧情行动, 可以开发, 已经营 } from '../schedule/state'
import { JOBS, LAST_DAY, PLAYTEST_TARGET, type StudioJob } from '../schedule/tables'
import { canAfford } from '../schedule/workshop'
import { 可视化界面 } from './documents'
import { INK, onClick, RED, setHidden, 写文字 } from './elements'
import { 写日程 } from './header'
import { 等待可视化界面 } from './modal'
import { type SubScreens, 绑定子界面按钮 } from './sub-screens'

const DISABLED = '#757575'
/** A job's style text replaces that of the document, so it has to bring what shows the keyboard's place. */
const FOCUS_RING = '&:focus-visible { outline: 6px solid #ffcc62; outline-offset: 8px; }'
/** Each job is drawn by these elements, and a press on any of them chooses it. */
const JOB_PARTS = ['job', 'job-name', 'job-detail', 'job-index', 'job-index-bg']

interface Workshop {
  schedule(): DaySchedule
  studioName: string
  subScreens: SubScreens
}

/** What the studio has to tell, by how much of the day is done. */
type DayPhase = 'story pending' | 'work due' | 'work done'

function phaseOf(schedule: DaySchedule): DayPhase {
  if (剩余剧情行动(schedule) > 0) return 'story pending'
  return 已经营(schedule) ? 'work done' : 'work due'
}

const isPossible = (schedule: DaySchedule, job: StudioJob) => 可以开发(schedule) && canAfford(schedule, job)

/** Resolves to what the player chose, or to null when the workshop closed without a choice. */
export async function 显示工作室(
  context: EngineSDKContext,
  { schedule, studioName, subScreens }: Workshop,
): Promise<RoundAction | null> {
  let choice: RoundAction | null = null
  await 等待可视化界面(
    context,
    可视化界面.工作室,
    (document) => {
      const refresh = () => {
        写日程(document, schedule(), studioName)
        writeActions(document, schedule())
        for (const [index, job] of JOBS.entries()) writeJob(document, { schedule: schedule(), job, index })
      }
      const buttons = 绑定子界面按钮(document, { subScreens, refresh, isLeaving: () => choice !== null })
      refresh()

      /** `pick` returns nothing where the press has no effect now. */
      const chooseOnClick = (id: string, pick: () => RoundAction | undefined) =>
        onClick(document, id, () => {
          if (choice || buttons.子界面打开()) return
          choice = pick() ?? null
          if (choice) void document.close()
        })
      for (const [index, job] of JOBS.entries()) {
        const pick = () => (isPossible(schedule(), job) ? ({ type: 'work', job: job.id } as const) : undefined)
        for (const part of JOB_PARTS) chooseOnClick(`${part}-${index}`, pick)
      }
      chooseOnClick('map', () => (今日可访问事件(schedule()).length > 0 ? { type: 'view', view: 'map' } : undefined))
      chooseOnClick('end-day', () => endDayAction(schedule()))
      chooseOnClick('finish', () => ({ type: 'finish' }))
    },
    { closeOnContextMenu: false },
  )
  return choice
}

function endDayAction(schedule: DaySchedule): RoundAction | undefined {
  const phase = phaseOf(schedule)
  if (phase === 'story pending') return { type: 'view', view: 'map' }
  return phase === 'work done' ? { type: 'end-day' } : undefined
}

function writeActions(document: VisualUIHandle, schedule: DaySchedule): void {
  const { day, progress, budget, finished } = schedule
  const phase = phaseOf(schedule)
  const headings = { 'story pending': '先完成今天的剧情', 'work due': '选一项经营工作', 'work done': '今日经营已完成' }
  const endOfDay = day === LAST_DAY ? '查看最终结算' : '结束今天'

  setHidden(document, 'actions', finished)
  setHidden(document, 'ending', !finished)
  写文字(document, 'ending-verdict', getVerdict(progress))
  写文字(document, 'ending-progress', `最终进度 ${progress} / ${PLAYTEST_TARGET}，剩余经费 ${budget}。`)
  写文字(document, 'job-heading', headings[phase])
  setHidden(document, 'map', 今日可访问事件(schedule).length === 0)
  setHidden(document, 'end-day', phase === 'work due' || finished)
  setHidden(document, 'finish', !finished)
  写文字(document, 'end-day', phase === 'story pending' ? '前往今日事件' : endOfDay)
}

interface JobSlot {
  schedule: DaySchedule
  job: StudioJob
  index: number
}

function writeJob(document: VisualUIHandle, { schedule, job, index }: JobSlot): void {
  const isEnabled = isPossible(schedule, job)
  const color = isEnabled ? INK : DISABLED
  document.get(`job-name-${index}`)?.setStyle({ color })
  document.get(`job-detail-${index}`)?.setStyle({ color })
  写文字(document, `job-detail-${index}`, describeJob(schedule, job))
  // Only a top-level button takes the keyboard, so these lie over the group "actions" and not in it.
  setHidden(document, `job-${index}`, schedule.finished)
  document
    .get(`job-${index}`)
    ?.setStyle({ borderColor: color, customCss: `box-shadow: 5px 6px 0 ${color}; ${FOCUS_RING}` })
  document.get(`job-index-bg-${index}`)?.setStyle({ fill: isEnabled ? RED : DISABLED })
}

function describeJob(schedule: DaySchedule, job: StudioJob): string {
  const phase = phaseOf(schedule)
  if (phase === 'story pending') return '完成剧情后可经营'
  if (phase === 'work done') return '今日经营已完成'
  return canAfford(schedule, job) ? `经费 ${signed(-job.cost)} · 进度 +${job.progress}` : '经费不足'
}
