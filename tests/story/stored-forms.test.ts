// @vitest-environment jsdom

import { QEVDataStoreSystem } from '@engine/application/datastore/datastore-system'
import { createGameDataNamespace } from '@engine/application/datastore/game-data-location'
import { qevDecrypt } from '@engine/application/datastore/record-encryption'
import { QEVConfigSystem } from '@engine/application/settings/config-system'
import { uuid } from '@engine/base/uuid'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { OPDialogue } from '@engine/scripting/operations/dialogue/dialogue'
import { MemoryFileSystem } from '@engine/testing/fakes/memory-file-system'
import { block, cameraTag } from '@engine/testing/fixtures/blocks'
import { textBlock } from '@engine/testing/fixtures/project'
import { createDevice, launchGame } from '@engine/testing/rigs/saving-game'
import { createTestEngine } from '@engine/testing/test-engine'
import { ARCHIVE_QUICK_SAVE_ARCHIVE_ID } from '@engine/types/archive'
import type { ChapterBlock } from '@engine/types/chapter'
import { READ_CONTENT_TABLE, SHARED_PROFILE_TABLE } from '@engine/types/datastore'
import { QEVEngineSubSystem } from '@engine/types/engine'
import { BuiltinInputAction } from '@engine/types/input'
import { IDBFactory } from 'fake-indexeddb'
import { expect, test, vi } from 'vitest'
import type { Game } from './game'
import { launch } from './launch'
import { filesOf, oneChapter } from './random/project'

// What players of released games have stored. A value here may only be added to: whoever changes one loses it for them.

const GRAPH = {
  version: 1,
  nodes: [
    { id: 'begin', kind: 'start' },
    { id: 'count', kind: 'set', variable: 'b', value: 1 },
    { id: 'day', kind: 'chapter', chapterId: 'c0' },
    { id: 'end', kind: 'end' },
  ],
  edges: [
    { source: 'begin', port: 'next', target: 'count' },
    { source: 'count', port: 'next', target: 'day' },
    { source: 'day', port: 'next', target: 'end' },
  ],
}

const say = (text: string) => textBlock('narration', text)
const withIds = (blocks: ChapterBlock[]) => blocks.map((each, index) => ({ ...each, id: `${each.type}${index}` }))
const chaptersOf = (...lists: ChapterBlock[][]) =>
  lists.map((blocks, index) => ({ id: `c${index}`, fragments: [{ id: 'main', blocks }] }))

async function readIds({ engine }: Game): Promise<string[]> {
  const rows = await engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem).getAll(READ_CONTENT_TABLE)
  return rows.map(({ id }) => id)
}

function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

test('texts stay read', async () => {
  const segment = [block('performanceStart'), say('Thunder.'), block('performanceEnd')]
  const game = await launch(
    filesOf(
      oneChapter(
        [
          say('It [b]rains[/b].'),
          textBlock('dialogue', 'Come in!', { characterId: 'ann' }),
          block('callFragment', { fragmentId: 'called' }),
          textBlock('storyParagraph', 'A page.'),
          textBlock('floatingText', 'Plop.', { duration: '10' }),
          ...segment,
          say('Then, silence.'),
        ],
        [say('Within.'), ...segment],
      ),
      'stored',
    ),
  )
  const { scripting } = game
  scripting.unsafe_appendOPNodes([new OPDialogue({ text: 'One more.' })])
  while (game.text !== 'Then, silence.') await game.advance()
  for (const chapterId of ['c0', undefined]) {
    const called = scripting.callFragment('phone', convertBlocksToOPNodes([say('A call.'), ...segment]), { chapterId })
    await game.settle()
    await game.advance()
    await called
  }
  while (!game.isOver) await game.advance()
  expect(await readIds(game)).toEqual([
    'content_0_6f58a7623963538dbefa38678f970b43c50f6b65b49eff214bc0ba31c8cbc536',
    'content_1_49915e0d7d4b402e3017d010bc1c0e83cac6c797d6c16e66340fe3268693a6a1184aada3fec9a846f7b9a19f7db23c03f51394fc5873e65d2fe4154d82b19687',
    '_c192c85c62338ce6e7f2f1690f6dfe94bdd3bebc81e4bca2812a16cd5bb1a1ba',
    'performance-segment:called1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_performance-segment:called1_called1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'content_3_a3e9598afcbb780b8762059736913dd2a711b19723fe6194f1a76c3fba9f9785',
    'floating-text-v1_a050061a9817aa258e3a2c9a1a018063eba8f45ce14d6939f8b142619aa7a3b6',
    'main_6_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_main_6_main5_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'content_7_e2ce8dba6ae7c74b85d30dd34b19dbfa44b8922b3943de47dd724e9327013dc6',
    'fragment_c0_phone_0_2dc099f8443b2addaa2a7667257377fb3a8c119abbc764f7b9492780f19c2fa5',
    'fragment_c0_phone_1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_fragment_c0_phone_1_performance-segment:fragment:1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'fragment_project_phone_0_2dc099f8443b2addaa2a7667257377fb3a8c119abbc764f7b9492780f19c2fa5',
    'fragment_project_phone_1_c0_c9a766d149f8c008d133776dbc30027981800c9a97348cc6422709bfe7db4d05',
    'performance-segment-v2_fragment_project_phone_1_performance-segment:fragment:1_14b1f244926c12b9c38936ebdb05719aba0bcfc8c85a209ebc730ccaa7e53046',
    'unsafe_xbc0cs_0_805c04ed6bb57d8eb57b394af4c9f702e5b04f6937c4726702c3c011a28a9c05',
  ])
})

