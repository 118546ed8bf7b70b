/*
 * Supplies the texts of the gallery order page in the language of the studio's interface. The
 * English table serves three ends: it is the dictionary for `en-US`, the source of the type that
 * the Chinese table must match, and the fallback for a locale without a table. Components and
 * `useSavedOrder` get the whole table from the hook and pick texts by key, so a text is added by
 * giving both tables the same new key.
 */
import { useStudioLocale } from '@qev-studio/studio-ui'

/**
 * Some keys are looked up by computed name, so a search for their use finds nothing: the page
 * reads `strings[kind]` for the tab labels `cg`, `music` and `fragment`, and `strings[reason]` for
 * the texts of issues. The browser tests find buttons by exact English text, such as `Use unlock
 * order`, so rewording one means changing the tests too.
 */
const galleryOrderStrings = {
  title: 'Gallery order',
  description:
    'Arrange each category from position 0. In-game entries keep these positions; locked entries reserve their slots.',
  cg: 'CG',
  music: 'Music',
  fragment: 'Fragments',
  loading: 'Waiting for project data…',
  sourceFailed: 'Gallery sources could not be read. Check the interface and source bindings.',
  noGallery: 'No gallery component',
  noGalleryHint: 'Add this type of gallery component to the interface bound to the Gallery system slot.',
  galleryComponent: 'Gallery component',
  noSources: 'No gallery source selected',
  noSourcesHint: 'Choose a global or save-slot source in the gallery component to arrange its entries.',
  cgEmptyTitle: 'No CG entries collected yet',
  cgEmptyHint:
    'Add an Add to gallery command to an enabled script, or enable automatic gallery collection for a scene. Entries will appear here automatically.',
  musicEmptyTitle: 'No music entries collected yet',
  musicEmptyHint:
    'Add an Add music to gallery command to an enabled script, or enable automatic gallery collection for background music. Entries will appear here automatically.',
  fragmentEmptyTitle: 'No fragment entries collected yet',
  fragmentEmptyHint:
    'Add an Add fragment to gallery command to an enabled script and choose a fragment to replay. It will appear here automatically.',
  sourceEmptyHint:
    'This source has no entries available to arrange yet. Runtime-only entries cannot be arranged in advance.',
  configured: 'Custom order saved; changes apply automatically.',
  mode: 'No saved order: showing script order. Apply it or move an entry to save.',
  sourceMode: 'No saved order: showing source order. Move an entry or apply the order to save.',
  drag: 'Drag to reorder',
  dragHint:
    'Drag a cover onto another card to move it to that position. With the cover focused, Alt + arrow keys move it one position.',
  search: 'Search title or source',
  script: 'Apply script order',
  sourceOrder: 'Apply source order',
  reset: 'Use unlock order',
  empty: 'No matching gallery entries',
  searchHint: 'Try another title or source, or clear the search to show all entries in this category.',
  clearSearch: 'Clear search',
  noCover: 'No cover',
  position: 'Position',
  move: 'Move',
  invalidPosition: 'Enter a whole number within the displayed position range.',
  failed: 'Could not save the order',
  sources: 'Sources',
  album: 'Album',
  single: 'Single scene',
  automatic: 'Automatic',
  explicit: 'Gallery command',
  missing: 'No source found in enabled scripts; saved order retained.',
  issues: 'Entries requiring attention',
  dynamic: 'A variable determines the entry; its runtime value cannot be collected statically.',
  invalid: 'Missing or invalid gallery parameters.',
  custom: 'Uses a custom gallery method; it is not part of the default shell.',
}

/**
 * Without `as const` on the table, its values have the type `string`. That lets a translation
 * differ in wording while its keys stay fixed.
 */
export type GalleryOrderStrings = Readonly<typeof galleryOrderStrings>

/**
 * The annotation makes the compiler reject a missing or misspelled key, so a gap in the
 * translation cannot show up as `undefined` on the page.
 */
const CHINESE_STRINGS: GalleryOrderStrings = {
  title: '鉴赏顺序',
  description: '从 0 号位开始排列每一类条目。游戏中的条目保持这些位置，未解锁的条目会占住自己的位置。',
  cg: 'CG',
  music: '音乐',
  fragment: '片段',
  loading: '正在等待项目数据…',
  sourceFailed: '无法读取鉴赏数据源，请检查界面和数据源绑定。',
  noGallery: '没有鉴赏组件',
  noGalleryHint: '请在绑定到鉴赏系统槽位的界面中添加这一类鉴赏组件。',
  galleryComponent: '鉴赏组件',
  noSources: '未选择鉴赏数据源',
  noSourcesHint: '请在鉴赏组件中选择全局或存档数据源，再排列其中的条目。',
  cgEmptyTitle: '还没有收集到 CG 条目',
  cgEmptyHint: '请在已启用的剧本中添加“加入鉴赏”指令，或为场景开启自动加入鉴赏，条目会自动出现在这里。',
  musicEmptyTitle: '还没有收集到音乐条目',
  musicEmptyHint: '请在已启用的剧本中添加“加入音乐鉴赏”指令，或为背景音乐开启自动加入鉴赏，条目会自动出现在这里。',
  fragmentEmptyTitle: '还没有收集到片段条目',
  fragmentEmptyHint: '请在已启用的剧本中添加“加入片段鉴赏”指令并选择要重放的片段，它会自动出现在这里。',
  sourceEmptyHint: '这个数据源还没有可以排列的条目。只在运行时产生的条目无法提前排列。',
  configured: '已保存自定义顺序，修改会自动生效。',
  mode: '尚未保存顺序，当前为剧本顺序。应用该顺序或移动条目即可保存。',
  sourceMode: '尚未保存顺序，当前为数据源顺序。移动条目或应用该顺序即可保存。',
  drag: '拖动排序',
  dragHint: '把封面拖到另一张卡片上，即可移到它的位置。选中封面后按 Alt + 方向键可移动一位。',
  search: '搜索标题或来源',
  script: '应用剧本顺序',
  sourceOrder: '应用数据源顺序',
  reset: '使用解锁顺序',
  empty: '没有匹配的鉴赏条目',
  searchHint: '请换一个标题或来源，或清除搜索以显示这一类的全部条目。',
  clearSearch: '清除搜索',
  noCover: '没有封面',
  position: '位置',
  move: '移动',
  invalidPosition: '请输入所示范围内的整数。',
  failed: '无法保存顺序',
  sources: '来源',
  album: '图集',
  single: '单个场景',
  automatic: '自动',
  explicit: '鉴赏指令',
  missing: '已启用的剧本中没有它的来源，已保存的顺序仍然保留。',
  issues: '需要注意的条目',
  dynamic: '条目由变量决定，无法提前得知它运行时的值。',
  invalid: '鉴赏参数缺失或无效。',
  custom: '使用了自定义鉴赏方法，不属于默认游戏壳。',
}

/** By the locale code of the studio's interface. */
const DICTIONARIES = new Map([
  ['en-US', galleryOrderStrings],
  ['zh-CN', CHINESE_STRINGS],
])

/**
 * Reads the locale through a studio hook, so it has to follow the rules of hooks: call it at the
 * top level of a component or of another hook.
 */
export function useGalleryOrderStrings(): GalleryOrderStrings {
  // The code must match in full: `zh-CN` gives Chinese, while `zh` or `zh-TW` gets English.
  return DICTIONARIES.get(useStudioLocale()) ?? galleryOrderStrings
}
