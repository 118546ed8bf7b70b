/*
 * Plays small stories, saves them and loads them again, to show that answers given to choices and
 * conditions survive the way back to the saved place. The stories are built so that a wrong answer
 * shows: it would lead to another line, another history or another count. Many tests make the
 * story anew for the load, so that nothing but the save carries over; others reload in the same
 * game, where session variables matter. The last ones cover when saving is refused and how a
 * host's jump treats an undecided choice.
 */
import { advance, expectEverySaveToResume, load, start } from '@engine/testing/probes/playthrough'
import { act, call, choice, count, createStoryGame, ifEquals, line, schedule } from '@engine/testing/rigs/story-game'
import { DEBUG_DECISION_PROVIDER_KEY, QEVEngineSubSystem } from '@engine/types/engine'
import { DECISION_WAIT, type OPNode } from '@engine/types/operation'
import { expect, test } from 'vitest'
import { OPIf } from '../../operations/control/if'
import { OPEndChapter } from '../../operations/flow/end-chapter'

const storyOf = (...nodes: OPNode[]) => ({ game: createStoryGame(), nodes })

test('a save made before a choice was offered asks it', async () => {
  const create = () => storyOf(line('before'), choice('door', [line('first')], [line('second')]), line('after'))
  const played = create()
  await start(played)
  // Taken at the first line and then moved on to index 1, where the choice stands, so the save
  // holds no answer for it.
  const beforeTheChoice = { ...(await played.game.save()), cursorIndex: 1 }
  const fresh = create()
  await load(fresh, beforeTheChoice)
  expect([await fresh.game.waitsAt(), await advance(fresh.game, 1)]).toEqual(['?door', 'second'])
})

test.each([
  ['with', true],
  ['without', false],
])('a condition on a session variable loads as it was played, %s the record of visits', async (_, hasVisits) => {
  function create() {
    const see = act((engine) => engine.getSubSystem(QEVEngineSubSystem.VariableSystem).setValue('seen', true))
    // The first visit finds the variable unset and goes on to "saved", by which time it is true.
    // Judged afresh with that value, the condition would jump to index 3, "end".
    const story = storyOf(
      ifEquals('seen', true, [new OPEndChapter({ targetNodeIndex: 3 })]),
      see,
      line('saved'),
      line('end'),
    )
    story.game.variables.setPersistence('seen', 'session')
    return story
  }
  const story = create()
  await start(story)
  const save = await story.game.save()
  if (!hasVisits) delete save.internalSystemDatas.scriptingSystem?.decisionVisits
  await story.game.engine.reloadFromArchive(save)
  expect(await story.game.waitsAt()).toBe('saved')
})

test('a load leaves the latest answer of a condition alone while it replays an earlier visit', async () => {
  const answers: unknown[] = []
  const nothing = [act(() => {})]
  const condition = ifEquals('seen', true, nothing, nothing)
  const look = act((engine) => {
    const history = engine.getSubSystem(QEVEngineSubSystem.HistorySystem)
    answers.push(history.getHistoryIfStatmentDatas()[condition.data.id])
    engine.getSubSystem(QEVEngineSubSystem.VariableSystem).setValue('seen', true)
  })
  // The same condition stands in the list twice, so both visits share one id: the first answers
  // false, the second true.
  const story = storyOf(condition, look, condition, line('saved'))
  story.game.variables.setPersistence('seen', 'session')
  await start(story)
  await story.game.engine.reloadFromArchive(await story.game.save())
  // The first entry comes from playing, before the second visit. The other comes from the replay,
  // which passes the same spot but must find the later answer, true, still in place.
  expect(answers).toEqual([false, true])
})

