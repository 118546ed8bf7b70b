import type { ProjectPersonalization } from '@engine/types/project-meta'
import { expect, test } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { AssetLoader } from './asset-loader'
import { ChapterLoader } from './chapter-loader'
import { createManifestDataSource } from './data-source'
import { mayPass } from './fetch-file'
import { createUrlResolver } from './url-resolver'

const IDS = [...'ABCDEF']
const resolver = createUrlResolver(
  { assetsUrl: '/' },
  {
    version: 1,
    gameId: 'game',
    entryChapter: 'A',
    chapters: IDS.map((id) => ({ id, name: id, file: id })),
    assets: { h: { file: 'h.png', type: 'image' } },
    meta: { file: 'meta.json' },
  },
)

test('the chapter that was used longest ago is fetched anew', async () => {
  const { fetchImpl, requests } = fakeServer(Object.fromEntries(IDS.map((id) => [`/${id}`, { id, fragments: [] }])))
  const chapters = new ChapterLoader(resolver, 5, fetchImpl)
  for (const id of 'ABCDEAFACB') await chapters.load(id)
  expect(requests.join('')).toBe('/A/B/C/D/E/F/B')
})

test.each(['null', '[]', '"text"'])('a chapter file that holds %s is refused by name', async (body) => {
  const chapters = new ChapterLoader(resolver, 5, async () => new Response(body))
  await expect(chapters.load('A')).rejects.toThrow('章节 A 不是合法的章节文件')
})

const breakOff = { pull: (body: ReadableStreamDefaultController) => body.error(new TypeError('network error')) }

test.each<[string, Response, boolean]>([
  ['章节加载失败：/A（network error）', new Response(new ReadableStream(breakOff)), true],
  ['章节 A HTTP 503', new Response('', { status: 503 }), true],
  ['章节 A HTTP 429', new Response('', { status: 429 }), true],
  ['章节 A HTTP 404', new Response('', { status: 404 }), false],
  ['章节 A 不是合法 JSON（第 1 行第 2 列）', new Response('{'), false],
])('"%s" is told apart as a failure that may pass or not', async (message, response, expected) => {
  const failure = await new ChapterLoader(resolver, 5, async () => response).load('A').catch((error: unknown) => error)
  expect([failure, mayPass(failure)]).toEqual([expect.objectContaining({ message }), expected])
})

test('an asset that is not listed or not served says which', async () => {
  const assets = new AssetLoader(resolver, fakeServer({}).fetchImpl)
  expect(() => assets.resolve('constructor')).toThrow('未知资源 hash：constructor')
  await expect(assets.preload('h')).rejects.toThrow('资源加载失败：/h.png HTTP 404')
})

test('asset paths match however they are written', () => {
  const source = createManifestDataSource({}, [{ file: 'audio/a.ogg', originalName: '海.ogg' }, { file: './b.png' }])
  expect(source.getAssetOriginalName(' .\\audio\\a.ogg ')).toBe('海.ogg')
  expect(['b.png', 'c.png'].map(source.isAssetAvailable)).toEqual([true, false])
})

test('styles are found by their reference', () => {
  const system = { ref: { source: 'system', id: 'a' } }
  const extension = { ref: { source: 'extension', extensionId: 'x', styleId: 'a' } }
  const styles = [{}, { ref: { source: 'user', id: 'a' } }, system, extension]
  const source = createManifestDataSource({
    personalization: { dialogueStyles: styles, paragraphExtensionStyles: styles },
  })
  expect(source.getDialogueStyle({ source: 'system', id: 'a' })).toBe(system)
  expect(source.getDialogueStyle({ source: 'user', id: 'a' })).toBeNull()
  expect(source.getParagraphExtensionStyle('x', 'a')).toBe(extension)
})

const shellTheme = { source: 'user', id: 'mine' }

test.each<[ProjectPersonalization, string | null]>([
  [{}, null],
  [{ active: { shellTheme: { source: 'preset', id: 'weave' } } }, 'weave'],
  [{ active: { shellTheme: { source: 'preset', id: 'gone' } } }, null],
  [{ active: { shellTheme }, userSettings: [{ id: 'mine', basedOnPresetId: 'sharp' }] }, 'sharp'],
  [{ active: { shellTheme }, userSettings: [{ id: 'mine', basedOnPresetId: 'gone' }] }, 'classic'],
  [{ active: { shellTheme }, userSettings: [{ id: 'mine', shellThemeMode: 'legacy-project' }] }, null],
  [{ active: { shellTheme, legacyShellPreset: { id: 'mine' } }, userSettings: [{ id: 'mine' }] }, null],
])('the shell theme of %j', (personalization, themeId) => {
  expect(createManifestDataSource({ personalization }).getDefaultShellThemePresetId()).toBe(themeId)
})
