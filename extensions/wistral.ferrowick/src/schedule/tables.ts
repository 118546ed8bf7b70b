/** The order is that of every list of stats, and decides between equal values. */
export const STAT_NAMES = {
  writing: '剧本修养',
  engineering: '技术能力',
  art: '艺术修养',
  budgeting: '预算管理',
} as const

export type StatKey = keyof typeof STAT_NAMES

export const STAT_KEYS: readonly StatKey[] = ['writing', 'engineering', 'art', 'budgeting']

/** Returns the value when it is the key of a stat. */
export const 能力项 = (value: unknown): StatKey | undefined => STAT_KEYS.find((key) => key === value)

export interface Heroine {
  readonly id: string
  readonly name: string
  readonly stat: StatKey
  readonly color: string
}

export const HEROINES: readonly Heroine[] = [
  { id: 'makoto', name: '真琴', stat: 'writing', color: '#e6a665' },
  { id: 'mafuyu', name: '真冬', stat: 'art', color: '#e69eaf' },
  { id: 'ena', name: '惠娜', stat: 'budgeting', color: '#9cc386' },
  { id: 'kagenui', name: '影缝', stat: 'engineering', color: '#9cbbeb' },
  { id: 'yiye', name: '一叶', stat: 'engineering', color: '#22d3ee' },
]

export interface TownPlace {
  readonly id: string
  readonly name: string
  readonly image: string
  /** The pin, in percent of the map's width. */
  readonly x: number
  /** The pin, in percent of the map's height. */
  readonly y: number
  readonly summary: string
}

/** The player's own studio, where jobs are done. It holds no events. */
export const STUDIO: TownPlace = {
  id: 'studio',
  name: 'Tallowby 工作室',
  image: 'BG00901',
  x: 88.5,
  y: 43,
  summary: '街角的小别墅，进屋排日程、打磨试玩版。',
}

/** The places that hold events and empty visits. */
export const LOCATIONS: readonly TownPlace[] = [
  {
    id: 'archive',
    name: '旧书馆',
    image: 'BG00402',
    x: 19,
    y: 24,
    summary: '找旧刊与手稿，给剧本补一点细节。',
  },
  {
    id: 'arcade',
    name: '模型展馆',
    image: 'BG07120',
    x: 81,
    y: 24,
    summary: '看独立作品的原型，找下一项可复用的技术。',
  },
  {
    id: 'riverside',
    name: '河岸步道',
    image: 'BG03900',
    x: 21,
    y: 74,
    summary: '到水边散步，记下人物、声音和光线。',
  },
  {
    id: 'atelier',
    name: '美术教室',
    image: 'BG01001',
    x: 43,
    y: 16,
    summary: '观察光线与构图，积累画面参考。',
  },
  {
    id: 'market',
    name: '商业街',
    image: 'BG05101',
    x: 88,
    y: 65,
    summary: '看报价、算预算，认识小镇的创作者。',
  },
  {
    id: 'coffee',
    name: '栗窗',
    image: 'BG00801',
    x: 70,
    y: 63,
    summary: '点杯咖啡，翻两页笔记。',
  },
  {
    id: 'company',
    name: '岚渡科技',
    image: 'BG04400',
    x: 49,
    y: 42,
    summary: 'Wistral Studio 的研发总部，浅蓝色 911 停在大厅旁。',
  },
]

export interface StudioJob {
  readonly id: string
  readonly name: string
  readonly description: string
  readonly stat: StatKey
  /** A negative cost is income. */
  readonly cost: number
  readonly progress: number
}

/** In the order of the workshop's job slots. */
export const JOBS: readonly StudioJob[] = [
  {
    id: 'draft',
    name: '打磨剧本',
    description: '整理分支并补齐试玩对白。',
    stat: 'writing',
    cost: 60,
    progress: 15,
  },
  {
    id: 'prototype',
    name: '调试原型',
    description: '把地图和事件接进同一条试玩路线。',
    stat: 'engineering',
    cost: 80,
    progress: 18,
  },
  {
    id: 'art-pass',
    name: '整理美术',
    description: '确定构图和配色，统一试玩画面。',
    stat: 'art',
    cost: 100,
    progress: 16,
  },
  {
    id: 'budget',
    name: '核对预算',
    description: '整理报价，腾出下一轮制作经费。',
    stat: 'budgeting',
    cost: -130,
    progress: 6,
  },
]

export const LAST_DAY = 8
export const DAILY_EVENTS = 2

/** The progress of a finished playtest build. */
export const PLAYTEST_TARGET = 100
/** The progress of a playable prototype. */
export const PROTOTYPE_TARGET = 60

/** The game variable that names the next destination. */
export const ROUTE_VARIABLE = '下一章节目的地'
/** The game variable with the name that the player gave the studio. */
export const STUDIO_NAME_VARIABLE = '工作室名称'

export const MAP_CHAPTER = '小镇地图'
export const EMPTY_VISITS_CHAPTER = '空场事件'
export const ENDING_CHAPTER = '试玩会'
