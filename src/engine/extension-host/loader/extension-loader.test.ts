/*
 * Exercises the loader, the collectors of blocks and strategies, and the record resolver with real
 * program text. `loaderOf` puts the SDK imports in front of short programs and hands out one per
 * request; the loader then rewrites those imports to read the SDK from the stubbed `window`. No
 * module importer is passed, so programs run as functions and must end in an export list.
 */
import { muteConsole } from '@engine/testing/probes/console'
import type { ExtensionManifest, ExtensionRecord } from '@engine/types/extension'
import * as Sdk from '@qev-studio/sdk'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { extensionLog } from '../console/extension-log'
import { validateExtensionManifest } from '../manifest/validate-manifest'
import { readExtensionSetting } from '../settings/defaults'
import { ExtensionLoader } from './extension-loader'
import { EMPTY_EXTENSION_MODULE, ExtensionModuleResolver } from './module-resolver'
import { collectExtensionBlocks, collectScheduleStrategies } from './registry-entries'

const ID = 'test.town'
const IMPORTS = 'import { BlockExtension, Extension, method, scheduleStrategy, settings } from "@qev-studio/sdk";\n'
const exporting = (name: string) => `class ${name} extends Extension {}\nexport { ${name} }`
const names = (classes: readonly { name: string }[]) => classes.map(({ name }) => name)

beforeEach(() => {
  vi.stubGlobal('window', { __qevRuntime: { Sdk } })
})

/** A loader that is given the next of these programs at each request. */
function loaderOf(...programs: string[]) {
  // The versions the loader asked for, in order. `push` returns the new length, so the first
  // request takes program 0 and the second program 1; the version number itself does not choose
  // the program.
  const versions: number[] = []
  const loader = new ExtensionLoader({
    getSource: async (_id, _entry, version) => ({
      source: IMPORTS + programs[versions.push(version) - 1],
      sourceUrl: 'town.mjs',
    }),
  })
  return { loader, versions, load: () => loader.loadExtensionModule(ID, 'dist/index.mjs') }
}

describe('loading', () => {
  test('a program runs once for all who ask, with a console of its own', async () => {
    muteConsole('warn')
    // The log is shared by the tests of this module, so entries already stored under the id are
    // counted here and sliced off below.
    const before = extensionLog.entries(ID).length
    const { load } = loaderOf(`console.warn("ran", [1]);${exporting('Town')}`)
    const [first, second] = await Promise.all([load(), load()])
    expect(second).toBe(first)
    expect(await load()).toBe(first)
    // Matching an array also compares its length, so a second run of the program would fail here.
    expect(extensionLog.entries(ID).slice(before)).toMatchObject([{ message: 'ran [1]' }])
  })

  // The editor import stands behind a `throw`, yet its own message is expected: imports are
  // checked before anything runs. The syntax error carries two prefixes, the outer one from
  // running and the inner one from compiling.
  test.each([
    ['a syntax error', 'const; export {}', '执行扩展 bundle 失败: town.mjs — 编译扩展 bundle 失败: town.mjs — '],
    ['a throw', 'throw "closed"; export {}', '执行扩展 bundle 失败: town.mjs — closed'],
    [
      'no classes',
      'const a = {}, b = () => {}; export { a, b }',
      `扩展 bundle "${ID}" 没有导出 Extension / BlockExtension 子类`,
    ],
    [
      'an editor import',
      'throw "ran"\nimport "@qev-studio/studio-ui/x"',
      'runtime entry imports @qev-studio/studio-ui/x. ',
    ],
  ])('a program with %s fails, and the next request tries again', async (_, program, message) => {
    const { load } = loaderOf(program, exporting('Mended'))
    await expect(load()).rejects.toThrow(message)
    expect(names((await load()).modules)).toEqual(['Mended'])
  })

  // The old program is tried once as a success and once as a failure, since an outdated outcome is
  // dropped either way.
  test.each([exporting('Old'), 'const;'])('whoever waits for a discarded load gets the newer one: %j', async (old) => {
    const { loader, versions, load } = loaderOf(old, exporting('Newer'), exporting('Newest'))
    const waiting = load()
    // Version 0 is still loading here. When it settles, `waiting` finds that the version is now 1
    // and joins the load that the next call starts.
    loader.invalidate(ID)
    const newer = await load()
    expect(await waiting).toBe(newer)
    expect(await load()).toBe(newer)
    loader.invalidateAll()
    expect(names((await load()).modules)).toEqual(['Newest'])
    // Four calls led to three requests, because the third call reused the load of version 1.
    expect(versions).toEqual([0, 1, 2])
  })
})

