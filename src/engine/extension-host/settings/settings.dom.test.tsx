/*
 * Tests the settings path from field declarations through defaults and the store to the scoped API
 * and its hooks. Most tests share the extension 'town', whose class 'hud' has a `volume` that
 * defaults to 5. The store and the defaults outlive a single test, so both are set again before
 * each one.
 */
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import { flushSync } from 'react-dom'
import { beforeEach, expect, test, vi } from 'vitest'
import { createSettingsBuilder, type SettingsBuildFunction } from '../../../sdk/declarations/settings'
import { registerExtensionSettingsDefaults } from './defaults'
import { collectExtensionSchema } from './schema'
import { createScopedSettings } from './scoped-settings'
import { useExtensionSettingsStore as store } from './store'

const field = createSettingsBuilder()

function moduleWith(settingsSchema: SettingsBuildFunction) {
  const hud = { name: 'HudPanel', uiId: 'hud', label: '面板', settingsSchema }
  // The same class is in both lists, so its fields must still be collected once. The default of
  // `broken` is a function, which cannot be cloned and so counts as none.
  return { settingsSchema: { tags: { default: ['a'] }, broken: { default: () => {} } }, ui: [hud], modules: [hud] }
}

beforeEach(() => {
  store.reset()
  registerExtensionSettingsDefaults(
    'town',
    moduleWith(({ number }) => ({ volume: number('音量').default(5) })),
  )
})

// Among the edge cases, an empty description adds nothing but an empty default is kept, and a null
// fragment default becomes an empty object. The option 'constructor' has no label of its own and
// must show its value, not something inherited from `Object.prototype`.
test.each([
  [field.number('n').range(0, 100).step(5).describe(''), { type: 'number', min: 0, max: 100, step: 5 }],
  [field.color('n').allowAlpha(false).default(''), { type: 'color', allowAlpha: false, default: '' }],
  [field.asset('n').accepts().enabledWhen('on'), { type: 'asset', enabledWhen: { key: 'on', equals: true } }],
  [field.fragmentRef('n').default(null), { type: 'fragment-ref', default: {} }],
  [
    field.enum('n', ['theme', 'constructor']).labels({ theme: '主题', constructor: undefined }),
    {
      type: 'enum',
      options: [
        { value: 'theme', label: '主题' },
        { value: 'constructor', label: 'constructor' },
      ],
    },
  ],
  [
    field.array('n', (item) => ({ who: item.character('角色') })).table({ columns: ['who'] }),
    {
      type: 'array',
      itemFields: { who: { type: 'character', label: '角色' } },
      presentation: { mode: 'expandable-table', columns: ['who'] },
    },
  ],
])('a field holds only what was asked for, case %#', (builder, expected) => {
  expect(builder.build()).toStrictEqual({ label: 'n', ...expected })
})

test("a class's fields are keyed by its id, and the module's own stay bare", () => {
  const { ownerByKey, uiLabels } = collectExtensionSchema(moduleWith(({ string }) => ({ title: string('标题') })))
  // `broken` has no usable default, yet it still belongs to the schema.
  expect([...ownerByKey]).toEqual([
    ['tags', undefined],
    ['broken', undefined],
    ['hud.title', 'hud'],
  ])
  expect([...uiLabels.values()]).toEqual(['通用', '面板'])
})

test.each([
  [undefined, 5],
  [null, 5],
  [0, 0],
])('a stored %j reads as %j, by every form of its key', (stored, expected) => {
  store.hydrate({ town: { 'hud.volume': stored } })
  const [hud, other] = [createScopedSettings('town', 'hud'), createScopedSettings('town', 'map')]
  // All three forms lead to 'hud.volume': a bare key in its own class, a full key in another
  // class, and `cross`.
  expect([hud.get('volume'), other.get('hud.volume'), other.cross.get('hud', 'volume')]).toEqual(
    Array(3).fill(expected),
  )
  // The snapshot adds `tags` from the defaults, but not `broken`.
  expect(other.snapshot()).toEqual({ 'hud.volume': expected, tags: ['a'] })
})

test('a default is a fresh copy at each read, and an inherited name is no setting', () => {
  const settings = createScopedSettings('town')
  expect(settings.get('tags')).toEqual(['a'])
  expect(settings.get('tags')).not.toBe(settings.get('tags'))
  // Storing something first gives 'town' a record, so the next line looks up 'constructor' in a
  // real object.
  settings.set('other', 1)
  // A plain lookup would find the inherited `Object` function in both cases, and its `name` would
  // be 'Object'.
  expect([settings.get('constructor'), createScopedSettings('constructor').get('name')]).toEqual([undefined, undefined])
})

test('a declaration that throws costs its extension the defaults, with one warning', () => {
  const warn = muteConsole('warn')
  const module = moduleWith(() => {
    throw new Error('broken')
  })
  registerExtensionSettingsDefaults('town', module)
  // The same module object again: its outcome was remembered at the first registration, so the
  // declaration is not run twice and warns once.
  registerExtensionSettingsDefaults('town', module)
  // Even `tags` is gone, because the throw ends the collection for the whole module.
  expect(createScopedSettings('town').snapshot()).toEqual({})
  expect(warn).toHaveBeenCalledOnce()
})

test('a subscriber hears of its own key only, also after one that throws', () => {
  muteConsole('error')
  const hud = createScopedSettings('town', 'hud')
  const heard = vi.fn()
  const removers = [
    hud.subscribe('volume', () => {
      throw new Error('broken')
    }),
    hud.subscribe('volume', heard),
  ]
  hud.set('volume', 1)
  // `set` reports a write even when the value is the same, so this gives the second 1.
  hud.set('volume', 1)
  hud.set('size', 2)
  createScopedSettings('city', 'hud').set('volume', 3)
  // Nothing differs from the current data, so no change is reported.
  store.applySnapshot(store.getState().data)
  // 'hud.volume' is missing from the new data, which counts as a removal, and the listener hears
  // the default 5.
  store.applySnapshot({ town: { 'hud.size': 9 } })
  // A hydration tells no change listener, so the 4 is not heard.
  store.hydrate({ town: { 'hud.volume': 4 } })
  for (const remove of removers) remove()
  hud.set('volume', 7)
  expect(heard.mock.calls.flat()).toEqual([1, 1, 5])
})

test("the hooks follow a hydration and ignore another extension's changes", () => {
  const hud = createScopedSettings('town', 'hud')
  const Volume = vi.fn(() => `${hud.useValue('volume')[0]} ${hud.useSnapshot()['hud.volume']}`)
  const { host } = mount(<Volume />)
  // `flushSync` makes React render before the next line runs, so the renders can be counted.
  flushSync(() => store.hydrate({ town: { 'hud.volume': 8 } }))
  flushSync(() => store.set('city', 'hud.volume', 1))
  expect(host.textContent).toBe('8 8')
  // One render for the mount and one for the hydration. The write to 'city' leaves the value and
  // the record of 'town' as they were, so it causes none.
  expect(Volume).toHaveBeenCalledTimes(2)
})
