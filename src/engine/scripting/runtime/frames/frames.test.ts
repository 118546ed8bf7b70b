import { createDeferred } from '@engine/base/deferred'
import { fake } from '@engine/testing/fakes/fake'
import {
  act,
  call,
  choice,
  count,
  createStoryGame,
  ifEquals,
  line,
  returnFromCall,
} from '@engine/testing/rigs/story-game'
import type { OPNode } from '@engine/types/operation'
import type { RuntimeExecutionContext } from '@engine/types/scripting'
import { describe, expect, test, vi } from 'vitest'
import { setHostVariable } from '../seek/story-state'
import { MAX_RUNTIME_FRAGMENT_DEPTH } from './fragment-depth'

test('a fragment that calls itself trips the safety breaker and stops the story', async () => {
  const game = createStoryGame()
  const endless: OPNode[] = []
  endless.push(call('loop', endless))
  const onFault = vi.fn()
  game.scripting.on('runtimeSafetyFault', { callback: onFault })
  expect(await game.play([...endless, line('never')])).toBeUndefined()
  expect(onFault).toHaveBeenCalledOnce()
  expect(onFault.mock.calls[0]?.[0].path).toHaveLength(MAX_RUNTIME_FRAGMENT_DEPTH + 1)
  expect(game.scripting.snapshotRuntimeFrames()).toEqual([])
})

test('a jump inside a fragment ends it, and the main list goes on at the target', async () => {
  const game = createStoryGame()
  const jump = (index: number) => act(() => game.scripting.unsafe_jumpByCursorIndex(index))
  const fragment = [jump(3), jump(-1), line('stays'), jump(2), line('never')]
  expect(await game.play([call('f', fragment), line('never'), line('target')])).toBe('stays')
  expect(await game.advance()).toBe('target')
  expect(game.scripting.requestCurrentFragmentReturn()).toBe(false)
})

test('a published context keeps the position of its moment, with the anchor among like nodes', async () => {
  const game = createStoryGame()
  const contexts: RuntimeExecutionContext[] = []
  game.scripting.on('runtimeContextChange', { callback: (context) => contexts.push(context) })
  const nodes = [line('twice'), line('other'), line('twice')]
  await game.play([call('f', nodes, ' one ')])
  while (await game.advance());

  expect(contexts.map(({ fragments }) => fragments[0]?.cursorIndex)).toEqual([0, 0, 1, 2, undefined])
  expect(contexts[3]?.fragments[0]?.nodes).toBe(nodes)
  expect(contexts[3]?.frames).toMatchObject([
    { id: 'fragment:one:f', cursorAnchor: { blockId: 'twice', occurrence: 1, count: 2 } },
  ])
})

test('the execution context is plain data, and keeps the moment at which it was made', async () => {
  const { scripting } = createStoryGame()
  await scripting.withScheduleFrame('days', async (frame) => {
    frame.graphState = { version: 1, graphSignature: 's', nodeId: 'early', visit: 0, phase: 'ready' }
    const context = scripting.getRuntimeExecutionContext()
    frame.graphState.nodeId = 'late'
    expect(structuredClone(context)).toMatchObject({ frames: [{ graphState: { nodeId: 'early' } }], fragments: [] })
  })
})

describe('a fragment that is called from outside while a line waits', () => {
  async function interrupted() {
    const game = createStoryGame()
    await game.play([call('chapter', [line('before'), line('waiting'), line('after')])])
    await game.advance()
    void game.scripting.callFragment('phone', [line('ring'), choice('answer', [line('hello')])]).catch(() => {})
    expect(await game.waitsAt()).toBe('ring')
    return game
  }

  test('holds the story until it has returned, and gives the player the line back', async () => {
    const game = await interrupted()
    const trail = [await game.advance(), await game.advance(), await game.advance(), await game.advance()]
    expect(trail).toEqual(['?answer', 'hello', 'waiting', 'after'])
  })

  test('leaves the line alone when it has no text of its own', async () => {
    const game = createStoryGame()
    await game.play([line('waiting'), line('after')])
    await game.scripting.callFragment('phone', [act(() => {})])
    expect([await game.waitsAt(), await game.advance()]).toEqual(['waiting', 'after'])
    expect(game.historyTexts()).toEqual(['waiting', 'after'])
  })

  test('holds what a choice leads to as well', async () => {
    const game = createStoryGame()
    await game.play([choice('door', [line('inside')])])
    void game.scripting.callFragment('phone', [line('ring')])
    await game.waitsAt()
    expect([await game.advance(), await game.advance()]).toEqual(['ring', 'inside'])
  })

  test('may ask a choice of its own, after which the covered one still holds a seek off', async () => {
    const game = createStoryGame()
    await game.play([choice('door', [line('inside')]), line('after')])
    const call = game.scripting.callFragment('phone', [choice('answer', [act(() => {})])])
    expect(await game.waitsAt()).toBe('?answer')
    await game.advance()
    await call
    expect(game.scripting.seekTo(1)).toBe(false)
  })

  test('is left out of a save also when it began while the box was still changing back from another', async () => {
    const uncovered = createDeferred()
    const game = createStoryGame({ DialogueSystem: () => fake({ keepLine: () => () => uncovered.promise }) })
    await game.play([choice('door', [line('inside')])])
    const first = game.scripting.callFragment('first', [line('knock')])
    await game.waitsAt()
    void game.engine.continue()
    await game.waitsAt()
    void game.scripting.callFragment('phone', [line('ring')]).catch(() => {})
    uncovered.resolve()
    await first
    await game.engine.reloadFromArchive(await game.save())
    expect(await game.waitsAt()).toBe('?door')
  })

  test.each([
    ['a line', 0],
    ['a choice', 1],
  ])('is left out of a save made at %s of it', async (_, presses) => {
    const game = await interrupted()
    if (presses) await game.advance()
    await game.engine.reloadFromArchive(await game.save())
    expect(await game.waitsAt()).toBe('waiting')
    expect(await game.advance()).toBe('after')
  })
})

