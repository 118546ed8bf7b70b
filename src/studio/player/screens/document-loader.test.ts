/*
 * Tests the loader that finds screen documents by name, and the themed loader wrapped around such
 * a loader. The first part feeds it files through a fake server and checks which source wins, how
 * refusals read, how many requests go out and what is remembered between loads. The last two tests
 * replace the inner loader and the theming function with stubs, so what they see is the wrapper's
 * own doing.
 */
import { validateExtensionManifest } from '@engine/extension-host/manifest/validate-manifest'
import { muteConsole } from '@engine/testing/probes/console'
import type { ExtensionRecord } from '@engine/types/extension'
import type { VisualUIDocument } from '@engine/types/visual-ui'
import { defaultShellVisualUIName } from '@engine/ui/visual-ui/document/names'
import { expect, test, vi } from 'vitest'
import { fakeServer, losingOnce } from '../testing/fake-server'
import { createPlayerVisualUIDocumentLoader } from './document-loader'
import { createDefaultShellThemedVisualUILoader } from './themed-loader'

function record(id: string, enabled: boolean, more: object): ExtensionRecord {
  const manifest = validateExtensionManifest({ id, name: id, version: '1', sdkVersion: '*', ...more })
  return { source: 'project', enabled, manifest, dir: '', hasSource: false }
}

const RECORDS = [
  record('qev.internal.x', true, { builtin: true, entry: 'a.mjs' }),
  record('plain', true, {}),
  record('off', false, {}),
]

function createLoader(files: Record<string, unknown>, fetchImpl = fakeServer(files).fetchImpl) {
  return createPlayerVisualUIDocumentLoader({
    loader: { loadExtensionModule: async () => ({ ui: [], blocks: [], modules: [], visualUI: { a: ['program'] } }) },
    // An unknown id gives undefined, which the loader reports as an extension that doesn't exist.
    getRecord: (id) => RECORDS.find(({ manifest }) => manifest.id === id),
    fetchImpl,
  })
}

/**
 * Keys are written as the loader asks for them, with the space encoded. "toString" exists on every
 * ordinary object, so finding it in the folder proves that program screens are looked up as own
 * members. The markup stands for a host that answers a missing file with a page.
 */
const FILES = {
  './ui/a%20b.json': ['project'],
  './ui/@qev.internal.x/a.json': ['override'],
  './extensions/qev.internal.x/ui/toString.json': ['folder'],
  './ui/@plain/a.json': '<html>',
  './extensions/plain/ui/a.json': ['folder'],
}

test.each([
  ['a b', false, 'project'],
  ['@qev.internal.x/a', false, 'override'],
  ['@qev.internal.x/a', true, 'program'],
  ['@qev.internal.x/toString', false, 'folder'],
  ['@plain/a', false, 'folder'],
  ['../a', false, '[visual-ui] 非法界面名 "../a"'],
  ['@plain/a', true, '[visual-ui] 扩展 "plain" 不是内置扩展,拒绝作为最终兜底来源'],
  ['@off/a', false, '[visual-ui] 扩展 "off" 未启用,无法加载其界面'],
  ['@gone/a', false, '[visual-ui] 扩展 "gone" 不存在,无法加载其界面'],
  ['@plain/b', false, '[visual-ui] 加载扩展 "plain" 的界面 "b"失败: HTTP 404'],
])('%s, built-in only: %s', async (name, builtinOnly, expected) => {
  // A refusal becomes a list of one message, so both outcomes fit the same comparison.
  const outcome = await createLoader(FILES)(name, { builtinOnly }).catch((error: Error) => [error.message])
  expect(outcome).toEqual([expected])
})

test("a project's copy that is no JSON gives way to the original, and the console says where it breaks", async () => {
  const warn = muteConsole('warn')
  const load = createLoader({ ...FILES, './ui/@plain/a.json': '{ "elements": [],\n}' })
  // Loaded twice on purpose: the second call shares the first result, so the warning must appear
  // once.
  await load('@plain/a')
  expect(await load('@plain/a')).toEqual(['folder'])
  expect(warn.mock.calls).toEqual([[expect.stringContaining('./ui/@plain/a.json 不是合法 JSON')]])
  expect(warn.mock.calls[0]?.[0]).toContain('第 2 行第 1 列')
})

