/*
 * Pins down the texts and chapter names that the player meets: the line of changes, the title and
 * verdict of the playtest report, and the chapter for a destination. Each case passes plain values
 * to one function and compares its answer.
 */
import { expect, test } from 'vitest'
import { chapterForDestination } from './chapters'
import { 生成试玩评测 } from './playtest'
import { formatChanges } from './results'
import { newGame } from './state'

const NOTHING = { stats: {}, budget: 0, progress: 0 }

// A stat change of 0 is printed but an affection change of 0 is not, and heroines follow the order
// of HEROINES, not that of the keys.
test.each([
  ['艺术修养 +3 · 经费 -100 · 进度 +16', { stats: { art: 3 }, budget: -100, progress: 16 }],
  ['剧本修养 0 · 技术能力 -2', { ...NOTHING, stats: { writing: 0, engineering: -2 } }],
  [
    '真琴好感 +1 · 一叶好感 -1 · 获得 咖啡豆 ×2',
    { ...NOTHING, affection: { yiye: -1, ena: 0, makoto: 1 }, 物品奖励: { beans: { 名称: '咖啡豆', 数量: 2 } } },
  ],
  ['获得 beans ×1', { ...NOTHING, 获得物品: 'beans' }],
  ['获得 咖啡豆 ×1', { ...NOTHING, 获得物品: 'beans', 物品名称: '咖啡豆' }],
  ['', NOTHING],
])('changes read "%s"', (text, changes) => expect(formatChanges(changes)).toBe(text))

// Several rows sit on a limit: one more point of budgeting changes the first title, and progress
// of 99 and 59 just misses the targets of 100 and 60.
test.each([
  [[8, 9, 8, 13], 100, '全能制作人', '试玩版完成'],
  [[8, 9, 8, 14], 100, '预算魔术师', '试玩版完成'],
  [[0, 12, 9, 0], 0, '原型调校师', '制作手记'],
  [[12, 12, 0, 0], 100, '交付派制作人', '试玩版完成'],
  [[11, 0, 0, 0], 99, '原型开拓者', '可玩的原型'],
  [[0, 0, 0, 0], 59, '小镇见习制作人', '制作手记'],
])(
  'stats %j and progress %i earn "%s"',
  ([writing = 0, engineering = 0, art = 0, budgeting = 0], progress, title, verdict) => {
    const stats = { writing, engineering, art, budgeting }
    expect(生成试玩评测({ ...newGame(1), stats, progress })).toMatchObject({ 称号: { 名称: title }, 评价: verdict })
  },
)

test('the report names everyone whose affection is highest', () => {
  expect(生成试玩评测(newGame(1)).最高好感).toBeUndefined()
  // yiye is written first but named last, since ties are listed in heroine order.
  const affection = { yiye: 4, ena: 3, mafuyu: 4 }
  expect(生成试玩评测({ ...newGame(1), affection }).最高好感).toEqual({ 数值: 4, 名单: ['真冬', '一叶'] })
})

test.each([
  [undefined, '小镇地图'],
  ['', '小镇地图'],
  ['map', '小镇地图'],
  ['coffee', '小镇地图'],
  ['studio', 'Tallowby 工作室'],
  ['ending', '试玩会'],
  ['done', undefined],
  ['constructor', undefined],
])('the destination %j leads to the chapter %j', (destination, chapter) =>
  expect(chapterForDestination(destination)).toBe(chapter),
)
