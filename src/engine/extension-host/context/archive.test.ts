import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { muteConsole } from '@engine/testing/probes/console'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { QEVEngineSubSystem } from '@engine/types/engine'
import type { MessageInvocation } from '@engine/types/system-slots'
import { expect, test, vi } from 'vitest'
import { createEngineSDKContext } from './create-context'

/** `answers` are what the message box reports before it closes. */
async function launch(answers: unknown[] | Error = []) {
  const game = await launchGame(createDevice('browser'))
  const ask = vi.fn(async (_slot: string, question: MessageInvocation) => {
    if (answers instanceof Error) throw answers
    for (const answer of answers) question.onResolve?.(answer)
  })
  game.engine.getInternalSystemSlotHost().invoke = ask
  const context = createEngineSDKContext(game.engine, {})
  return { ...game, ask, context, saves: context.archive }
}

test.each([
  ['a confirmation', [true], true],
  ['a refusal before a confirmation', [false, true], false],
  ['an answer that is only truthy', ['yes'], false],
  ['no answer', [], false],
  ['a box that cannot open', new Error('no box'), false],
])('overwriting after %s', async (_, answers, isSaved) => {
  muteConsole('error')
  const { saves, ask } = await launch(answers)
  await saves.save(4, { userParams: 'old' })
  const twice = [saves.save(4, { userParams: 'new' }), saves.save(4, { userParams: 'newer' })]
  expect(await Promise.all(twice)).toEqual([isSaved, isSaved])
  expect(ask.mock.calls.map(([, question]) => question.message)).toEqual(['是否覆盖存档 #04？'])
  expect(await saves.list()).toMatchObject([{ id: 4, userParams: isSaved ? 'new' : 'old' }])
})

test('while a save loads, nobody is asked whether to overwrite another', async () => {
  const { engine, saves, ask } = await launch()
  await saves.save(4)
  engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isRestoringSavedExecution = () => true
  await saves.save(4)
  expect(ask).not.toHaveBeenCalled()
})

test('the quick save, and a save that waives the question, overwrite without asking', async () => {
  const { saves, ask, events } = await launch()
  for (const _ of [1, 2])
    await Promise.all([saves.quickSave(), saves.quickSave(), saves.save(1, { confirmOverwrite: false })])
  expect(events).toEqual(['saved -1', 'saved 1', 'saved -1', 'saved 1'])
  expect(ask).not.toHaveBeenCalled()
})

test('changes run in the order of their calls, and a save after a deletion is a new one', async () => {
  const { saves } = await launch()
  const results = await Promise.all([saves.save(1), saves.move(1, 2), saves.save(3), saves.delete(3), saves.save(3)])
  expect(results).toEqual([true, true, true, undefined, true])
  expect((await saves.list()).map(({ id }) => id).sort()).toEqual([2, 3])
  const refused = [saves.move(2, 2), saves.move(2, 0), saves.move(2, 1.5), saves.move(9, 2), saves.quickLoad()]
  expect(await Promise.all(refused)).toEqual(Array(5).fill(false))
})

test('a load fails with the save queued before it, and the queue goes on', async () => {
  const { saves, archive } = await launch()
  vi.spyOn(archive, 'save').mockRejectedValueOnce(new Error('disk full'))
  const load = vi.spyOn(archive, 'load')
  const outcomes = await Promise.allSettled([saves.save(1), saves.load(1), saves.save(2)])
  expect(outcomes).toMatchObject([{ status: 'rejected' }, { reason: { message: 'disk full' } }, { value: true }])
  expect(load).not.toHaveBeenCalled()
})

test('a save that is still queued when the engine goes is not written', async () => {
  const { engine, saves, thumbnail } = await launch()
  const picture = createDeferred<string>()
  thumbnail.mockReturnValueOnce(picture.promise)
  const outcomes = Promise.allSettled([saves.save(1), saves.save(2)])
  await yieldToEventLoop()
  engine.destroy()
  picture.resolve('')
  expect((await outcomes)[1]).toMatchObject({ reason: { name: 'AbortError' } })
  expect(thumbnail).toHaveBeenCalledOnce()
})

test('the notices of one save are one event', async () => {
  const { context, saves } = await launch()
  const changed = vi.fn()
  context.subscribe('archive:changed', changed)
  await saves.save(1)
  await yieldToEventLoop()
  expect(changed).toHaveBeenCalledOnce()
})
