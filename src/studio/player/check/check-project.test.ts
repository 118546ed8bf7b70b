/*
 * Runs checkProject on small made-up projects and compares the warnings it writes to the console
 * with the expected findings. The blocks go through checkChapters, which puts them on a fake
 * server, builds a manifest and a resolver to match, and returns the warnings without their
 * prefix. Small helpers write the blocks that would be long to spell out. The last test leaves the
 * fakes aside and expects silence for the samples on disk.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { muteConsole } from '@engine/testing/probes/console'
import type { PlayerManifest } from '@engine/types/project'
import { expect, test } from 'vitest'
import { createUrlResolver } from '../project/url-resolver'
import { fakeServer } from '../testing/fake-server'
import { storyProject } from '../testing/story-project'
import { checkProject } from './check-project'

/**
 * Relative to the working directory, and read while the tests are being collected, so a missing
 * folder fails this whole file and not a single test.
 */
const SAMPLES = 'samples'
const VOICE = { file: 'v1.wav', type: 'voice' }
/**
 * The attribute name makes 'tang.outfit' the variable that dresses this character, which the
 * setver blocks below write.
 */
const TANG = {
  id: 'tang',
  expressions: [{ name: 'calm' }, { name: 'laugh' }],
  portraitSkinConfig: { skins: ['summer', 'winter'], attributeName: 'outfit' },
}
/**
 * Three things in it are reported: 'hill' has no layers, 'spring-bok' is no theme, and the
 * dialogue box has nothing but an id. A test of blocks alone has to leave them out.
 */
const META = {
  characters: { characters: [TANG] },
  scenes: {
    scenes: [{ id: 'station', layers: [{ id: 'sky', assetPath: 'sky.webp' }] }, { id: 'hill' }],
  },
  personalization: {
    active: { shellTheme: { source: 'preset', id: 'spring-bok' } },
    activeDialogueBox: { id: 'dusk' },
  },
}

function check(blocks: unknown[] | string, meta: object = META, changes?: Partial<PlayerManifest>): Promise<string[]> {
  return checkChapters({ day: blocks }, meta, changes)
}

/** Each chapter has one fragment with these blocks, or is a file with this text. */
async function checkChapters(
  chapters: Record<string, unknown[] | string>,
  meta: object = {},
  changes: Partial<PlayerManifest> = {},
): Promise<string[]> {
  // The spy has to be in place before checkProject runs, as its calls are the only result that is
  // read.
  const warn = muteConsole('warn')
  // A string is served as the file's raw text, which lets a test hand in broken JSON; a list is
  // wrapped in the fragment 'main'.
  const files = Object.entries(chapters).map(([id, blocks]) => [
    id,
    typeof blocks === 'string' ? blocks : { fragments: [{ id: 'main', blocks }] },
  ])
  // The names of the files are what the resolver below returns. A chapter called 'meta' would take
  // the place of the metadata, because the chapters are spread last.
  const { fetchImpl } = fakeServer({ meta, ...Object.fromEntries(files) })
  const resolver = { resolveMeta: () => 'meta', resolveChapter: (id: string) => id, resolveAsset: () => null }
  const { manifest } = storyProject(
    Object.fromEntries(Object.keys(chapters).map((id) => [id, { id, fragments: [] }])),
    changes,
  )
  await checkProject({ manifest, resolver }, fetchImpl)
  // Keeps the first argument of each warning and takes off the prefix, so the tests compare texts
  // that begin with the file's name.
  return warn.mock.calls.map(([line]) => String(line).replace('[project-check] ', ''))
}

const say = (text: string, props: object) => ({ type: 'dialogue', props, content: [{ type: 'text', text }] })
/**
 * clipJson holds text, so the members are written out as JSON here.
 */
const clip = (members: object) => ({ type: 'stageAnimation', props: { clipJson: JSON.stringify(members) } })
const track = (target: object, property = 'x') => clip({ tracks: [{ target, property }] })
/**
 * Encoded, because the quotes, commas and braces of the JSON would otherwise mix with the tag's
 * own brackets and comma. The easing 'eseIn' is the part that is to be found.
 */
const CAMERA_TAG = encodeURIComponent(JSON.stringify({ version: 1, label: '', props: { zoom: '2', easing: 'eseIn' } }))
const steps = (...frames: object[]) => ({
  type: 'animateSprite',
  props: { targetId: 'tang', frames: JSON.stringify(frames) },
})

