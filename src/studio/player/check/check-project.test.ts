import { muteConsole } from '@engine/testing/probes/console'
import { expect, test } from 'vitest'
import { fakeServer } from '../testing/fake-server'
import { storyProject } from '../testing/story-project'
import { checkProject } from './check-project'

const META = {
  characters: { characters: [{ id: 'tang', expressions: [{ name: 'calm' }, { name: 'laugh' }] }] },
  scenes: {
    scenes: [{ id: 'station', layers: [{ id: 'sky', assetPath: 'sky.webp' }] }, { id: 'hill' }],
  },
  personalization: {
    active: { shellTheme: { source: 'preset', id: 'spring-bok' } },
    activeDialogueBox: { id: 'dusk' },
  },
}

async function check(blocks: unknown[] | string, meta: object = META): Promise<string[]> {
  const warn = muteConsole('warn')
  const chapter = typeof blocks === 'string' ? blocks : { fragments: [{ id: 'main', blocks }] }
  const { fetchImpl } = fakeServer({ meta, chapter })
  const resolver = { resolveMeta: () => 'meta', resolveChapter: () => 'chapter', resolveAsset: () => null }
  await checkProject({ manifest: storyProject({ day: { id: 'day', fragments: [] } }).manifest, resolver }, fetchImpl)
  return warn.mock.calls.map(([line]) => String(line).replace('[project-check] ', ''))
}

const say = (text: string, props: object) => ({ type: 'dialogue', props, content: [{ type: 'text', text }] })

test.each([
  [{ id: 'b', type: 'senc' }, '块 "b"：没有名为 "senc" 的块类型（type），是否想写 "scene"？'],
  [{ type: 'scene', props: { sceneId: 'statoin' } }, '块 "1"：没有名为 "statoin" 的场景，是否想写 "station"？'],
  [{ type: 'showCharacter', props: { characterId: 'Tnag' } }, '没有名为 "Tnag" 的角色，是否想写 "tang"？'],
  [{ type: 'showCharacter', props: { characterId: 'somebody' } }, '没有名为 "somebody" 的角色'],
  [{ type: 'showCharacter', props: { characterId: 'tang', expression: 'laughs' } }, '是否想写 "laugh"？'],
  [say('Ha[expression=cam]!', { characterId: 'tang', showCharacter: true }), '是否想写 "calm"？'],
  [say('Ha!', { characterId: 'tang', expression: 'laugh' }), '"showCharacter": true'],
  [{ type: 'showCharacter', props: { characterId: 'tang', position: 'centre-left' } }, '是否想写 "center-left"？'],
  [{ type: 'showCharacter', props: { characterId: 'tang', distance: 'close' } }, '没有名为 "close" 的远近（distance）'],
  [{ type: 'scene', props: { sceneID: 'station' } }, 'props 里没有 "sceneId"，这个块不起作用'],
  [{ type: 'showExtensionUI', props: { target: 'slot:internal.system.titel' } }, '是否想写 "internal.system.title"？'],
  [{ type: 'sound', uri: 'bell.wav' }, 'props 里没有 "uri"，这个块不起作用'],
  [{ type: 'narration', content: 'The last train is late.' }, 'content 必须写成'],
  [{ type: 'narration', props: { text: 'The last train is late.' } }, 'content 必须写成'],
])('%j is named with its place and what was probably meant', async (block, finding) => {
  const [only, ...others] = await check([block], {
    ...META,
    scenes: { scenes: META.scenes.scenes.slice(0, 1) },
    personalization: {},
  })
  expect(only).toMatch(/^day\.json：片段 "main"，块 "\w+"：/)
  expect(only).toContain(finding)
  expect(others).toEqual([])
})

test('what is right is not reported, nor what is switched off', async () => {
  const findings = await check(
    [
      { type: 'comment', content: 'later' },
      { type: 'senc', props: { disabled: true } },
      { type: 'destroyScene', props: { sceneId: 'all' } },
      { type: 'removeCharacter', props: { characterId: 'all' } },
      { type: 'scene', props: { sceneId: 'station' } },
      { type: 'scene', props: { sceneId: 'old', uri: 'images/sky.webp' } },
      { type: 'showExtensionUI', props: { target: 'slot:internal.system.title' } },
      { type: 'showCharacter', props: { characterId: 'tang', position: 'left', distance: 'near' } },
      { type: 'showCharacter', props: { characterId: 'tang', position: 'mine', placementMode: 'custom' } },
      say('Who is there?', { characterId: 'voice', characterName: 'A voice' }),
      say('Me.', { characterId: 'tang', expression: 'calm', showCharacter: 'true' }),
    ],
    { ...META, scenes: { scenes: META.scenes.scenes.slice(0, 1) }, personalization: {} },
  )
  expect(findings).toEqual([])
})

test('the metadata is checked too, and a file that cannot be read tells where it breaks', async () => {
  expect(await check('{\n  "fragments": [],\n}')).toEqual([
    'meta.json：场景 "hill" 没有 layers（图层），不会显示',
    'meta.json：没有名为 "spring-bok" 的主题，是否想写 "spring-book"？',
    'meta.json：activeDialogueBox 没有 dialogueBoxVisualUI（界面文档），仍会显示默认对话框',
    'day.json：chapter 不是合法 JSON（第 3 行第 1 列）',
  ])
})

test('a list of characters that stands one level too high is reported', async () => {
  expect(await check([], { characters: [] })).toEqual([expect.stringContaining('{ "characters": […] }')])
})
