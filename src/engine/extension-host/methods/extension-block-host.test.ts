/*
 * Runs the extension method host against a story game with extensions wired in, and checks what
 * callers get back and what is logged. `withMethod` builds an extension with a single method, and
 * `setUp` wires records to a fresh game and collects the console warnings. The later tests cover
 * failed and overlapping loads; for these `slowlyLoading` holds the first program load open until
 * the test releases it, so a refresh or reload can happen in between.
 */
import { createDeferred } from '@engine/base/deferred'
import { FragmentCallSafetyError } from '@engine/scripting/runtime/frames/fragment-depth'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { ExtensionModuleExports, ExtensionRecord } from '@engine/types/extension'
import { expect, test, vi } from 'vitest'
import { BlockExtension, Extension, type MethodDefinition, method } from '../../../sdk/sdk'

/** An extension with the one method "act". */
function withMethod(id: string, definition: Omit<MethodDefinition, 'title'>): ExtensionRecord {
  class Module extends Extension {
    static act = method({ title: 'Act', ...definition })
  }
  return extensionRecord(id, { Module })
}

/**
 * The console is muted before the extensions are wired, so warnings from wiring are collected as
 * well. `warnings` reads the calls anew each time and keeps only their first argument.
 */
function setUp(...records: ExtensionRecord[]) {
  const game = createStoryGame()
  const warn = muteConsole('warn')
  const warnings = () => warn.mock.calls.map(([text]) => text)
  return { game, warnings, ...wireExtensions(game.engine, records) }
}

test('each mode calls its own function, or else run, on a fresh instance', async () => {
  const calls: string[] = []
  class Bell extends BlockExtension {
    static type = 'bell'
    /**
     * A counter on the instance reveals reuse: if the host kept the object, the second ring would
     * be logged as 2.
     */
    private rings = 0
    run = () => calls.push(`bell run ${++this.rings}`)
    override skip = () => calls.push(`bell skip ${++this.rings}`)
  }
  class Town extends Extension {
    static shop = Town.method({
      title: 'Shop',
      // Written as a method, not an arrow function, so that `this` is the instance the host
      // attached and `this.id` gives the extension id.
      run() {
        calls.push(`${this.id} run`)
      },
      runImmediately: () => calls.push('shop replay'),
    })
  }
  const { methods } = setUp(extensionRecord('town', { Bell, Town }))
  for (const target of ['town/bell', 'town/shop']) {
    for (const mode of ['run', 'runImmediately', 'skip'] as const) await methods.run(target, {}, mode)
  }
  // `Bell` has no `runImmediately` and the shop has no `skip`, so those two calls fall back to
  // `run`. Each bell count is 1 because each call has its own instance.
  expect(calls).toEqual(['bell run 1', 'bell run 1', 'bell skip 1', 'town run', 'shop replay', 'town run'])
})

// The columns are the declared type, the returned value, the answer and the number of warnings.
// The text `'true'` does not count as a boolean, and without a declared type the result is dropped
// silently.
test.each([
  ['boolean', true, true, 0],
  ['boolean', 'true', undefined, 1],
  [undefined, true, undefined, 0],
])('a method declared %s that returns %j answers %j', async (type, result, answer, warningCount) => {
  const { methods, warnings } = setUp(withMethod('town', { returns: type ? { type } : undefined, run: () => result }))
  expect(await methods.invoke('town/act', {})).toBe(answer)
  expect(warnings()).toHaveLength(warningCount)
})

// The columns are the default value, the validator and the expected start of the reason. The last
// row expects just the prefix, since the rest is the message of the thrown error.
test.each<[unknown, () => boolean | string, string]>([
  [null, () => true, '值是 null'],
  [{}, () => 'too small', 'too small'],
  [{}, () => ' ', '没有通过扩展的校验'],
  [{}, () => JSON.parse(''), '校验函数抛错:'],
])('a faulty data parameter %j is reported once, and the method still runs', async (given, validate, reason) => {
  const run = vi.fn()
  const schema = { map: { type: 'data', default: given, validate }, size: { type: 'number', default: 3 } }
  const { methods, warnings } = setUp(withMethod('town', { schema, run }))
  await methods.run('town/act', {})
  // The repeated call proves that the warning is given once while the method runs both times.
  await methods.run('town/act', {})
  // The rejected `map` still arrives unchanged, next to `size` filled from its default.
  expect(run).toHaveBeenLastCalledWith(expect.anything(), { map: given, size: 3 })
  expect(warnings()).toEqual([expect.stringContaining(`方法 town/act 的参数「map」未通过校验(${reason}`)])
})