test('lines of a performance stay read, whatever their tags do with the camera', async () => {
  const near = cameraTag('near', { zoom: '1.2' })
  const lines = [
    textBlock('dialogue', `The storm ${near}is ${near}here.`, { characterId: 'ann' }),
    say(`Look ${near}there!`),
    textBlock('storyParagraph', 'It rained.'),
    say('All night.'),
  ]
  const game = await launch(
    filesOf(oneChapter([block('performanceStart'), ...lines, block('performanceEnd')]), 'stored'),
  )
  while (!game.isOver) await game.advance()
  expect(await readIds(game)).toEqual([
    'main_0_c0_49915e0d7d4b402e3017d010bc1c0e83cac6c797d6c16e66340fe3268693a6a1e38cb77ef4f688bc6c992bfd4cef66812168d539154e93c98f110a76847190be',
    'main_0_c1_4be1ae9d219d7254db8eb93645e517f353d8f159dd392e8e7b43b6b3a6691674',
    'main_0_c2_8b38b558e4df5eb3a70f60edea988d448559dfdded9b7ca08d9ba7f6c5ac71a8',
    'main_0_c4_e9087f8de9e445317aebc684aa471253380673b344629e00f3887cfa7619c8ae',
    'performance-segment-v2_main_0_main0_b23e36108dac401066a551e0f624b592274fe0b24925421e5b832b42b78ca2d0',
  ])
})

