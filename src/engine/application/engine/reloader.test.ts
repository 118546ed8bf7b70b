/*
 * Plays small scripted stories in engines built by `createStoryGame` and checks where a story
 * waits, what it has counted and what its history lists after a load or a reload. A typical load
 * test brings one game to a place with `saveAt`, starts a second with `launch`, loads the save
 * there and looks at the place it waits at. The later groups cover saves made after a transfer to
 * a fragment, and plain reloads. The promise of `reload` settles only when the run ends or is
 * overtaken, so those tests poll for the waiting place instead of awaiting it at once.
 */
import { OPRunStack } from '@engine/scripting/operations/control/run-stack'
import { fake } from '@engine/testing/fakes/fake'
import { advance, nextWait } from '@engine/testing/probes/playthrough'
import {
  act,
  call,
  choice,
  count,
  createStoryGame,
  ifEquals,
  line,
  returnFromCall,
  schedule,
} from '@engine/testing/rigs/story-game'
import { type ReloadOptions, SAVED_STORY_KEY } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'
import { describe, expect, test, vi } from 'vitest'

type Game = ReturnType<typeof createStoryGame>

/**
 * `countArchiveLoad` raises this variable once a load has taken the saved state up, so a load that
 * was overtaken before that leaves no trace in it.
 */
const LOAD_COUNT = '存档读取次数'

/**
 * With the second option taken throughout, `n` is 1 at 'hall', 2 at 'stairs', 4 at 'lit', 5 at the
 * choice 'stay' and 6 at 'the end'. The arm behind `n` = 1 raises `n` itself, so a replay that
 * tested the condition again with the saved value would take the wrong way; it has to follow the
 * recorded decision. The lines named 'never' lie on paths that this play does not take.
 */
const nestedStory = () => [
  line('opening'),
  count('n'),
  choice(
    'door',
    [line('never')],
    [
      line('hall'),
      ifEquals('n', 1, [
        count('n'),
        line('stairs'),
        call('cellar', [
          line('dark'),
          count('n'),
          choice('lamp', [line('never')], [count('n'), line('lit'), call('echo', [line('echo')]), returnFromCall()]),
          line('never'),
        ]),
      ]),
      line('back in the hall'),
    ],
  ),
  ifEquals('n', 0, [line('never')], [new OPRunStack({ id: 'coda', nodes: [line('dusk'), line('night')] })]),
  call('dream', [choice('wake', [], [line('morning')]), line('tea')], 'one'),
  schedule('root', [line('first'), count('n'), choice('stay', [], [line('stayed')])], [count('n'), line('second')]),
  line('the end'),
]

async function launch(nodes: OPNode[], parts?: Parameters<typeof createStoryGame>[0]) {
  const game = createStoryGame(parts)
  await game.play(nodes)
  return game
}

/** Plays to the end, always taking the second option; notes every place where the game waits. */
async function playOn(game: Game, atEachPlace = async () => {}) {
  const places = []
  for (let at = await nextWait(game); at; at = await advance(game, 1)) {
    // `n` and the frames are noted along with the place, so comparing two lists of places also
    // shows a count made twice or a wrong nesting.
    places.push({ at, n: game.variables.getValue('n'), frames: game.scripting.snapshotRuntimeFrames() })
    await atEachPlace()
  }
  return places
}

/**
 * Takes the second option at choices, as `playOn` does, so a place inside a first option cannot be
 * reached. Lines go by their text and choices by their id after a question mark, such as '?c'.
 */
async function saveAt(place: string, nodes = nestedStory()) {
  const game = await launch(nodes)
  for (let at = await nextWait(game); at && at !== place; ) at = await advance(game, 1)
  return game.save()
}

