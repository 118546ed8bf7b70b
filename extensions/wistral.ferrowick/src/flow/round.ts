import { type EngineSDKContext, INTERNAL_SYSTEM_SLOT } from '@qev-studio/sdk'
import { 读取物品 } from '../data/items'
import type { TownRole } from '../data/records'
import { 读取出场角色 } from '../data/roles'
import type { DaySchedule, RoundAction } from '../schedule/records'
import { 使用物品, 研习角色技能 } from '../schedule/workshop'
import { 显示游玩指南 } from '../screens/guide'
import { 显示背包 } from '../screens/inventory'
import { 显示制作手册 } from '../screens/ledger'
import type { SubScreens } from '../screens/sub-screens'
import type { ScheduleStore } from './schedule-module'

/** How a round ended. */
export interface RoundResult {
  /** Null when it ended without a choice. */
  action: RoundAction | null
  state: DaySchedule
}

interface RoundStart {
  signal: AbortSignal
  schedule: DaySchedule
  store: ScheduleStore
}

/** One stay on the map or in the studio, with the screens that open over it. */
export class Round {
  private current: DaySchedule
  private hasLeft = false
  private readonly signal: AbortSignal
  private readonly store: ScheduleStore

  constructor(
    private readonly context: EngineSDKContext,
    { signal, schedule, store }: RoundStart,
  ) {
    this.signal = signal
    this.current = schedule
    this.store = store
    store.保存界面记录(schedule)
  }

  /** A getter for the screens, which stay open while the schedule changes. */
  readonly schedule = (): DaySchedule => this.current

  /** Whether the player has chosen where to go, or the game has abandoned the run. Nothing may change from then on. */
  readonly isLeaving = (): boolean => this.hasLeft || this.signal.aborted

  leave(): void {
    this.hasLeft = true
  }

  end(action: RoundAction | null): RoundResult {
    this.leave()
    return { action, state: this.current }
  }

  readonly subScreens: SubScreens = {
    打开物品界面: async (refresh) => {
      const items = await 读取物品(this.context)
      if (this.isLeaving()) return
      await 显示背包(this.context, {
        schedule: this.schedule,
        items,
        use: (item) => (this.take(使用物品(this.current, item)) ? this.current : null),
        update: refresh,
      })
    },
    打开制作手册: async (refresh) => {
      const roles = await readRoles(this.context)
      if (this.isLeaving()) return
      await 显示制作手册(this.context, {
        schedule: this.schedule,
        roles,
        study: (heroineId, skill) => {
          if (this.take(研习角色技能(this.current, heroineId, skill))) refresh()
        },
      })
    },
    打开游玩指南: async () => {
      await 显示游玩指南(this.context)
      if (!this.current.mapGuideSeen) this.take({ ...this.current, mapGuideSeen: true })
    },
    openArchive: (mode) => {
      const slot = mode === 'save' ? INTERNAL_SYSTEM_SLOT.Save : INTERNAL_SYSTEM_SLOT.Load
      return this.context.system.invoke(slot, { mode }, { modal: true })
    },
  }

  /** Stores a changed schedule. Returns false when the round is over or the rule has refused the change. */
  private take(schedule: DaySchedule): boolean {
    if (this.isLeaving() || schedule === this.current) return false
    this.current = schedule
    this.store.保存日程(schedule)
    this.store.保存界面记录(schedule)
    return true
  }
}

/** The map and the ledger do without the heroines' data when it cannot be read. */
export async function readRoles(context: EngineSDKContext): Promise<TownRole[]> {
  try {
    return await 读取出场角色(context)
  } catch (error) {
    console.warn('[ferrowick] 角色资料读取失败', error)
    return []
  }
}