test('a save keeps its place, its answers and its variables', async () => {
  const story = oneChapter([
    block('conditionStart', { expression: 'a == 0' }),
    block('setver', { key: 'session', op: '=', aLit: '3' }),
    block('choiceStart'),
    block('choiceOption', { text: 'Knock' }),
    textBlock('dialogue', 'Come in!', { characterId: 'ann' }),
    block('choiceEnd'),
    block('conditionEnd'),
  ])
  const schedule = {
    id: 'days',
    entryChapterIds: [],
    scheduledChapterIds: ['c0'],
    strategy: { type: 'graph' },
    graph: { ...GRAPH, edges: GRAPH.edges.map((edge, index) => ({ ...edge, id: `${index}` })) },
  }
  const game = await launch(filesOf({ ...story, schedule }, 'stored'))
  await game.advance()
  const save = await game.save()
  void game.scripting.unsafe_transferToFragment('phone', convertBlocksToOPNodes([say('Hello?')]), { chapterId: 'c0' })
  await game.pass(1000)
  const { internalSystemDatas } = await game.save()
  const anchorOf = (blockId: string, opType: string) => ({
    fragmentId: 'main',
    blockId,
    opType,
    occurrence: 0,
    count: 1,
  })
  expect(save).toEqual({
    cursorIndex: 0,
    choiceDatas: { main2: 0 },
    ifStatmentDatas: { main0: true },
    inputBoxDatas: {},
    playTimeSeconds: expect.any(Number),
    currentSpeaker: 'ann',
    currentDialogueContent: 'Come in!',
    variableSystemDatas: expect.objectContaining({ b: 1, session: 3, 存档读取次数: 0 }),
    internalSystemDatas: {
      scriptingSystem: {
        schemaVersion: 7,
        mainCursorAnchor: { cursorIndex: 0, origin: 'OP_Schedule//', occurrence: 0 },
        archivedStackChain: [
          { id: 'main0', cursorIndex: 1 },
          { id: 'main2', cursorIndex: 0 },
        ],
        frames: [
          {
            kind: 'schedule',
            id: 'days',
            phase: 'chapter',
            activeChapterId: 'c0',
            linearCursor: 0,
            cycle: 0,
            graphState: {
              version: 1,
              graphSignature: JSON.stringify(GRAPH),
              nodeId: 'day',
              visit: 2,
              phase: 'chapter',
            },
          },
          {
            kind: 'fragment',
            id: 'fragment:c0:main',
            fragmentId: 'main',
            chapterId: 'c0',
            cursorIndex: 0,
            cursorAnchor: anchorOf('main0', 'OP_If'),
          },
          {
            kind: 'stack',
            nodeKind: 'if',
            id: 'main0',
            cursorIndex: 1,
            cursorAnchor: anchorOf('main2', 'OP_Branch'),
            ifConditionResult: true,
          },
          {
            kind: 'stack',
            nodeKind: 'branch',
            id: 'main2',
            cursorIndex: 0,
            cursorAnchor: anchorOf('main4', 'OP_Dialogue'),
            branchChoiceIndex: 0,
          },
        ],
        decisionVisits: { '0/chapter0/0/1/main2': [0] },
      },
    },
  })
  expect(internalSystemDatas.scriptingSystem).toEqual({
    schemaVersion: 7,
    mainCursorAnchor: { cursorIndex: 0, origin: 'OP_ExecuteClosure//', occurrence: 0 },
    archivedStackChain: [],
    frames: [{ kind: 'fragment', id: 'fragment:c0:phone', fragmentId: 'phone', chapterId: 'c0', cursorIndex: 0 }],
    transferredFragment: { fragmentId: 'phone', chapterId: 'c0' },
  })
  await game.engine.getSubSystem(QEVEngineSubSystem.ArchiveSystem).flushSharedProfile()
  const datastore = game.engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem)
  expect(await datastore.getAll(SHARED_PROFILE_TABLE)).toEqual([
    {
      id: 0,
      version: 1,
      modifiedTime: expect.any(Number),
      variables: { shared: 0, I18N: '', I18N_VOICE: '', 游玩时长: expect.any(Number), 游玩天数: 0 },
    },
  ])
  expect({ ...sessionStorage }).toEqual({
    'qev:session-variables:player:stored': '{"version":2,"values":{"session":3}}',
  })
})

test('a save that knows its place by number alone loads there, behind choices and after an update of the story', async () => {
  const says = (characterId: string, text: string) => textBlock('dialogue', text, { characterId, showCharacter: true })
  const choice = (id: string) => [
    block('choiceStart', {}, id),
    block('choiceOption', { text: 'Go' }),
    says('bob', 'An answer.'),
    block('choiceEnd'),
    says('ann', `After ${id}.`),
  ]
  const lit = block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: 'set' })
  const story = (...added: ChapterBlock[]) =>
    filesOf(oneChapter([lit, ...added, says('ann', 'Hello.'), ...['one', 'two', 'three'].flatMap(choice)]), uuid())
  const game = await launch(story())
  while (game.text !== 'After two.') await game.advance()
  const { internalSystemDatas, ...save } = await game.save()
  const { mainCursorAnchor, ...scriptingSystem } = Object(internalSystemDatas?.scriptingSystem)
  const chapters = chaptersOf(withIds([lit, says('ann', 'After two.')]), withIds([says('bob', 'Next.')]))
  for (const [files, cursorIndex] of [
    [story(), 10],
    [story(says('ann', 'New.'), says('ann', 'Newer.')), 10],
    // Lines have been cut. The number now stands behind the next choice, or at the first line of the next chapter.
    [story(), 13],
    [filesOf({ seed: 1, chapters }, uuid()), 8],
  ] as const) {
    const updated = await launch(files)
    await updated.load({ ...save, cursorIndex, internalSystemDatas: { scriptingSystem } })
    expect(updated.text).toBe('After two.')
  }
})

