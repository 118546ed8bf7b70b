/*
 * Runs the gallery's methods against a story game with an in-memory story of two chapters, and
 * compares the stored lists with expected ones. The helpers build two sides: calls as a chapter
 * would make them, and the entries that should come out. A table covers the results of direct
 * calls, calling every method twice to prove that a repeat writes nothing. The tests after it
 * cover unusable input, failing or late chapter look-ups, and loading a save, where the story's
 * calls run again over lists that may have changed since.
 */
import { assertPersistableSaveValue } from '@engine/application/variable/persistable-value'
import { createDeferred } from '@engine/base/deferred'
import type { UnknownRecord } from '@engine/base/records'
import { useExtensionSettingsStore } from '@engine/extension-host/settings/store'
import { convertBlocksToOPNodes } from '@engine/scripting/compiler/compile'
import { block } from '@engine/testing/fixtures/blocks'
import { extensionRecord } from '@engine/testing/fixtures/extensions'
import { muteConsole } from '@engine/testing/probes/console'
import { wireExtensions } from '@engine/testing/rigs/extension-hosts'
import { createStoryGame, line } from '@engine/testing/rigs/story-game'
import type { ChapterDocument } from '@engine/types/chapter'
import { expect, onTestFinished, test, vi } from 'vitest'
import { manifest } from '../manifest'
import { GalleryScreen } from './gallery-screen'

type Call = [method: string, params?: UnknownRecord]
/**
 * Lists are keyed by bare field name, such as unlockedShared, without the manifest id that the
 * stored variables carry in front.
 */
type Lists = Record<string, unknown>

const chapterWith = (id: string, ...fragments: [id: string, name?: string][]): ChapterDocument => ({
  id,
  fragments: fragments.map(([id, name]) => ({ id, name, blocks: [] })),
})
/**
 * The ids overlap on purpose: "main" is in both chapters, while "walk" and "swim" are in one each.
 * The padded name " Gate " has to be stored as "Gate", and "walk" has no name, so its title falls
 * back to its id.
 */
const CHAPTERS = [chapterWith('one', ['main', ' Gate '], ['walk']), chapterWith('two', ['main'], ['swim', 'Swim'])]

/**
 * Seeds go straight into the variables, past the gallery's methods, so a case may start from
 * entries that no method would store, such as null or 1. The order counts: the extension is
 * registered first, then the seeds are set, and the listener for writes comes last.
 */
async function setUp(before: Lists = {}, unlockScope?: string) {
  const game = createStoryGame()
  const { variables } = game
  const record = extensionRecord(manifest.id, { GalleryScreen })
  // A mock, so that a test can count the look-ups, make them fail or hold one back. An unknown id
  // resolves to null instead of rejecting.
  const getChapter = vi.fn(async (id: string) => CHAPTERS.find((chapter) => chapter.id === id) ?? null)
  const story = { listChapters: () => CHAPTERS.map(({ id }) => ({ id, name: id })), getChapter }
  const { methods, register } = wireExtensions(game.engine, [record], { sdk: { story } })
  // Without a scope the setting is undefined, which the gallery treats as "shared".
  useExtensionSettingsStore.hydrate({ [manifest.id]: { 'gallery-screen.unlockScope': unlockScope } })
  // The settings store is imported, not made per game, so a scope left in it would carry over into
  // the next test.
  onTestFinished(() => useExtensionSettingsStore.reset())
  await register()
  for (const [field, list] of Object.entries(before)) variables.setValue(`${manifest.id}.${field}`, list)
  const writes: string[] = []
  // The prefix is cut off so that the recorded names match the keys of Lists.
  variables.onChange(({ key }) => void writes.push(key.replace(`${manifest.id}.`, '')))

  return {
    ...game,
    getChapter,
    // Runs the method directly, outside the story. Calls made this way are not repeated when a
    // save is loaded, unlike those built by nodesOf.
    call: (method: string, params: UnknownRecord = {}) => methods.run(`${manifest.id}/${method}`, params),
    /** The fields written since the last call of this function. */
    takeWrites: () => writes.splice(0),
    /** The lists that hold anything. */
    lists: (): Lists =>
      Object.fromEntries(
        Object.keys(GalleryScreen.saveSchema ?? {})
          .map((field) => [field, variables.getValue(`${manifest.id}.${field}`)] as const)
          .filter(([, value]) => Array.isArray(value) && value.length > 0),
      ),
  }
}