describe('loading a save', () => {
  test.each([
    ['nested choices, conditions, calls and a schedule', nestedStory, 19],
    ['a story that opens with a choice', () => [choice('a', [], [choice('b', [], [line('in')])]), line('out')], 4],
    ['a story that is one schedule', () => [schedule('root', [line('a'), count('n')], [line('b'), line('c')])], 3],
  ])('made anywhere in %s goes on as the game did, in a fresh engine', async (_, story, placeCount) => {
    const original = await launch(story())
    const saves: Awaited<ReturnType<Game['save']>>[] = []
    const places = await playOn(original, async () => void saves.push(await original.save()))
    // The count guards against a story that ends early, which would leave fewer saves to try and
    // still pass. The second story, for example, waits at '?a', '?b', 'in' and 'out', which makes
    // 4.
    expect(places).toHaveLength(placeCount)
    expect(places.map(({ at }) => at)).not.toContain('never')

    for (const [index, save] of saves.entries()) {
      const game = await launch(story())
      const seekEvents: string[] = []
      for (const name of ['seek-start', 'seek-end', 'seek-abort'] as const) {
        game.scripting.on(name, { callback: () => seekEvents.push(name) })
      }

      expect(await game.engine.reloadFromArchive(save)).toBe(true)
      expect(game.scripting.isRestoringSavedExecution()).toBe(false)
      await game.waitsAt()
      // A load may get by without a seek, but one that has started must also end, and must not be
      // aborted.
      expect([[], ['seek-start', 'seek-end']]).toContainEqual(seekEvents)
      // Saving again straight after the load must give the same runtime data, or repeated saving
      // and loading would drift away from the original game.
      expect((await game.save()).internalSystemDatas).toEqual(save.internalSystemDatas)
      // The save at `index` was made while the game waited at that place, so the rest of the play
      // has to match the original list from there on, that place included.
      expect(await playOn(game)).toEqual(places.slice(index))
    }
  })

  test('rebuilds the history list instead of doubling it, and counts the load', async () => {
    const game = await launch([line('a'), line('b'), line('c')])
    await game.advance()
    const save = await game.save()
    await game.advance()
    await game.engine.reloadFromArchive(save)
    expect(await game.waitsAt()).toBe('b')
    // The save already holds 'a' and 'b' in its history. The replay writes both again, so without
    // clearing the list first they would stand there twice.
    expect(game.historyTexts()).toEqual(['a', 'b'])
    expect(game.variables.getValue(LOAD_COUNT)).toBe(1)
  })

  test('before any run restarts the list the runtime holds, even if the paragraph baseline cannot be had', async () => {
    const save = await saveAt('lit')
    const ensurePlaybackBaseline = () => Promise.reject(new Error('no slot'))
    const game = createStoryGame({ ParagraphSystem: () => fake({ ensurePlaybackBaseline }) })
    // Nodes are added but not played, so the load has no remembered list and falls back on the one
    // that the scripting system holds.
    game.scripting.addOPNode(nestedStory())
    expect(await game.engine.reloadFromArchive(save)).toBe(true)
    expect(await game.waitsAt()).toBe('lit')
  })

  test('tells the host when the run fails long after the load has answered', async () => {
    const story = () => [line('a'), act(() => Promise.reject(new Error('late')))]
    const game = await launch(story())
    const runFailed = vi.fn()
    game.engine.on('run_failed', runFailed)
    expect(await game.engine.reloadFromArchive(await game.save())).toBe(true)
    await game.waitsAt()
    await game.advance()
    // The load has already answered true on reaching 'a', so its promise can no longer carry the
    // error. The event is the only way left, and it must come once.
    expect(runFailed).toHaveBeenCalledExactlyOnceWith(new Error('late'))
  })

  test('finds its line again after lines were added before it', async () => {
    // 'b' has index 1 inside the fragment here and index 2 in the edited one. An index alone would
    // lead to 'a', so the line must be found by its own identity.
    const save = await saveAt('b', [call('f', [line('a'), line('b')])])
    const game = await launch([call('f', [line('new'), line('a'), line('b')])])
    await game.engine.reloadFromArchive(save)
    expect(await game.waitsAt()).toBe('b')
  })

  test('without a scripting part restores the variables, the decisions and the cursor', async () => {
    // 'the end' is a line of the outermost list, so the cursor can name it without saved frames.
    // 'lit' turns up in the history only if the replay goes through the recorded choices on its
    // way.
    const { internalSystemDatas: _, ...old } = await saveAt('the end')
    const game = await launch(nestedStory())
    await game.engine.reloadFromArchive({ ...old, internalSystemDatas: {} })
    expect(await game.waitsAt()).toBe('the end')
    expect(game.historyTexts()).toContain('lit')
    expect(game.variables.getValue('n')).toBe(6)
  })

  test('of two in a row only the second counts', async () => {
    const [first, second] = [await saveAt('lit'), await saveAt('hall')]
    const game = await launch(nestedStory())
    // Both calls are made before either gets past its first wait. The second has then raised the
    // request number, and the first gives up before it touches the stage or counts a load.
    const answers = [first, second].map((save) => game.engine.reloadFromArchive(save))
    expect(await Promise.all(answers)).toEqual([false, true])
    expect(await game.waitsAt()).toBe('hall')
    expect([game.variables.getValue('n'), game.variables.getValue(LOAD_COUNT)]).toEqual([1, 1])
  })

  test('that is invalid or overtaken leaves the running game alone', async () => {
    const game = await launch([line('a'), line('b')])
    const save = await game.save()
    // The next load draws a newer number by default, which makes this one stale even though that
    // load is rejected. Neither gets as far as clearing the stage, so the game can still advance
    // from 'a' to 'b'.
    const stale = game.engine.beginReloadRequest()
    await expect(game.engine.reloadFromArchive({ ...save, cursorIndex: -1 })).rejects.toThrow(
      'Invalid archive cursorIndex',
    )
    expect(await game.engine.reloadFromArchive(save, stale)).toBe(false)
    expect(await game.advance()).toBe('b')
  })

  test.each([
    ['its line is gone', call('f', [line('a')]), 'anchor is missing'],
    ['another fragment is called', call('g', [line('b')]), '存档等待恢复 Fragment "f"，但运行时请求了 "g"'],
    ['the fragment returns first', call('f', [returnFromCall(), line('b')]), 'was not reached'],
  ])('brings the running game back when only the replay shows that %s', async (_, edited, message) => {
    const save = await saveAt('b', [line('x'), line('y'), call('f', [line('a'), line('b')])])
    const game = await launch([line('x'), line('y'), edited])
    await game.advance()
    const runFailed = vi.fn()
    game.engine.on('run_failed', runFailed)
    // The game stands at 'y', one line before the edited call. This save is the yardstick: after
    // the failed load the place and the whole saved state must be the same again.
    const left = await game.save()
    // The second load finds nothing to save but what the first has left.
    const loads = [save, save].map((each) => game.engine.reloadFromArchive(each))
    await expect(loads[1]).rejects.toThrow(message)
    expect([await game.waitsAt(), await game.save()]).toEqual(['y', left])
    // The caller learns of the failure through the rejected promise. The host hears nothing,
    // because the earlier game was brought back and goes on.
    expect(runFailed).not.toHaveBeenCalled()
  })

  test('that fails when the story is over tells the host and refuses saves', async () => {
    const save = await saveAt('b', [line('a'), call('f', [line('b')])])
    const game = await launch([line('a'), call('g', [line('b')])])
    // A finished story has no state to collect, so the failed load has nothing to bring back and
    // the host must be told.
    await playOn(game)
    const runFailed = vi.fn()
    game.engine.on('run_failed', runFailed)
    await expect(game.engine.reloadFromArchive(save)).rejects.toThrow('存档等待恢复 Fragment')
    expect(runFailed).toHaveBeenCalledOnce()
    expect(game.scripting.hasActiveSeekBoundary()).toBe(false)
    await expect(game.save()).rejects.toThrow('Cannot save')
  })

  // These edits are found by comparing the save with the node list before a pass begins. Unlike
  // the failures during a replay, they need no bringing back: the game at 'x' has not been
  // stopped.
  test.each([
    ['its choice', '?c', [line('x'), line('y')], 'Pending archived branch c is unavailable'],
    ['the choice around it', 'd', [line('x'), line('y')], 'Archived frame c does not match'],
    ['its option', 'd', [line('x'), choice('c', [])], 'Archived frame has no executable nodes'],
    ['its line', 'd', [line('x'), choice('c', [], [line('z')])], 'Archived block anchor is missing'],
  ])('leaves the running game alone when an update has removed %s', async (_, place, edited, message) => {
    const save = await saveAt(place, [line('a'), choice('c', [], [line('d')])])
    const game = await launch(edited)
    await expect(game.engine.reloadFromArchive(save)).rejects.toThrow(message)
    expect([await game.waitsAt(), game.scripting.isRunning()]).toEqual(['x', true])
  })

  test('closes a screen that the script waits for, without waiting out the reset', async () => {
    const warn = vi.spyOn(console, 'warn')
    let closeTitle = () => {}
    // `closeTitle` gets its real function only when the node runs. The poll below waits for that,
    // since closing the screens earlier would call the empty one and leave the node waiting.
    const title = act(() => new Promise<void>((resolve) => (closeTitle = resolve)))
    const save = await saveAt('b', [line('a'), line('b')])
    const game = await launch([line('a'), line('b')], {
      UISystem: () => fake({ closeAllContainers: () => closeTitle() }),
    })
    void game.engine.reload([title, line('b')])
    await expect.poll(() => game.scripting.getCurrentRunningNode()).toBe(title)
    // The call in progress keeps waiting on its own promise, while a later run of the node returns
    // at once. Otherwise a replay that passes the title on its way to 'b' could wait there again.
    title.data = { closure() {} }

    expect(await game.engine.reloadFromArchive(save)).toBe(true)
    // A warning about `softReset` would mean that the reset had to give up on the waiting node, so
    // screens must be closed before the reset is awaited.
    expect(warn).not.toHaveBeenCalledWith(expect.stringContaining('softReset'))
    warn.mockRestore()
  })
})

