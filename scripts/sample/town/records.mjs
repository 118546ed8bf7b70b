// The tables that the game reads: items, heroines, and which event may happen where and when.
import { readFileSync } from 'node:fs'
import { ITEMS } from './items.mjs'
import { EXTENSION_ID } from './story/calls.mjs'
import { EVENTS, events } from './story/events.mjs'

const MANIFEST = new URL(`../../../extensions/${EXTENSION_ID}/extension.json`, import.meta.url)

export const itemFile = (id = '') => `images/items/${id}.webp`
export const ledgerFile = (id = '') => `images/${id}/ledger.webp`

const items = Object.entries(ITEMS).map(([key, { name, rarity, effects }]) => ({
  name,
  key,
  rarity,
  icon: itemFile(key),
  ...effects,
}))

/** @type {Record<string, { name: string, stat: string, places: string, roleType: string, profile: string, skillName: string, skillBond: number, skillStatGain: number, skillProgress: number }>} */
export const ROLES = {
  makoto: {
    name: '真琴',
    stat: 'writing',
    places: '旧书馆、栗窗、河岸步道',
    roleType: '编剧',
    profile: '把别人的话记在餐巾纸上，把餐巾纸记在另一张餐巾纸上。相信每个故事都还差一页。',
    skillName: '偷听的艺术',
    skillBond: 6,
    skillStatGain: 3,
    skillProgress: 3,
  },
  mafuyu: {
    name: '真冬',
    stat: 'art',
    places: '美术教室、河岸步道、商业街',
    roleType: '美术',
    profile: '给每一种蓝都起了名字，常常忘了自己午饭吃了没有。贝雷帽里藏着一块橡皮。',
    skillName: '替颜色起名',
    skillBond: 7,
    skillStatGain: 3,
    skillProgress: 3,
  },
  ena: {
    name: '惠娜',
    stat: 'budgeting',
    places: '商业街、旧书馆、栗窗、岚渡科技',
    roleType: '制作管理',
    profile: '眨一下眼睛，报价就会低十块。预算表的最后一行永远写着“万一呢”。',
    skillName: '会讲价的叹气',
    skillBond: 7,
    skillStatGain: 4,
    skillProgress: 2,
  },
  kagenui: {
    name: '影缝',
    stat: 'engineering',
    places: '模型展馆、栗窗、岚渡科技',
    roleType: '程序',
    profile: '耳机的线是断的。住在桌子底下的时间比桌子上面长，在那儿养了一只谁也没见过的猫。',
    skillName: '桌子底下的灵感',
    skillBond: 8,
    skillStatGain: 4,
    skillProgress: 4,
  },
  yiye: {
    name: '一叶',
    stat: 'engineering',
    places: '岚渡科技、模型展馆、河岸步道',
    roleType: '测试',
    profile: '相信手比嘴诚实。凡是写着“请勿按下”的东西，她都按过，而且写了报告。',
    skillName: '把错误变成功能',
    skillBond: 6,
    skillStatGain: 3,
    skillProgress: 4,
  },
}

const roles = Object.entries(ROLES).map(([key, role]) => ({
  ...role,
  key,
  character: key,
  enabled: true,
  moveDaily: true,
  portrait: ledgerFile(key),
}))

const rules = EVENTS.map(({ fragment: { id, name }, ...when }) => ({
  name,
  ...when,
  fragment: { chapterId: events.id, fragmentId: id },
  enabled: true,
  priority: 0,
  weight: 1,
}))

const DOCUMENTS = { items, roles, events: rules }

/** What the studio would have made from the extension's templates. */
export function projectDatabase() {
  /** @type {import('@engine/types/extension').ExtensionManifest} */
  const { dataDependencies = {} } = JSON.parse(readFileSync(MANIFEST, 'utf8'))
  const tables = Object.entries(DOCUMENTS).map(([alias, rows]) => {
    const template = dataDependencies[alias]?.autoCreate
    const documents = rows.map((row, index) => ({ id: `${alias}-${index + 1}`, ...row }))
    return { alias, key: `town-${alias}`, collection: { ...template, documents } }
  })
  return {
    bindings: { [EXTENSION_ID]: Object.fromEntries(tables.map(({ alias, key }) => [alias, key])) },
    collections: Object.fromEntries(tables.map(({ key, collection }) => [key, collection])),
  }
}