test('a save that knows its place by number alone loads at a question behind a jump, and in a chapter of the schedule', async () => {
  const schedule = { id: 'days', entryChapterIds: ['c0'], scheduledChapterIds: ['c1'], strategy: { type: 'linear' } }
  const end = block('endChapter')
  const leave = [block('conditionStart', { expression: 'a == 0' }), end, block('conditionEnd')]
  const day = withIds([block('playerInput', { variable: 'name' }), say('Day.')])
  const story = (...first: ChapterBlock[]) => chaptersOf(withIds([...first, say('Home.')]), day)
  for (const [project, updated] of [
    [{ chapters: story(say('Gone.'), end) }, { chapters: story(say('Gone.'), end) }],
    [{ chapters: story(say('Gone.'), ...leave) }, { chapters: story(say('Gone.'), ...leave) }],
    [
      { chapters: story(say('Gone.'), ...leave), schedule },
      { chapters: story(say('New.'), say('Gone.'), ...leave), schedule },
    ],
  ] as const) {
    const game = await launch(filesOf({ seed: 1, ...project }, uuid()))
    while (!game.isAsked) await game.advance()
    const { internalSystemDatas, ...save } = await game.save()
    const { mainCursorAnchor, ...scriptingSystem } = Object(internalSystemDatas?.scriptingSystem)
    const reader = await launch(filesOf({ seed: 1, ...updated }, uuid()))
    await reader.load({ ...save, internalSystemDatas: { scriptingSystem } })
    expect(reader.isAsked).toBe(true)
  }
})

/** Reads one line, takes the first option behind it, and saves while the next chapter opens. The save has no anchor. */
async function saveInOpening(files: ReturnType<typeof filesOf>) {
  const game = await launch(files)
  game.press()
  await game.pass(300)
  if (game.isAsked) game.press()
  await game.pass(300)
  const { internalSystemDatas, ...save } = await game.save()
  const { mainCursorAnchor, ...scriptingSystem } = Object(internalSystemDatas?.scriptingSystem)
  return { ...save, internalSystemDatas: { scriptingSystem } }
}

test('a save from the opening of a chapter that knows its place by number alone does not repeat the chapter before it', async () => {
  const count = block('setver', { key: 'a', op: '+=', aKind: 'lit', aLit: '1' })
  const [go, stay] = [block('choiceOption', { text: 'Go' }), block('choiceOption', { text: 'Stay' })]
  const choice = [block('choiceStart'), go, count, block('endChapter'), stay, block('choiceEnd'), say('Home.')]
  const leftOver = [count, block('endChapter'), block('choiceStart'), go, count, block('choiceEnd')]
  const times = { fadeInDuration: '1000', holdDuration: '500', fadeOutDuration: '1000' }
  const opening = [block('curtain', { op: 'fadeInOut', ...times, waitForComplete: 'true' }), say('Day.')]
  const story = (...first: ChapterBlock[]) => {
    const chapters = [first, opening].map((blocks, index) => ({
      id: `c${index}`,
      fragments: [
        { id: `c${index}f`, blocks: blocks.map((each) => ({ ...each, id: `${index}${blocks.indexOf(each)}` })) },
      ],
    }))
    return filesOf({ seed: 1, chapters }, uuid())
  }
  for (const [rest, textAfterUpdate] of [
    // The number then stands in the rest of the chapter, which the option has ended.
    [choice, 'One.'],
    [leftOver, 'Day.'],
  ] as const) {
    const save = await saveInOpening(story(say('One.'), ...rest))
    const load = async (files: ReturnType<typeof story>) => {
      const reader = await launch(files)
      await reader.load(save)
      return reader
    }
    const reader = await load(story(say('One.'), ...rest))
    const { engine, text } = reader
    expect([text, engine.getSubSystem(QEVEngineSubSystem.VariableSystem).getValue('a')]).toEqual(['Day.', 1])
    const updated = await load(story(say('New.'), say('One.'), ...rest))
    expect(updated.text).toBe(textAfterUpdate)
  }
})

