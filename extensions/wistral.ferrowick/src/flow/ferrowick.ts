/*
 * Exposes the game to the engine as methods for chapters to call and a strategy that picks the
 * next chapter. The methods share the stored schedule and the route variable: grants change the
 * schedule during an event, settling finishes the encounter, and resolveDestination reads the
 * route afterwards. A run can be aborted during a wait or replayed while a save is restored, so
 * methods that change state check signal and isRestoring to keep a change from being lost or made
 * twice.
 */
import { type EngineSDKContext, meta, scheduleStrategy } from '@qev-studio/sdk'
import { 读取物品 } from '../data/items'
import { finishEncounter, 增加事件数值, 本次事件奖励, 领取事件物品 } from '../schedule/encounter'
import type { DaySchedule } from '../schedule/records'
import { HEROINES, ROUTE_VARIABLE, STAT_KEYS, STAT_NAMES, 能力项 } from '../schedule/tables'
import { 合上场景帷幕, 场景离场时长, 打开场景帷幕 } from '../screens/curtain'
import { 显示试玩评测 } from '../screens/playtest-report'
import { 显示事件奖励提示 } from '../screens/reward-toast'
import { resolveDestination, setDestination } from './destination'
import { pausingAfterFailure } from './failures'
import { endHUDFirstRound, registerHUDFirstRounds } from './hud-first'
import { 准备事件日程 } from './prepare'
import { 日程模块 } from './schedule-module'
import { playPendingEvent, showMap } from './show-map'
import { runWorkshop } from './workshop'

/** What the game's chapters and its schedule call. */
export class Ferrowick extends 日程模块 {
  static override meta = meta({ id: 'ferrowick', label: '费洛维克' })

  static override onRegister(context: EngineSDKContext): void {
    context.dialogue.useTextAppearance(() => ({
      text: { textStroke: { width: 2.6, color: '#100b15', mode: 'outer' } },
      name: { textStroke: { width: 2, color: '#3b0b20', mode: 'outer' } },
    }))
    registerHUDFirstRounds(context)
  }

  static townSchedule = scheduleStrategy({
    id: 'town-schedule',
    title: '小镇日程调度',
    description: '调度地图、工作室和第八天试玩会。地图会直接运行选中的事件片段。',
    resolve: resolveDestination,
  })

  static initialize = Ferrowick.method({
    id: 'initialize',
    title: '初始化八天日程',
    run(context) {
      // A load replays this after the save's own values are back.
      const { isRestoring } = context.flow
      // A new game stores its schedule and starts on the map. A restore fills in only what the
      // save lacks, so saved progress and the saved route stay.
      if (!isRestoring || this.save.get('制作日程存档').length === 0) this.保存日程(this.current())
      if (!isRestoring || !context.variables.get(ROUTE_VARIABLE)) setDestination(context, 'map')
    },
  })

  static showMap = Ferrowick.method({
    id: 'show-map',
    title: '处理地图选择',
    hidden: true,
    schema: { 地图已显示: { type: 'boolean', label: '地图已显示', default: false } },
    async run(context, { 地图已显示: isShown }) {
      // Once the map has been shown, or on a restore, a pending event takes precedence over the
      // map. A first showing skips that check and opens the map directly.
      const playsPendingEvent = isShown || context.flow.isRestoring
      if (playsPendingEvent && (await playPendingEvent(context, this))) return
      if (isShown) await endHUDFirstRound(context)
      else await pausingAfterFailure(context, () => showMap(context, this))
    },
    /** A replay may not wait for the player. */
    async runImmediately(context) {
      await playPendingEvent(context, this)
    },
  })

  static reveal = Ferrowick.method({
    id: 'reveal-scene',
    title: '场景就绪，揭开黑幕',
    hidden: true,
    run: 打开场景帷幕,
    skip: 打开场景帷幕,
  })

  static workshop = Ferrowick.method({
    id: 'workshop',
    title: '显示工作室经营界面',
    run(context) {
      // A failed opening waits a second before the error is passed on, because the schedule starts
      // the chapter again.
      return pausingAfterFailure(context, () => runWorkshop(context, this))
    },
    // An immediate run does nothing, so the route variable keeps its value.
    runImmediately() {},
  })

  static playtestReport = Ferrowick.method({
    id: 'playtest-report',
    title: '显示试玩会评测',
    async run(context) {
      const { signal, isRestoring } = context.flow
      // A restore does not show the report again but still moves the route on. An aborted run
      // leaves the route alone.
      if (!isRestoring) await pausingAfterFailure(context, () => 显示试玩评测(context, this.current()))
      if (!signal.aborted) setDestination(context, 'done')
    },
    runImmediately: (context) => setDestination(context, 'done'),
  })

