import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { converters } from '@engine/scripting/compiler/converters/table'
import { fake } from '@engine/testing/fakes/fake'
import { expect, test } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { ChapterLoader } from './chapter-loader'
import { createManifestDataSource } from './data-source'

test('null among fragments, blocks, props and scene layers costs only that entry', async () => {
  const blocks = [
    null,
    ...[...Object.keys(converters), 'choiceStart', 'choiceOption', 'choiceEnd'].map((type) => ({ type, props: null })),
    { type: 'scene', props: { sceneId: 'room' } },
  ]
  const { fetchImpl } = fakeServer({ one: { id: 'one', fragments: [null, { id: 'main', blocks }] } })
  const { fragments } = await new ChapterLoader(fake({ resolveChapter: (id) => id }), 1, fetchImpl).load('one')
  const meta = JSON.parse('{"scenes":{"scenes":[null,{"id":"room","layers":[null,{"id":"a","assetPath":"a.png"}]}]}}')
  const dataSource = createManifestDataSource(meta, [], async () => null)
  const nodes = convertBlocksToOPNodes(fragments?.[0]?.blocks ?? [], { fragments, dataSource })
  expect(nodes.at(-1)?.data).toMatchObject({ sceneId: 'room', layers: [{ uri: 'a.png' }] })
})