/**
 * Builds the layers as JSON text. Each gets an id that the expected entries lack, so the cases
 * also show that a layer's id is not stored.
 */
const layersOf = (...paths: string[]) => JSON.stringify(paths.map((assetPath) => ({ id: assetPath, assetPath })))
/**
 * The given params are spread last, so a case can replace the default layers: sceneCall('tower', {
 * _sceneLayers: layersOf('other.png') }) brings a picture that differs from the scene's usual one.
 */
const sceneCall = (scene: string, params: UnknownRecord = {}): Call => [
  'add-to-gallery',
  { scene, _sceneLayers: layersOf(`${scene}.png`), ...params },
]
const layers = (path: string) => [{ assetPath: path }]
/**
 * The expected record of a single scene called without a title, which is why entryId, title and
 * sceneId are all the same id. Members in more override these.
 */
const sceneEntry = (id: string, more: UnknownRecord = {}) => ({
  entryId: id,
  title: id,
  sceneId: id,
  layers: layers(`${id}.png`),
  coverImage: `${id}.png`,
  ...more,
})
/**
 * An album takes its sceneId, layers and cover from its first scene, so the order of the scenes
 * matters. albumOf('sea', 'The sea', 'gate', 'tower') has sceneId "gate" and cover "gate.png", and
 * its entryId is "cg-scene-album:sea".
 */
const albumOf = (album: string, title: string, ...scenes: string[]) => ({
  ...sceneEntry(scenes[0] ?? ''),
  entryId: `cg-scene-album:${album}`,
  title,
  scenes: scenes.map((sceneId) => ({ sceneId, title: sceneId, layers: layers(`${sceneId}.png`) })),
})
/**
 * Further scenes are given without titles, and the album is expected to title them by their ids.
 * They may be passed as this array or as its JSON text, and the cases use both.
 */
const further = (...ids: string[]) => ids.map((sceneId) => ({ sceneId, layers: layers(`${sceneId}.png`) }))
/**
 * Albums of pictures have a prefix of their own, "cg-album:", and use the entryId as sceneId too.
 * An album of scenes and one of pictures can therefore both go by "sea", and removing "sea" has to
 * take both.
 */
const imageAlbum = (album: string, title: string, ...images: string[]) => ({
  entryId: `cg-album:${album}`,
  sceneId: `cg-album:${album}`,
  title,
  images,
  layers: layers(images[0] ?? ''),
  coverImage: images[0],
})
/**
 * The audio path is the identity of a piece. Without a given title, the file name without folder
 * and extension is expected: "bgm/a.ogg" becomes "a".
 */
const piece = (audio: string, title: string, more: UnknownRecord = {}) => ({
  entryId: audio,
  title,
  audioUri: audio,
  ...more,
})
/**
 * The entryId joins chapter and fragment, as in "one:main", so equal fragment ids in two chapters
 * stay two entries. Where no chapter is known, the prefix is "current:" and chapterId is absent.
 */
const fragment = (chapterId: string, fragmentId: string, title: string, more: UnknownRecord = {}) => ({
  entryId: `${chapterId}:${fragmentId}`,
  title,
  fragmentId,
  chapterId,
  ...more,
})
/**
 * A record without a chapterId. Its extra note shows whether unknown members survive when the
 * record is adopted by a chapter.
 */
const legacy = { entryId: 'current:walk', title: 'Old', fragmentId: 'walk', note: 'kept' }
/**
 * What empty lighting, "{}", is filled up to. Given values are brought into range: intensity "9"
 * is stored as 4, the color "#FFAA00" in lower case, and position [2, -1, 0] as [1, 0, 0.05],
 * while enabled and ambient stay as they are here.
 */
