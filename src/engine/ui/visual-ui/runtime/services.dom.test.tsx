import { createDeferred } from '@engine/base/deferred'
import { readList } from '@engine/content/read'
import { createFakeVisualUIHost } from '@engine/testing/fakes/fake-visual-ui-host'
import { muteConsole } from '@engine/testing/probes/console'
import { mount } from '@engine/testing/rigs/mount'
import type { VisualUIHost, VisualUIRuntimeServices } from '@engine/types/visual-ui-runtime'
import { flushSync } from 'react-dom'
import { expect, test, vi } from 'vitest'
import { createRuntimeVisualUIServices } from './services'

type Rows = Record<string, unknown>[]

function Probe({ useProbe }: { useProbe: () => void }) {
  useProbe()
  return null
}

/** Mounts a hook of the services, and records what it returned at each render. */
function watch<Value>(
  host: VisualUIHost,
  useValue: (services: VisualUIRuntimeServices, key: string) => Value,
  key = '',
) {
  const services = createRuntimeVisualUIServices(host, 'load')
  const renders: Value[] = []
  const probe = (hookKey: string) => <Probe useProbe={() => renders.push(useValue(services, hookKey))} />
  const { draw } = mount(probe(key))
  return { renders, setKey: (next: string) => draw(probe(next)) }
}

const settle = () => new Promise((resolve) => setTimeout(resolve))
const useItems = (services: VisualUIRuntimeServices, source: string) => services.useDataList(source)
const recordsOf = (renders: ReturnType<typeof useItems>[]) => renders.map((items) => items.map(({ record }) => record))

test('a text listens only with a placeholder, and renders only when its words change', async () => {
  const host = createFakeVisualUIHost({ variables: { coins: 1 } })
  const { renders, setKey } = watch(host, (services, text) => services.useResolvedText(text), 'plain')
  expect(host.subscribeVariables).not.toHaveBeenCalled()

  setKey('{{coins}} of {{total}}')
  host.setVariable('playTime', 1)
  await settle()
  for (const coins of [2, 3, 4]) host.setVariable('coins', coins)
  await settle()
  expect(renders).toEqual(['plain', '1 of {{total}}', '4 of {{total}}'])
})

test('a list in a variable, also as JSON text, renders only when its items change', () => {
  const host = createFakeVisualUIHost({ variables: { a: [{ id: 1 }], b: '[{"id":2}, null, "read"]', broken: '[{' } })
  const { renders, setKey } = watch(host, useItems, 'ext:a')
  flushSync(() => host.setVariable('a', [{ id: 1 }]))
  setKey('ext:b')
  flushSync(() => host.setVariable('b', '[{"id":3}]'))
  setKey('ext:broken')
  expect(recordsOf(renders)).toEqual([[{ id: 1 }], [{ id: 2 }, { id: 'read' }], [{ id: 3 }], []])
})

test("the page fetches nothing from foreign servers that a list names, as a save may be anybody's", () => {
  const scenes = (assetPath: string) => [{ sceneId: 'sea', layers: [{ assetPath }] }]
  const entry = (address: string) => ({
    entryId: 'sea',
    title: 'Sea: calm',
    images: ['sea.png', address],
    layers: [{ assetPath: address, depth: 2 }],
    scenes: JSON.stringify(scenes(address)),
  })
  const host = createFakeVisualUIHost({ variables: { unlocked: [entry('https://foreign.test/a.png')] } })
  const { renders } = watch(host, useItems, 'ext:unlocked')
  flushSync(() => host.setVariable('unlocked', [entry('https://foreign.test/a.png')]))
  expect(renders).toEqual([[{ record: entry('https://foreign.test/a.png'), fetchable: entry('') }]])
})

test('a list whose item contains the list shows nothing', () => {
  const list: Rows = [{ id: 1 }]
  Object.assign(list[0] ?? {}, { list })
  const { renders } = watch(createFakeVisualUIHost({ variables: { list } }), useItems, 'ext:list')
  expect(renders).toEqual([[]])
})

test('a list that its owner changes in place and stores again, under any name, is shown as it is now', () => {
  const list: Rows = [{ id: 1, pages: [{ isRead: false }] }, { id: 2 }]
  const host = createFakeVisualUIHost({ variables: { a: list, formerName: list } })
  const { renders } = watch(host, useItems, 'ext:formerName')
  Object.assign(list[0] ?? {}, { isNew: true })
  list.push({ id: 3 })
  flushSync(() => host.setVariable('a', list))
  Object.assign(readList(list[0]?.pages)[0] ?? {}, { isRead: true })
  flushSync(() => host.setVariable('a', list))
  expect(recordsOf(renders)).toEqual([
    [{ id: 1, pages: [{ isRead: false }] }, { id: 2 }],
    [{ id: 1, pages: [{ isRead: false }], isNew: true }, { id: 2 }, { id: 3 }],
    [{ id: 1, pages: [{ isRead: true }], isNew: true }, { id: 2 }, { id: 3 }],
  ])
  expect(renders[2]?.[1]).toBe(renders[0]?.[1])
})

