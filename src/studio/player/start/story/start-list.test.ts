import { createDeferred } from '@engine/base/deferred'
import { graphSourceCode } from '@engine/scripting/flow/schedule/graph-source-code'
import { ScheduleStrategyHost } from '@engine/scripting/flow/schedule/schedule-strategy-host'
import { block } from '@engine/testing/fixtures/blocks'
import { chapterNode, graphOf } from '@engine/testing/fixtures/graphs'
import { createStoryGame } from '@engine/testing/rigs/story-game'
import { SCHEDULE_STRATEGY_HOST_KEY } from '@engine/types/extension'
import type { OPNode } from '@engine/types/operation'
import type { PlayerManifest } from '@engine/types/project'
import { expect, test, vi } from 'vitest'
import { chapter, halt, step, storyProject } from '../../testing/story-project'
import { createScheduleRuntime, executeChapter } from './chapter-executor'
import { compileStartList } from './start-list'
import { preprocessingChapterIdOf } from './story-provider'

const ending = (id: string) => chapter(id, { main: [step(id), block('endChapter'), step('!')] })
const FLOW = { enabled: true, graph: graphOf('1', { 1: chapterNode('second', '2'), 2: chapterNode('first', 'end') }) }
const CHAPTERS = {
  a: ending('a'),
  empty: chapter('empty', { main: [] }),
  flow: chapter('flow', { first: [step('x')], second: [step('y')] }, FLOW),
  b: { ...ending('b'), fragmentFlow: { enabled: false } },
}
const schedule = (entryChapterIds: string[], scheduledChapterIds: string[]) => ({
  schedule: { id: 'days', entryChapterIds, scheduledChapterIds, strategy: { type: 'linear' } },
})

async function open(project: ReturnType<typeof storyProject>) {
  const game = createStoryGame()
  const returned: string[] = []
  const sources = { ...project, onChapterReturned: (id: string) => void returned.push(id) }
  const list = await compileStartList(project, (id) => (engine) => executeChapter(engine, sources, id))
  const runtime = createScheduleRuntime(game.engine, sources, preprocessingChapterIdOf(project.manifest))
  game.engine.registerExtension(SCHEDULE_STRATEGY_HOST_KEY, new ScheduleStrategyHost(game.engine, runtime))
  game.variables.setValue('trail', '')
  return { ...game, list, returned }
}

test.each<[string, Partial<PlayerManifest>, string, Record<string, number>]>([
  ['from the entry chapter on', { entryChapter: 'flow' }, 'yxb', { flow: 0, b: 1 }],
  ['from the first when the entry is unknown', { entryChapter: 'gone' }, 'ayxb', { a: 0, flow: 3, b: 4 }],
  ["in the schedule's order", schedule(['b', 'gone', 'a'], ['flow', 'gone', 'b']), 'bayxb', { b: 0, a: 3 }],
  ['by the schedule alone', schedule([], ['a']), 'a', {}],
  [
    'each after the preprocessing chapter',
    { ...schedule(['empty', 'b'], ['flow']), preprocessingChapterId: 'a' },
    'aabayx',
    { empty: 0, b: 1 },
  ],
])('chapters play %s', async (_, changes, trail, starts) => {
  const { engine, variables, list } = await open(storyProject(CHAPTERS, changes))
  await engine.run(list.nodes)
  expect(variables.getValue('trail')).toBe(trail)
  expect(list.hostChapters.map(({ id, startOpIndex }) => [id, startOpIndex])).toEqual(Object.entries(starts))
  expect(list.chapterRangeEnd).toBe(list.nodes.length - (changes.schedule ? 1 : 0))
})

test.each([undefined, 'preprocessing'])('a preprocessing chapter of role %s is no start chapter', async (role) => {
  const project = storyProject({ a: ending('a'), p: ending('p'), b: ending('b') }, { preprocessingChapterId: 'p' })
  Object.assign(project.manifest.chapters[1] ?? {}, { scheduleRole: role })
  const { engine, variables, list, returned } = await open(project)
  await engine.run(list.nodes)
  expect([variables.getValue('trail'), returned]).toEqual(['papb', ['p', 'p']])
})

const asking = (id: string) => chapter(id, { main: [halt(id)] })
const askingInFlow = (id: string) => ({
  ...asking(id),
  fragmentFlow: { enabled: true, graph: graphOf('1', { 1: chapterNode('main', 'end') }) },
})
const [a, b, b2, pre] = [asking('a'), askingInFlow('b'), askingInFlow('b2'), asking('pre')]

test.each([
  ['gave the chapter before it a flow', { a: askingInFlow('a'), b }, undefined, '?b'],
  ['put another before it', { a, b2, b }, undefined, '?b'],
  ['added a preprocessing chapter', { a, b, pre }, 'pre', '?b'],
  ['removed it', { a, b2 }, undefined, '?a'],
  ['took its flow away', { a, b: asking('b') }, undefined, '?a'],
])('after an update that %s, a save made in a chapter with a flow loads there or not at all', async (...update) => {
  const [, chapters, preprocessingChapterId, place] = update
  const original = await open(storyProject({ a, b }))
  await original.play(original.list.nodes)
  expect(await original.advance()).toBe('?b')

  const game = await open(storyProject(chapters, { preprocessingChapterId }))
  await game.play(game.list.nodes)
  await game.engine.reloadFromArchive(await original.save()).catch(() => {})
  expect(await game.waitsAt()).toBe(place)
})

test('a chapter that arrives after a stop is not played', async () => {
  const project = storyProject(CHAPTERS, schedule([], ['a']))
  const { engine, scripting, variables, list, returned } = await open(project)
  project.chapters.load = async () => {
    scripting.stop()
    return CHAPTERS.a
  }
  await engine.run(list.nodes)
  expect([variables.getValue('trail'), returned]).toEqual(['', []])
})

test('the opening can be had while later chapters are on their way, and one that is lost still fails the list', async () => {
  const project = storyProject({ a: ending('a'), b: ending('b') })
  const { load } = project.chapters
  const second = createDeferred()
  project.chapters.load = async (id) => {
    if (id === 'b') await second.promise
    return load(id)
  }
  project.manifest.chapters.push({ id: 'lost', name: '', file: '' })
  const opening = createDeferred<readonly OPNode[]>()
  const list = compileStartList(project, () => async () => {}, opening.resolve)
  expect(await opening.promise).toHaveLength(3)
  second.resolve()
  await expect(list).rejects.toThrow('No chapter lost')
})

test('a story without any operation, or with a chapter that cannot be had, does not start', async () => {
  await expect(open(storyProject({ empty: CHAPTERS.empty }))).rejects.toThrow(
    '没有可执行的 OP 节点(从章节 empty 开始所有章节都是空)',
  )
  await expect(open(storyProject(CHAPTERS, schedule(['gone'], ['lost'])))).rejects.toThrow('manifest.schedule 没有')
  const project = storyProject(CHAPTERS)
  project.manifest.chapters.push({ id: 'lost', name: '', file: '' })
  await expect(open(project)).rejects.toThrow('No chapter lost')
})

test('a game whose chapters are in a graph does not begin without the code that walks it', async () => {
  vi.spyOn(graphSourceCode, 'fetch').mockRejectedValueOnce(new Error('lost'))
  const { schedule: days } = schedule([], ['a'])
  const project = storyProject(CHAPTERS, { schedule: { ...days, strategy: { type: 'graph' }, graph: FLOW.graph } })
  await expect(open(project)).rejects.toThrow('lost')
})
