/*
 * Vitest runs `collectGalleryCatalog` and `collectBindingEntries` on small hand-built stories and
 * compares the entries and issues that come back. The blocks of a case go into one enabled
 * chapter, beside a disabled chapter that must add nothing. A table covers single blocks; the
 * later tests cover entry ids, the merging of several places into one entry, and the choice
 * between the catalogue and the records of a source.
 */
import { defaultGallerySources } from '@qev-studio/sdk'
import type { GallerySourcesState, StoryBlock, StorySnapshot } from '@qev-studio/studio-ui'
import { expect, test } from 'vitest'
import { manifest } from '../manifest'
import { collectBindingEntries, collectGalleryCatalog } from './catalog'

/**
 * The particle layer is there to be dropped: the expected cover is `sky.png` alone.
 */
const scenes = [
  { id: 'gate', name: 'Gate', layers: [{ assetPath: 'sky.png' }, { kind: 'particle', assetPath: 'snow.png' }] },
]

/**
 * The disabled chapter holds a scene block without props, which would give an `invalid` issue if
 * the walk entered it. Its flag is the string 'true' because flags are read in both forms. A call
 * from the other chapter can still name its fragment `walk`.
 */
const storyOf = (...blocks: StoryBlock[]): StorySnapshot => ({
  ready: true,
  scenes,
  chapters: [
    { id: 'off', disabled: 'true', fragments: [{ id: 'walk', name: 'Walk', blocks: [{ type: 'scene' }] }] },
    { id: 'one', name: 'One', fragments: [{ id: 'main', name: 'Main', blocks }] },
  ],
})

/**
 * A method with a slash is taken as a whole target, so that a case can name another package. Text
 * params go in unchanged, which lets a case pass broken JSON such as `{`.
 */
const calls = (method: string, params: unknown, id = method): StoryBlock => ({
  id,
  type: 'callExtensionFunction',
  props: {
    target: method.includes('/') ? method : `${manifest.id}/${method}`,
    paramsJson: typeof params === 'string' ? params : JSON.stringify(params),
  },
})
const variable = { kind: 'var', name: 'x' }

// The third item is what the block must give: an object for its single entry, a text for the
// reason of its single issue, undefined for neither.
test.each<[string, StoryBlock, string | { title: string; previewLayers?: string[] } | undefined]>([
  [
    'a scene that says nothing',
    { type: 'scene', props: { sceneId: ' gate ' } },
    { title: 'Gate', previewLayers: ['sky.png'] },
  ],
  ['a scene switched off', { type: 'scene', props: { sceneId: 'gate', autoAddToGallery: 'false' } }, undefined],
  [
    'a picture without a scene',
    { id: 'b', type: 'scene', props: { uri: 'a.png' } },
    { title: 'a.png', previewLayers: ['a.png'] },
  ],
  ['a scene that is gone', { type: 'scene', props: { sceneId: 'gone' } }, 'invalid'],
  ['a scene for another method', { type: 'scene', props: { galleryMethodTarget: 'town/add-to-gallery' } }, 'custom'],
  ['music', { type: 'sound', props: { uri: 'bgm/a.b.ogg' } }, { title: 'a.b' }],
  ['a sound effect', { type: 'sound', props: { uri: 'a.ogg', soundType: 'SE' } }, undefined],
  ['a block switched off', { type: 'scene', props: { disabled: true }, children: [{ type: 'scene' }] }, undefined],
  ['a block inside another', { type: 'group', children: [{ type: 'bgm', props: { uri: 'a.ogg' } }] }, { title: 'a' }],
  ['a call for a variable scene', calls('add-to-gallery', { scene: variable }), 'dynamic'],
  [
    'a call with a variable title',
    calls('add-to-gallery', { scene: { kind: 'lit', value: 'gate' }, title: variable }),
    { title: 'Gate' },
  ],
  ['a call that is no JSON', calls('add-to-gallery', '{'), 'invalid'],
  ['a call without its picture', calls('add-cg-to-gallery', ''), 'invalid'],
  ["another package's method", calls('town/add-to-gallery', {}), 'custom'],
  ['a method that unlocks nothing', calls('clear-gallery', {}), undefined],
  ['a fragment of a disabled chapter', calls('add-fragment-to-gallery', { fragment: 'walk' }), { title: 'Walk' }],
])('%s', (_, block, expected) => {
  const { entries, issues } = collectGalleryCatalog(storyOf(block))
  // Matching against a one-item array also fixes the number of entries; fields that the case
  // leaves out are not compared.
  if (typeof expected === 'object') expect(entries).toMatchObject([expected])
  else expect([entries, issues.map(({ reason }) => reason)]).toEqual([[], expected ? [expected] : []])
})