test('a collection shows its newest read, and never under another source', async () => {
  const host = createFakeVisualUIHost()
  const [slow, fast, late] = [createDeferred<Rows>(), createDeferred<Rows>(), createDeferred<Rows>()]
  for (const read of [slow, fast, late]) host.readDatabaseList.mockReturnValueOnce(read.promise)
  const unsubscribe = vi.fn()
  host.subscribeDatabaseList.mockReturnValue(unsubscribe)
  const { renders, setKey } = watch(host, useItems, 'db:book/pages')
  const notify = host.subscribeDatabaseList.mock.calls[0]?.[2]

  notify?.()
  fast.resolve([{ id: 'new' }])
  slow.resolve([{ id: 'old' }])
  await settle()
  notify?.()
  setKey('db:book/notes')
  late.resolve([{ id: 'late' }])
  await settle()
  expect(recordsOf(renders)).toEqual([[], [{ id: 'new' }], []])
  expect(unsubscribe).toHaveBeenCalledOnce()
})

test('a collection that can no longer be read is emptied, with a warning', async () => {
  const warn = muteConsole('warn')
  const host = createFakeVisualUIHost()
  host.readDatabaseList.mockResolvedValueOnce([{ id: 1 }]).mockRejectedValue(new Error('closed'))
  const { renders } = watch(host, useItems, 'db:book/pages')
  await settle()
  host.subscribeDatabaseList.mock.calls[0]?.[2]()
  await settle()
  expect(recordsOf(renders)).toEqual([[], [{ id: 1 }], []])
  expect(warn.mock.calls).toEqual([['[visual-ui] 数据集合 book/pages 读取失败', expect.any(Error)]])
})

test('a language select sets only what it offers, and voices do not borrow the game languages', () => {
  const host = createFakeVisualUIHost()
  host.getGameLanguages.mockReturnValue([{ code: 'en', name: 'English' }])
  const { renders, setKey } = watch(host, (services, key) => services.useLanguageBinding(key), 'gameLanguage')
  flushSync(() => {
    for (const code of ['en', 'ja']) renders[0]?.set(code)
  })
  setKey('voiceLanguage')
  const options = [{ value: 'en', label: 'English' }]
  expect(renders).toMatchObject([{ options, value: '' }, { options, value: 'en' }, { options: [] }])
})

test('the voice language is the one that plays: the game language until the player picks another', () => {
  const host = createFakeVisualUIHost({ variables: { I18N: 'en', I18N_VOICE: '' } })
  host.getVoiceLanguages.mockReturnValue(['ja', 'en'].map((code) => ({ code, name: code })))
  const { renders } = watch(host, (services) => services.useLanguageBinding('voiceLanguage'))
  flushSync(() => renders[0]?.set('ja'))
  expect(renders.map(({ value }) => value)).toEqual(['en', 'ja'])
})

test('fullscreen is set as a flag, and any other key as a player setting', () => {
  const host = createFakeVisualUIHost()
  for (const key of ['fullscreen', 'textSpeed']) {
    const { renders } = watch(host, (services) => services.useConfigValue(key))
    flushSync(() => renders[0]?.[1](40))
  }
  expect(host.readState()).toMatchObject({ fullscreen: true, settings: { textSpeed: 40 } })
})

test('dispatch logs the failure that dispatchAsync hands on', async () => {
  const error = muteConsole('error')
  const host = createFakeVisualUIHost()
  host.archive.quickSave.mockRejectedValue(new Error('disk full'))
  const { dispatch, dispatchAsync } = createRuntimeVisualUIServices(host, 'save')
  dispatch(undefined)
  dispatch({ type: 'archive.quickSave' })
  await expect(dispatchAsync({ type: 'archive.quickSave' })).rejects.toThrow('disk full')
  expect(error.mock.calls).toEqual([['[visual-ui] 动作执行失败 type=archive.quickSave', expect.any(Error)]])
})

test('a load screen asks before loading unless the title opened it', async () => {
  const host = createFakeVisualUIHost({ answer: false })
  await createRuntimeVisualUIServices(host, 'load', { source: 'title' }).loadFromSlot(1)
  await createRuntimeVisualUIServices(host, 'load').loadFromSlot(2)
  expect(host.archive.load.mock.calls).toEqual([[1]])
})

test('what the host lacks is absent or does nothing', () => {
  const full = createFakeVisualUIHost()
  const host = { ...full, useMuted: undefined, playSound: undefined, archive: { ...full.archive, delete: undefined } }
  const services = createRuntimeVisualUIServices(host, 'load')
  expect(services).not.toHaveProperty('deleteSlot')
  expect(services).toHaveProperty('moveSlot')
  void services.playSound('click.ogg', 'click')
  services.suspendBackgroundMusic()()

  const { renders } = watch(host, ({ useToolbarModes }) => useToolbarModes())
  flushSync(() => host.dialogue.toggleAutoMode())
  expect(renders.at(-1)).toEqual({ skip: false, auto: true, muted: false })
})