const light = { enabled: true, ambient: 0.35, intensity: 1.2, color: '#ffd6a0', position: [0.7, 0.25, 0.8] }

/**
 * The expected lists are the complete set of non-empty ones, so an entry that lands in the wrong
 * list fails the case as well.
 */
interface Case {
  scope?: string
  before?: Lists
  calls: Call[]
  lists: Lists
}

// Some results depend on details of the input. The characters "A，B,A\nC" are split at both kinds
// of comma and at the line break, and the second A is dropped, which leaves A, B and C. The keys
// _cgImage10 and _cgImage2 are ordered by number, so "c.png" comes before "d.png", where sorting
// them as text would swap the two. A single picture called with album "x" still joins the album
// that its own path names, "cg/a.b.png".
test.each<[string, Case]>([
  [
    'a scene keeps its first title, and takes the characters of a later call',
    {
      calls: [
        sceneCall(' gate ', { _sceneName: ' Gate ', _sceneLayers: layersOf('gate.png') }),
        sceneCall('gate', { title: 'New', characters: 'A，B,A\nC' }),
      ],
      lists: { unlockedShared: [sceneEntry('gate', { title: 'Gate', characters: ['A', 'B', 'C'] })] },
    },
  ],
  [
    'a blank text names no characters, which is stored',
    {
      calls: [sceneCall('gate', { characters: ' ' })],
      lists: { unlockedShared: [sceneEntry('gate', { characters: [] })] },
    },
  ],
  [
    'new entries follow the scope, and known ones stay where they are',
    {
      scope: 'slot',
      before: { unlockedShared: [sceneEntry('gate')], unlockedMusicShared: [piece('a.ogg', 'a')] },
      calls: [
        sceneCall('gate', { characters: 'A' }),
        sceneCall('tower'),
        ['add-music-to-gallery', { audio: 'b.ogg' }],
        ['add-music-to-gallery', { audio: 'a.ogg', title: 'Theme' }],
      ],
      lists: {
        unlockedShared: [sceneEntry('gate', { characters: ['A'] })],
        unlockedSlot: [sceneEntry('tower')],
        unlockedMusicShared: [piece('a.ogg', 'Theme')],
        unlockedMusicSlot: [piece('b.ogg', 'b')],
      },
    },
  ],
  [
    'a new entry takes the place of whatever is not valid in its list',
    {
      before: { unlockedShared: [null, { entryId: 'x' }, sceneEntry('old', { layers: [] })] },
      calls: [sceneCall('gate')],
      lists: { unlockedShared: [sceneEntry('gate')] },
    },
  ],
  [
    'particles and lights are stored within their bounds, and the cover is the first picture',
    {
      calls: [
        sceneCall('gate', {
          _sceneLayers: JSON.stringify([
            { assetPath: 'snow.png', kind: 'particle', particle: { preset: 3 } },
            { assetPath: ' ' },
            {
              assetPath: 'gate.png',
              normalStrength: 5,
              depthStrength: '1',
              depthMapPath: ' d.png ',
              invertDepth: true,
            },
          ]),
          _sceneLighting: JSON.stringify({ color: '#FFAA00', intensity: '9', position: [2, -1, 0] }),
        }),
      ],
      lists: {
        unlockedShared: [
          sceneEntry('gate', {
            layers: [
              { assetPath: 'snow.png', kind: 'particle', particle: { preset: 'LIGHT_SNOW', optionsJson: '' } },
              { assetPath: 'gate.png', normalStrength: 2, depthMapPath: 'd.png', invertDepth: true },
            ],
            lighting: { ...light, intensity: 4, color: '#ffaa00', position: [1, 0, 0.05] },
          }),
        ],
      },
    },
  ],
  [
    'an album grows by the scenes that it lacks, and keeps its first as the cover',
    {
      calls: [
        sceneCall('gate', { album: 'sea', _cgScenes: further('tower', 'gate') }),
        sceneCall('tower', { album: 'sea', _sceneLayers: layersOf('other.png') }),
        sceneCall('pier', { album: ' sea ', title: 'The sea' }),
      ],
      lists: { unlockedShared: [albumOf('sea', 'The sea', 'gate', 'tower', 'pier')] },
    },
  ],
  [
    'without an album id, further scenes make an album named by the scene',
    {
      calls: [sceneCall('gate', { _cgScenes: JSON.stringify(further('tower')), _sceneLighting: '{}' })],
      lists: {
        unlockedShared: [
          {
            ...albumOf('gate', 'gate', 'gate', 'tower'),
            lighting: light,
            scenes: [
              { sceneId: 'gate', title: 'gate', layers: layers('gate.png'), lighting: light },
              { sceneId: 'tower', title: 'tower', layers: layers('tower.png') },
            ],
          },
        ],
      },
    },
  ],
  [
    'an album under a new scope begins anew, with the title it has, and shares its characters',
    {
      scope: 'slot',
      before: { unlockedShared: [albumOf('sea', 'The sea', 'gate')] },
      calls: [sceneCall('tower', { album: 'sea', characters: 'A' })],
      lists: {
        unlockedShared: [{ ...albumOf('sea', 'The sea', 'gate'), characters: ['A'] }],
        unlockedSlot: [{ ...albumOf('sea', 'The sea', 'tower'), characters: ['A'] }],
      },
    },
  ],
  [
    'pictures gather in their album, and a single one joins the album that it names',
    {
      calls: [
        ['add-cg-to-gallery', { image: 'cg/a.b.png', _cgImage10: 'd.png', _cgImage2: 'c.png' }],
        ['add-single-cg-to-gallery', { image: 'cg/a.b.png', album: 'x', characters: 'A' }],
        ['add-cg-to-gallery', { image: 'e.png', album: 'x' }],
        ['add-cg-to-gallery', { image: 'f.png', album: 'x' }],
      ],
      lists: {
        unlockedShared: [
          { ...imageAlbum('cg/a.b.png', 'a.b', 'cg/a.b.png', 'c.png', 'd.png'), characters: ['A'] },
          imageAlbum('x', 'x', 'e.png', 'f.png'),
        ],
      },
    },
  ],
  [
    'an album goes by its id, whichever kind it is',
    {
      before: {
        unlockedShared: [albumOf('sea', 'sea', 'gate'), sceneEntry('gate')],
        unlockedSlot: [imageAlbum('sea', 'sea', 'a.png')],
      },
      calls: [['remove-cg-album', { album: 'sea' }]],
      lists: { unlockedShared: [sceneEntry('gate')] },
    },
  ],
  [
    'a scene goes with the albums that it begins',
    {
      before: {
        unlockedShared: [albumOf('sea', 'sea', 'gate', 'tower'), albumOf('hill', 'hill', 'tower', 'gate')],
        unlockedSlot: [sceneEntry('gate')],
      },
      calls: [['remove-from-gallery', { scene: 'gate' }]],
      lists: { unlockedShared: [albumOf('hill', 'hill', 'tower', 'gate')] },
    },
  ],
  [
    'music called again loses what the call leaves out',
    {
      calls: [
        ['add-music-to-gallery', { audio: 'bgm/a.ogg', artist: 'Ann' }],
        ['add-music-to-gallery', { audio: ' bgm/a.ogg ' }],
        ['add-music-to-gallery', { audio: 'b.ogg' }],
        ['remove-music-from-gallery', { audio: 'b.ogg' }],
      ],
      lists: { unlockedMusicShared: [piece('bgm/a.ogg', 'a')] },
    },
  ],
  [
    'a fragment is found in the first chapter that has it, and one that no chapter has is kept by its id',
    {
      calls: [
        ['add-fragment-to-gallery', { fragment: 'main' }],
        ['add-fragment-to-gallery', { fragment: 'gone', cover: 'a.png' }],
      ],
      lists: {
        unlockedFragmentsShared: [
          fragment('one', 'main', 'Gate'),
          { entryId: 'current:gone', title: 'gone', fragmentId: 'gone', coverImage: 'a.png' },
        ],
      },
    },
  ],
  [
    'a blank text replaces what a fragment had, and an absent one keeps it',
    {
      before: {
        unlockedFragmentsSlot: [fragment('two', 'swim', 'Mine', { description: 'wet', coverImage: 'a.png' })],
      },
      calls: [['add-fragment-to-gallery', { fragment: 'swim', chapterId: 'two', title: ' ', description: '' }]],
      lists: { unlockedFragmentsSlot: [fragment('two', 'swim', 'Swim', { coverImage: 'a.png' })] },
    },
  ],
  [
    'the only chapter that has a fragment adopts its record without a chapter, and doubles become one',
    {
      before: { unlockedFragmentsShared: [legacy, piece('x', 'x'), fragment('one', 'walk', 'First')] },
      calls: [['add-fragment-to-gallery', { fragment: 'walk' }]],
      lists: { unlockedFragmentsShared: [piece('x', 'x'), fragment('one', 'walk', 'First', { note: 'kept' })] },
    },
  ],
  [
    'a record without a chapter stays when two chapters have the fragment',
    {
      before: { unlockedFragmentsShared: [{ ...legacy, entryId: 'current:main', fragmentId: 'main' }] },
      calls: [['add-fragment-to-gallery', { fragment: 'main', chapterId: 'two', title: 'Two' }]],
      lists: {
        unlockedFragmentsShared: [
          { ...legacy, entryId: 'current:main', fragmentId: 'main' },
          fragment('two', 'main', 'Two'),
        ],
      },
    },
  ],
  [
    'a fragment removed with its chapter leaves that of another chapter, and the one without',
    {
      before: { unlockedFragmentsShared: [legacy, fragment('one', 'walk', 'a'), fragment('two', 'walk', 'b')] },
      calls: [['remove-fragment-from-gallery', { fragment: 'walk', chapterId: 'one' }]],
      lists: { unlockedFragmentsShared: [legacy, fragment('two', 'walk', 'b')] },
    },
  ],
  [
    'everything goes at once',
    {
      before: { unlockedShared: [1], unlockedSlot: [1], unlockedMusicSlot: [1], unlockedFragmentsShared: [1] },
      calls: [['clear-gallery']],
      lists: {},
    },
  ],
])('%s', async (_, { scope, before, calls, lists: expected }) => {
  const { call, lists, takeWrites } = await setUp(before, scope)
  for (const [method, params] of calls) {
    await call(method, params)
    // Drops the writes of the first run, so that the check below sees those of the repeat alone.
    takeWrites()
    await call(method, params)
    // The gallery decides by identity whether a list is new. A record function that rebuilt an
    // equal list would pass the comparison of contents, yet fail here.
    expect(takeWrites()).toEqual([])
  }
  expect(lists()).toEqual(expected)
  // toEqual passes over members that are undefined, so the lists also have to pass the check for
  // values that a save can hold.
  expect(() => assertPersistableSaveValue(lists(), 'lists')).not.toThrow()
})

