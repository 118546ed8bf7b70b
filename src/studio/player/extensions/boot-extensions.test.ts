import { RUNTIME_GLOBAL_MAP } from '@engine/extension-host/loader/static-imports'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeServer, losingOnce } from '../testing/fake-server'
import { bootPlayerExtensions } from './boot-extensions'
import type { ExtensionBootProgress } from './boot-progress'
import { installRuntimeGlobals } from './runtime-globals'

beforeEach(() => {
  vi.stubGlobal('__qevRuntime', undefined)
  vi.stubGlobal('process', Object.create(process))
})

async function boot(files: Record<string, unknown>) {
  const events: ExtensionBootProgress[] = []
  const served = Object.fromEntries(Object.entries(files).map(([path, file]) => [`./extensions/${path}`, file]))
  const { records } = await bootPlayerExtensions({ ...fakeServer(served), onProgress: (event) => events.push(event) })
  return { ids: records.map(({ manifest }) => manifest.id), events }
}

test.each([
  [404, '未发现扩展清单'],
  ['{', '扩展清单读取失败'],
  [null, '扩展清单读取失败'],
  [{}, '发现 0 个扩展'],
])('the listing %j leaves a game without extensions', async (listing, label) => {
  const { ids, events } = await boot({ 'manifest.json': listing })
  expect(ids).toEqual([])
  expect(events.map((event) => event.label)).toEqual(['读取扩展清单', label, '扩展加载完成'])
})

test('extensions that fail or need another SDK are left out, and the rest load', async () => {
  const ids = ['broken', 'newer', 'qev.internal.shell', 'empty', 'fine']
  const manifest = (id: string, more = {}) => ({ id, name: '', version: '1', sdkVersion: '>=1', ...more })
  const result = await boot({
    'manifest.json': { extensions: ids.map((id) => ({ id, manifestPath: id, entryPath: `${id}.mjs` })) },
    broken: 500,
    newer: manifest('newer', { sdkVersion: '^3' }),
    'qev.internal.shell': manifest('qev.internal.shell', { sdkVersion: '^3', builtin: true, name: '界面' }),
    'qev.internal.shell.mjs': '',
    empty: manifest('empty'),
    fine: manifest('fine'),
    'fine.mjs': 'throw new Error("not run at boot")',
  })
  expect(result.ids).toEqual(['qev.internal.shell', 'fine'])
  expect(result.events.filter(({ status }) => status !== 'loading')).toMatchObject([
    { kind: 'listing', total: 5 },
    { status: 'failed', current: 1, error: 'fetch manifest 失败 ./extensions/broken: HTTP 500' },
    { status: 'skipped', reason: '需要 SDK ^3,当前 2.9.0' },
    { status: 'success', name: '界面' },
    { status: 'failed', error: 'fetch bundle 失败 ./extensions/empty.mjs: HTTP 404' },
    { status: 'success', name: 'fine' },
    { kind: 'summary', loaded: 2, failed: 2, total: 5 },
  ])
})

test('an extension loads although the first request for each of its files was lost', async () => {
  const { fetchImpl } = fakeServer({
    './extensions/manifest.json': { extensions: [{ id: 'fine', manifestPath: 'fine', entryPath: 'fine.mjs' }] },
    './extensions/fine': { id: 'fine', name: 'Fine', version: '1', sdkVersion: '*' },
    './extensions/fine.mjs': '',
  })
  expect((await bootPlayerExtensions({ fetchImpl: losingOnce(fetchImpl) })).records).toHaveLength(1)
})

test('an extension compiled in development mode can make elements', () => {
  const element = installRuntimeGlobals().JsxDevRuntime.jsxDEV('p', { children: 'hi' }, 'first', false)
  expect(element).toMatchObject({ type: 'p', key: 'first', props: { children: 'hi' } })
})

test('the page holds every module to which an import is rewritten', () => {
  installRuntimeGlobals()
  for (const expression of Object.values(RUNTIME_GLOBAL_MAP)) expect({ window: globalThis }).toHaveProperty(expression)
})
