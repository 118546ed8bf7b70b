// @vitest-environment jsdom
// Plays and draws the examples of docs/, and checks that the reference there leaves nothing out.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { deepMerge, ownValue, type UnknownRecord } from '@engine/base/records'
import { readList, readRecord } from '@engine/content/read'
import { parseStageAnimationClip } from '@engine/content/stage/clip'
import { convertSingleBlock } from '@engine/scripting/compiler/compile'
import { blockTypes } from '@engine/scripting/compiler/converters/table'
import { compileVariableExpression } from '@engine/scripting/expressions/compiler'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { mountTestPage } from '@engine/testing/rigs/test-page'
import type { ChapterBlock, ChapterFragment } from '@engine/types/chapter'
import type { ProjectMeta } from '@engine/types/project-meta'
import { parseVisualUIDocument } from '@engine/ui/visual-ui/document/parse-document'
import { VISUAL_UI_TYPE_LABELS } from '@engine/ui/visual-ui/elements/catalogue'
import { describe, expect, test, vi } from 'vitest'
import { GalleryScreen } from '../../src/internal-extensions/default-shell/src/gallery-screen/gallery-screen'
import { createManifestDataSource } from '../../src/studio/player/project/data-source'
import { launch, type ProjectFiles } from './launch'

/**
 * Paths start from this file's own folder, so the tests do not depend on the directory they are
 * run from.
 */
const ROOT = join(import.meta.dirname, '../..')
/** Only the editor writes them. */
const EDITOR_TYPES = ['comment', 'paragraph', 'cmdDraft']
/** It changes how later lines are staged, and is no operation itself. */
const WITHOUT_OPERATION = ['portraitStyleRule']
const SHELL = 'qev.internal.default-shell'
/** The shell has only its methods here and no documents, and `endChapter` reports that it stops the script. */
const EXPECTED_WARNINGS = [
  `"${SHELL}" 的 source`,
  '收到停止请求',
  // An example's people have other faces than the sample's chapter asks for, and its voices are not in the sample.
  '的表情',
  '的语音',
]

const read = (path: string) => readFileSync(join(ROOT, path), 'utf8')
const readJson = (path: string): UnknownRecord => readRecord(JSON.parse(read(path)))

interface Example {
  /** What follows "json" at the head of the example: a file's path, or nothing. */
  label: string
  /**
   * Counted from 1 and taken at the opening fence: for a fence at the very start of the text, the
   * empty slice before it splits into one piece, which gives 1.
   */
  line: number
  content: unknown
}

function examplesOf(document: string): Example[] {
  const text = read(`docs/${document}`)
  // The lazy body ends at the first line that is nothing but a closing fence. An example that is
  // not valid JSON throws here, while the tests are still being collected.
  return Array.from(text.matchAll(/^```json ?(.*)\n([\s\S]*?)^```$/gm), ({ index, 1: label = '', 2: json = '' }) => ({
    label,
    line: text.slice(0, index).split('\n').length,
    content: JSON.parse(json),
  }))
}

/**
 * Here the label is the path of a screen's document, so these examples can be drawn one by one and
 * also be laid into a project as files.
 */
