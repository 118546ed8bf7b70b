import { createPlayerGameWindowController } from '@engine/application/host/game-window'
import { QEVDeviceInputSystem } from '@engine/application/input/device-input-system'
import { QEVConfigSystem } from '@engine/application/settings/config-system'
import { createDeferred } from '@engine/base/deferred'
import { yieldToEventLoop } from '@engine/base/signals'
import { fake } from '@engine/testing/fakes/fake'
import { MemoryDataStore } from '@engine/testing/fakes/memory-data-store'
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import { act, createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { DialogueLine } from '@engine/types/dialogue'
import { UI_EXTENSION_HOST_KEY, type UIExtensionHostApi } from '@engine/types/extension'
import type { GameWindowController } from '@engine/types/host'
import type { PerformanceSegmentInfo } from '@engine/types/scripting'
import { flushSync } from 'react-dom'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createEngineSDKContext, type SDKContextOptions } from './create-context'
import { scopeExtensionContext } from './scope'

const MIO = { id: 'mio', name: '澪', expressions: [{ name: '笑', assetPath: 'mio.png' }], themeColor: { fg: 'red' } }
const SEGMENT = fake<PerformanceSegmentInfo>({ id: 'intro', name: '', duration: 900, paused: false, time: () => 40 })

const Status = ({ name, render }: { name: string; render(name: string): string }) => render(name)

function launch(options?: SDKContextOptions, shownLine: DialogueLine | null = null) {
  const hideBox = vi.fn(async () => {})
  const game = createStoryGame({
    DataStoreSystem: () => new MemoryDataStore(),
    ConfigSystem: (owner) => new QEVConfigSystem(owner),
    DeviceInputSystem: (owner) => new QEVDeviceInputSystem(owner),
    DialogueSystem: () =>
      fake({ controller: fake({ getDialogueLine: () => shownLine }), hideDialogueIfNeeded: hideBox }),
  })
  return { ...game, hideBox, context: createEngineSDKContext(game.engine, { getCharacters: () => [MIO] }, options) }
}

test('a performance segment is announced, and keeps extensions from calling fragments or hiding the box', async () => {
  muteConsole('warn')
  muteConsole('error')
  const fragmentFlow = { callFragment: vi.fn(async () => {}), unsafeGoToFragment: vi.fn() }
  const { context, scripting, hideBox } = launch({ fragmentFlow })
  const interfere = () =>
    Promise.all([context.flow.callFragment('a'), context.flow.unsafe_goToFragment('a'), context.dialogue.hideBox()])
  const callCounts = () => [...Object.values(fragmentFlow), hideBox].map(({ mock }) => mock.calls.length)
  const changes: string[] = []
  context.performance.onChange(() => {
    throw new Error('broken')
  })
  context.performance.onChange(({ type, id }) => changes.push(`${type} ${id}`))

  const session = scripting.beginPerformanceSegment(SEGMENT)
  expect(context.performance.getInfo()).toEqual({ id: 'intro', time: 40, duration: 900, paused: false })
  await interfere()
  expect(callCounts()).toEqual([0, 0, 0])

  session.end()
  await interfere()
  expect(callCounts()).toEqual([1, 1, 1])
  expect(changes).toEqual(['start intro', 'end intro'])
})

test('a fragment call that a load cuts short rejects, after its exit was announced', async () => {
  const playing = createDeferred()
  const { context, scripting } = launch({ fragmentFlow: fake({ callFragment: () => playing.promise }) })
  const events: string[] = []
  for (const event of ['fragment:entered', 'fragment:exited']) context.subscribe(event, () => events.push(event))
  const { signal } = context.flow
  const called = context.flow.callFragment('a')
  await scripting.softReset(scripting.beginSoftReset())
  playing.resolve()
  await expect(called).rejects.toBe(signal.reason)
  expect(events).toEqual(['fragment:entered', 'fragment:exited'])
  expect(context.flow.signal.aborted).toBe(false)
})

test('a restart ends the story, which would go on while the page is still loading', async () => {
  const reload = vi.fn()
  vi.stubGlobal('location', { reload })
  const { context, play, historyTexts } = launch()
  await play([act(() => context.flow.restart()), line('never')])
  expect([reload.mock.calls.length, historyTexts()]).toEqual([1, []])
})

test('a listener that throws is logged, and the later ones still hear the event', () => {
  const error = muteConsole('error')
  const { context } = launch()
  const later = vi.fn()
  context.subscribe('variable:changed', () => JSON.parse('{'))
  context.subscribe('variable:changed', later)
  context.variables.set('day', 2)
  expect(later).toHaveBeenCalledOnce()
  expect(error).toHaveBeenCalledWith(expect.stringContaining('variable:changed'), expect.any(SyntaxError))
})

test('hooks follow variables, options, history and modes, and render only for what they read', async () => {
  const { context, variables, play } = launch()
  await play([line('雨')])
  const days = [2]
  const render = vi.fn((name: string) =>
    [
      context.variables.useValue(name)[0],
      context.config.useValue('bgmVolume')[0],
      context.history.useSnapshot().entries[1]?.voiceUri,
      context.dialogue.useAutoMode(),
    ].join(),
  )
  const { host, draw } = mount(<Status name="day" render={render} />)
  const endless: unknown[] = [9]
  endless.push(endless)
  flushSync(() => variables.setValue('night', endless))
  expect(render).toHaveBeenCalledOnce()

  const changes = [
    () => context.variables.set('day', days),
    () => {
      days.push(3)
      context.variables.set('day', days)
    },
    () => void context.config.set('bgmVolume', 30),
    () => context.history.append({ text: '雨', voiceUri: 'rain.ogg' }),
    () => context.dialogue.toggleAutoMode(),
    () => draw(<Status name="night" render={render} />),
  ]
  const shown = changes.map((change) => {
    flushSync(change)
    return host.textContent
  })
  expect(shown).toEqual([
    '2,100,,false',
    '2,3,100,,false',
    '2,3,30,,false',
    '2,3,30,rain.ogg,false',
    '2,3,30,rain.ogg,true',
    '9,,30,rain.ogg,true',
  ])
})

