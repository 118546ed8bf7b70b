/*
 * Turns a finished schedule into the report on the playtest: a verdict from progress, advice that
 * follows from the verdict, a title, and the heroines with the highest affection. The title looks
 * at stats first and falls back on progress, so its checks depend on their order.
 */
import { amountOf } from './amounts'
import type { DaySchedule, PlaytestReport, PlaytestTitle, Verdict } from './records'
import { HEROINES, PLAYTEST_TARGET, PROTOTYPE_TARGET, STAT_KEYS, STAT_NAMES, type StatKey } from './tables'

/** The least value that every stat of a balanced title reaches, and the widest spread between them. */
const 全能门槛 = 8
const 全能分差 = 5
/** The least value of a specialist's top stat, and its least lead over the second. */
const 专精门槛 = 12
const 专精领先 = 3

const 能力称号: Readonly<Record<StatKey, string>> = {
  writing: '故事编织师',
  engineering: '原型调校师',
  art: '画面造梦师',
  budgeting: '预算魔术师',
}

const 下一版建议: Readonly<Record<Verdict, string>> = {
  试玩版完成: '把现场反馈排个优先级，带进下一轮打磨。',
  可玩的原型: '先补齐一条从开场到结尾的试玩路线。',
  制作手记: '先缩小范围，做完最想让玩家体验的那一幕。',
}

export function getVerdict(progress: number): Verdict {
  // Both targets are inclusive, and the higher one has to be tested first.
  if (progress >= PLAYTEST_TARGET) return '试玩版完成'
  return progress >= PROTOTYPE_TARGET ? '可玩的原型' : '制作手记'
}

export function 生成试玩评测(schedule: DaySchedule): PlaytestReport {
  const { progress, budget, stats } = schedule
  const 评价 = getVerdict(progress)
  return {
    进度: progress,
    经费: budget,
    评价,
    下一版: 下一版建议[评价],
    能力: STAT_KEYS.map((key) => ({ 标识: key, 名称: STAT_NAMES[key], 数值: stats[key] })),
    称号: titleOf(schedule),
    最高好感: closestHeroines(schedule),
  }
}

function titleOf({ stats, progress }: DaySchedule): PlaytestTitle {
  // On a tie the stat that comes earlier in `STAT_KEYS` stays on top.
  const best = STAT_KEYS.reduce((top, key) => (stats[key] > stats[top] ? key : top))
  const others = STAT_KEYS.filter((key) => key !== best).map((key) => stats[key])
  // `best` is at least as high as the others, so their minimum is the lowest of all four.
  const lowest = Math.min(...others)
  const lead = stats[best] - Math.max(...others)
  // Balance wins over specialism: 12, 9, 8, 8 has a spread of 4 and ends here, although its lead
  // of 3 would also make a specialist.
  if (lowest >= 全能门槛 && stats[best] - lowest <= 全能分差) {
    return { 名称: '全能制作人', 理由: `四项能力均达 ${全能门槛} 点，发展均衡。`, 类型: 'balanced' }
  }
  // 12, 9, 5, 5 is too uneven for balance but leads by 3 and passes. With 12, 10, 5, 5 the lead is
  // 2, and progress decides.
  if (stats[best] >= 专精门槛 && lead >= 专精领先) {
    const 理由 = `${STAT_NAMES[best]}达到 ${stats[best]} 点，\n在四项能力中明显领先。`
    return { 名称: 能力称号[best], 理由, 类型: 'specialist' }
  }
  if (progress >= PLAYTEST_TARGET) {
    return { 名称: '交付派制作人', 理由: '如期做完试玩版，\n把作品带到了展台。', 类型: 'delivery' }
  }
  if (progress >= PROTOTYPE_TARGET) {
    return { 名称: '原型开拓者', 理由: '让玩家亲手玩到了原型。', 类型: 'prototype' }
  }
  return { 名称: '小镇见习制作人', 理由: '第一份制作手记，在小镇亮相。', 类型: 'rookie' }
}

function closestHeroines({ affection }: DaySchedule): PlaytestReport['最高好感'] {
  const 数值 = Math.max(...HEROINES.map(({ id }) => amountOf(affection, id)))
  // Without this, a game with no affection would list every heroine as tied at 0.
  if (数值 <= 0) return undefined
  // Ties are all named: 4, 4 and 1 give the value 4 with two names.
  return { 数值, 名单: HEROINES.filter(({ id }) => amountOf(affection, id) === 数值).map(({ name }) => name) }
}