// Each row gives a block and a piece of the text expected for it. The block has to be right in
// everything else, since a second finding fails the row. A block without an id is named by its
// position counted from 1, as "1" for the misspelt scene.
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
  [say('Ha!', { characterId: 'tang', voiceHash: 'w1' }), '没有名为 "w1" 的语音（voiceHash），是否想写 "v1"？'],
  [say('Ha!', { characterId: 'tang', skin: 'sumer' }), '没有名为 "sumer" 的皮肤（skin），是否想写 "summer"？'],
  [{ type: 'setver', props: { key: 'tang.outfit', aLit: 'wintr' } }, '没有名为 "wintr" 的皮肤，是否想写 "winter"？'],
  [{ type: 'scene', props: { sceneId: 'station', transitionMode: 'crosfade' } }, '是否想写 "crossfade"？'],
  [{ type: 'scene', props: { sceneID: 'station' } }, 'props 里没有 "sceneId"，这个块不起作用'],
  [{ type: 'stageAnimation', props: { clip: '{}' } }, 'props 里没有 "clipJson"，这个块不起作用'],
  [
    { type: 'stageAnimation', props: { clipJson: '{"tracks":[{"target"' } },
    'clipJson 不是合法 JSON（第 1 行第 21 列）',
  ],
  [clip({ track: [] }), 'clipJson 没有 tracks 或 events，不会播放'],
  [
    track({ kind: 'camera' }, 'offset'),
    'clipJson 第 1 条轨道：没有名为 "offset" 的属性（property），是否想写 "offsetX"？',
  ],
  [track({ kind: 'camra' }), 'target 不完整，不起作用'],
  [track({ kind: 'character', characterId: 'tnag' }), '没有名为 "tnag" 的角色，是否想写 "tang"？'],
  [track({ kind: 'character', characterId: 'tang', expressionName: 'cal' }), '是否想写 "calm"？'],
  [track({ kind: 'sceneLayer', sceneId: 'station', layerId: 'skt' }), '没有名为 "skt" 的图层，是否想写 "sky"？'],
  [track({ kind: 'sceneLayer', layerId: 'sky' }), '图层需要写明 sceneId'],
  [track({ kind: 'scene', sceneId: 'statoin' }), '是否想写 "station"？'],
  [clip({ events: [{ type: 'cameraShak' }] }), 'clipJson 第 1 个事件：没有名为 "cameraShak" 的事件类型（type）'],
  [clip({ events: [{ type: 'objectShake' }] }), '"objectShake" 没有可用的内容，不起作用'],
  [clip({ events: [{ type: 'sceneCue', sceneId: 'statoin' }] }), '是否想写 "station"？'],
  [{ type: 'animateSprite', props: { targetId: 'tnag', x: '50%' } }, '是否想写 "tang"？'],
  [{ type: 'animateSprite', props: { frames: '[{' } }, 'frames 不是合法 JSON（第 1 行第 3 列）'],
  [steps({ duration: 20, properties: {} }, { properties: { x: '50%' } }), 'frames 第 2 步没有 duration'],
  [steps({ duration: 20, properties: { x: '50%', opacity: 1 } }), 'frames 第 1 步的 "opacity" 不起作用'],
  [{ type: 'camera', props: { zoom: 2, easing: 'inOutSine' } }, '没有名为 "inOutSine" 的缓动（easing）'],
  [say(`Look![camera=a,${CAMERA_TAG}]`, {}), '没有名为 "eseIn" 的缓动（easing），是否想写 "easeIn"？'],
  [{ type: 'animateSprite', props: { targetId: 'tang', x: '50%', easing: 'easeOut' } }, '没有名为 "easeOut" 的缓动'],
  [
    { type: 'updateCharacter', props: { characterId: 'tang', placementTransitionEasing: 'outCubc' } },
    '没有名为 "outCubc" 的缓动（placementTransitionEasing），是否想写 "outCubic"？',
  ],
  [
    clip({ tracks: [{ target: { kind: 'camera' }, property: 'zoom', keyframes: [{ easing: 'outQuad' }] }] }),
    'clipJson 第 1 条轨道：没有名为 "outQuad" 的缓动（easing）',
  ],
  [clip({ events: [{ type: 'audioCue', uri: 'a.wav', soundType: 'SFX' }] }), '没有名为 "SFX" 的声音类型（soundType）'],
  [{ type: 'stopSound', props: { soundType: 'SFX' } }, '没有名为 "SFX" 的声音类型（soundType），是否想写 "SE"？'],
  [{ type: 'callExtensionFunction', props: { target: 'a/b', params: { name: 'Bo' } } }, '"paramsJson": "{…}"'],
  [{ type: 'showExtensionUI', props: { target: 'slot:internal.system.titel' } }, '是否想写 "internal.system.title"？'],
  [{ type: 'sound', uri: 'bell.wav' }, 'props 里没有 "uri"，这个块不起作用'],
  [{ type: 'narration', content: 'The last train is late.' }, 'content 必须写成'],
  [{ type: 'narration', props: { text: 'The last train is late.' } }, 'content 必须写成'],
])('%j is named with its place and what was probably meant', async (block, finding) => {
  // Takes out 'hill' and the looks, which would add findings of the metadata to every row.
  const meta = { ...META, scenes: { scenes: META.scenes.scenes.slice(0, 1) }, personalization: {} }
  const [only, ...others] = await check([block], meta, { assets: { v1: VOICE } })
  expect(only).toMatch(/^day\.json：片段 "main"，块 "\w+"：/)
  expect(only).toContain(finding)
  // One mistake must give one finding; a check that went on to judge the expression of an unknown
  // character would show up here.
  expect(others).toEqual([])
})

