import { readRecord } from '@engine/content/read'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { blockTypes } from '@engine/scripting/compiler/converters/table'
import { armsOf } from '@engine/scripting/compiler/retarget'
import { runChapterFragmentFlow } from '@engine/scripting/flow/fragment-flow'
import { fake } from '@engine/testing/fakes/fake'
import { chapterNode, graphOf } from '@engine/testing/fixtures/graphs'
import { compileToData, textBlock } from '@engine/testing/fixtures/project'
import { hostileResolvingFaults } from '@engine/testing/probes/hostile-input'
import { createStoryGame } from '@engine/testing/rigs/story-game'
import type { ProjectMeta } from '@engine/types/project-meta'
import { expect, test } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { ChapterLoader } from './chapter-loader'
import { createManifestDataSource } from './data-source'
import { loadManifest } from './manifest'

test('null among fragments, blocks, props and scene layers costs only that entry', async () => {
  const blocks = [
    null,
    ...Object.keys(blockTypes).map((type) => ({ type, props: null })),
    { type: 'scene', props: { sceneId: 'room' } },
  ]
  const { fetchImpl } = fakeServer({ one: { id: 'one', fragments: [null, { id: 'main', blocks }] } })
  const { fragments } = await new ChapterLoader(fake({ resolveChapter: (id) => id }), 1, fetchImpl).load('one')
  const meta = JSON.parse('{"scenes":{"scenes":[null,{"id":"room","layers":[null,{"id":5,"assetPath":"a.png"}]}]}}')
  const dataSource = createManifestDataSource(meta, [], async () => null)
  const nodes = convertBlocksToOPNodes(fragments?.[0]?.blocks ?? [], { fragments, dataSource })
  expect(nodes.at(-1)?.data).toMatchObject({ sceneId: 'room', layers: [{ id: '5', uri: 'a.png' }] })
})

test('fragments, characters, scenes and sounds whose ids are written as numbers are found', async () => {
  const choices = [{ text: 'on', fragmentId: 2 }]
  const blocks = [
    { type: 'scene', props: { sceneId: 4 } },
    { type: 'sound', props: { soundId: 5, uri: 'a.ogg' } },
    { type: 'callFragment', props: { fragmentId: 2 } },
    { type: 'if', props: { expression: 'true', thenFragmentId: 2, elseFragmentId: 2 } },
    { type: 'branch', props: { choices } },
    { type: 'branch', props: { choices: JSON.stringify(choices), branchId: 6 } },
  ]
  const said = [{ type: 'dialogue', props: { characterId: 3 }, content: [{ type: 'text', text: 'Hello' }] }]
  const chapter = {
    id: 'one',
    fragments: [
      { id: 1, blocks },
      { id: 2, blocks: said },
    ],
  }
  const { fetchImpl } = fakeServer({ one: chapter })
  const { fragments } = await new ChapterLoader(fake({ resolveChapter: (id) => id }), 1, fetchImpl).load('one')
  const meta = JSON.parse(
    '{"scenes":{"scenes":[{"id":4,"layers":[{"assetPath":"a.png"}]}]},"characters":{"characters":[{"id":3,"name":"Ann"}]}}',
  )
  const dataSource = createManifestDataSource(meta, [], async () => null)
  const nodes = convertBlocksToOPNodes(fragments[0]?.blocks ?? [], { fragments, dataSource })
  expect(nodes.slice(0, 2).map(({ data }) => data)).toMatchObject([{ sceneId: '4' }, { id: '5' }])
  expect(nodes.at(-1)?.data).toMatchObject({ id: '6' })
  const arms = nodes.slice(2).flatMap(armsOf)
  expect(arms).toHaveLength(5)
  for (const arm of arms) expect(arm[0]?.data).toMatchObject({ text: 'Hello', name: 'Ann', characterId: '3' })
})