  static grantEventStats = Ferrowick.method({
    id: 'grant-event-stats',
    title: '增加事件数值',
    schema: {
      能力: {
        type: 'enum',
        label: '能力项',
        default: 'writing',
        options: STAT_KEYS.map((value) => ({ value, label: STAT_NAMES[value] })),
      },
      增量: { type: 'number', label: '能力增量', default: 0 },
      进度: { type: 'number', label: '制作进度增量', default: 0 },
      好感: { type: 'number', label: '在场角色好感增量', default: 0 },
      擅长加成: { type: 'number', label: '在场角色擅长项增量', default: 0 },
      好感对象: {
        type: 'enum',
        label: '角色',
        default: '',
        options: [
          { value: '', label: '全部' },
          ...HEROINES.map(({ id, name }) => ({ value: id, label: name, userContent: true })),
        ],
      },
    },
    run(context, { 能力, ...gain }) {
      const { signal, isRestoring } = context.flow
      // A restored save already holds these gains, so a replay must not add them again.
      if (signal.aborted || isRestoring) return
      const before = this.current()
      const stat = 能力项(能力)
      // An unknown stat throws before anything is stored.
      if (!stat) throw new Error(`没有能力项 "${能力}"`)
      this.记录事件奖励(context, before, 增加事件数值(before, { ...gain, 能力: stat }))
    },
  })

  static grantItem = Ferrowick.method({
    id: 'grant-item',
    title: '获得事件物品',
    schema: {
      物品标识: { type: 'string', label: '物品', required: true },
      数量: { type: 'number', label: '数量', default: 1, min: 1, step: 1 },
    },
    async run(context, { 物品标识, 数量 }) {
      const { signal, isRestoring } = context.flow
      // Items are granted only while an encounter is under way.
      if (signal.aborted || isRestoring || !this.current().encounter) return
      if (物品标识 === undefined) throw new Error('物品标识不能为空')
      const id = 物品标识.trim()
      const item = (await 读取物品(context)).get(id)
      if (signal.aborted) return
      // An unknown item is reported and skipped without an error, so the event can go on and
      // settle.
      if (!item) return console.warn(`找不到事件物品：${id}`)
      // The schedule is read after the items have loaded, so the grant builds on what is stored
      // now and not on a state from before the wait.
      const before = this.current()
      this.记录事件奖励(context, before, 领取事件物品(before, item, 数量))
    },
  })

  static settle = Ferrowick.method({
    id: 'settle-event',
    title: '结束外出事件并继续日程',
    async run(context) {
      const { signal, isRestoring } = context.flow
      if (signal.aborted || isRestoring) return
      // Until the fragment is about to return, a save has to find its event pending: only then is the fragment called.
      await 合上场景帷幕(context, 场景离场时长)
      if (signal.aborted) return
      // The signal is checked after each wait, so an abandoned run neither stores the schedule nor
      // changes the route.
      const schedule = await this.preparedOrStored(context)
      if (signal.aborted) return
      const settled = finishEncounter(schedule)
      // Getting the same object back means that nothing was settled, so there is nothing to store.
      // The route goes to the map either way.
      if (settled !== schedule) this.保存日程(settled)
      setDestination(context, 'map')
    },
  })

  /** An event must settle even when a chapter cannot be read, or it is played and rewarded again. */
  private async preparedOrStored(context: EngineSDKContext): Promise<DaySchedule> {
    // This is also the fallback: when preparation fails, settle finishes the encounter on the
    // stored schedule. An abort is not logged, and settle stops at its own check right after.
    const stored = this.current()
    try {
      return await 准备事件日程(context, stored)
    } catch (error) {
      if (!context.flow.signal.aborted) console.error('[ferrowick] 事件日程读取失败', error)
      return stored
    }
  }

  /** Stores what an event has granted, and tells the player of affection and items. */
  private 记录事件奖励(context: EngineSDKContext, before: DaySchedule, after: DaySchedule): void {
    // An unchanged schedule is recognised by identity, which skips both the save and the toast.
    if (after === before) return
    this.保存日程(after)
    // The reward is worked out from the schedules before and after the grant, so both must come
    // from the same call. When it is empty, the gain is stored without a toast.
    const reward = 本次事件奖励(before, after)
    if (reward) 显示事件奖励提示(context, reward)
  }
}