test("two resets at once are one, and leave an extension's own options", async () => {
  const { config } = launch().context
  await Promise.all([config.set('textSpeed', 10), config.set('fontSize', 3)])
  const reset = config.reset()
  expect(config.reset()).toBe(reset)
  await reset
  expect([config.snapshot().textSpeed, config.get('fontSize')]).toEqual([50, 3])
})

test.each([
  ['ren', '澪', 'ren'],
  [null, '澪', 'mio'],
  [null, '路人', '路人'],
  [null, '', null],
])('a line of %j shown as %j belongs to %j', (characterId, speakerName, expected) => {
  const { context } = launch({}, { characterId, speakerName, text: '雨' })
  expect(context.dialogue.line()?.characterId).toBe(expected)
})

test('a character who only speaks, stored without expressions, is listed with the others', () => {
  const stored = JSON.parse('[{ "id": "guard", "name": "门卫" }, { "id": "mio", "expressions": [{ "name": "笑" }] }]')
  const { character } = createEngineSDKContext(launch().engine, { getCharacters: () => stored })
  expect(character.list().map(({ id, portraits }) => [id, portraits.length])).toEqual([
    ['guard', 0],
    ['mio', 1],
  ])
})

test.each([
  [undefined, 'scene provider is unavailable'],
  [[], 'scene not found: pier'],
  [[{ id: 'pier', layers: [] }], 'scene has no layers: pier'],
])('changing to a scene among %j fails', (scenes, message) => {
  const { context } = launch({ sceneProvider: scenes && { getScenes: () => scenes } })
  return expect(context.scene.change('pier')).rejects.toThrow(message)
})

test.each([
  [true, [[true]]],
  [false, []],
])(
  'with full screen allowed: %s, toggling asks the host for %j, and a failure is only logged',
  async (allowed, asked) => {
    muteConsole('warn')
    const setFullscreen = vi.fn(() => Promise.reject(new Error('refused')))
    const gameWindow = fake<GameWindowController>({
      canFullscreen: () => allowed,
      getFullscreen: async () => false,
      setFullscreen,
    })
    await launch({ gameWindow }).context.game.window.toggleFullscreen()
    expect(setFullscreen.mock.calls).toEqual(asked)
  },
)

test('a switch shows the real state again when the host refuses full screen', async () => {
  muteConsole('warn')
  const page = Object.assign(document.documentElement, {
    requestFullscreen: () => Promise.reject(new TypeError('Permissions check failed')),
  })
  onTestFinished(() => {
    Reflect.deleteProperty(page, 'requestFullscreen')
  })
  const gameWindow = createPlayerGameWindowController({ window: { allowFullscreen: true } }, null)
  const { useFullscreen } = launch({ gameWindow }).context.game.window
  let fill = () => {}
  const render = () => {
    const [isFull, set] = useFullscreen()
    fill = () => set(true)
    return isFull ? 'full' : 'window'
  }
  const { host } = mount(<Status name="full screen" render={render} />)
  // The state that the switch asks for when it appears has arrived by then.
  await yieldToEventLoop()
  flushSync(fill)
  expect(host.textContent).toBe('full')
  await expect.poll(() => host.textContent).toBe('window')
})

test("an extension's copy names its own screens, tables and actions, also when made from a copy", async () => {
  const collection = vi.fn()
  const { context, engine } = launch({ databaseFactory: (id) => ({ collection: (alias) => collection(id, alias) }) })
  const open = vi.fn<UIExtensionHostApi['open']>()
  engine.registerExtension(UI_EXTENSION_HOST_KEY, fake<UIExtensionHostApi>({ open }))
  const { ui, database, input } = scopeExtensionContext({ ...context }, 'a.b')

  await ui.show('map', undefined, { size: '(1, 1)' })
  await ui.show('c.d/map', { day: 1 }, { modal: true })
  expect(open.mock.calls).toStrictEqual([
    ['a.b/map', {}, { layer: 'topmost', size: '(1, 1)' }, false],
    ['c.d/map', { day: 1 }, { layer: 'topmost' }, true],
  ])

  database.collection('notes')
  expect(collection).toHaveBeenCalledWith('a.b', 'notes')
  expect(() => context.database.collection('notes')).toThrow('[database]')

  const register = (id: string) => () => input.registerAction({ id, label: '地图', defaultKeys: ['F2'] })
  expect(register('a.bx')).toThrow('必须以 "a.b." 开头')
  expect(register('internal.x')).toThrow('保留前缀')
  register('a.b.map')()
  expect(input.listActions().at(-1)).toMatchObject({ source: 'extension', extensionId: 'a.b', activeKeys: ['F2'] })
  input.registerAction(JSON.parse('{ "id": "a.b.menu", "label": "菜单" }'))
  expect(input.listActions().at(-1)).toMatchObject({ id: 'a.b.menu', defaultKeys: [], activeKeys: [] })
})
