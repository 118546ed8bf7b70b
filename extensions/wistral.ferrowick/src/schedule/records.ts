import type { StatKey } from './tables'

/** A fragment of the story that an event plays. */
export interface StoryRef {
  readonly chapterId: string
  readonly fragmentId: string
  /** Heroine ids, in order of first appearance. */
  readonly cast: readonly string[]
}

export interface ScheduledEvent {
  /** The id of a place in `LOCATIONS`. */
  readonly location: string
  /** An event without one cannot be played. */
  readonly story?: StoryRef
  /** By heroine id, for each heroine of the cast who has a specialty. */
  readonly 擅长?: Readonly<Record<string, StatKey>>
  readonly emptyVisit?: undefined
}

/** A visit to a place that has no event today. It can be repeated and does not count as one of the day's events. */
export interface EmptyVisit {
  readonly location: string
  readonly emptyVisit: true
  readonly story?: StoryRef
  readonly 擅长?: undefined
}

/** What the map offers at a place. */
export type TownVisit = ScheduledEvent | EmptyVisit

type StatChanges = Readonly<Partial<Record<StatKey, number>>>

/** By heroine id. */
type AffectionChanges = Readonly<Record<string, number>>

/** By item id. */
export type GrantedItems = Readonly<Record<string, { readonly 名称: string; readonly 数量: number }>>

export interface EncounterGains {
  readonly stats: StatChanges
  readonly affection: AffectionChanges
  readonly progress: number
  readonly 物品奖励?: GrantedItems
}

/** The visit in progress, with what it has granted so far. */
type Encounter = TownVisit & { readonly 收益?: EncounterGains }

export interface ScheduleResult {
  readonly label: string
  readonly stats: StatChanges
  readonly affection: AffectionChanges
  readonly budget: number
  readonly progress: number
  readonly 物品奖励?: GrantedItems
  /** The item id of a result written by an earlier version, which granted one item at most. */
  readonly 获得物品?: string
  readonly 物品名称?: string
}

/** Earlier versions saved a single event, and a save turns a gap in the list into null. */
export type DayEntry = readonly ScheduledEvent[] | ScheduledEvent | null | undefined

/** The whole state of the town game. Rules return a changed copy, or the record they were given when they refuse. */
export interface DaySchedule {
  /** An unsigned 32-bit integer. */
  readonly seed: number
  /** From 1 to `LAST_DAY`. */
  readonly day: number
  /** Absent only in records of earlier versions, which counted `actions`. */
  readonly workedToday?: boolean
  readonly budget: number
  readonly progress: number
  readonly stats: Readonly<Record<StatKey, number>>
  readonly affection: AffectionChanges
  /** The places of today's finished events, in the order they finished. */
  readonly visited: readonly string[]
  readonly encounter?: Encounter | null
  /** Today's results. */
  readonly results: readonly ScheduleResult[]
  /** Item counts by item id, all above 0. */
  readonly 背包: Readonly<Record<string, number>>
  readonly finished: boolean
  /** The entry of day d is at d - 1. */
  readonly 每日事件?: readonly DayEntry[]
  readonly 空场事件?: readonly EmptyVisit[]
  /** By heroine id. */
  readonly 已研习技能?: Readonly<Record<string, true>>
  readonly mapGuideSeen?: boolean
  /** The actions left today, in records of earlier versions. */
  readonly actions?: number
}

/** What an encounter granted between two records, as far as the player is told at once. */
export interface EventReward {
  readonly affection: AffectionChanges
  readonly 物品奖励: GrantedItems
}

export interface ItemEffect {
  /** Only the stats that change. */
  readonly stats: StatChanges
  readonly budget: number
  readonly progress: number
}

export interface TownItem {
  readonly id: string
  readonly 名称: string
  /** The rarity, as shown. */
  readonly 等级: string
  /** An image address. */
  readonly 图标: string
  readonly 效果: ItemEffect
}

export interface RoleSkill {
  readonly 名称: string
  readonly 好感门槛: number
  readonly 能力项: StatKey
  readonly 能力奖励: number
  readonly 进度奖励: number
}

export type 研习状态 = '未配置' | '已研习' | '暂不可研习' | '可研习' | '好感不足'

/** What the player chose in a round on the map or in the studio. */
export type RoundAction =
  | { readonly type: 'encounter'; readonly location: string; readonly encounter: TownVisit }
  | { readonly type: 'view'; readonly view: 'map' | 'studio' }
  /** `job` is the id of a studio job. */
  | { readonly type: 'work'; readonly job: string }
  | { readonly type: 'end-day' }
  | { readonly type: 'finish' }

export type Verdict = '试玩版完成' | '可玩的原型' | '制作手记'

export interface PlaytestTitle {
  readonly 名称: string
  readonly 理由: string
  readonly 类型: 'balanced' | 'specialist' | 'delivery' | 'prototype' | 'rookie'
}

export interface PlaytestReport {
  readonly 进度: number
  readonly 经费: number
  readonly 评价: Verdict
  /** Advice for the next version. */
  readonly 下一版: string
  readonly 能力: readonly { readonly 标识: StatKey; readonly 名称: string; readonly 数值: number }[]
  readonly 称号: PlaytestTitle
  /** Absent while nobody's affection is above 0. */
  readonly 最高好感?: { readonly 数值: number; readonly 名单: readonly string[] }
}