test('what is right is not reported, nor what is switched off', async () => {
  // Has an outfit variable but no skins, so 'sheet' is an ordinary value both here and in the
  // setver block that writes it.
  const ghost = {
    id: 'ghost',
    portraitSkinConfig: { skins: [], attributeName: 'outfit' },
    attributeValues: { outfit: 'sheet' },
  }
  // Several blocks sit at the edge of a rule: 'mine' passes because the placement is custom,
  // 'gone' is a voice that the blip replaces, 'A voice' speaks without being in the list, and some
  // switches are the text 'true'. The bindings notebook and my.hello.wave lack the internal.
  // prefix and are not compared.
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
      say('Me.', { characterId: 'tang', expression: 'calm', showCharacter: 'true', skin: 'winter', voiceHash: 'v1' }),
      say('Beep.', { characterId: 'tang', voiceBlip: 'true', voiceHash: 'gone' }),
      { type: 'setver', props: { key: 'tang.outfit', aLit: 'winter' } },
      clip({
        tracks: [{ target: { kind: 'sceneLayer', sceneId: 'station', layerId: 'sky' }, property: 'alpha' }],
        events: [{ type: 'objectShake', target: { kind: 'character', characterId: 'tang' } }, { type: 'cameraShake' }],
      }),
      steps({ duration: 200, easing: 'outQuad', properties: { y: '50%' } }, { duration: 200 }),
      { type: 'setver', props: { key: 'tang.outfit', aKind: 'var', aVar: 'chosen' } },
      { type: 'setver', props: { key: 'ghost.outfit', aLit: 'sheet' } },
      { type: 'camera', props: { zoom: 2, easing: 'easeInOutSine' } },
      { type: 'animateSprite', props: { targetId: 'tang', x: '50%', easing: 'outBack(overshoot = 1.70158)' } },
      { type: 'sound', props: { uri: 'a.wav', soundType: 'VOCAL' } },
      { type: 'callExtensionFunction', props: { target: 'a/b', params: {} } },
      { type: 'callExtensionFunction', props: { target: 'a/b', params: { name: 'Al' }, paramsJson: '{"name":"Bo"}' } },
    ],
    {
      characters: { characters: [TANG, ghost] },
      scenes: { scenes: META.scenes.scenes.slice(0, 1) },
    },
    {
      assets: { v1: VOICE },
      systemBindings: { 'internal.system.title': 'ui:title', notebook: 'example.notebook/notebook' },
      actionBindings: { 'internal.input.skip': ['s'], 'my.hello.wave': ['w'] },
    },
  )
  expect(findings).toEqual([])
})

test('the metadata is checked too, and a file that cannot be read tells where it breaks', async () => {
  expect(await check('{\n  "fragments": [],\n}')).toEqual([
    'meta.json：场景 "hill" 没有 layers（图层），不会显示',
    'meta.json：没有名为 "spring-bok" 的主题，是否想写 "spring-book"？',
    'meta.json：activeDialogueBox 没有 dialogueBoxVisualUI（界面文档），仍会显示默认对话框',
    'day.json：day 不是合法 JSON（第 3 行第 1 列）',
  ])
})