describe('what a program contributes', () => {
  test('classes come from the default export first, then by export name, at any depth and once each', async () => {
    const module = await loaderOf(`
      class TownMap extends Extension { render() {} }
      class Quiet extends TownMap { static meta = { exposeUI: false } }
      class Rules extends Extension {}
      class Bell { static extensionKind = "block" }
      const all = [null, [Quiet, [Bell]], TownMap]; all.push(all)
      const overrides = { DialogueBox() {}, Choice: 1, Toolbar() {} }, visualUI = [], onRegister = () => 1
      export { all as z, Rules, TownMap as default, overrides, visualUI, onRegister }`).load()
    // `TownMap` leads as the default export, `Rules` follows because `R` sorts before `z`, and
    // `Quiet` comes last, out of the nested list. `Quiet` inherits `render` but opts out of the
    // screens. `Bell` counts as a block through its `extensionKind` alone.
    expect([module.modules, module.ui, module.blocks].map(names)).toEqual([
      ['TownMap', 'Rules', 'Quiet'],
      ['TownMap'],
      ['Bell'],
    ])
    expect(module.ui[0]?.uiId).toBe('town-map')
    // `Choice` is dropped because it is no function, `Toolbar` because it is not an accepted key.
    expect(Object.keys(module.overrides ?? {})).toEqual(['DialogueBox'])
    expect([module.visualUI, module.onRegister?.(undefined)]).toEqual([undefined, 1])
  })

  // `statics` go into `Shop`, and `block` replaces the body of `Bell`, whose default type is a
  // number. `Shop` borrows the `meta` object of `Town`, which gives its method the category
  // `places`.
  const town = (statics: string, block = 'static type = 42') =>
    loaderOf(`
      class Bell extends BlockExtension { ${block} }
      class Town extends Extension { static meta = { category: "places" }; static next = scheduleStrategy({ id: "shop" }) }
      class Shop extends Extension { static meta = Town.meta; ${statics} }
      export { Bell, Town, Shop }`).load()

  test('blocks, methods and strategies get ids under their extension', async () => {
    const module = await town(
      'static a = method({ id: "shop", title: "Shop", hidden: 1, performanceSafe: true, returns: { type: "number" } })',
    )
    const entries = collectExtensionBlocks(ID, module)
    expect(entries).toMatchObject([
      { kind: 'class', globalType: `${ID}/42`, title: '42' },
      {
        kind: 'module-method',
        globalType: `${ID}/shop`,
        category: 'places',
        performanceSafe: true,
        returns: { type: 'number' },
      },
    ])
    expect(entries[1]).not.toHaveProperty('hidden')
    // The method and the strategy both end up as `shop` without a clash, since each collector
    // looks for repeats among its own entries. Exports are sorted by name and `Bell` is no module,
    // so `modules[1]` is `Town`.
    expect(collectScheduleStrategies(ID, module)).toMatchObject([
      { globalType: `${ID}/shop`, moduleCtor: module.modules[1] },
    ])
  })

  // An undefined block keeps the default type 42, which the method id `42` then repeats. In the
  // second case the strategy has no id, so its field name `shop` is used and meets the one from
  // `Town`.
  test.each([
    ['static a = method({ id: "42" })', undefined, '内重复的方法/block type: 42(来自 Shop.a)'],
    ['static shop = scheduleStrategy({})', undefined, '内重复的调度策略 id: shop'],
    ['', '', 'BlockExtension "Bell" 缺少 static type'],
    ['', 'static type = "My-Block"', 'type 必须只包含 a-z、0-9、-'],
  ])('%j beside a block with %j is refused', async (statics, block, message) => {
    const module = await town(statics, block)
    // Which of the two collectors throws depends on the case, so both run inside the one checked
    // function.
    expect(() => [collectExtensionBlocks(ID, module), collectScheduleStrategies(ID, module)]).toThrow(message)
  })
})

describe('resolving a record', () => {
  // `changes` are laid over a manifest that has already been validated, so they reach the resolver
  // exactly as given.
  function resolve(changes: Partial<ExtensionManifest>, more: Partial<ExtensionRecord> = {}, force = false) {
    const manifest = validateExtensionManifest({ id: ID, name: '', version: '1', sdkVersion: '*', entry: 'a' })
    const { loader } = loaderOf(`
      class Town extends Extension { static settings = settings((field) => ({ gold: field.number("Gold").default(5) })) }
      export { Town }`)
    const record: ExtensionRecord = {
      source: 'project',
      enabled: true,
      dir: '',
      hasSource: false,
      manifest: { ...manifest, ...changes },
      ...more,
    }
    return new ExtensionModuleResolver(loader).loadRecordModule(record, { force })
  }

  test("the module's settings have their defaults from then on", async () => {
    // With an id of its own, this test cannot pass on defaults that another test registered.
    await resolve({ id: 'test.resolved' })
    expect(readExtensionSetting('test.resolved', 'town.gold', undefined)).toBe(5)
  })

  test('a disabled record loads only by force', async () => {
    await expect(resolve({}, { enabled: false })).rejects.toHaveProperty('name', 'ExtensionDisabledError')
    expect((await resolve({}, { enabled: false }, true)).modules).toHaveLength(1)
  })

  test('the SDK range binds only a program that is not built in', async () => {
    await expect(resolve({ sdkVersion: '^3' })).rejects.toThrow(
      `扩展 "${ID}" 需要 SDK ^3,当前 ${Sdk.SDK_VERSION},已跳过加载`,
    )
    // A missing program is noticed before the range is compared, so the range that was just
    // refused does no harm here.
    expect(await resolve({ sdkVersion: '^3', hasProgram: false })).toBe(EMPTY_EXTENSION_MODULE)
    expect((await resolve({ sdkVersion: '^3', builtin: true })).modules).toHaveLength(1)
  })

  test('an internal record brings its own module', async () => {
    const module = { ui: [], blocks: [], modules: [] }
    // The same object comes back, so neither the loader nor its program took part.
    expect(await resolve({}, { source: 'internal', module })).toBe(module)
  })
})