test('a call without its subject is reported and changes nothing', async () => {
  const warn = muteConsole('warn')
  const { call, takeWrites } = await setUp({ unlockedShared: [sceneEntry('gate')] })
  // Blank text counts as missing, and so do layers that cannot be parsed. The messages below are
  // expected in the order of these calls.
  const unusable: Call[] = [
    ['add-to-gallery', { scene: ' ' }],
    ['add-to-gallery', { scene: 'tower', _sceneLayers: 'nonsense' }],
    ['remove-from-gallery'],
    ['add-music-to-gallery'],
    ['add-fragment-to-gallery'],
  ]
  // Drops whatever has been written up to here, so that the last check covers the unusable calls
  // alone.
  takeWrites()
  for (const [method, params] of unusable) await call(method, params)
  expect(warn.mock.calls.map(([text]) => text)).toEqual([
    '[gallery] 「加入鉴赏」缺少场景,已跳过:',
    '[gallery] 「加入鉴赏」layers 快照缺失或为空,已跳过:',
    '[gallery] 「移除鉴赏」缺少场景,已跳过',
    '[gallery] 「加入音乐鉴赏」缺少音乐资源，已跳过',
    '[gallery] 「加入片段鉴赏」缺少剧情片段，已跳过',
  ])
  // These calls come after the warnings have been compared, so the test asks of them just that
  // they write nothing, not whether they warn.
  for (const method of [
    'add-cg-to-gallery',
    'remove-cg-album',
    'remove-music-from-gallery',
    'remove-fragment-from-gallery',
  ])
    await call(method)
  expect(takeWrites()).toEqual([])
})

