/*
 * Plays branch and condition nodes on a new story game in each test and checks which option or arm
 * they settle on and what the history keeps of it. A live choice is answered through the offered
 * view, or through a faked built-in view once the choice screen throws. Replayed choices go
 * through runImmediately, with the history and a debug decision provider as possible sources.
 * Conditions run several times on one engine while a variable or the history changes in between,
 * so the order of calls inside those tests matters.
 */
import { fake } from '@engine/testing/fakes/fake'
import { choice, createStoryGame, ifEquals, line } from '@engine/testing/rigs/story-game'
import { DEBUG_DECISION_PROVIDER_KEY } from '@engine/types/engine'
import type { BranchChoice, DecisionProvider } from '@engine/types/operation'
import type { ChoiceViewProps, UIObject } from '@engine/types/ui'
import { describe, expect, test, vi } from 'vitest'
import { OPBranch } from './branch'
import { OPIf } from './if'

/**
 * The nodes are built from the raw text, so "after d" in the history proves that arm d was played,
 * even when the option is shown under another text. Fields in more are spread last and win.
 */
const option = (text: string, more: Partial<BranchChoice> = {}): BranchChoice => ({
  text,
  nodes: [line(`after ${text}`)],
  ...more,
})
const hidden = { isVisible: () => false }
/**
 * The never return type lets it fill in for a visibility check, a host's invoke and a decision
 * provider alike.
 */
const fail = (): never => {
  throw new Error('broken')
}

describe('a live choice', () => {
  test('offers the visible options, resolved, and takes the first usable selection', async () => {
    const game = createStoryGame()
    game.variables.setValue('name', 'Mio')
    // The resolver returns a template and not the final text: the variable has to be filled in
    // after localization for "Call Mio" to appear.
    const localization = {
      blockId: 'b',
      field: 'text',
      resolverKind: 'catalog',
      resolve: () => 'Call {{name}}',
    } as const
    // Options a and b drop out, since a visibility check that throws counts as hidden here; c, d
    // and e keep their original indexes 2, 3 and 4.
    const choices = [
      option('a', hidden),
      option('b', { isVisible: fail }),
      option('c'),
      option('d', { localization }),
      option('e'),
    ]
    const selected = vi.fn()
    game.scripting.on('branchChoiceSelected', { callback: selected })
    // The position counts the offered options: c is at position 0 and so disabled, although its
    // original index 2 would pass the same test.
    await game.play([new OPBranch({ id: 'q', choices, isItemValid: (_id, _choice, position) => position > 0 })])

    expect(game.offered()?.choices).toEqual([
      { originalIndex: 2, text: 'c', enabled: false },
      { originalIndex: 3, text: 'Call Mio', enabled: true },
      { originalIndex: 4, text: 'e', enabled: true },
    ])
    // 0 is the hidden a, 2 the disabled c and 3.5 no index at all. None of them may use up the
    // choice, so the usable 3 comes last.
    for (const index of [0, 2, 3.5, 3]) void game.offered()?.onSelect(index)
    await game.advance(4)
    expect(game.historyTexts()).toEqual(['Call Mio', 'after d'])
    expect(selected.mock.calls).toEqual([[{ branchId: 'q', index: 3 }]])
  })

  // Hiding everything would leave the player nothing to select, so the visibility checks give way.
  test('shows every option when all are hidden', async () => {
    const game = createStoryGame()
    await game.play([new OPBranch({ id: 'q', choices: [option('a', hidden), option('b', hidden)] })])
    expect(game.offered()?.choices).toHaveLength(2)
  })

  test('ends on a stop and leaves no trace', async () => {
    const game = createStoryGame()
    await game.play([choice('q', [line('a')])])
    // The selection and the stop happen without an await in between. The stop must win: no line is
    // played and the history still answers -1, its value for no decision.
    void game.offered()?.onSelect(0)
    game.scripting.stop()
    expect(await game.waitsAt()).toBeUndefined()
    expect([game.scripting.isRunning(), game.historyTexts(), game.history.getHisotryChoiceData('q')]).toEqual([
      false,
      [],
      -1,
    ])
  })
})

describe('the built-in view, when the choice screen fails', () => {
  async function fallBack() {
    let props: ChoiceViewProps | undefined
    let closed: (() => void) | undefined
    // Calling the resolver settles the modal's promise. Clearing it makes isUIOpened false and a
    // second close harmless, while the mock still counts both calls.
    const close = vi.fn(() => {
      closed?.()
      closed = undefined
    })
    const game = createStoryGame({
      systemSlotHost: () => fake({ invoke: fail }),
      UISystem: () =>
        fake({
          createChoiceView(given) {
            props = given
            return fake<UIObject>({ id: 'view', close })
          },
          openModal: () => new Promise((resolve) => (closed = resolve)),
          isUIOpened: () => closed !== undefined,
        }),
    })
    // Not awaited, because the run settles only after a selection, a close or a reset. It is
    // returned inside an object, as an async function that returned the bare promise would wait
    // for it.
    const outcome = new OPBranch({ id: 'q', choices: [option('a', hidden), option('b'), option('c')] }).run(game.engine)
    await game.waitsAt()
    return {
      game,
      outcome,
      close,
      select: (position: number) => props?.onChoiceSelected?.('q', { text: '' }, position),
    }
  }

  test('turns the position into the option index and is closed once', async () => {
    const { outcome, close, select } = await fallBack()
    // With a hidden, position 1 is option c, index 2. The second selection comes too late to
    // change the result or to close the view again.
    select(1)
    select(0)
    expect(await outcome).toMatchObject({ branchChoiceIndex: 2 })
    expect(close).toHaveBeenCalledOnce()
  })

  test('fails the node when it closes without a selection', async () => {
    const { outcome, close } = await fallBack()
    close()
    await expect(outcome).rejects.toThrow('closed without a selection')
  })

  test('is closed when the run is over', async () => {
    const { game, outcome, close } = await fallBack()
    // Ending the run is no failure of the node: the outcome is null where a close by itself
    // rejects, and the view must not stay open.
    game.scripting.beginSoftReset()
    expect(await outcome).toBeNull()
    expect(close).toHaveBeenCalledOnce()
  })
})