test('a flow in a chapter without fragments says which it misses', async () => {
  const fragmentFlow = { enabled: true, graph: graphOf('ball', { ball: chapterNode('ball', 'end') }) }
  const { fetchImpl } = fakeServer({ one: { id: 'one', fragmentFlow } })
  const chapter = await new ChapterLoader(fake({ resolveChapter: (id) => id }), 1, fetchImpl).load('one')
  const { engine } = createStoryGame()
  await expect(runChapterFragmentFlow(engine, chapter)).rejects.toThrow(
    '节点引用的片段不存在。（节点 "ball"，引用 "ball"）',
  )
})

test('whatever a character holds, its line has a text for a name and a picture that can be cropped', () => {
  const crop = { x: 0.1, y: 0, w: 0.5, h: 0.5 }
  const character = {
    id: 'ann',
    name: 'Ann',
    nameVariants: [{ id: 'rank', source: 'variable', fallback: 'Sir', variableKey: 'rank' }],
    expressions: [{ name: 'calm', assetPath: 'calm.png', dialoguePortrait: { assetPath: 'face.png', crop } }],
  }
  const speak = (stored: unknown) => {
    const dataSource = createManifestDataSource(JSON.parse(JSON.stringify({ characters: { characters: [stored] } })))
    const line = textBlock('dialogue', 'Hello', { characterId: 'ann', nameVariantId: 'rank', showCharacter: true })
    const data = compileToData({ dataSource }, line).map(readRecord)
    const { name, nameVariable = '', speakerPortrait } = readRecord(data.find(({ text }) => text === 'Hello'))
    const { uri = '', crop: part = crop } = readRecord(speakerPortrait)
    expect([name, nameVariable, uri].map((text) => typeof text)).toEqual(['string', 'string', 'string'])
    expect(Object.values(readRecord(part)).every(Number.isFinite)).toBe(true)
    expect(readRecord(part).w).toBeGreaterThan(0)
    return uri
  }
  expect(speak(character)).toBe('face.png')
  expect(hostileResolvingFaults(speak, character)).toEqual([])
})

test('a manifest keeps its usable chapters and assets', async () => {
  const sound = { id: 'one', name: 'One', file: 'one.json' }
  const manifest = {
    version: 1,
    gameId: 'game',
    entryChapter: 'one',
    chapters: [null, 'one', sound],
    assets: { a: null, b: { type: 'font' }, c: { file: 'c.wav', type: 'audio' } },
    meta: {},
  }
  const { fetchImpl } = fakeServer({ '/manifest.json': manifest })
  const { chapters, assets } = await loadManifest({ assetsUrl: '/', gameId: 'game' }, fetchImpl)
  expect([chapters, Object.keys(assets)]).toEqual([[sound], ['c']])
})

test('a data source answers whatever its metadata holds', () => {
  const ref = { source: 'extension', extensionId: 'town', styleId: 'map' }
  const preset = { id: 'mine', basedOnPresetId: 'sharp' }
  const meta: ProjectMeta = {
    characters: { characters: [], attributeTemplate: [{ name: 'trust' }], globalSettings: {} },
    scenes: { scenes: [{ id: 'room', layers: [{ id: 'wall' }] }] },
    personalization: {
      audio: { bgmBaseVolume: 50 },
      active: { shellTheme: { source: 'user', id: 'mine' }, legacyShellPreset: { id: 'old' } },
      activeDialogueStyle: { ref },
      userSettings: [preset],
      paragraphExtensionStyles: [{ ref }],
      dialogueStyles: [{ ref }],
    },
    narrative: { variables: [{ name: 'courage' }] },
    localization: { languages: [{ code: 'fr' }] },
  }
  const askEverything = (spoiled: ProjectMeta) => {
    const source = createManifestDataSource(spoiled ?? {})
    source.getUserDialoguePreset('mine')
    source.getParagraphExtensionStyle('town', 'map')
    source.getDialogueStyle(ref)
    source.getAuthorAudioSettings()
    source.getDefaultShellThemePresetId()
    return source.getLocalizationData()?.languages?.map(({ code }) => code.trim())
  }
  expect(hostileResolvingFaults(askEverything, meta)).toEqual([])
})
