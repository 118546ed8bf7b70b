import { expect, test } from 'vitest'
import { assetParamPaths, galleryItemImagePaths } from './image-paths'
import { gallerySceneSnapshots } from './scene-snapshots'

const layers = [{ assetPath: 'a.png' }]

test('scenes are read from a list or its text, without those that cannot be drawn', () => {
  const scenes = [
    { sceneId: 'gate', title: ' ', layers, lighting: { x: 1 } },
    { sceneId: 'gate', title: 'Second', layers },
    { sceneId: 'sea', title: 'Sea', layers: [...layers, { name: 'no picture' }] },
    { sceneId: 'lake', title: 'Lake', layers },
    { sceneId: 'air', layers: [] },
    { sceneId: ' ', layers },
    null,
  ]
  const expected = [
    { sceneId: 'gate', title: 'gate', layers, lighting: { x: 1 } },
    { sceneId: 'lake', title: 'Lake', layers },
  ]
  expect(gallerySceneSnapshots(scenes)).toEqual(expected)
  expect(gallerySceneSnapshots(JSON.stringify(scenes))).toEqual(expected)
  expect(gallerySceneSnapshots('[oops')).toEqual([])
})

test.each([
  ['an own thumbnail', { thumbnailImage: 't.png', layers }, ['t.png'], ['a.png']],
  [
    'layers before the cover',
    { layers: [null, ...layers, { assetPath: 'b.png' }], coverImage: 'c.png' },
    ['a.png', 'b.png'],
  ],
  [
    'a scene without its falling leaves',
    { layers: [...layers, { kind: 'particle', assetPath: 'leaf.png' }], coverImage: 'c.png' },
    ['a.png'],
  ],
  ['layers without pictures', { layers: [{ assetPath: ' ' }], coverImage: 'c.png' }, ['c.png']],
  ['nothing', { thumbnailImage: 7, coverImage: ' ' }, []],
])('the pictures of an entry: %s', (_, item, thumbnail, detail = thumbnail) => {
  expect(galleryItemImagePaths(item, 'thumbnail')).toEqual(thumbnail)
  expect(galleryItemImagePaths(item, 'detail')).toEqual(detail)
})

test("a method's pictures follow the numbers in their names", () => {
  const params = { _cgImage10: 'ten', _cgImage2: ' two ', other: 'x', _cgImage9: ' ', _cgImage1: 1, image: 'first' }
  expect(assetParamPaths(params, 'image', '_cgImage')).toEqual(['first', 'two', 'ten'])
})