test('a failing method is logged and the story goes on, unless fragments were called too deep', async () => {
  const error = muteConsole('error')
  const tooDeep = new FragmentCallSafetyError([], 1)
  const { methods } = setUp(
    withMethod('town', { run: () => Promise.reject(new Error('rain')) }),
    withMethod('maze', { run: () => Promise.reject(tooDeep) }),
  )
  await methods.run('town/act', {}, 'skip')
  expect(error.mock.calls[0]?.[0]).toContain('town/act (mode=skip)')
  // `toBe` checks that the very same error object comes through, not a wrapped one.
  await expect(methods.run('maze/act', {})).rejects.toBe(tooDeep)
})

test('a broken extension is loaded and reported once, and fails only those who ask for it', async () => {
  const run = vi.fn()
  const { methods, loadProgram, warnings } = setUp(extensionRecord('broken'), withMethod('town', { run }))
  for (let call = 0; call < 3; call++) await methods.run('town/act', {})
  // Three runs, yet one program load and one warning: the registry remembers that it tried
  // `broken` and does not try again on behalf of `town/act`.
  expect([run.mock.calls.length, loadProgram.mock.calls.length, warnings().length]).toEqual([3, 1, 1])
  // Naming the broken extension itself raises the load failure to the caller.
  await expect(methods.run('broken/act', {})).rejects.toThrow(SyntaxError)
})

test('a method of a disabled extension is not registered', async () => {
  const { methods } = setUp({ ...withMethod('town', { run() {} }), enabled: false })
  await expect(methods.invoke('town/act', {})).rejects.toThrow('自定义 block 未注册: town/act')
})

test('an optional method loads only its own extension, and is missed once', async () => {
  const { methods, loadProgram, warnings } = setUp(extensionRecord('broken'), withMethod('town', { run() {} }))
  expect(await methods.runIfAvailable('town/act', {})).toBe(true)
  // Had the call loaded all extensions, as `run` does, `broken` would have asked for its program
  // here.
  expect(loadProgram).not.toHaveBeenCalled()
  for (const target of ['town/gone', 'town/gone', 'broken/act', 'broken/act']) {
    expect(await methods.runIfAvailable(target, {})).toBe(false)
  }
  // Four misses give two warnings, one for each target: the first extension lacks the method, the
  // second cannot be loaded.
  expect(warnings()).toEqual([expect.stringContaining('未注册'), expect.stringContaining('加载失败')])
})

/**
 * Holds the first load until `finishLoad` is called: with a module the load succeeds, with
 * `undefined` it fails with "gone". Only the first load is held; later ones use whatever the test
 * sets up.
 */
function slowlyLoading() {
  const rig = setUp(extensionRecord('town'))
  const load = createDeferred<ExtensionModuleExports | undefined>()
  const moduleOf = (module?: ExtensionModuleExports) => module ?? Promise.reject(new Error('gone'))
  rig.loadProgram.mockImplementationOnce(() => load.promise.then(moduleOf))
  return { ...rig, moduleOf, finishLoad: load.resolve }
}

test('a call that was loading during a refresh takes the new program', async () => {
  const { methods, loadProgram, moduleOf, finishLoad } = slowlyLoading()
  const answer = methods.invoke('town/act', {})
  const renewed = withMethod('town', { returns: { type: 'string' }, run: () => 'new' })
  loadProgram.mockImplementation(async () => moduleOf(renewed.module))
  await methods.refresh()
  // The old load ends in failure after the refresh. The call must ignore that failure and look in
  // the new registry, or `answer` would reject.
  finishLoad(undefined)
  expect(await answer).toBe('new')
})

test('a call whose run was replaced while it loaded never starts', async () => {
  const { game, methods, finishLoad } = slowlyLoading()
  await game.play([line('old')])
  const run = vi.fn()
  // The call has to start before the reload, because it takes the abort signal of the run that is
  // current at that moment.
  const call = methods.run('town/act', {})
  void game.engine.reload([line('new')])
  await expect.poll(() => game.waitsAt()).toBe('new')
  // The load succeeds, so the abort is the only thing left that can stop the method.
  finishLoad(withMethod('town', { run }).module)
  await expect(call).rejects.toMatchObject({ name: 'AbortError' })
  expect(run).not.toHaveBeenCalled()
})
