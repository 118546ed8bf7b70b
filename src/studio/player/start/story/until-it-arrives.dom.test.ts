import { expressionLanguage } from '@engine/scripting/expressions/language'
import { act, createStoryGame } from '@engine/testing/rigs/story-game'
import { afterEach, expect, test, vi } from 'vitest'
import { chapter, step, storyProject } from '../../testing/story-project'
import { executeChapter } from './chapter-executor'
import { createRuntimeFragmentFlowHost } from './fragment-flow-host'
import { createPlayerStoryProvider } from './story-provider'
import { untilItArrives } from './until-it-arrives'

afterEach(() => vi.useRealTimers())

const LOST = Object.assign(new Error('Failed to fetch'), { status: 0 })
const comeOnline = () => window.dispatchEvent(new Event('online'))
const countNotices = () => document.querySelectorAll('.qev-toast').length

test('the story asks less and less often, at once when online, and leaves nothing behind when the run is over', async () => {
  vi.useFakeTimers({ now: 0 })
  const tries: number[] = []
  const load = () => {
    tries.push(Date.now() / 1000)
    return Promise.reject(LOST)
  }
  const run = new AbortController()
  const arrival = untilItArrives(load, run.signal).catch((reason: unknown) => reason)
  await vi.advanceTimersByTimeAsync(46_000)
  expect([tries, countNotices()]).toEqual([[0, 1, 3, 7, 15, 30, 45], 1])
  comeOnline()
  await vi.advanceTimersByTimeAsync(5_000)
  expect([tries.at(-1), countNotices()]).toEqual([46, 0])

  run.abort('over')
  expect(await arrival).toBe('over')
  expect(vi.getTimerCount()).toBe(0)
  comeOnline()
  expect(tries).toHaveLength(8)
})

test.each([
  ['chapter', 'file'],
  ['chapter', 'code'],
  ['call', 'file'],
  ['call', 'code'],
])('a %s whose %s the network withholds is played when it comes', async (kind, part) => {
  const played = { ...step('played'), props: { ...step('played').props, visibleIf: 'true' } }
  const project = storyProject({ one: chapter('one', { main: [played] }) })
  if (part === 'file') vi.spyOn(project.chapters, 'load').mockRejectedValueOnce(LOST)
  else vi.spyOn(expressionLanguage, 'fetch').mockRejectedValueOnce(LOST)
  const { engine, variables } = createStoryGame()
  variables.setValue('trail', '')
  const story = createPlayerStoryProvider(project.manifest, project.chapters)
  const host = createRuntimeFragmentFlowHost({ ...project, engine, story })
  const play = () =>
    kind === 'call' ? host.callFragment('main') : executeChapter(engine, { ...project, onChapterReturned() {} }, 'one')
  const ended = engine.run([act(play)])
  await expect.poll(countNotices).toBe(1)
  comeOnline()
  await ended
  expect(variables.getValue('trail')).toBe('played')
})