test('translations and voices of texts, languages and recordings that do not exist are reported', async () => {
  // Right and wrong entries stand side by side: late, ask and character:tang give nothing, while
  // pick translates a second choice and its block has one. lat names no block, door is bare text
  // and yes has a misspelt member. In the voice table the key fr is no voice and its value no
  // record, which makes two findings.
  const localization = {
    sourceLocale: 'en',
    defaultLocale: 'en',
    languages: [{ code: 'en' }, { code: 'fr', fallback: 'en' }],
    catalogs: {
      fr: {
        late: { text: 'En retard.' },
        ask: { title: 'Partir ?', cancelText: 'Non' },
        pick: { 'choice.0.text': 'Oui', 'choice.1.text': 'Non' },
        'character:tang': { name: 'Tang' },
        lat: { text: 'En retard.' },
        door: 'La porte',
        yes: { txt: 'Oui' },
      },
      fx: {},
    },
    voiceTable: { v1: { fr: 'v2' }, v2: { fr: 'v3x', de: 'v1' }, fr: 'v1' },
  }
  const blocks = [
    { id: 'late', ...say('Late.', {}) },
    { id: 'door', ...say('The door.', {}) },
    { id: 'ask', type: 'systemMessage', props: { mode: 'confirm' } },
    { id: 'pick', type: 'branch', props: { choices: [{ text: 'Yes' }] } },
    { id: 'yes', type: 'choiceOption', props: { text: 'Yes' } },
  ]
  const characters = { characters: [{ ...TANG, name: 'Tang' }] }
  // toEqual compares the order too: the catalogs come before the voice table, each in the order of
  // its entries.
  expect(await check(blocks, { characters, localization }, { assets: { v1: VOICE, v2: VOICE } })).toEqual([
    'meta.json：catalogs 的 "fr"："pick" 没有名为 "choice.1.text" 的文本，是否想写 "choice.0.text"？',
    'meta.json：catalogs 的 "fr"：没有名为 "lat" 的块（id），是否想写 "late"？',
    'meta.json：catalogs 的 "fr"："door" 必须写成 { "text": "…" }，否则不起作用',
    'meta.json：catalogs 的 "fr"："yes" 没有名为 "txt" 的文本，是否想写 "text"？',
    'meta.json：catalogs 的 "fx"：没有名为 "fx" 的语言，是否想写 "fr"？',
    'meta.json：voiceTable 的 "v2"：没有名为 "v3x" 的语音，是否想写 "v1"？',
    'meta.json：voiceTable 的 "v2"：没有名为 "de" 的语言',
    'meta.json：voiceTable 的 "fr"：没有名为 "fr" 的语音',
    'meta.json：voiceTable 的 "fr"：必须写成 { "语言": "语音" }，否则不起作用',
  ])
})

test('an id that two blocks of the story have, and a fragment for the gallery that it lacks, are reported', async () => {
  const unlock = (params: object) => ({
    type: 'callExtensionFunction',
    props: {
      target: 'qev.internal.default-shell/add-fragment-to-gallery',
      paramsJson: JSON.stringify(params),
    },
  })
  // The first use of 'late' is in day. In night the id counts in the first block and under option
  // b; the disabled block, the one inside the disabled condition and the one under the disabled
  // option a do not count. The id 'end' repeats on closing blocks without a finding. A fragment or
  // chapter given by a variable is not judged.
  const chapters = {
    day: [{ id: 'late', ...say('Late.', {}) }, { id: 'end', type: 'performanceEnd' }, unlock({ fragment: 'mian' })],
    night: [
      { id: 'late', ...say('Dark.', {}) },
      { id: 'late', ...say('Dark.', { disabled: true }) },
      { id: 'end', type: 'performanceEnd' },
      unlock({ fragment: 'main', chapterId: 'night' }),
      unlock({ fragment: 'main', chapterId: { kind: 'var', ref: 'today' } }),
      unlock({ fragment: { kind: 'var', ref: 'best' } }),
      unlock({ fragment: 'main', chapterId: 'nihgt' }),
      { id: 'if', type: 'conditionStart', props: { disabled: true } },
      { id: 'late', ...say('Dark.', {}) },
      { id: 'end', type: 'conditionEnd' },
      { id: 'ask', type: 'choiceStart' },
      { id: 'a', type: 'choiceOption', props: { text: 'Yes', disabled: true } },
      { id: 'late', ...say('Dark.', {}) },
      { id: 'b', type: 'choiceOption', props: { text: 'No' } },
      { id: 'late', ...say('Dark.', {}) },
      { id: 'end', type: 'choiceEnd' },
    ],
  }
  // Blocks without an id are counted from 1: the call with 'nihgt' is the seventh in night. Both
  // repeats of 'late' point to the block in day, not to each other.
  expect(await checkChapters(chapters)).toEqual([
    'day.json：片段 "main"，块 "3"：没有名为 "mian" 的片段（fragment），是否想写 "main"？',
    'night.json：片段 "main"，块 "late"：id 已经用于 day.json 片段 "main"，块 "late"，翻译、条件和存档会弄错',
    'night.json：片段 "main"，块 "7"：没有名为 "nihgt" 的章节（chapterId），是否想写 "night"？',
    'night.json：片段 "main"，块 "late"：id 已经用于 day.json 片段 "main"，块 "late"，翻译、条件和存档会弄错',
  ])
})