describe('a replayed choice', () => {
  // Two defaults, the first of them hidden: the fallback has to pass over a and reach c, index 2.
  // All cases share this node, so what they remember must live in each case's own engine.
  const node = new OPBranch({
    id: 'q',
    choices: [option('a', { ...hidden, isDefault: true }), option('b'), option('c', { isDefault: true })],
  })

  // The columns are the remembered index, the host's provider and the expected index. A remembered
  // 1 beats the host's 0, while 5 lies outside the range 0 to 2 and 1.5 is not a whole number, so
  // both end at the default.
  test.each<[string, number | undefined, DecisionProvider | undefined, number]>([
    ['the remembered decision', 1, () => 0, 1],
    ['the visible default without one', undefined, undefined, 2],
    ['the default for one out of range', 5, undefined, 2],
    ["the host's answer, even a hidden option", undefined, () => 0, 0],
    ['the default for an unusable answer', undefined, () => 1.5, 2],
    ['the default when the host throws', undefined, fail, 2],
  ])('takes %s', async (_, remembered, provider, expected) => {
    const { engine, history } = createStoryGame()
    if (remembered !== undefined) history.recordBranchChoice('q', remembered)
    if (provider) engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, provider)
    expect(await node.runImmediately(engine)).toMatchObject({ branchChoiceIndex: expected })
    // The option taken replaces what was remembered, so an out-of-range 5 is corrected to 2.
    expect(history.getHisotryChoiceData('q')).toBe(expected)
  })

  test('stops the seek for the player when the host says so, and resumes it afterwards', async () => {
    const game = createStoryGame()
    game.engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, () => 'wait')
    await game.play([line('start'), node, line('passed'), line('target')])
    // Index 3 is "target", and the choice lies on the way at index 1. After the answer the seek
    // goes on, so the game does not wait at "passed".
    game.engine.seekTo(3)
    expect(await game.waitsAt()).toBe('?q')
    expect(await game.advance(1)).toBe('target')
  })
})

describe('a condition', () => {
  test.each([
    ['slot', true],
    ['session', false],
  ] as const)('that was true over a %s variable is %s after the variable changed', async (persistence, expected) => {
    const { engine, variables, history } = createStoryGame()
    const node = ifEquals('key', 1, [line('yes')], [line('no')])
    variables.setPersistence('key', persistence)
    variables.setValue('key', 1)
    await node.run(engine)
    variables.setValue('key', 2)
    // No saved result is passed and no load is running, so the remembered true is used for both
    // kinds of variable, although the key is now 2.
    expect(await node.runImmediatelyForArchivedFrame(engine, undefined)).toMatchObject({ ifConditionResult: true })
    // A slot variable lets the remembered true stand. A session variable rules out reuse, so 2 is
    // compared with 1 and false replaces the record.
    expect(await node.run(engine)).toMatchObject({ ifConditionResult: expected })
    expect(history.getHistoryIfStatmentResult(node.data.id)).toBe(expected)
  })

  describe('that asks an extension', () => {
    // Both nodes share the id c and so compete for one history entry. Neither has a false arm, so
    // a false result gives undefined.
    const condition = { id: 'c', trueStatment: [line('yes')] }
    const asking = new OPIf({ ...condition, condition: () => true, conditionRequiresLiveEvaluation: true })
    const keeping = new OPIf({ ...condition, condition: () => false })

    test('saves its latest answer, also over a loaded one, and no other condition reuses it', async () => {
      const { engine, history } = createStoryGame()
      // Puts in an answer as a load would; the live condition must still be asked and its true
      // must replace it.
      history.setHistoryIfStatmentDatas({ c: false })
      await asking.run(engine)
      expect(history.getHistoryIfStatmentDatas()).toEqual({ c: true })
      // Had this node reused the stored true, it would return the "yes" arm; undefined shows that
      // it asked its own condition.
      expect(await keeping.run(engine)).toBeUndefined()
    })

    test('leaves the answer alone that another condition keeps, also after a load', async () => {
      const { engine, history } = createStoryGame()
      await keeping.run(engine)
      await asking.run(engine)
      // Handing the history a copy of its own data imitates a load. The keeping node then runs
      // first and takes its entry again, before the live one could overwrite it.
      history.setHistoryIfStatmentDatas({ ...history.getHistoryIfStatmentDatas() })
      await keeping.runImmediately(engine)
      await asking.run(engine)
      expect(history.getHistoryIfStatmentDatas()).toEqual({ c: false })
    })
  })

  // The key is never set, so the comparison is false and there is no arm to enter.
  test('without an arm for its result lets the list go on', async () => {
    expect(await createStoryGame().play([ifEquals('key', 1, [line('yes')]), line('next')])).toBe('next')
  })
})