test('a save from the opening of a chapter that knows its place by number alone loads wherever that number now stands', async () => {
  const count = block('setver', { key: 'a', op: '+=', aKind: 'lit', aLit: '1' })
  const [go, stay] = [block('choiceOption', { text: 'Go' }), block('choiceOption', { text: 'Stay' })]
  const [ask, answered, end] = [block('choiceStart'), block('choiceEnd'), block('endChapter')]
  const opening = [block('wait', { duration: 3000 }), say('Day.')]
  const story = (...first: ChapterBlock[]) =>
    filesOf({ seed: 1, chapters: chaptersOf(first, withIds(opening)) }, uuid())
  const choice = [ask, go, count, end, stay, answered, say('Home.')]
  const added = { ...say('New.'), id: 'new' }
  for (const [rest, update, text] of [
    [choice, [], 'Day.'],
    // The number then stands in the rest of the chapter, which the option has ended.
    [choice, [added], 'One.'],
    [[...choice, count], [added], 'One.'],
    [[ask, stay, count, go, end, answered, ...opening], [], 'Day.'],
    [[count, end, ask, go, count, answered], [], 'Day.'],
    [[count, end, say('One.'), say('Unused.')], [], 'Day.'],
  ] as const) {
    const chapter = withIds([say('One.'), ...rest])
    const save = await saveInOpening(story(...chapter))
    const reader = await launch(story(...update, ...chapter))
    await reader.load(save)
    const variables = reader.engine.getSubSystem(QEVEngineSubSystem.VariableSystem)
    expect([reader.text, variables.getValue('a')]).toEqual([text, 1])
  }
})

test('an older save, which leaves the chosen options to the history, loads inside them', async () => {
  const lit = block('portraitStyleRule', { performanceStateVersion: 1, stateSpeaking: 'set' })
  const option = block('choiceOption', { text: 'Go' })
  const ann = textBlock('dialogue', 'Hello.', { characterId: 'ann', showCharacter: true })
  const turn = [block('choiceStart'), option, say('One.'), say('Two.'), block('choiceEnd')]
  const files = filesOf(oneChapter([lit, block('choiceStart'), option, ann, ...turn, block('choiceEnd')]), uuid())
  const game = await launch(files)
  while (game.text !== 'Two.') await game.advance()
  const { internalSystemDatas, ...save } = await game.save()
  const [outer, inner] = Object(internalSystemDatas?.scriptingSystem).frames
  const frames = [outer, inner].map((frame) => ({ ...frame, nodeKind: undefined, branchChoiceIndex: undefined }))
  const archivedStackChain = [
    { id: outer.id, cursorIndex: 4 },
    { id: inner.id, cursorIndex: 3 },
  ]
  for (const scriptingSystem of [{ schemaVersion: 6, frames }, { archivedStackChain }]) {
    const reader = await launch(files)
    await reader.load({ ...save, internalSystemDatas: { scriptingSystem: Object(scriptingSystem) } })
    expect(reader.text).toBe('Two.')
  }
})

