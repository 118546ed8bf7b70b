/*
 * Fills the handbook screen, which shows the day's figures beside the profile of a chosen heroine
 * and lets the player learn that heroine's skill. The schedule is fetched through `schedule()` at
 * each redraw, so no copy of it goes stale between presses. Choosing a heroine redraws the profile
 * alone. Learning calls `study`, which has to put the new schedule in place before it returns,
 * because records and profile are redrawn from `schedule()` right after.
 */
import type { EngineSDKContext, VisualUIHandle } from '@qev-studio/sdk'
import type { TownRole } from '../data/records'
import type { DaySchedule, RoleSkill } from '../schedule/records'
import { signed } from '../schedule/results'
import { HEROINES, type Heroine, LAST_DAY, PLAYTEST_TARGET, STAT_KEYS, STAT_NAMES } from '../schedule/tables'
import { 查询研习状态 } from '../schedule/workshop'
import { twoDigits } from './day-turn'
import { 可视化界面 } from './documents'
import { closeOnClick, limitPercent, onClick, RED, setHidden, 写文字, 写进度条 } from './elements'
import { 写行动点 } from './header'
import { 等待可视化界面 } from './modal'

const UNSELECTED_TAB = '#161416'
const NO_PROFILE = '档案未配置'
/** Keeps the element's line, which an empty text would not. */
const BLANK = ' '

interface Ledger {
  schedule(): DaySchedule
  roles: readonly TownRole[]
  study(heroineId: string, skill: RoleSkill): void
}

/** The day's records, and the heroines with the skill that each can teach. */
export function 显示制作手册(context: EngineSDKContext, ledger: Ledger): Promise<void> {
  return 等待可视化界面(context, 可视化界面.制作手册, (document) => bindLedger(document, ledger), {
    closeOnContextMenu: true,
  })
}

function bindLedger(document: VisualUIHandle, { schedule, roles, study }: Ledger): void {
  // A heroine may have no role. The result is then undefined, and the callers fall back to the
  // table's name and to placeholder texts.
  const roleOf = ({ id }: Heroine) => roles.find((role) => role.id === id)
  const nameOf = (heroine: Heroine) => roleOf(heroine)?.名称 ?? heroine.name
  // Prefers the first heroine who has a role, so that the screen opens on a filled profile where
  // there is one.
  let selected = HEROINES.find(roleOf) ?? HEROINES[0]

  const refreshProfile = () => {
    for (const { id } of HEROINES) {
      const isSelected = id === selected?.id
      写文字(document, `bond-${id}`, `好感 ${affectionOf(schedule(), id)}`)
      setHidden(document, `selected-${id}`, !isSelected)
      document.get(`select-${id}`)?.setStyle({ fill: isSelected ? RED : UNSELECTED_TAB })
    }
    if (!selected) return
    const role = roleOf(selected)
    写文字(document, 'detail-name', nameOf(selected))
    // `||` and not `??`, because an empty type or description needs the placeholder as well.
    写文字(document, 'detail-role', role?.档案.类型 || NO_PROFILE)
    写文字(document, 'detail-profile', role?.档案.简介 || '暂无人物简介。')
    writeSkill(document, { schedule: schedule(), heroineId: selected.id, skill: role?.档案.技能 })
  }

  for (const heroine of HEROINES) {
    const { id } = heroine
    const profile = roleOf(heroine)?.档案
    // Cuts the leading folder off: `assets/makoto.png` becomes `makoto.png`. A path without that
    // prefix passes unchanged.
    if (profile?.立绘) document.get(`portrait-${id}`)?.setProps({ asset: profile.立绘.replace(/^assets\//, '') })
    写文字(document, `role-${id}`, profile?.类型 || NO_PROFILE)
    写文字(document, `select-${id}`, nameOf(heroine))
    for (const part of ['select', 'portrait']) {
      onClick(document, `${part}-${id}`, () => {
        selected = heroine
        refreshProfile()
      })
    }
  }
  onClick(document, 'learn', () => {
    // Looked up at the press, since the selection may have changed after the binding.
    const skill = selected && roleOf(selected)?.档案.技能
    if (!selected || !skill) return
    study(selected.id, skill)
    writeRecords(document, schedule())
    refreshProfile()
  })
  closeOnClick(document, 'back')
  writeRecords(document, schedule())
  refreshProfile()
}

const affectionOf = ({ affection }: DaySchedule, heroineId: string) => affection[heroineId] ?? 0

function writeRecords(document: VisualUIHandle, schedule: DaySchedule): void {
  const { day, progress, budget, results, stats } = schedule
  写文字(document, 'ledger-day', `第 ${twoDigits(day)} / ${LAST_DAY} 天`)
  写文字(document, 'ledger-progress', `${progress} / ${PLAYTEST_TARGET}`)
  // Progress goes in as a percentage as it stands, which agrees with the label above while the
  // target is 100.
  写进度条(document, 'ledger-progress-fill', limitPercent(progress))
  写行动点(document, schedule)
  写文字(document, 'ledger-budget', `经费 ${budget}`)
  写文字(document, 'ledger-result-count', `${results.length} 条`)
  setHidden(document, 'results', results.length === 0)
  setHidden(document, 'ledger-empty', results.length > 0)
  for (const key of STAT_KEYS) 写文字(document, `ledger-stat-${key}`, String(stats[key]))
}

interface SkillOffer {
  schedule: DaySchedule
  heroineId: string
  skill: RoleSkill | undefined
}

function writeSkill(document: VisualUIHandle, { schedule, heroineId, skill }: SkillOffer): void {
  const affection = affectionOf(schedule, heroineId)
  const threshold = skill?.好感门槛 ?? 0
  const state = 查询研习状态(schedule, heroineId, skill)
  // A state without an entry here is shown by its own name. At affection 4 and threshold 6 the
  // first text says that 2 points are lacking.
  const stateTexts: Partial<Record<typeof state, string>> = {
    好感不足: `还差 ${threshold - affection} 点好感`,
    已研习: '已掌握',
  }
  写文字(document, 'detail-bond', String(affection))
  写文字(document, 'detail-threshold', skill ? `研习门槛 ${threshold}` : '')
  setHidden(document, 'bond-track', !skill)
  写进度条(document, 'bond-fill', skill ? bondPercent(affection, threshold) : 0)
  写文字(document, 'detail-skill', skill?.名称 ?? '暂无可学技能')
  写文字(document, 'detail-reward', skill ? describeReward(skill) : BLANK)
  写文字(document, 'learn-state', stateTexts[state] ?? state)
  setHidden(document, 'learn-state', !skill || state === '可研习')
  setHidden(document, 'learn-state-bg', !skill)
  setHidden(document, 'learn', state !== '可研习')
}

/**
 * A threshold of 0 counts as reached and stays out of the division, where 0 / 0 would give NaN.
 * Affection 3 of 6 comes to 50.
 */
const bondPercent = (affection: number, threshold: number) =>
  threshold === 0 ? 100 : limitPercent((affection / threshold) * 100)

/**
 * Leaves out gains of zero. A skill that raises neither ability nor progress still gets a text,
 * which says that it is recorded as learned.
 */
function describeReward({ 能力项: stat, 能力奖励: statGain, 进度奖励: progress }: RoleSkill): string {
  const rewards = [
    ...(statGain === 0 ? [] : [`${STAT_NAMES[stat]} ${signed(statGain)}`]),
    ...(progress === 0 ? [] : [`制作进度 ${signed(progress)}`]),
  ]
  return rewards.join('\u3000·\u3000') || '记入已学技能'
}