test('a condition keeps its arm in a load, though a later one of the same id asks an extension', async () => {
  function create() {
    const arms = (name: string) => ({ trueStatment: [line(`${name} yes`)], falseStatment: [line(`${name} no`)] })
    const stored = new OPIf({ id: 'twin', condition: () => true, ...arms('first') })
    const asking = { condition: () => false, conditionRequiresLiveEvaluation: true }
    // The twins answer differently on purpose. If the second's false were taken for the shared id,
    // the load would show "first no" in place of "first yes".
    return storyOf(stored, new OPIf({ id: 'twin', ...asking, ...arms('second') }), line('end'))
  }
  await expectEverySaveToResume(create, (game) => game.historyTexts())
})

test('a choice met twice is replayed with the answer of each visit, and the history lists both', async () => {
  function create() {
    const inn = [choice('inn', [line('stay')], [new OPEndChapter({ targetNodeIndex: 3 })])]
    return storyOf(call('inn', inn), call('inn', inn), line('passed over'), line('road'))
  }
  const played = create()
  await start(played)
  // The first 0 answers the first visit, the second moves on from "stay", and the 1 answers the
  // second visit, whose arm jumps over index 2 to "road".
  for (const option of [0, 0, 1]) await advance(played.game, option)
  const fresh = create()
  await load(fresh, await played.game.save())
  await fresh.game.waitsAt()
  expect(fresh.game.historyTexts()).toEqual(['inn option 0', 'stay', 'inn option 1', 'road'])
})

test('answers are back in the history from wherever the save was made', async () => {
  const create = () => storyOf(choice('a', [], [line('in a'), choice('b', [], [line('in b')])]), line('end'))
  await expectEverySaveToResume(create, (game) => game.historyTexts())
})

// In the first row a line follows the ending, so the undefined below also shows that it is not
// played.
test.each([
  ['a bad ending', [line('one'), new OPEndChapter(), line('good route')]],
  ['a finished schedule', [schedule('days', [line('one')])]],
])('nothing can be saved after %s', async (_, nodes) => {
  const story = storyOf(...nodes)
  await start(story)
  expect(await advance(story.game)).toBeUndefined()
  await expect(story.game.save()).rejects.toThrow('no story is running')
})

test('nothing can be saved as the last line is left, nor in a fragment that is played after it', async () => {
  const story = storyOf(line('the end'))
  await start(story)
  const saves: Promise<unknown>[] = []
  // The save is tried from within the event, while the last line is being left. Turning a
  // rejection into text lets it be compared with the others afterwards.
  story.game.scripting.on('cursorChange', { callback: () => saves.push(story.game.save().catch(String)) })
  await advance(story.game)
  expect(await Promise.all(saves)).toEqual([expect.stringContaining('no story is running')])
  // Not awaited yet, because the fragment's line waits for the advance further down.
  const played = story.game.scripting.callFragment('credits', [line('thanks')])
  expect(await story.game.waitsAt()).toBe('thanks')
  await expect(story.game.save()).rejects.toThrow('no story is running')
  await advance(story.game)
  await played
})

test.each([
  ['beyond', 2, 'target'],
  ['at', 1, 'in arm'],
])(
  "a host's jump to a place %s a nested, undecided choice asks it without playing anything twice",
  async (_, target, next) => {
    const nested = choice('outer', [count('visits'), call('room', [choice('inner', [line('in arm')]), line('rest')])])
    const story = storyOf(line('start'), nested, line('target'))
    const { game } = story
    game.engine.registerExtension(DEBUG_DECISION_PROVIDER_KEY, () => DECISION_WAIT)
    // The outer choice has a recorded answer and the inner one has none, so the seek gets through
    // the first and must stop at the second.
    game.history.recordBranchChoice('outer', 0)
    await start(story)
    game.engine.seekTo(target)
    expect(await game.waitsAt()).toBe('?inner')
    // With target 2 the answer leads straight to "target", and the rest of the arm is passed over.
    // With target 1 the jump was to the outer choice itself, so its arm plays on: "in arm", then
    // "rest".
    expect(await game.advance()).toBe(next)
    if (target === 1) expect(await game.advance()).toBe('rest')
    // The counter stands before the inner choice, so a second run through the outer arm after the
    // answer would make it 2.
    expect(game.variables.getValue('visits')).toBe(1)
  },
)