test('a fragment is recorded under its id when the chapters cannot be read', async () => {
  const warn = muteConsole('warn')
  const { call, lists, getChapter } = await setUp()
  // Both chapters fail to load, yet the unlock must not be lost. The title falls back to the id
  // "main", since the name "Gate" cannot be read, and a single warning is expected.
  getChapter.mockRejectedValue(new Error('offline'))
  await call('add-fragment-to-gallery', { fragment: 'main' })
  expect(lists()).toMatchObject({ unlockedFragmentsShared: [{ entryId: 'current:main', title: 'main' }] })
  expect(warn).toHaveBeenCalledOnce()
})

/**
 * Turns calls into nodes of the story itself. Loading a save runs these again on the way to the
 * saved line, which is what the tests of loading rely on.
 */
const nodesOf = (calls: Call[]) =>
  convertBlocksToOPNodes(
    calls.map(([method, params = {}]) =>
      block('callExtensionFunction', { target: `${manifest.id}/${method}`, paramsJson: JSON.stringify(params) }),
    ),
  )

// The story adds, clears and adds again, so the replay goes through both directions. At the saved
// line, just the music "a" and the fragment "walk" are left.
test('loading a save unlocks what its story unlocks by now, and takes nothing back that was earned since', async () => {
  const { call, lists, getChapter, play, save, engine, waitsAt } = await setUp()
  const calls: Call[] = [
    ['add-music-to-gallery', { audio: 'a.ogg' }],
    ['add-music-to-gallery', { audio: 'b.ogg' }],
    sceneCall('gate', { album: 'sea' }),
    ['clear-gallery'],
    ['add-music-to-gallery', { audio: 'a.ogg' }],
    ['add-fragment-to-gallery', { fragment: 'walk' }],
    ['remove-from-gallery', { scene: 'gate' }],
  ]
  expect(await play([...nodesOf(calls), line('saved')])).toBe('saved')
  const atSave = lists()
  expect(atSave).toMatchObject({ unlockedMusicShared: [{ title: 'a' }], unlockedFragmentsShared: [{ title: 'walk' }] })

  const archive = await save()
  // As if the save came from a version of the game that did not unlock these.
  await call('clear-gallery')
  // These two are earned outside the story. The replay also adds "gate" to the album "sea", clears
  // the gallery and removes "gate", and none of this may touch them.
  await call(...sceneCall('gate'))
  await call(...sceneCall('pier', { album: 'sea' }))
  const earned = lists()
  // The save is loaded twice. The first time the fragment is unknown, because the gallery was
  // cleared, so both chapters are looked up. The second time it is already in the shared list, and
  // the replay has to skip the look-up.
  for (const lookUps of [CHAPTERS.length, 0]) {
    getChapter.mockClear()
    await engine.reloadFromArchive(archive)
    expect(await waitsAt()).toBe('saved')
    // The two sets of lists have no field in common: what was earned is in unlockedShared, while
    // the story fills the music and fragment lists.
    expect(lists()).toEqual({ ...earned, ...atSave })
    expect(getChapter).toHaveBeenCalledTimes(lookUps)
  }
})