// A load asks for the project's copy and then the extension's folder. For a message variant, a 404
// is remembered, so the second load sends nothing: 2 requests. With status 500, the missing copy
// is asked for once and the folder twice per load: 1 + 2 × 2 = 5. A plain name remembers no 404,
// so 2 × 2 = 4.
test.each([
  ['@plain/box--confirm', 404, 2],
  ['@plain/box--confirm', 500, 5],
  ['@plain/box', 404, 4],
])('asking twice for %s, which answers %i, makes %i requests', async (name, status, expected) => {
  const { fetchImpl, requests } = fakeServer({ './extensions/plain/ui/box--confirm.json': status })
  const load = createLoader({}, fetchImpl)
  await expect(load(name)).rejects.toThrow(`HTTP ${status}`)
  await expect(load(name)).rejects.toThrow(`HTTP ${status}`)
  expect(requests).toHaveLength(expected)
})

test('a failed load is tried again, a good one is shared', async () => {
  const files: Record<string, unknown> = {}
  const load = createLoader(files)
  await expect(load('a')).rejects.toThrow('HTTP 404')
  // The server reads this same object, so the file appears between two loads.
  files['./ui/a.json'] = {}
  // toBe compares identity; parsing the file twice would give equal but separate objects.
  expect(await load('a')).toBe(await load('a'))
})

test("a screen survives a lost request, and the project's own copy returns with the network", async () => {
  const files: Record<string, unknown> = { ...FILES, './ui/@plain/a.json': new TypeError('Failed to fetch') }
  const load = createLoader({}, losingOnce(fakeServer(files).fetchImpl))
  expect(await load('a b')).toEqual(['project'])
  expect(await load('@qev.internal.x/a')).toEqual(['override'])
  // Both tries for the project's copy fail on the network here, so the folder's screen is shown
  // but not kept. That is why the next load finds the restored copy.
  expect(await load('@plain/a')).toEqual(['folder'])
  files['./ui/@plain/a.json'] = ['override']
  expect(await load('@plain/a')).toEqual(['override'])
})

test("the shell's screens follow the theme of the moment, which also makes missing message variants", async () => {
  const raw = { elements: [{ id: 'box', type: 'message-box', rect: { x: 0, y: 0, w: 9, h: 9 } }] }
  let themeId: string | null = null
  // Writes the theme id into the name, so the assertions can tell which theme was applied.
  const applyTheme = vi.fn(async (document: VisualUIDocument, id: string) => ({ ...document, name: id }))
  // Names with "--" fail as if no variant file existed, so a variant that loads must have been
  // made by the wrapper.
  const themed = createDefaultShellThemedVisualUILoader(
    async (name) => (name.includes('--') ? Promise.reject(new Error('missing')) : raw),
    () => themeId,
    applyTheme,
  )
  const load = (fileName: string) => themed(defaultShellVisualUIName(fileName))
  // With no theme, the very same object comes back and a missing variant stays missing.
  expect(await load('message-box')).toBe(raw)
  await expect(load('message-box--confirm')).rejects.toThrow('missing')

  themeId = 'weave'
  expect(await load('paragraph-sharp')).toMatchObject({ name: 'weave' })
  expect(await load('message-box--confirm')).toMatchObject({
    name: 'weave',
    elements: [{ props: { mode: 'confirm' } }],
  })
  // The theme is read on each load: the same name now comes back in the new one.
  themeId = 'travel'
  expect(await load('paragraph-sharp')).toMatchObject({ name: 'travel' })
  applyTheme.mockClear()
  // Loading another screen under this theme has already done the work: both calls give one object,
  // and applyTheme isn't called again.
  expect(await load('message-box')).toBe(await load('message-box'))
  expect(applyTheme).not.toHaveBeenCalled()

  // Even with a theme set, this screen and a name outside the shell's set pass through untouched,
  // and no variant is made for credits.
  expect(await load('credits')).toBe(raw)
  expect(await themed('title-screen')).toBe(raw)
  await expect(load('credits--alert')).rejects.toThrow('missing')
})

test('what is wrong with a stored page is told under a theme too, once', async () => {
  const withoutCanvas = { elements: [{ id: 'lamp', type: 'rect', rect: { x: 0, y: 0, w: 9, h: 9 } }] }
  const keep = async (document: VisualUIDocument) => document
  const themed = createDefaultShellThemedVisualUILoader(
    async () => withoutCanvas,
    () => 'weave',
    keep,
  )
  const warn = muteConsole('warn')
  const name = defaultShellVisualUIName('title-screen')
  // Loaded twice to show that the complaint about the missing canvas isn't repeated.
  await themed(name)
  await themed(name)
  expect(warn.mock.calls.map((call) => call.join(' '))).toEqual([expect.stringMatching(/title-screen: .*canvas/)])
})