// Nine blocks give nine ids: an album name wins over the scene or picture, `_cgScenes` make an
// album of the scene itself, and the single-picture method ignores `album`.
test('the entry ids are those that the game records', () => {
  const { entries } = collectGalleryCatalog(
    storyOf(
      { id: 'b', type: 'scene', props: { uri: 'a.png' } },
      calls('add-to-gallery', { scene: 'gate', album: 'sea' }),
      calls('add-to-gallery', { scene: 'gate', _cgScenes: [{ sceneId: 'x', layers: [{ assetPath: 'x.png' }] }] }),
      calls('add-cg-to-gallery', { image: 'a.png', album: 'sea' }),
      calls('add-single-cg-to-gallery', { image: 'a.png', album: 'sea' }),
      calls('add-music-to-gallery', { audio: 'a.ogg' }),
      calls('add-fragment-to-gallery', { fragment: 'main' }),
      calls('add-fragment-to-gallery', { fragment: 'x', chapterId: 'gone' }),
      calls('add-fragment-to-gallery', { fragment: 'x' }),
    ),
  )
  expect(entries.map(({ entryId, asset }) => (asset ? [entryId, asset] : entryId))).toEqual([
    'legacy-scene:b',
    'cg-scene-album:sea',
    'cg-scene-album:gate',
    'cg-album:sea',
    ['cg-album:a.png', 'a.png'],
    ['a.ogg', 'a.ogg'],
    'one:main',
    'gone:x',
    'current:x',
  ])
})

test('an entry with several places appears once, named by its first explicit call', () => {
  const { entries } = collectGalleryCatalog(
    storyOf(
      { id: 'auto', type: 'scene', props: { sceneId: 'gate' } },
      calls('add-to-gallery', { scene: 'gate', title: 'The gate' }, 'first'),
      calls('add-to-gallery', { scene: 'gate', title: 'Again' }, 'second'),
    ),
  )
  expect(entries).toHaveLength(1)
  // The automatic block would give the title 'Gate'. The first call replaces it; the second adds
  // its place but not its title.
  expect(entries[0]).toMatchObject({
    title: 'The gate',
    sources: [{ block: 'auto', automatic: true }, { block: 'first', automatic: false }, { block: 'second' }],
  })
})

test('a gallery shows the catalogue for the default sources, and the records of any other', () => {
  const { entries } = collectGalleryCatalog(storyOf({ type: 'scene', props: { sceneId: 'gate' } }))
  const { sharedSource } = defaultGallerySources('cg')
  const sources: GallerySourcesState = {
    ready: true,
    components: [],
    unreadableSources: ['lost'],
    records: {
      lost: [{ entryId: 'lost' }],
      own: [
        { entryId: 'gate', title: 'Not this' },
        { entryId: ' ' },
        { entryId: 'cg-album:a.png', cover: 'a.png' },
        { entryId: 'b', scenes: JSON.stringify([{ sceneId: 'b', layers: [{ assetPath: 'b.png' }] }]) },
      ],
    },
  }
  // The shared source is a default one, so both calls start from the catalogue and differ in the
  // slot source.
  const entriesOf = (slotSource: string) =>
    collectBindingEntries({ id: 'g', name: 'G', kind: 'cg', sharedSource, slotSource }, sources, entries)
  expect(entriesOf('lost')).toEqual(entries)
  // The catalogue comes first, so its `gate` keeps its title over the record's. The record with a
  // blank id is dropped.
  expect(entriesOf('own')).toMatchObject([
    { entryId: 'gate', title: 'Gate' },
    { entryId: 'cg-album:a.png', album: true, asset: 'a.png', previewLayers: ['a.png'] },
    { entryId: 'b', title: 'b', album: false, previewLayers: ['b.png'], sources: [{ dataSource: 'own' }] },
  ])
})
