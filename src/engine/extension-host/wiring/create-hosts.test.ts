import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { OPCustomExtension } from '@engine/scripting/operations/extension/custom-extension'
import { fake } from '@engine/testing/fakes/fake'
import { block } from '@engine/testing/fixtures/blocks'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import { SCHEDULE_STRATEGY_HOST_KEY } from '@engine/types/extension'
import type { FragmentFlowHost } from '@engine/types/story'
import { expect, test, vi } from 'vitest'
import { defineSave, type EngineSDKContext, Extension, method, scheduleStrategy } from '../../../sdk/sdk'
import { createPlayerScopedDatabaseFactory } from '../database/database-factory'
import { readProjectDatabase } from '../database/project-database'
import { EMPTY_EXTENSION_MODULE } from '../loader/module-resolver'
import { setupExtensionSave } from './extension-save'

const SAVE = defineSave({
  gold: { type: 'number', persistence: 'slot', default: 5 },
  mood: { type: 'string', persistence: 'session', default: 'calm' },
})

const callMethod = (extensionBlockType: string) => new OPCustomExtension({ extensionBlockType, params: {} })

test('registration hooks run once, in order, past a broken program, a bad schema and a hook that throws', async () => {
  const warn = muteConsole('warn')
  const seen: unknown[] = []
  class Town extends Extension.withSave(SAVE) {
    static override async onRegister(context: EngineSDKContext) {
      seen.push(await Promise.resolve(context.variables.get('town.gold')))
    }
  }
  class Ruin extends Extension {
    static override saveSchema = defineSave({ gold: { ...SAVE.gold, default: 'five' } })
    static override onRegister = () => seen.push('ruin')
  }
  function onRegister() {
    seen.push('module')
    throw new Error('rain')
  }
  const { engine } = createStoryGame()
  const { register, loadProgram } = wireExtensions(engine, [
    extensionRecord('broken'),
    extensionRecord('ruin', { Ruin }),
    { ...extensionRecord('off', { Town }), enabled: false },
    extensionRecord('town', { Town, onRegister }),
    extensionRecord('last', { onRegister: () => seen.push('last') }),
  ])
  await register()
  expect(loadProgram).toHaveBeenCalledOnce()
  expect(warn.mock.calls.map(([text]) => text.split(': ').at(-1))).toEqual(['broken', 'ruin', 'town'])
  await register()
  expect(seen).toEqual(['module', 5, 'last'])
})

test('a program runs once those listed before it have run, however long they take', async () => {
  const { register, loadProgram } = wireExtensions(
    createStoryGame().engine,
    ['slow', 'quick'].map((id) => extensionRecord(id)),
  )
  const ran: string[] = []
  loadProgram.mockImplementation(async (id) => {
    if (id === 'slow') await new Promise((resolve) => setTimeout(resolve))
    ran.push(id)
    return EMPTY_EXTENSION_MODULE
  })
  await register()
  expect(ran).toEqual(['slow', 'quick'])
})

test('a saved field keeps the value it has, and takes its default whenever it has none', () => {
  const { engine, variables } = createStoryGame()
  variables.setValue('town.gold', 9)
  expect(setupExtensionSave(engine, 'town', SAVE).get('gold')).toBe(9)
  expect(variables.getPersistence('town.mood')).toBe('session')
  variables.deleteValue('town.gold')
  const save = setupExtensionSave(engine, 'town', SAVE)
  expect(save.get('gold')).toBe(5)
  variables.deleteValue('town.gold')
  expect(save.get('gold')).toBe(5)
})

test('a missing schema fails at its use, and a faulty one at once and every time', () => {
  const { engine } = createStoryGame()
  const save = setupExtensionSave(engine, 'town', undefined)
  expect(() => save.get('gold')).toThrow('扩展 town 未声明 saveSchema')
  const faulty = { gold: 5 }
  for (const _ of [1, 2])
    expect(() => setupExtensionSave(engine, 'town', faulty)).toThrow('扩展 town 的 saveSchema.gold')
})

test("a method replayed by a load leaves this launch's values alone, and one replayed by a seek does not", async () => {
  class Town extends Extension.withSave(SAVE) {
    static storm = Town.method({
      title: 'Storm',
      run(context) {
        this.save.set('mood', 'stormy')
        context.variables.set('sky', 'stormy')
      },
    })
  }
  const game = createStoryGame()
  const { engine, variables } = game
  const names = ['town.mood', 'sky']
  variables.setPersistence('sky', 'session')
  wireExtensions(engine, [extensionRecord('town', { Town })])
  const nodes = [callMethod('town/storm'), line('after')]
  await game.play(nodes)
  const save = await game.save()
  for (const name of names) variables.setValue(name, 'clear')

  await engine.reloadFromArchive(save)
  expect(names.map((name) => variables.getValue(name))).toEqual(['clear', 'clear'])
  await new Promise<void>((onTargetReached) => void engine.reload(nodes, 1, { onTargetReached }))
  expect(names.map((name) => variables.getValue(name))).toEqual(['stormy', 'stormy'])
})

test('a write in the synchronous part of a restored lifecycle step is routed, and a later one is not', async () => {
  const { engine, variables } = createStoryGame()
  variables.setPersistence('sky', 'session')
  const onRegister = vi.fn<(context: EngineSDKContext) => void>()
  const rig = wireExtensions(engine, [extensionRecord('town', { onRegister })])
  await rig.register()
  const setSky = (value: string) => onRegister.mock.lastCall?.[0].variables.set('sky', value)
  const screens = engine.getExtension('ui-extension-host')
  const failingStep = () => {
    setSky('restored')
    throw new Error('rain')
  }
  expect(() => screens?.runRestoreReplayLifecycle(true, failingStep)).toThrow('rain')
  expect(variables.getValue('sky')).toBeUndefined()
  setSky('live')
  expect(variables.getValue('sky')).toBe('live')
})

