import { createDeferred } from '@engine/base/deferred'
import { block } from '@engine/testing/fixtures/blocks'
import { muteConsole } from '@engine/testing/probes/console'
import { act, createStoryGame, line } from '@engine/testing/rigs/story-game'
import { SAVED_STORY_KEY } from '@engine/types/engine'
import { expect, test, vi } from 'vitest'
import { chapter, halt, step, storyProject } from '../../testing/story-project'
import { executeChapter } from './chapter-executor'
import { createRuntimeFragmentFlowHost } from './fragment-flow-host'
import { createSavedStory } from './saved-story'
import { createPlayerStoryProvider } from './story-provider'

const project = storyProject(
  {
    one: chapter('one-inside', { twice: [step('1')], blank: [block('comment')] }),
    two: chapter('two-inside', {
      twice: [step('2')],
      cellar: [step('c'), halt('stairs'), step('d'), halt('door'), block('endChapter'), step('!')],
      memory: [step('m'), block('returnToEntry'), step('!')],
      ending: [step('e'), block('endChapter'), step('!')],
    }),
    setup: chapter('setup', { hidden: [step('!')] }),
  },
  {
    chapters: [
      { id: 'one', name: 'One', file: '', sourceId: 'first' },
      { id: 'two', name: 'Two', file: '' },
      { id: 'setup', name: 'Setup', file: '', scheduleRole: 'preprocessing' },
    ],
  },
)

function open() {
  const game = createStoryGame()
  const sources = {
    ...project,
    engine: game.engine,
    story: createPlayerStoryProvider(project.manifest, project.chapters),
  }
  game.engine.registerExtension(SAVED_STORY_KEY, createSavedStory(project))
  game.variables.setValue('trail', '')
  return { ...game, host: createRuntimeFragmentFlowHost(sources), trail: () => game.variables.getValue('trail') }
}

test.each([
  [' twice ', 'first', '1'],
  ['twice', 'one', '1'],
  ['twice', 'two-inside', '2'],
  ['ending', 'two', 'e'],
])('"%s" is found in the chapter called %s, and returns', async (fragmentId, chapterId, trail) => {
  const game = open()
  expect(await game.play([act(() => game.host.callFragment(fragmentId, { chapterId })), line('after')])).toBe('after')
  expect(game.trail()).toBe(trail)
})

test.each([
  [' ', undefined, 'Fragment id 不能为空'],
  ['twice', undefined, 'Fragment id "twice" 命中 2 处，请传 chapterId 消除歧义'],
  ['hidden', undefined, '项目中不存在 Fragment: hidden'],
  ['hidden', 'setup', '章节不存在: setup'],
  ['cellar', 'first', '章节 first 中不存在 Fragment: cellar'],
  ['blank', undefined, 'Fragment "blank" 没有可执行内容（章节 one-inside）'],
])('"%s" in %s is refused', async (fragmentId, chapterId, message) => {
  await expect(open().host.callFragment(fragmentId, { chapterId })).rejects.toThrow(message)
})

test.each([
  ['cellar', 'two', true],
  ['cellar', 'two-inside', true],
  ['twice', 'first', true],
  ['hidden', 'setup', true],
  ['cellar', undefined, true],
  ['cellar', 'one', false],
  ['cellar', 'nowhere', false],
])('a save finds "%s" in %s: %s', async (fragmentId, chapterId, isThere) => {
  const prepared = createSavedStory(project).prepareFragment({ fragmentId, chapterId })
  if (isThere) expect(await prepared).not.toEqual([])
  else await expect(prepared).rejects.toThrow(`存档所在的片段已不在项目中: ${fragmentId}`)
})

test('a save names the fragment by its own id, whatever stood around the one it was called by', async () => {
  const game = open()
  await game.play([act(() => game.host.callFragment(' cellar '))])
  expect(game.scripting.snapshotRuntimeFrames()).toMatchObject([{ fragmentId: 'cellar' }])
})

test('a fragment that is found after a stop is not played', async () => {
  const game = open()
  const callAndStop = () => Promise.all([game.host.callFragment('cellar'), game.scripting.stop()])
  await game.engine.run([act(async () => void (await callAndStop()))])
  expect(game.trail()).toBe('')
})

test.each([
  ['return to its entry', 'memory', 'm'],
  ['go on with the next chapter', 'ending', 'e'],
])('a gallery replay ends where the story would %s', async (_, fragmentId, trail) => {
  const game = open()
  const replay = await game.host.prepareGalleryReplay(fragmentId)
  expect(await game.play([act(() => replay.execute(game.scripting.getRunSignal())), line('after')])).toBe('after')
  expect(game.trail()).toBe(trail)
})

test('of several quick jumps only the newest takes effect, and only its failure is logged', async () => {
  const errors = muteConsole('error')
  const game = open()
  await game.play([line('start')])
  game.host.unsafeGoToFragment('nowhere')
  game.host.unsafeGoToFragment('twice', { chapterId: 'one' })
  game.host.unsafeGoToFragment('cellar')
  await expect.poll(game.waitsAt).toBe('?stairs')
  expect([game.trail(), errors.mock.calls.length]).toEqual(['c', 0])

  game.host.unsafeGoToFragment('nowhere')
  await expect.poll(() => errors.mock.calls.length).toBe(1)
  expect(await game.waitsAt()).toBe('?stairs')
})

test('a save made after a jump loads in a fresh engine, and the end of the chapter ends the run', async () => {
  const game = open()
  await game.play([line('start')])
  game.host.unsafeGoToFragment('cellar')
  await expect.poll(game.waitsAt).toBe('?stairs')
  await game.advance()
  const save = await game.save()

  const fresh = open()
  await fresh.play([line('start')])
  expect(await fresh.engine.reloadFromArchive(save)).toBe(true)
  expect([await fresh.waitsAt(), fresh.trail()]).toEqual(['?door', 'cd'])
  await fresh.advance()
  await expect.poll(() => fresh.scripting.isRunning()).toBe(false)
  expect(fresh.trail()).toBe('cd')
})

/** Holds every chapter back until the returned function is called. */
function delayChapters(): () => void {
  const { promise, resolve } = createDeferred()
  const load = project.chapters.load.bind(project.chapters)
  vi.spyOn(project.chapters, 'load').mockImplementation((id) => promise.then(() => load(id)))
  return resolve
}

test('a slow jump gives way to a game that was loaded meanwhile', async () => {
  const game = open()
  await game.play([line('saved')])
  const deliver = delayChapters()
  game.host.unsafeGoToFragment('cellar')
  await game.engine.reloadFromArchive(await game.save())
  deliver()
  await game.waitsAt()
  expect([await game.waitsAt(), game.trail()]).toEqual(['saved', ''])
})

test('a node that fails after a jump fails the game', async () => {
  const game = open()
  const failed = vi.fn()
  game.engine.on('run_failed', failed)
  vi.spyOn(game.variables, 'setValue').mockImplementation(() => {
    throw new Error('broken')
  })
  game.host.unsafeGoToFragment('cellar')
  await expect.poll(() => failed).toHaveBeenCalledWith(new Error('broken'))
})

test.each(['call', 'chapter'])('a stop ends the wait for a %s that is still loading', async (kind) => {
  const game = open()
  delayChapters()
  const sources = { ...project, onChapterReturned() {} }
  await game.play([
    act((engine) => (kind === 'call' ? game.host.callFragment('cellar') : executeChapter(engine, sources, 'two'))),
  ])
  game.scripting.stop()
  await expect.poll(() => game.scripting.isRunning()).toBe(false)
})