test('a misspelt slot or action of the system is reported', async () => {
  // An action without keys is reported all the same, because only the names are compared.
  const bindings = {
    systemBindings: { 'internal.system.titel': 'ui:a' },
    actionBindings: { 'internal.input.skipp': [] },
  }
  expect(await check([], {}, bindings)).toEqual([
    'manifest.json：没有名为 "internal.system.titel" 的系统界面，是否想写 "internal.system.title"？',
    'manifest.json：没有名为 "internal.input.skipp" 的按键动作，是否想写 "internal.input.skip"？',
  ])
})

test('clothes and layers that a figure does not have are reported', async () => {
  const options = [
    { id: 'open', assetPath: 'open.webp' },
    { id: 'shut', assetPath: 'shut.webp' },
  ]
  const eyes = { id: 'eyes', options, defaultOptionId: 'open', blink: { optionId: 'shut' } }
  // Copies the eyes and removes their blink, which leaves 'opne' as its only wrong name.
  const mouth = { ...eyes, id: 'mouth', blink: undefined, mouth: { optionId: 'opne' } }
  const layered = (name: string, choice: object) => ({ name, presentation: { type: 'differential', ...choice } })
  // calm is right, with null for a layer that has no selection. tired has a wrong option and a
  // wrong layer, and asleep a pose that does not exist, so its check ends there.
  const mio = {
    id: 'mio',
    differentialPortraitGroups: [{ id: 'standing', layers: [eyes, mouth] }],
    expressions: [
      layered('calm', { groupId: 'standing', selections: { eyes: 'shut', mouth: null } }),
      layered('tired', { groupId: 'standing', selections: { eyes: 'shot', eye: 'shut' } }),
      layered('asleep', { groupId: 'sitting' }),
    ],
  }
  const tang = {
    ...TANG,
    attributeValues: { outfit: 'sumer' },
    expressions: [{ name: 'calm', skinAssetPaths: { wintre: 'a.webp' } }],
  }
  expect(await check([], { characters: { characters: [mio, tang] } })).toEqual([
    'meta.json：角色 "mio"：图层 "mouth" 没有名为 "opne" 的选项，是否想写 "open"？',
    'meta.json：角色 "mio"：表情 "tired"：图层 "eyes" 没有名为 "shot" 的选项，是否想写 "shut"？',
    'meta.json：角色 "mio"：表情 "tired"：没有名为 "eye" 的图层，是否想写 "eyes"？',
    'meta.json：角色 "mio"：表情 "asleep"：没有名为 "sitting" 的分层立绘（groupId）',
    'meta.json：角色 "tang"：没有名为 "sumer" 的皮肤，是否想写 "summer"？',
    'meta.json：角色 "tang"：表情 "calm"：没有名为 "wintre" 的皮肤，是否想写 "winter"？',
  ])
})

test('a list of characters that stands one level too high is reported', async () => {
  // The list is empty, so the finding rests on its shape alone and not on a character in it.
  expect(await check([], { characters: [] })).toEqual([expect.stringContaining('{ "characters": […] }')])
})

// A folder added to the samples gets a test of its own without a change here.
test.each(readdirSync(SAMPLES))('nothing in the sample %s is reported', async (sample) => {
  const warn = muteConsole('warn')
  const folder = `${SAMPLES}/${sample}/assets/`
  const manifest: PlayerManifest = JSON.parse(readFileSync(`${folder}manifest.json`, 'utf8'))
  // Takes the place of fetch. The resolver is given the sample's folder as assetsUrl, so the paths
  // that come in can be read from disk.
  const readSample = async (path: string) => new Response(readFileSync(path, 'utf8'))
  await checkProject({ manifest, resolver: createUrlResolver({ assetsUrl: folder }, manifest) }, readSample)
  expect(warn.mock.calls).toEqual([])
})