test('no load doubles or forgets a record, whether the save lies behind the method or inside it', async () => {
  const game = createStoryGame()
  const { engine, scripting } = game
  class Town extends Extension {
    static visit = method({
      title: 'Visit',
      async run({ database, flow }) {
        const log = database.collection('log')
        const [, { id }] = [await log.insertOne({ text: 'in' }), await log.insertOne({ text: 'shopping' })]
        await flow.callFragment('shop')
        await log.updateOne({ id }, { $set: { text: 'shopped' } })
        await log.insertOne({ text: 'out' })
      },
    })
  }
  const dataDependencies = { log: { contract: 'town.log', version: '^1.0.0', access: 'runtime-write' } }
  const record = extensionRecord('town', { Town }, { dataDependencies })
  const tables = readProjectDatabase({ bindings: { town: { log: 'log' } }, collections: { log: {} } })
  const databaseFactory = createPlayerScopedDatabaseFactory(tables, () => record.manifest, engine)
  const fragmentFlow = fake<FragmentFlowHost>({
    callFragment: (id: string) => scripting.callFragment(id, [line('inside')]),
  })
  wireExtensions(engine, [record], { sdk: { databaseFactory, fragmentFlow } })
  const logged = async () => (await databaseFactory('town').collection('log').find()).map(({ text }) => text)
  const error = muteConsole('error')

  await game.play([callMethod('town/visit'), line('behind')])
  for (const [place, texts] of Object.entries({ inside: ['in', 'shopping'], behind: ['in', 'shopped', 'out'] })) {
    const save = await game.save()
    for (const _ of [1, 2]) await engine.reloadFromArchive(save)
    expect([await game.waitsAt(), await logged()]).toEqual([place, texts])
    await game.advance()
  }
  expect(error).not.toHaveBeenCalled()
})

test('a save inside a fragment that a condition plays to get its answer can be loaded', async () => {
  const game = createStoryGame()
  const cheer = vi.fn()
  let isSquareOpen = true
  class Town extends Extension {
    static askAround = method({
      title: 'Ask around',
      returns: { type: 'boolean' },
      run: ({ flow }) => (isSquareOpen ? flow.callFragment('square').then(() => true) : true),
    })
    static cheer = method({ title: 'Cheer', run: cheer })
  }
  const fragmentFlow = fake<FragmentFlowHost>({
    callFragment: (id: string) => game.scripting.callFragment(id, [line('first'), line('second')]),
  })
  wireExtensions(game.engine, [extensionRecord('town', { Town })], { sdk: { fragmentFlow } })
  const condition = {
    sourceKind: 'extension-method',
    extensionMethod: 'town/ask-around',
    op: '==',
    rightLiteral: 'true',
  }
  const story = convertBlocksToOPNodes([
    block('conditionStart', { conditions: JSON.stringify([condition]) }, 'ask'),
    block('callExtensionFunction', { target: 'town/cheer' }, 'cheer'),
    block('conditionEnd', {}, 'ask-end'),
  ])

  await game.play([...story, line('behind')])
  await game.advance()
  const save = await game.save()
  await game.engine.reloadFromArchive(save)
  expect(await game.waitsAt()).toBe('second')
  await game.advance()
  expect(await game.waitsAt()).toBe('behind')
  expect(cheer).toHaveBeenCalledOnce()

  isSquareOpen = false
  await expect(game.engine.reloadFromArchive(save)).rejects.toThrow('square was not restored')
  expect(await game.waitsAt()).toBe('behind')
})

test("an extension's strategy decides with its saved fields, beside a broken extension", async () => {
  const warn = muteConsole('warn')
  class Town extends Extension.withSave(SAVE) {
    static days = scheduleStrategy<Town>({
      title: 'Days',
      resolve(_context, { cycle }) {
        return cycle < this.save.get('gold') ? { kind: 'chapter', chapterId: 'day' } : { kind: 'end' }
      },
    })
  }
  const { engine } = createStoryGame()
  const executeChapter = vi.fn(async () => {})
  wireExtensions(engine, [extensionRecord('broken'), extensionRecord('town', { Town })], {
    scheduleRuntime: { executeChapter },
  })
  const play = (target: string) =>
    engine
      .getExtension(SCHEDULE_STRATEGY_HOST_KEY)
      ?.run({ schedulerId: 'root', chapters: [{ id: 'day', name: 'Day' }], strategy: { type: 'extension', target } })
  await play('town/days')
  expect(executeChapter).toHaveBeenCalledTimes(5)
  expect(warn).toHaveBeenCalledOnce()
  await expect(play('broken/days')).rejects.toThrow(SyntaxError)
})

test('a misspelt method ends the story with an error that says where the call stands', async () => {
  muteConsole('warn')
  const { engine } = createStoryGame()
  const { register } = wireExtensions(engine, [extensionRecord('town', {})])
  await register()
  const call = block('callExtensionFunction', { target: 'town/sgin' }, 'greet')
  const [node] = convertBlocksToOPNodes([call], { chapterId: 'arrival', currentFragmentId: 'main' })
  await expect(node?.run(engine)).rejects.toThrow('town/sgin（章节 "arrival"，片段 "main"，块 "greet"）')
})
