import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { evaluateExtensionBundle } from '@engine/extension-host/loader/run-program'
import { rewriteBareImports } from '@engine/extension-host/loader/static-imports'
import * as React from 'react'
import * as JsxRuntime from 'react/jsx-runtime'
import { build, createServer } from 'vite'
import { expect, onTestFinished, test, vi } from 'vitest'
import { projectFolder } from '../project-folder.mjs'
import { servePlayer } from '../serve-player.mjs'
import { addToProject } from './add-to-project.mjs'
import { writeFiles } from './build-package.mjs'
import { builtListing, LISTING_PATH, type Listing, sampleListing } from './listing.mjs'
import { ADD_ON_IDS, DEFAULT_SHELL_ID, findPackages } from './packages.mjs'
import { buildOnDemand, extensionPackages } from './vite-plugin.mjs'

const PROGRAM = 'export class Screen {}'

function folderOf(files: Record<string, string>): string {
  const folder = mkdtempSync(join(tmpdir(), 'qev-extension-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  writeFiles(folder, new Map(Object.entries(files)))
  return folder
}

const manifest = (id: string, more = {}) =>
  JSON.stringify({ id, name: id, version: '1.0.0', sdkVersion: '*', entry: 'dist/index.mjs', ...more })
const read = (...path: string[]) => readFileSync(join(...path), 'utf8')
const listingIn = (folder: string): Listing => JSON.parse(read(folder, LISTING_PATH))
const idsOf = (listing: Listing) => listing.extensions.map(({ id }) => id)

test('a package from any folder builds to one module that the loader can bind and run', async () => {
  const source = folderOf({
    'extension.json': manifest('test.town', { studioEntry: 'dist/studio.js' }),
    'ui/map.json': '{}',
    'assets/pictures/well.png': 'picture',
    'node_modules/old-library/index.js': 'exports.hook = require("react").useState',
    'src/look.css': '.town { .well { color: red } }',
    'src/other.ts': 'export class TownMap {}',
    'src/studio/index.tsx': 'export { Button } from "@qev-studio/studio-ui/button"',
    'src/index.tsx': `
      import { extension } from '@qev-studio/sdk'
      export { hook } from 'old-library'
      export { default as css } from './look.css?inline'
      export { TownMap as Other } from './other'
      export const later = () => import('./other')
      export const view = <p>well</p>
      export class TownMap {}
      @extension('square') export class Square {}`,
  })
  const built = await addToProject(source, folderOf({ 'config.json': '{}' }))

  const Sdk = { extension: (id: string) => (target: object) => Object.assign(target, { id }) }
  vi.stubGlobal('window', { __qevRuntime: { React, JsxRuntime, Sdk } })
  const module = await evaluateExtensionBundle(rewriteBareImports(read(built, 'dist/index.mjs')), 'town')
  expect(module).toMatchObject({
    hook: React.useState,
    view: { type: 'p' },
    css: expect.stringContaining('.town .well'),
  })
  expect(module).toHaveProperty('Square.id', 'square')
  expect(module).toHaveProperty('TownMap.name', 'TownMap')
  expect(module).toHaveProperty('Other.name', 'TownMap')
  expect(read(built, 'dist/studio.js')).toContain('from "@qev-studio/studio-ui/button"')
  expect([read(built, 'ui/map.json'), read(built, 'assets/pictures/well.png')]).toEqual(['{}', 'picture'])
})

test("a project's new listing starts from the built one, and a package built again keeps its place", async () => {
  const project = folderOf({ 'config.json': '{}' })
  const town = folderOf({ 'extension.json': manifest('test.town'), 'src/index.tsx': PROGRAM })
  const styles = folderOf({ 'extension.json': manifest('test.styles#1', { entry: undefined }) })
  for (const folder of [town, styles, town]) await addToProject(folder, project)

  const listing = listingIn(project)
  expect(idsOf(listing)).toEqual([...idsOf(builtListing(await findPackages())), 'test.town', 'test.styles#1'])
  for (const { manifestPath, entryPath } of listing.extensions.slice(-2)) {
    for (const path of [manifestPath, entryPath])
      expect(existsSync(new URL(`file://${project}/extensions/${path}`))).toBe(true)
  }
})

test.each([
  ['a bad manifest', { 'extension.json': manifest('test.town', { riskTier: 'none' }) }, 'riskTier "none" 非法'],
  ['an id that leaves the folder', { 'extension.json': manifest('..') }, 'cannot be the name of a folder'],
  ['a program without an entry', { 'extension.json': manifest('test.town', { entry: '' }) }, 'needs "entry"'],
  ['CSS that is not inline', { 'src/index.tsx': `import './a.css'\n${PROGRAM}`, 'src/a.css': 'p{top:0}' }, '?inline'],
])('%s fails the build and leaves the project alone', async (_, files, message) => {
  const project = folderOf({ 'config.json': '{}' })
  const source = folderOf({ 'extension.json': manifest('test.town'), 'src/index.tsx': PROGRAM, ...files })
  await expect(addToProject(source, project)).rejects.toThrow(message)
  expect(readdirSync(project)).toEqual(['config.json'])
})

function repository() {
  const root = folderOf({
    'index.html': '<p>player</p>',
    'packages/a-notebook/extension.json': manifest('test.notebook'),
    'packages/a-notebook/src/index.tsx': PROGRAM,
    'packages/add-on/extension.json': manifest(`${ADD_ON_IDS[0]}`),
    'packages/add-on/src/index.tsx': PROGRAM,
    'packages/shell/manifest.json': manifest(DEFAULT_SHELL_ID),
    'packages/shell/src/index.tsx': PROGRAM,
    'packages/notes.txt': '',
  })
  return { root, plugin: extensionPackages([join(root, 'packages')]) }
}

const fetchText = async (url: string) => (await fetch(url)).text()

test("the player's build holds every package, lists only its own, and gives way to a project's files", async () => {
  const { root, plugin } = repository()
  await build({ root, configFile: false, logLevel: 'silent', plugins: [plugin] })
  const player = join(root, 'dist')
  expect(idsOf(listingIn(player))).toEqual([DEFAULT_SHELL_ID, ADD_ON_IDS[0]])
  for (const { id, manifestPath } of listingIn(player).extensions)
    expect(read(player, 'extensions', manifestPath)).toBe(manifest(id))
  expect(readdirSync(join(player, `extensions/${ADD_ON_IDS[0]}/dist`))).toEqual([
    'extension.json',
    'index.mjs',
    'manifest.json',
  ])

  const server = await servePlayer(folderOf({ [LISTING_PATH]: 'own' }), { player })
  onTestFinished(server.close)
  expect(await fetchText(server.url + LISTING_PATH)).toBe('own')
  expect(await fetchText(`${server.url}extensions/test.notebook/dist/index.mjs`)).toContain('Screen')
})

test('in development the packages are served from their source as it is now', async () => {
  const { root, plugin } = repository()
  const plugins = [projectFolder(folderOf({ [LISTING_PATH]: 'own' })), plugin]
  const server = await createServer({
    root,
    configFile: false,
    logLevel: 'silent',
    plugins,
    server: { port: 0, watch: null },
  })
  onTestFinished(() => server.close())
  const url = (await server.listen()).resolvedUrls?.local[0]
  const program = `${url}extensions/test.notebook/dist/index.mjs`
  expect(await fetchText(url + LISTING_PATH)).toBe('own')
  expect(await fetchText(program)).toContain('Screen')
  expect((await fetch(`${url}extensions/test.notebook/ui/missing.json`)).status).toBe(404)

  writeFiles(root, new Map([['packages/a-notebook/src/index.tsx', 'export class Changed {}']]))
  server.watcher.emit('all', 'change', join(root, 'packages/a-notebook/src/index.tsx'))
  expect(await fetchText(program)).toContain('Changed')
})

test('a build that a change has outdated ends before the next one begins', async () => {
  const steps: string[] = []
  const endings: (() => void)[] = []
  const builds = buildOnDemand(async () => {
    steps.push('begin')
    await new Promise<void>((resolve) => endings.push(resolve))
    steps.push('end')
  })
  const outdated = builds.newest()
  await vi.waitFor(() => expect(endings).toHaveLength(1))
  expect([builds.outdate(), builds.outdate()]).toEqual([true, false])
  const newest = builds.newest()
  expect(builds.newest()).toBe(newest)
  endings[0]?.()
  await outdated
  await vi.waitFor(() => expect(endings).toHaveLength(2))
  endings[1]?.()
  await newest
  expect(steps).toEqual(['begin', 'end', 'begin', 'end'])
})

test("a sample's listing hides none of the player's own packages", async () => {
  const samples = readdirSync('samples').map((name) => join('samples', name))
  for (const listing of samples.filter((sample) => existsSync(join(sample, LISTING_PATH))).map(listingIn)) {
    expect(listing, 'Run `npm run sample:showcase`.').toEqual(await sampleListing(idsOf(listing)))
  }
})