// The scope is "slot", so the lists belong to the save. Here the load brings empty lists while the
// call still waits for its chapter.
test('a fragment whose chapters arrive after a load is not put into the lists of that save', async () => {
  const { call, lists, getChapter, play, save, engine, waitsAt } = await setUp({}, 'slot')
  await play([line('saved')])
  const archive = await save()
  const chapter = createDeferred<ChapterDocument | null>()
  getChapter.mockReturnValueOnce(chapter.promise)
  // Not awaited, since it cannot finish before the chapter is resolved further down.
  const added = call('add-fragment-to-gallery', { fragment: 'walk', chapterId: 'one' })
  // Waits until the call has reached its look-up. Loading earlier could end the run before the
  // call had got to the await that this test is about.
  await expect.poll(() => getChapter).toHaveBeenCalled()
  await engine.reloadFromArchive(archive)
  await waitsAt()
  chapter.resolve(null)
  // Lets the call run to its end, so that a late write would show in the lists.
  await added
  expect(lists()).toEqual({})
})

test('absent members leave the stored lists at the next run', async () => {
  const { variables, lists, play, takeWrites } = await setUp()
  const name = `${manifest.id}.unlockedSlot`
  // The undefined offset stands for an absent member. It is set directly, because this test is
  // about lists that are already stored.
  variables.setValue(name, [{ ...sceneEntry('gate'), layers: [{ assetPath: 'gate.png', offset: undefined }] }])
  takeWrites()
  // No gallery method is called here, so starting a run has to be enough to tidy the list.
  await play([line('one')])
  // toStrictEqual is needed: toEqual would treat a member that is undefined like one that is
  // missing, and pass without any tidying.
  expect(lists()).toStrictEqual({ unlockedSlot: [sceneEntry('gate')] })
  expect(takeWrites()).toEqual(['unlockedSlot'])
})

