/*
 * Covers how module classes are recognised, completed and searched for declarations, and what a
 * bare instance refuses. Classes are declared inside the tests, because `normalizeModuleClass`
 * writes its results onto the class it is given.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { BlockExtension, defineSave, Extension, meta, method, scheduleStrategy } from '@qev-studio/sdk'
import { expect, expectTypeOf, test } from 'vitest'
import {
  isBlockExtensionSubclass,
  isExtensionModuleSubclass,
  listExtensionMethods,
  listScheduleStrategies,
  normalizeModuleClass,
} from './module-classes'

/**
 * Without an id, both helpers leave the declaration to be named after the static member that holds
 * it.
 */
const greet = (id?: string) => method({ id, title: '问候', run() {} })
const choose = (id?: string) => scheduleStrategy({ id, title: '日程', resolve: () => ({ kind: 'end' }) })

function normalized(value: unknown) {
  if (!isExtensionModuleSubclass(value)) throw new Error('Not a module class')
  normalizeModuleClass(value)
  // The spread copies the class's own statics into a plain object, which shows what normalizing
  // left on the class itself.
  return { ...value }
}

test('classes are told apart by their base class or their mark', () => {
  class Saving extends Extension.withSave({}) {}
  class Block extends BlockExtension {
    run() {}
  }
  const candidates = [
    Saving,
    Block,
    Object.assign(class {}, { extensionKind: 'module' }),
    class {},
    { extensionKind: 'module' },
  ]
  // The mark alone makes the third candidate a module. The last has the mark too but is not a
  // class, so it is refused.
  expect(candidates.map(isExtensionModuleSubclass)).toEqual([true, false, true, false, false])
  expect(candidates.map(isBlockExtensionSubclass)).toEqual([false, true, false, false, false])
})

test('meta fills only what a class lacks, and says so when it cannot hide it', () => {
  const warn = muteConsole('warn')
  class TownPanel extends Extension {
    static override meta = meta({ label: '镇', hidden: true })
  }
  // The class's own `uiId` wins over the id in `meta`. Its `hiddenInStudio` is false, not missing,
  // so it stays as well and causes the warning.
  class Stubborn extends Extension {
    static override meta = meta({ id: 'other', hidden: true })
    static uiId = 'mine'
    static hiddenInStudio = false
  }
  expect(normalized(TownPanel)).toMatchObject({ uiId: 'town-panel', label: '镇', hiddenInStudio: true })
  // This has to stand before `Stubborn` is normalized, since the same probe records that warning.
  expect(warn).not.toHaveBeenCalled()
  expect(normalized(Stubborn)).toMatchObject({ uiId: 'mine', hiddenInStudio: false })
  expect(warn.mock.calls).toEqual([[expect.stringContaining('mine（Stubborn）已有静态成员 hiddenInStudio')]])
})

test('a class lists its own methods and strategies, named by their id or their member', () => {
  class Base extends Extension {
    static inherited = greet()
  }
  class Town extends Base {
    static sayHello = greet()
    static other = greet('Bye')
    static townSchedule = choose()
    /**
     * Having the members of a method is not enough to be listed as one.
     */
    static lookalike = { title: '不是方法', run() {} }
  }
  // `inherited` is absent because it belongs to `Base`. A method id given outright keeps its
  // capital letter.
  expect(listExtensionMethods(Town).map(({ localId }) => localId)).toEqual(['say-hello', 'Bye'])
  expect(listScheduleStrategies(Town).map(({ localId }) => localId)).toEqual(['town-schedule'])
})

// In the first two cases the given id `x` meets the id derived from the member `x`. The third
// breaks the pattern with its capitals and its underscore.
test.each([
  [listExtensionMethods, { a: greet('x'), x: greet() }, '类 "Town" 中方法 id 重复: x'],
  [listScheduleStrategies, { a: choose('x'), x: choose() }, '类 "Town" 中策略 id 重复: x'],
  [listScheduleStrategies, { a: choose('Town_Schedule') }, '必须只包含 a-z、0-9、-: Town_Schedule'],
])('faulty ids are refused, case %#', (list, statics, message) => {
  expect(() => list(Object.assign(class Town extends Extension {}, statics))).toThrow(message)
})

test("an instance refuses the host's members until it is attached, and a method knows its types", () => {
  class Counter extends Extension.withSave(defineSave({ count: { type: 'number', persistence: 'slot', default: 0 } })) {
    static add = Counter.method({
      title: '加',
      schema: { by: { type: 'number', default: 1 }, note: { type: 'string' } },
      // Nothing here calls `run`; its body is for the type checker. `by` has a default and is
      // always a number, while `note` has none and may be undefined.
      run(_context, { by, note }) {
        expectTypeOf([this.save.get('count'), by]).toEqualTypeOf<number[]>()
        expectTypeOf(note).toEqualTypeOf<string | undefined>()
      },
    })
  }
  expect(listExtensionMethods(Counter)).toHaveLength(1)
  expect(() => new Counter({}).context).toThrow('扩展尚未挂载到宿主')
  expect(() => new Counter({}).save.set('count', 1)).toThrow('扩展尚未挂载到宿主')
})