describe('a seek inside a running fragment', () => {
  const fragment = { fragmentId: 'f' }

  test('replays forwards, and backwards from the start on a cleared stage', async () => {
    const game = createStoryGame()
    game.scripting.keepFragmentBeginnings()
    const reset = vi.spyOn(game.engine, 'resetPresentationForRuntimeSeek')
    await game.play([call('f', ['a', 'b', 'c', 'd'].map(line))])
    game.engine.seekRuntimeFragment(3, fragment)
    expect(await game.waitsAt()).toBe('d')
    expect(reset).not.toHaveBeenCalled()
    game.engine.seekRuntimeFragment(1, fragment)
    expect(await game.waitsAt()).toBe('b')
    expect(reset).toHaveBeenCalledOnce()
    expect(game.historyTexts()).toEqual(['a', 'b'])
  })

  test('begins with the variables and the history that the call had', async () => {
    const game = createStoryGame()
    game.scripting.keepFragmentBeginnings()
    await game.play([line('before'), count('n'), call('f', [count('n'), line('a'), count('n'), line('b')])])
    await game.advance()
    const seen = []
    for (const index of [3, 1, 3, 1]) {
      game.engine.seekRuntimeFragment(index, fragment)
      seen.push([await game.waitsAt(), game.variables.getValue('n')])
    }
    expect(seen).toEqual([
      ['b', 3],
      ['a', 2],
      ['b', 3],
      ['a', 2],
    ])
    expect(game.historyTexts()).toEqual(['before', 'a'])
  })

  test('begins with what a host has set since the call, and not with what it set before', async () => {
    const game = createStoryGame()
    game.scripting.keepFragmentBeginnings()
    setHostVariable(game.engine, 'early', 5)
    await game.play([count('early'), call('f', [line('a'), line('b')])])
    setHostVariable(game.engine, 'late', 5)
    for (const index of [1, 0]) {
      game.engine.seekRuntimeFragment(index, fragment)
      await game.waitsAt()
    }
    expect(['early', 'late'].map((name) => game.variables.getValue(name))).toEqual([6, 5])
  })

  test('replays the rest of the arms and calls it was asked in', async () => {
    const game = createStoryGame()
    const inner = ifEquals('x', undefined, [call('g', [line('a'), line('b')]), choice('c', [line('d')])])
    await game.play([call('f', [inner, line('e'), line('target')])])
    game.engine.seekRuntimeFragment(2, fragment)
    expect(await game.waitsAt()).toBe('target')
  })

  test('is committed when the fragment returns before the target', async () => {
    const game = createStoryGame()
    const ended = vi.fn()
    game.scripting.on('seek-end', { callback: ended })
    await game.play([call('f', [line('a'), returnFromCall(), line('never')]), line('after')])
    game.engine.seekRuntimeFragment(2, fragment)
    await expect(game.save()).rejects.toThrow('Cannot save')
    expect(await game.waitsAt()).toBe('after')
    expect(ended).toHaveBeenCalledOnce()
  })
})

test('a schedule saved between chapters gets its frame back with the seek already ended', async () => {
  const game = createStoryGame()
  const seen: unknown[] = []
  const root = act(() =>
    game.scripting.withScheduleFrame('root', async (frame, restored) => {
      seen.push([frame.cycle, restored, game.scripting.hasActiveSeekBoundary()])
      frame.cycle++
      await game.engine.pause()
    }),
  )
  await game.play([line('a'), root])
  await game.advance()
  expect(await game.engine.reloadFromArchive(await game.save())).toBe(true)
  await game.waitsAt()
  expect(seen).toEqual([
    [0, false, false],
    [1, true, false],
  ])
})

test('a fragment without an id is refused as one, whatever a chapter file holds in its place', async () => {
  const { scripting } = createStoryGame()
  const { id } = JSON.parse('{}')
  await expect(scripting.callFragment(id, [line('a')])).rejects.toThrow('Fragment id 不能为空')
})
