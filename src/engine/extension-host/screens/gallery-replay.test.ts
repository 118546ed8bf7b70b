/*
 * Runs `replayGalleryFragment` against a story game that waits at the line 'title', and checks who
 * owns the game before, during and after the replay. `setUp` stubs the restart, so a return to the
 * entry is recorded but not carried out. The tests then start a replay, wait for its line to show,
 * and abort, advance or reload at that point.
 */
import { act, createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { OPNode } from '@engine/types/operation'
import type { FragmentFlowHost } from '@engine/types/story'
import { expect, test, vi } from 'vitest'
import { replayGalleryFragment } from './gallery-replay'

async function setUp(fragment: OPNode[] = [line('memory')]) {
  const game = createStoryGame()
  const { engine, scripting } = game
  await engine.initSubSystems()
  const restart = vi.spyOn(scripting, 'restart').mockResolvedValue()
  const flow: Pick<FragmentFlowHost, 'prepareGalleryReplay'> = {
    // The fragment runs in the game's own scripting under the signal that the replay passes in, so
    // ending that run ends the fragment as well.
    prepareGalleryReplay: async (id) => ({ execute: (signal) => scripting.callFragment(id, fragment, { signal }) }),
  }
  await game.play([line('title')])
  const replay = (signal?: AbortSignal) => replayGalleryFragment(engine, flow, { fragmentId: 'memory', signal })
  // Polls, because the replay resets the game asynchronously before its first line can wait.
  const reaches = (text: string) => expect.poll(game.waitsAt).toBe(text)
  return { ...game, restart, replay, reaches }
}

test('a replay outlives the screen that started it, admits no second one, and ends at the entry', async () => {
  const { replay, reaches, advance, restart } = await setUp()
  const screen = new AbortController()
  const replaying = replay(screen.signal)
  await reaches('memory')
  // The line already shows, so preparation is over and the screen's signal no longer counts.
  screen.abort()
  await expect(replay()).rejects.toThrow('已有片段鉴赏正在回放，请稍候')
  await advance()
  await replaying
  expect(restart.mock.calls).toEqual([[true]])
})

test('a screen that closes while the replay is prepared leaves the game as it is', async () => {
  const { replay, waitsAt } = await setUp()
  const screen = new AbortController()
  const replaying = replay(screen.signal)
  // The replay has only run up to its first `await`. The check after preparation sees the abort
  // and throws before the game is reset.
  screen.abort()
  await expect(replaying).rejects.toThrow()
  expect(await waitsAt()).toBe('title')
})

test('a replay has no place in the story that a save could name', async () => {
  const { replay, reaches, advance, save } = await setUp()
  const replaying = replay()
  await reaches('memory')
  await expect(save()).rejects.toThrow('Cannot save')
  await advance()
  await replaying
  // With the restart stubbed, the game stays where the replay left it.
  await expect(save()).rejects.toThrow('Cannot save')
})

test('a run that takes over during the replay ends it without a failure and is not sent back to the entry', async () => {
  const { replay, reaches, engine, restart } = await setUp()
  const replaying = replay()
  await reaches('memory')
  void engine.reload([line('loaded')])
  await replaying
  await reaches('loaded')
  expect(restart).not.toHaveBeenCalled()
})

test('a preview gets its variables and its script back', async () => {
  const { replay, reaches, advance, engine, variables, restart } = await setUp([
    act(() => variables.setValue('stamps', 9)),
    line('memory'),
  ])
  engine.setPreviewOptions({ isPreview: true })
  // The kept copy holds 1, the fragment then writes 9, and reading 1 at the end shows that the
  // copy was put back.
  variables.setValue('stamps', 1)
  const reload = vi.spyOn(engine, 'reload').mockResolvedValue(true)
  const replaying = replay()
  await reaches('memory')
  await advance()
  await replaying
  expect(variables.getValue('stamps')).toBe(1)
  // The nodes were noted before the reset, so the preview reloads 'title' and not the fragment.
  expect(reload.mock.calls).toMatchObject([[[{ data: { text: 'title' } }], 0, { hard: true }]])
  expect(restart).not.toHaveBeenCalled()
})
