/*
 * Opens a project through `openProject`, with `fetch` answered from a small map of files, and asks
 * the resulting data source for the document of a paragraph preset.
 */
import { fake } from '@engine/testing/fakes/fake'
import { DEFAULT_SHELL_EXTENSION_ID } from '@engine/types/extension'
import { expect, test, vi } from 'vitest'
import { validatePlayerConfig } from '../project/player-config'
import { createUrlResolver } from '../project/url-resolver'
import { storyProject } from '../testing/story-project'
import { openProject } from './project'

test('a paragraph preset that the story switches to keeps its own look in a themed project', async () => {
  const page = { version: 2, canvas: { width: 1920, height: 1080 }, elements: [] }
  const meta = { personalization: { active: { shellTheme: { source: 'preset', id: 'sharp' } } } }
  const files = new Map<string, unknown>([
    ['./assets/meta.json', meta],
    [`./extensions/${DEFAULT_SHELL_EXTENSION_ID}/ui/paragraph-literary.json`, page],
  ])
  // An address outside the map gets a 404, like a file that the project doesn't have.
  vi.stubGlobal('fetch', async (url: string) =>
    files.has(url) ? Response.json(files.get(url)) : new Response(null, { status: 404 }),
  )
  const config = validatePlayerConfig({ version: 1, title: 'Test', gameId: 'test', assetsUrl: './assets/' })
  const { manifest, chapters } = storyProject({})
  const shell = { id: DEFAULT_SHELL_EXTENSION_ID, name: '', version: '1.0.0', entry: '', hasProgram: false }
  // The second argument brings no data source, so the metadata is loaded and the data source under
  // test is built from it.
  const { dataSource } = await openProject(
    {
      config,
      manifest,
      chapters,
      resolver: createUrlResolver(config, manifest),
      textureVariants: null,
      androidShell: null,
      assets: fake(),
      extensions: {
        records: [{ source: 'project', enabled: true, dir: '', hasSource: false, manifest: fake(shell) }],
        sources: fake(),
      },
    },
    {},
  )
  const name = `@${DEFAULT_SHELL_EXTENSION_ID}/paragraph-literary`
  // The metadata makes `sharp` the active theme, which a themed loader would apply. Equality with
  // the file shows that the data source reads through the plain loader.
  expect(await dataSource.loadVisualUIDocument?.(name)).toEqual(page)
})