describe('after a transfer to a fragment', () => {
  const mainStory = () => [line('title'), line('main')]
  const extra = () => [line('x'), choice('c', [], [line('y')]), line('z')]

  async function transferred() {
    const game = await launch(mainStory())
    const ended = game.scripting.unsafe_transferToFragment('extra', extra(), { chapterId: 'one' })
    await expect.poll(() => game.waitsAt()).toBe('x')
    // The promise is handed out inside an object, because an async function that returned it bare
    // would wait for the fragment to end.
    return { game, ended }
  }

  test('a save prepares the fragment again and goes on in it', async () => {
    const { game: original } = await transferred()
    await original.advance()
    await original.advance(1)
    const save = await original.save()

    const game = await launch(mainStory())
    // The new engine knows only the main story, so the nodes of the fragment have to come from
    // this extension.
    const prepareFragment = vi.fn(async () => extra())
    game.engine.registerExtension(SAVED_STORY_KEY, fake({ prepareFragment }))
    await game.engine.reloadFromArchive(save)
    expect(prepareFragment).toHaveBeenCalledWith(expect.objectContaining({ fragmentId: 'extra', chapterId: 'one' }))
    await game.waitsAt()
    expect((await game.save()).internalSystemDatas).toEqual(save.internalSystemDatas)
    expect((await playOn(game)).map(({ at }) => at)).toEqual(['y', 'z'])
  })

  test('a save of the main story still loads', async () => {
    const { game } = await transferred()
    await game.engine.reloadFromArchive(await saveAt('main', mainStory()))
    expect(await game.waitsAt()).toBe('main')
    // The load must also drop the mark of the transfer, or the next save would claim to stand in
    // the fragment.
    expect((await game.save()).internalSystemDatas.scriptingSystem).not.toHaveProperty('transferredFragment')
  })

  test('a stop ends it', async () => {
    const { game, ended } = await transferred()
    game.scripting.stop()
    await ended
    expect(game.historyTexts()).toEqual(['title', 'x'])
  })

  test("a preview restarts the game's own list", async () => {
    const { game } = await transferred()
    game.engine.setPreviewOptions({ isPreview: true })
    void game.scripting.restart()
    await expect.poll(() => game.waitsAt()).toBe('title')
  })
})