// The story first calls the entries "???" and names some of them later. This separates entries
// known before the load, whose texts must hold, from those that the replay itself creates, which
// must follow the story to its last call.
test('loading a save keeps what known entries were called since, and adds what an album lacks', async () => {
  const { call, lists, play, save, engine, waitsAt } = await setUp()
  const calls = (title: string, characters: string): Call[] => [
    ['add-music-to-gallery', { audio: 'a.ogg', title }],
    ['add-cg-to-gallery', { image: 'a.png', album: 'sea', title, characters }],
    sceneCall('gate', { album: 'hill', title, characters }),
    sceneCall('tower', { characters }),
  ]
  const named: Call[] = [
    ['add-music-to-gallery', { audio: 'a.ogg', title: 'Theme' }],
    sceneCall('gate', { album: 'hill', title: 'Hill' }),
  ]
  await play([...nodesOf([...calls('???', 'A'), ...named]), line('saved')])
  const archive = await save()
  // The same entries are called again in play with the title "Truth" and the character B. After
  // the load, the replayed "???" and A must not replace these.
  for (const [method, params] of calls('Truth', 'B')) await call(method, params)
  const earned = lists()
  await engine.reloadFromArchive(archive)
  expect(await waitsAt()).toBe('saved')
  expect(lists()).toEqual(earned)

  await call('clear-gallery')
  // Now the album "sea" alone is known before the load, with another picture. The replay must
  // append "a.png" behind "b.png" and leave the title "Truth" and the cover alone.
  await call('add-cg-to-gallery', { image: 'b.png', album: 'sea', title: 'Truth' })
  await engine.reloadFromArchive(archive)
  await waitsAt()
  // The other entries are new to this replay, so its later calls win over its earlier ones: "Hill"
  // and "Theme" replace "???".
  expect(lists()).toMatchObject({
    unlockedShared: [imageAlbum('sea', 'Truth', 'b.png', 'a.png'), { title: 'Hill' }, { title: 'tower' }],
    unlockedMusicShared: [{ title: 'Theme' }],
  })
})
