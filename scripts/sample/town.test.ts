import { existsSync, readFileSync } from 'node:fs'
import type { ChapterDocument } from '@engine/types/chapter'
import type { PlayerManifest } from '@engine/types/project'
import { expect, test } from 'vitest'
import { 读取空场事件 } from '../../extensions/wistral.ferrowick/src/data/empty-visits'
import { 读取事件日程 } from '../../extensions/wistral.ferrowick/src/data/event-schedule'
import { 读取物品 } from '../../extensions/wistral.ferrowick/src/data/items'
import { townProject } from '../../extensions/wistral.ferrowick/src/data/testing/town-project'
import { LOCATIONS } from '../../extensions/wistral.ferrowick/src/schedule/tables'

const ASSETS = new URL('../../samples/town/assets/', import.meta.url)
const read = (file: string) => readFileSync(new URL(file, ASSETS), 'utf8')
const manifest: PlayerManifest = JSON.parse(read('manifest.json'))
const meta = JSON.parse(read('meta.json'))
const { collections } = meta.projectDatabase
const chapters: Record<string, ChapterDocument> = Object.fromEntries(
  manifest.chapters.map(({ id, file }) => [id, JSON.parse(read(file))]),
)
const names: Record<string, string> = Object.fromEntries(
  meta.characters.characters.map(({ id, name }: { id: string; name: string }) => [id, name]),
)
const project = townProject({
  collections: {
    items: collections['town-items'].documents,
    roles: collections['town-roles'].documents,
    events: collections['town-events'].documents,
  },
  characters: names,
  chapters,
})

test.each([0, 42, 4294967295])(
  'with seed %d, the sample has two events with somebody to meet on each day',
  async (seed) => {
    const days = await 读取事件日程(project, seed)
    expect(days.map((events) => events.length)).toEqual(Array(8).fill(2))
    expect(days.flat().filter(({ story }) => !story?.cast.length)).toEqual([])
  },
)

test('every place of the sample can be visited when nothing happens there', async () => {
  const places = (await 读取空场事件(project)).map(({ location }) => location)
  expect([...new Set(places)].sort()).toEqual(LOCATIONS.map(({ id }) => id).sort())
})

test('the sample has every item that its events give, and every file that its records name', async () => {
  const items = await 读取物品(project)
  const given = JSON.stringify(chapters).matchAll(/物品标识\\*":\\*"([^"\\]+)/g)
  expect([...given].map(([, id = '']) => id).filter((id) => !items.has(id))).toEqual([])

  const files = JSON.stringify([meta, chapters]).match(/(?:images|bgm)\/[\w/-]+\.\w+/g) ?? []
  expect(files.length).toBeGreaterThan(0)
  expect(files.filter((file) => !existsSync(new URL(file, ASSETS)))).toEqual([])
})

test('the last chapter ends on the title, because an empty stage has nothing to go on with', () => {
  const blocks = chapters['playtest-day']?.fragments.flatMap((fragment) => fragment.blocks)
  expect(blocks?.at(-1)?.type).toBe('returnToEntry')
})
