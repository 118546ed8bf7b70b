import { defineSave, Extension } from '@qev-studio/sdk'
import type { DaySchedule, ScheduleResult } from '../schedule/records'
import { formatChanges } from '../schedule/results'
import { newGame, withoutDamage, 恢复日程 } from '../schedule/state'

const NO_SCHEDULE: DaySchedule[] = []
const NO_ROWS: { title: string; subtitle: string }[] = []

const saveSchema = defineSave({
  /** Holds one schedule, or none before the first day. */
  制作日程存档: { type: 'list', persistence: 'slot', label: '费洛维克 · 进度', default: NO_SCHEDULE },
  /** Today's results, for the list in the ledger's document. */
  制作记录列表: { type: 'list', persistence: 'session', label: '制作记录 · 界面数据', default: NO_ROWS },
})

const SavedExtension = Extension.withSave(saveSchema)

/** Where the game's state is kept. */
export type ScheduleStore = Pick<日程模块, 'current' | '保存日程' | '保存界面记录'>

/**
 * The base of the game's classes. The host makes an instance for each call, so nothing but the saved fields and the
 * project's variables outlives one.
 */
export class 日程模块<Data = Record<string, unknown>> extends SavedExtension<Data> {
  保存日程(schedule: DaySchedule): void {
    this.save.set('制作日程存档', [schedule])
  }

  保存界面记录({ results }: DaySchedule): void {
    const row = (result: ScheduleResult) => ({ title: result.label, subtitle: formatChanges(result) })
    this.save.set('制作记录列表', results.map(row))
  }

  /** The stored schedule, or a new game's, which this does not store. */
  current(): DaySchedule {
    const [stored] = this.save.get('制作日程存档')
    const fresh = newGame(Math.floor(Math.random() * 2 ** 32))
    return stored ? 恢复日程(withoutDamage(stored, fresh)) : fresh
  }
}
