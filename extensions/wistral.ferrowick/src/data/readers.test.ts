/*
 * Checks the readers that turn project data into items, roles and empty visits. Each case feeds
 * townProject a mix of usable and unusable entries and compares what is left, so the expected
 * lists also fix the order of results, the defaults and which of two rival entries wins.
 */
import { expect, test } from 'vitest'
import { 读取空场事件 } from './empty-visits'
import { 默认物品图标 } from './item-icon'
import { 读取物品 } from './items'
import { 读取出场角色 } from './roles'
import { talk, townProject } from './testing/town-project'

test('items are known by their key or else their row, and the first row of an id wins', async () => {
  // Texts are trimmed, and a blank key gives way to the row id. row-3 repeats beans, row-4 has a
  // blank name and row-5 uses the name of an inherited object member, so these three are dropped.
  // The budget '9' is text and reads as 0.
  const items = await 读取物品(
    townProject({
      collections: {
        items: [
          {
            id: 'row-1',
            name: ' 咖啡豆 ',
            key: ' beans ',
            rarity: '稀有',
            icon: 'beans.png',
            art: 2,
            writing: -1,
            budget: '9',
          },
          { id: 'row-2', name: '明信片', key: ' ', progress: 4 },
          { id: 'row-3', name: '另一袋', key: 'beans' },
          { id: 'row-4', name: ' ' },
          { id: 'row-5', name: '构造器', key: 'constructor' },
        ],
      },
    }),
  )
  expect([...items.values()]).toEqual([
    {
      id: 'beans',
      名称: '咖啡豆',
      等级: '稀有',
      图标: 'project:beans.png',
      效果: { stats: { writing: -1, art: 2 }, budget: 0, progress: 0 },
    },
    { id: 'row-2', 名称: '明信片', 等级: '普通', 图标: 默认物品图标, 效果: { stats: {}, budget: 0, progress: 4 } },
  ])
})

test('each heroine and each character has one role', async () => {
  // r2 repeats a heroine and r3 a character, r4 has a key that does not match exactly, and r5
  // names an unknown character. A dropped row claims nothing, so r6 can still cast mafuyu as c2.
  const roles = await 读取出场角色(
    townProject({
      characters: { c1: '小真', c2: '小冬', c3: '小惠' },
      collections: {
        roles: [
          {
            id: 'r1',
            key: 'makoto',
            character: ' c1 ',
            stat: 'writing',
            places: '栗窗、archive；无此地',
            skillName: '校对',
            skillBond: 3.7,
            skillStatGain: 2,
          },
          { id: 'r2', key: 'makoto', character: 'c2' },
          { id: 'r3', key: 'ena', character: 'c1' },
          { id: 'r4', key: ' ena ', character: 'c3' },
          { id: 'r5', key: 'mafuyu', character: 'nobody' },
          { id: 'r6', key: 'mafuyu', character: 'c2', places: '无此地', icon: 'mafuyu.png', skillName: '素描' },
        ],
      },
    }),
  )
  // Places follow the order of LOCATIONS, and unknown names are ignored; a text of unknown names
  // alone gives an empty list, not every place. skillBond 3.7 is floored to 3.
  expect(roles).toEqual([
    {
      id: 'makoto',
      名称: '小真',
      角色ID: 'c1',
      擅长: 'writing',
      头像: 'package:assets/makoto.png',
      启用: true,
      隔天换地点: true,
      地点: ['archive', 'coffee'],
      档案: {
        类型: '',
        简介: '',
        立绘: '',
        技能: { 名称: '校对', 好感门槛: 3, 能力项: 'writing', 能力奖励: 2, 进度奖励: 0 },
      },
    },
    expect.objectContaining({ id: 'mafuyu', 地点: [], 头像: 'project:mafuyu.png' }),
  ])
  expect(roles[1]?.档案.技能, 'a skill needs a stat').toBeUndefined()
})

test('empty visits come from their own chapter, or else from the map chapter', async () => {
  const silent = { id: 'silent', name: '空场 · 旧书馆', blocks: [] }
  // books-too is no visit, because only ' · ' may follow the place name.
  const map = {
    id: 'map-file',
    name: '小镇地图',
    fragments: [
      talk('window', [], '空场 · 栗窗'),
      talk('books', [], '空场 · 旧书馆'),
      talk('books-2', [], '空场 · 旧书馆 · 2'),
      talk('books-too', [], '空场 · 旧书馆二楼'),
      silent,
    ],
  }
  const visits = { id: 'visits-file', name: '空场事件', fragments: [talk('market', [], '空场 · 商业街')] }
  const found = async (chapters: Parameters<typeof townProject>[0]['chapters']) =>
    (await 读取空场事件(townProject({ chapters }))).map(({ location, story }) => [
      location,
      story?.chapterId,
      story?.fragmentId,
    ])
  // The chapter id is the listed one, map, and not map-file from the file. LOCATIONS decides the
  // order, so window comes last.
  const inMap = [
    ['archive', 'map', 'books'],
    ['archive', 'map', 'books-2'],
    ['coffee', 'map', 'window'],
  ]
  expect(await found({ map, visits })).toEqual([['market', 'visits', 'market']])
  expect(await found({ map, visits: { ...visits, disabled: true } })).toEqual(inMap)
  expect(await found({ map, visits: { ...visits, fragments: [silent] } })).toEqual(inMap)
  // JSON.parse returns any, which lets a chapter without fragments past the type check.
  const fileWithoutFragments = JSON.parse('{ "id": "visits-file", "name": "空场事件" }')
  expect(await found({ map, visits: fileWithoutFragments })).toEqual(inMap)
})