const screens = examplesOf('screens.md').filter(({ label }) => label.startsWith('ui/'))
const headingsOf = (document: string) =>
  Array.from(read(`docs/${document}`).matchAll(/^### (.+)$/gm), ([, name]) => name)

function filesOf(sample: string): ProjectFiles {
  const inAssets = (path: unknown) => `assets/${path}`
  const manifest = readJson(`samples/${sample}/assets/manifest.json`)
  const paths = ['config.json', ...['manifest.json', 'meta.json'].map(inAssets)]
  // A manifest without a list of chapters yields the three fixed files and no more.
  const chapters = Array.isArray(manifest.chapters) ? manifest.chapters.map(({ file }) => inAssets(file)) : []
  // Keys are relative to the sample's folder, such as 'assets/manifest.json'. The labels of
  // examples are compared with these keys, so both have to be written the same way.
  return Object.fromEntries([...paths, ...chapters].map((path) => [path, readJson(`samples/${sample}/${path}`)]))
}

/** Plays a project with the first option everywhere, and answers its lines and what the console said. */
async function play(files: ProjectFiles) {
  const complaints: unknown[] = []
  for (const level of ['warn', 'error'] as const) {
    // The console is replaced before the launch, so complaints made while the project loads are
    // caught too. A later play puts in its own implementation and collects into its own list.
    vi.spyOn(console, level).mockImplementation((...words) => {
      const message = words.join()
      // A message is let through as soon as it contains one of the expected pieces, whether it was
      // a warning or an error.
      if (!EXPECTED_WARNINGS.some((expected) => message.includes(expected))) complaints.push(message)
    })
  }
  const game = await launch(files, undefined, { extensions: [extensionRecord(SHELL, { GalleryScreen })] })
  const told = []
  while (!game.isOver) {
    // The text is noted before the game moves on, so the last line is kept, and nothing is noted
    // once the game is over.
    told.push(game.text)
    await game.advance()
  }
  return { told, complaints }
}

describe.each(['project.md', 'screens.md'])('%s', (document) => {
  const files = filesOf('minimal')
  // Examples whose label names no file of the sample are left out here.
  const parts = examplesOf(document).filter(({ label }) => Object.hasOwn(files, label))

  test.each(parts)('$label in line $line is a part of a game that plays', async ({ label, content }) => {
    // The example is laid over the sample's own file, so it may show just the keys it is about and
    // the rest stays playable.
    const changed = deepMerge(readRecord(files[label]), readRecord(content))
    const { told, complaints } = await play({ ...files, [label]: changed })
    // The count belongs to the 'minimal' sample: an example may change settings, but must not add
    // or lose a line. Changing the sample's script means changing this number.
    expect(told).toHaveLength(5)
    expect(complaints).toEqual([])
  })
})

describe('blocks.md', () => {
  const demo = filesOf('demo')
  const meta: ProjectMeta = readRecord(demo['assets/meta.json'])
  const say = (id: string, text: string): ChapterBlock => ({ id, type: 'narration', content: [{ type: 'text', text }] })
  // Three shapes become a list of blocks: a 'chapter' gives those of its first fragment, a 'clip'
  // is wrapped in a stageAnimation block, and other content is taken as one block or a list of
  // them.
  const examples = examplesOf('blocks.md').map(({ label, line, content }) => {
    const chapter = label === 'chapter' ? readRecord(content) : undefined
    const fragments: ChapterFragment[] = JSON.parse(JSON.stringify(chapter?.fragments ?? []))
    const written =
      label === 'clip' ? { type: 'stageAnimation', props: { clipJson: JSON.stringify(content) } } : content
    // Flattening turns a single block into a list of one and leaves a list as it is.
    const blocks: ChapterBlock[] = fragments[0]?.blocks ?? JSON.parse(JSON.stringify([written].flat()))
    return { line, blocks, types: blocks.map(({ type }) => type).join(', ') }
  })
  // Fragments for the examples to call: 'walk' and 'wait' each say their own name.
  const called = ['walk', 'wait'].map((id) => ({ id, blocks: [say(`${id}-line`, id)] }))

  test('has an entry and an example for every block type', () => {
    const types = Object.keys(blockTypes).filter((type) => !EDITOR_TYPES.includes(type))
    const shown = new Set(examples.flatMap(({ blocks }) => blocks.map(({ type }) => type)))
    // Comparing the leftovers with an empty list makes a failure name the types that lack an entry
    // or an example.
    expect(types.filter((type) => !headingsOf('blocks.md').includes(type))).toEqual([])
    expect(types.filter((type) => !shown.has(type))).toEqual([])
  })

  test('shows a clip of which nothing is dropped', () => {
    const clip = readRecord(examplesOf('blocks.md').find(({ label }) => label === 'clip')?.content)
    // The parsed clip may hold more than was written, such as filled-in defaults, but each written
    // value must still be there, and lists must keep their length.
    expect(parseStageAnimationClip(clip)).toMatchObject(clip)
  })

  test('lists conditions that hold when their variables do', () => {
    const variables: UnknownRecord = {
      courage: 2,
      gift: 'orange',
      'tang.trust': 4,
      name: 'Anna',
      a: 1,
      b: 0,
      'my gift': 1,
    }
    const [, table = ''] = read('docs/blocks.md').match(/^## Conditions$(.*?)^## /ms) ?? []
    // Just the first cell of a row counts, and only if it starts with code, which passes over the
    // table's head and its explanations. One cell may hold several conditions.
    const written = Array.from(table.matchAll(/^\| `.*?` \|/gm), String).join()
    const conditions = Array.from(written.matchAll(/`(.+?)`/g), ([, text = '']) => text)
    // Names are looked up whole, so 'tang.trust' is one flat key and not a path into an object.
    const holds = (text: string) => Boolean(compileVariableExpression(text).evaluate((name) => variables[name]))
    // Without this, a renamed heading or a reshaped table would give an empty list, and the next
    // check would pass on nothing.
    expect(conditions.length).toBeGreaterThan(5)
    expect(conditions.filter((text) => !holds(text))).toEqual([])
  })

  test.each(examples)('line $line plays: $types', async ({ blocks }) => {
    // A block that leaves the chapter would keep a closing line from being reached, so none is
    // added, and no last line is expected. Elsewhere 'After.' at the end proves that the story got
    // past the example.
    const leaves = blocks.some(({ type }) => type === 'endChapter' || type === 'returnToEntry')
    const fragments = [{ id: 'main', blocks: leaves ? blocks : [...blocks, say('after', 'After.')] }, ...called]
    // The demo lends its settings, while its schedule is set aside and its chapter list gives way
    // to the example alone. The documented screens are spread last, so they win over demo files of
    // the same path.
    const { told, complaints } = await play({
      ...demo,
      'assets/manifest.json': {
        ...readRecord(demo['assets/manifest.json']),
        schedule: undefined,
        chapters: [{ id: 'arrival', name: '', file: 'example.json' }],
      },
      'assets/example.json': { id: 'arrival', fragments },
      ...Object.fromEntries(screens.map(({ label, content }) => [label, content])),
    })
    expect(told.at(-1)).toBe(leaves ? undefined : 'After.')
    expect(complaints).toEqual([])
  })

  test.each(examples)('line $line uses only what the player reads: $types', ({ blocks }) => {
    const context = {
      dataSource: createManifestDataSource(meta),
      voiceResolver: { resolve: (id: string) => id },
      fragments: called,
    }
    // Types without a converter have no reader to watch and are passed over.
    for (const block of blocks.filter(({ type }) => ownValue(blockTypes, type)?.convert)) {
      // Starts as the written props, apart from those whose names begin with 'segment', and
      // shrinks as the converter reads.
      const unread = new Set(Object.keys(block.props ?? {}).filter((prop) => !prop.startsWith('segment')))
      // Only the top level is watched: reading a prop that holds an object counts as reading all
      // of it, and so would spreading the props.
      const props = new Proxy(block.props ?? {}, {
        get(target, prop) {
          unread.delete(String(prop))
          return Reflect.get(target, prop)
        },
      })
      const nodes = convertSingleBlock({ ...block, props }, context, {})
      // Skipped after the conversion, so such a block must still convert without throwing.
      if (WITHOUT_OPERATION.includes(block.type)) continue
      expect(nodes, block.type).not.toEqual([])
      expect([...unread], block.type).toEqual([])
    }
  })
})

describe('screens.md', () => {
  test('has an entry for every element type', () => {
    const rows =
      read('docs/screens.md')
        .match(/^\| `[a-z-]+`.*?\|/gm)
        ?.join() ?? ''
    // The backticks are part of the search, so a type is not taken as listed because a longer name
    // contains it.
    expect(Object.keys(VISUAL_UI_TYPE_LABELS).filter((type) => !rows.includes(`\`${type}\``))).toEqual([])
  })

  test.each(screens)('$label is drawn as it is written', ({ content }) => {
    const { elements, ...document } = readRecord(content)
    const authored = readList(elements).map(readRecord)
    expect(parseVisualUIDocument(content).warnings).toEqual([])
    const page = mountTestPage(authored, { document })
    const buttons = authored.filter(({ type }) => type === 'button').map(({ id }) => String(id))
    // Other elements may be mounted as well; what must not be missing is a button that the example
    // writes.
    expect(page.mountedIds()).toEqual(expect.arrayContaining(buttons))
    page.unmount()
  })
})