describe('reloading', () => {
  test.each([
    [false, 0],
    [true, 1],
  ])('with hard %s begins the history anew and unloads all sounds %i times', async (hard, unloads) => {
    const stopAndUnloadAll = vi.fn()
    const nodes = [line('a'), line('b')]
    const game = await launch(nodes, { SoundSystem: () => fake({ stopAndUnloadAll }) })
    // `onTargetReached` fires when the start is reached, whereas the reload itself would stay
    // pending while the story waits at 'a'.
    await new Promise<void>((onTargetReached) => void game.engine.reload(nodes, 0, { hard, onTargetReached }))
    await game.waitsAt()
    expect(game.historyTexts()).toEqual(['a'])
    expect(stopAndUnloadAll).toHaveBeenCalledTimes(unloads)
  })

  describe('a story that counts', () => {
    const names = ['coins', 'visits', 'total']
    const story = () => ['a', 'b', 'c'].flatMap((text) => [...names.map(count), line(text)])

    async function start() {
      const game = createStoryGame()
      await game.engine.initSubSystems()
      game.variables.setSharedPersistenceFallbackToSlot(true)
      game.variables.setPersistence('total', 'shared')
      game.variables.setSessionDefault('visits', 0)
      game.variables.setPersistence('visits', 'session')
      // Set before the play begins, so 10 belongs to the new-game state that a reload returns to.
      game.variables.setValue('coins', 10)
      await game.play(story())
      const reload = async (place: string, options?: ReloadOptions) => {
        const nodes = story()
        // A place takes four nodes, three counts and a line, so the lines have the indexes 3, 7
        // and 11.
        void game.engine.reload(nodes, 'abc'.indexOf(place) * 4 + 3, options)
        await expect.poll(game.waitsAt).toBe(place)
        return names.map((name) => game.variables.getValue(name))
      }
      return { ...game, reload }
    }

    test('gives every line its own values, but keeps counting what lasts for a launch or across games', async () => {
      const { reload, historyTexts, save, engine } = await start()
      // The first play has counted once when it waits at 'a'. Going to 'c' starts `coins` at 10
      // again and adds 3, which gives 13, while the other two go from 1 to 4. Going to 'a' then
      // gives 11, 5 and 5.
      expect([await reload('c'), await reload('a')]).toEqual([
        [13, 4, 4],
        [11, 5, 5],
      ])
      expect(historyTexts()).toEqual(['a'])
      await reload('c')
      await engine.reloadFromArchive(await save())
      // The second jump to 'c' has brought the lasting counts to 8 and the load adds nothing to
      // them. The jump to 'b' adds 2, which gives 10, and `coins` is 10 + 2.
      expect(await reload('b')).toEqual([12, 10, 10])
      expect(historyTexts()).toEqual(['a', 'b'])
    })
  })

  test('by a restart in a preview begins a new game, and by a jump keeps what was decided', async () => {
    const nodes = [line('a'), count('n'), ifEquals('n', 1, [line('first')], [line('later')]), line('b')]
    const game = await launch([...nodes, choice('c', [], [line('end')])])
    game.engine.setPreviewOptions({ isPreview: true })
    await playOn(game)
    const decided = () => [game.history.getHistoryIfStatmentResult('n=1'), game.history.getHisotryChoiceData('c')]
    void game.engine.reload(nodes, 3)
    await expect.poll(game.waitsAt).toBe('b')
    expect(decided()).toEqual([true, 1])
    void game.scripting.restart()
    await expect.poll(game.waitsAt).toBe('a')
    // At 'a' the count has not run yet, so `n` has no value; -1 stands for a choice without a
    // decision.
    expect([...decided(), game.variables.getValue('n')]).toEqual([undefined, -1, undefined])
  })

  test('replays the arms that were played, and answers false when a newer reload takes over', async () => {
    const nodes = [choice('c', [line('left')], [line('right')]), line('a'), line('b')]
    const game = await launch(nodes)
    await playOn(game)
    const older = game.engine.reload(nodes, 2)
    // A hard reload forgets the decisions only when it goes to index 0. This one goes to 1, so the
    // second option is still known and 'right' is replayed.
    const newer = game.engine.reload(nodes, 1, { hard: true })
    expect(await older).toBe(false)
    await expect.poll(() => game.historyTexts()).toEqual(['c option 1', 'right', 'a'])
    // The newer reload answers only when its run is over, so the story has to be played out before
    // its promise is awaited.
    await playOn(game)
    expect(await newer).toBe(true)
  })
})
