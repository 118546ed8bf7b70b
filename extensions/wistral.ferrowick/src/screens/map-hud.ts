/*
 * Binds an already open map document to the round: it writes the day's figures, wires the
 * sub-screen buttons and passes camera presses on as commands. Control also comes back from the
 * map, which reports its zoom through the returned object so that the zoom buttons can dim at
 * their limits. The figures are written once at the start and again whenever the sub-screen
 * buttons call `refresh`.
 */
import type { VisualUIHandle } from '@qev-studio/sdk'
import { MAX_ZOOM, MIN_ZOOM } from '../map/camera/camera'
import type { 镜头指令 } from '../map/gestures/map-gestures'
import type { DaySchedule } from '../schedule/records'
import { formatChanges } from '../schedule/results'
import { 剩余剧情行动 } from '../schedule/state'
import { LAST_DAY, PLAYTEST_TARGET } from '../schedule/tables'
import { limitPercent, onClick, setHidden, 写文字, 写进度条 } from './elements'
import { 写行动点 } from './header'
import { type SubScreenButtons, type SubScreens, 绑定子界面按钮 } from './sub-screens'

const POSSIBLE_PERCENT = 100
const IMPOSSIBLE_PERCENT = 55

interface MapHUDBinding {
  schedule(): DaySchedule
  subScreens: SubScreens
  /** Whether the round is over or has been abandoned. */
  isLeaving(): boolean
  moveCamera(command: 镜头指令): void
  goToStudio(): void
}

export interface MapHUD extends SubScreenButtons {
  /** Takes each zoom that the map moves to, so that the buttons show their limits. */
  更新缩放(zoom: number): void
}

/** Fills the open HUD document and answers its buttons. */
export function 绑定地图HUD(document: VisualUIHandle, binding: MapHUDBinding): MapHUD {
  const { subScreens, isLeaving, moveCamera, goToStudio } = binding
  const refresh = () => writeSchedule(document, binding.schedule())
  refresh()
  const buttons = 绑定子界面按钮(document, { subScreens, refresh, isLeaving })
  // Both conditions are tested at the press, not at the binding, so the same listener falls silent
  // while a sub-screen is open or the round is being left.
  const whenOperable = (act: () => void) => () => {
    if (!isLeaving() && !buttons.子界面打开()) act()
  }

  // What each button was last told. It spares a style write for every zoom step that changes
  // nothing, and it also decides whether a press is passed on.
  const possible = { 'zoom-in': true, 'zoom-out': true }
  const setPossible = (id: keyof typeof possible, isPossible: boolean) => {
    // The map still moves while it leaves, when the document is closing.
    if (possible[id] === isPossible || isLeaving()) return
    possible[id] = isPossible
    document.get(id)?.setStyle({ opacity: isPossible ? POSSIBLE_PERCENT : IMPOSSIBLE_PERCENT })
  }
  const zoom = (id: keyof typeof possible, command: 镜头指令) =>
    onClick(
      document,
      id,
      whenOperable(() => {
        // Dimming changes the opacity alone; the button still receives presses, so they are
        // stopped here.
        if (possible[id]) moveCamera(command)
      }),
    )
  zoom('zoom-in', '放大')
  zoom('zoom-out', '缩小')
  onClick(
    document,
    'zoom-reset',
    whenOperable(() => moveCamera('复位')),
  )
  onClick(document, 'go-studio', whenOperable(goToStudio))

  return {
    ...buttons,
    更新缩放(zoomed) {
      // Strict comparisons, so standing exactly on a limit already dims the button that leads
      // beyond it.
      setPossible('zoom-out', zoomed > MIN_ZOOM)
      setPossible('zoom-in', zoomed < MAX_ZOOM)
    },
  }
}

function writeSchedule(document: VisualUIHandle, schedule: DaySchedule): void {
  const { day, budget, progress, results } = schedule
  const latest = results.at(-1)
  写文字(document, 'day-value', `${day} / ${LAST_DAY} 天`)
  写行动点(document, schedule)
  // The way to the studio appears once no story event is left for today.
  setHidden(document, 'go-studio', 剩余剧情行动(schedule) > 0)
  写文字(document, 'budget-value', String(budget))
  写文字(document, 'progress-value', `${progress} / ${PLAYTEST_TARGET}`)
  写进度条(document, 'map-progress-fill', limitPercent(progress))
  setHidden(document, 'recent-result', !latest)
  写文字(document, 'recent-result-title', latest?.label ?? '')
  写文字(document, 'recent-result-values', latest ? formatChanges(latest) : '')
}