test('the settings and all tables are found again, in files and in the browser', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  const fileSystem = new MemoryFileSystem()
  const game_data_namespace = await createGameDataNamespace('stored')
  for (const adapters of [{ FileSystem: fileSystem }, {}]) {
    const { engine } = createTestEngine({
      config: { game_data_dir: 'data', game_data_namespace },
      adapters,
      parts: {
        ConfigSystem: (owner) => new QEVConfigSystem(owner),
        DataStoreSystem: (owner) => new QEVDataStoreSystem(owner),
      },
    })
    await engine.getSubSystem(QEVEngineSubSystem.DataStoreSystem).initialize()
    await engine.getSubSystem(QEVEngineSubSystem.ConfigSystem).initialize()
  }
  const folder = 'data/games/g-v1-87b04e58961f9a99d853d4046a0b5b793e7c3e4bbd21f5aca8fb17c20cdb1d8b'
  expect(Array.from(fileSystem.files, ([path, text]) => [path, qevDecrypt(text)])).toEqual([
    [
      `${folder}/db/QUORSA_ENGINE_COMMON_DB.json`,
      {
        QUORSA_ENGINE_ARCHIVE_DATA_TABLE: [],
        QUORSA_ENGINE_READ_CONTENT_TABLE: [],
        QUORSA_ENGINE_GALLERY_DATA_TABLE: [],
        shared_profile: [],
        QUORSA_ENGINE_GAME_SETTINGS_TABLE: [
          {
            _id: 'QUORSA_ENGINE_GAME_SETTINGS_NORMAL_SETTINGS',
            __qevTextSpeedSettingVersion: 2,
            masterVolume: 100,
            bgmVolume: 100,
            seVolume: 100,
            voiceVolume: 100,
            textSpeed: 50,
            autoModeTextSpeed: 50,
            skipMode: 'read',
            stopVoiceOnNextDialogue: false,
          },
        ],
      },
    ],
  ])

  const [{ name = '', version } = {}] = await indexedDB.databases()
  const database = await resultOf(indexedDB.open(name))
  const transaction = database.transaction([...database.objectStoreNames])
  const tables = await Promise.all(
    Array.from(database.objectStoreNames, async (table) => {
      const store = transaction.objectStore(table)
      return [table, store.keyPath, await resultOf(store.getAllKeys())]
    }),
  )
  expect({ name, version, tables }).toEqual({
    name: 'QUORSA_ENGINE_COMMON_DB__g-v1-87b04e58961f9a99d853d4046a0b5b793e7c3e4bbd21f5aca8fb17c20cdb1d8b',
    version: 20,
    tables: [
      ['QUORSA_ENGINE_ARCHIVE_DATA_TABLE', 'id', []],
      ['QUORSA_ENGINE_GALLERY_DATA_TABLE', 'id', []],
      ['QUORSA_ENGINE_GAME_SETTINGS_TABLE', null, ['QUORSA_ENGINE_GAME_SETTINGS_NORMAL_SETTINGS']],
      ['QUORSA_ENGINE_READ_CONTENT_TABLE', 'id', []],
      ['shared_profile', 'id', []],
    ],
  })
})

test('the files of the desktop player are found again', async () => {
  const device = createDevice('desktop')
  const { archive, variables } = await launchGame(device)
  await archive.loadSharedProfile()
  variables.setValue('endings', 1)
  for (const slot of [1, ARCHIVE_QUICK_SAVE_ARCHIVE_ID]) await archive.save(slot, { title: 'Dawn' })
  await archive.flushSharedProfile()
  expect([...device.fileSystem.files.keys()].sort()).toEqual([
    'data/profile/demo/shared.save',
    'data/saves/1.save',
    'data/saves/quick.save',
  ])
  expect(qevDecrypt(device.fileSystem.files.get('data/saves/quick.save') ?? '')).toMatchObject({
    id: -1,
    uuid: expect.any(String),
    version: 1,
    isQuickSave: true,
    snapshotBase64Image: 'data:image/png;base64,thumbnail',
    createdTime: expect.any(Number),
    modifiedTime: expect.any(Number),
    userParams: { title: 'Dawn' },
  })
})

test('keys that a player has chosen keep their actions', async () => {
  const { engine } = await launch('minimal')
  const input = engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  input.loadUserBindings({
    'internal.input.advance': ['1'],
    'internal.input.skip': ['2'],
    'internal.input.auto-toggle': ['3'],
    'internal.input.hide-dialogue': ['4'],
    'internal.input.replay-voice': ['5'],
  })
  const { Advance, Skip, AutoToggle, HideDialogue, ReplayVoice } = BuiltinInputAction
  const actions = [Advance, Skip, AutoToggle, HideDialogue, ReplayVoice]
  expect(actions.map((action) => input.getActiveKeysForAction(action))).toEqual([['1'], ['2'], ['3'], ['4'], ['5']])
})
