/*
 * Checks the path from stored files to blob addresses, the refusal of incomplete settings, and the
 * correction of counts in motion files. The motion tests call the repair directly, while the
 * others go through `prepare`, whose fake server supplies the settings and the files.
 */
import { fake } from '@engine/testing/fakes/fake'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import { expect, test } from 'vitest'
import { prepareLive2DInMemoryModel } from './in-memory-model'
import { findLive2DInMemoryResource, parseJsonBytes, readLive2DControlFile } from './in-memory-resources'
import { repairLive2DMotionCounts } from './motion-counts'

const encode = (value: unknown) => new TextEncoder().encode(JSON.stringify(value)).buffer

/** Every file holds its own asset path. */
function prepare(settings: unknown, references: string[]) {
  const assets = fake<AssetsServerSystemApi>({
    toJSON: async () => settings,
    toArrayBuffer: async (path) => encode(path),
  })
  const fileAssetPaths = Object.fromEntries(references.map((reference) => [reference, `stored/${reference}`]))
  return prepareLive2DInMemoryModel(
    { coreAssetPath: 'c', modelAssetPath: 'a/猫.json', fileAssetPaths, loop: true },
    assets,
  )
}

test('files are offered under blob addresses until the model is disposed, and names are left alone', async () => {
  const FileReferences = { Textures: ['t.PNG'], Expressions: [{ Name: 'e.json', File: 'e.json' }] }
  const { settings, dispose } = await prepare({ FileReferences }, ['t.PNG', 'e.json'])
  const [texture = '', expression = ''] = JSON.stringify(settings).match(/blob:[^"]+/g) ?? []
  // The path is encoded whole, its slash included, so it stays one segment of the address.
  expect(settings).toEqual({
    url: 'https://live2d.invalid/a%2F%E7%8C%AB.json',
    FileReferences: { Textures: [texture], Expressions: [{ Name: 'e.json', File: expression }] },
  })
  // The caller's settings must stay as they were: the addresses go into a copy.
  expect(FileReferences.Textures).toEqual(['t.PNG'])
  expect((await fetch(texture)).headers.get('content-type')).toBe('image/png')
  expect(await readLive2DControlFile(expression)).toBe('stored/e.json')

  dispose()
  expect(findLive2DInMemoryResource(expression)).toBeUndefined()
  await expect(fetch(texture)).rejects.toThrow()
})

// In the second case the repeated `t` counts once, the blank pose and the number 3 count as no
// reference, and `known` is supplied, which leaves m and t. The third has five missing files and
// so names only three.
test.each([
  [[], 'Live2D model3.json 内容无效'],
  [{ FileReferences: { Moc: 'm', Pose: ' ', Textures: ['t', 't', 'known', 3] } }, 'Live2D 模型缺少 2 个依赖：m、t'],
  [
    {
      FileReferences: {
        Physics: 'p',
        UserData: 'u',
        DisplayInfo: 'constructor',
        Motions: { A: [{ File: 'f', Sound: 's' }] },
      },
    },
    'Live2D 模型缺少 5 个依赖：p、u、constructor…',
  ],
])('the settings %j are refused', async (settings, message) => {
  await expect(prepare(settings, ['known'])).rejects.toEqual(new Error(message))
})

const META = { Duration: 2, Fps: 30 }
/**
 * A start point (0, 0), a segment of type 0 with one point (1, 1), and one of type 1 with three
 * points ending at (2, 0): two segments and 1 + 1 + 3 = 5 points, as in `COUNTS`.
 */
const LINE_AND_BEZIER = [0, 0, 0, 1, 1, 1, 1.2, 1, 1.8, 0, 2, 0]
const COUNTS = { CurveCount: 1, TotalPointCount: 5, TotalSegmentCount: 2 }
const motion = (Segments: unknown[], Meta: object = META, Target = 'Parameter') =>
  encode({ Version: 3, Meta, Curves: [{ Target, Id: 'a', Segments }] })

test("a motion's wrong counts are put right", () => {
  const repaired = repairLive2DMotionCounts('a.Motion3.JSON', motion(LINE_AND_BEZIER, { ...META, TotalPointCount: 3 }))
  expect(parseJsonBytes(repaired)).toEqual(parseJsonBytes(motion(LINE_AND_BEZIER, { ...META, ...COUNTS })))
})

test.each([
  ['right counts', motion(LINE_AND_BEZIER, { ...META, ...COUNTS })],
  ['an unknown segment type', motion([0, 0, 4, 1, 1])],
  ['a segment that runs past the end', motion([0, 0, 1, 1, 1])],
  ['a text among the numbers', motion([0, 0, 0, 1, '1'])],
  ['an unknown target', motion(LINE_AND_BEZIER, META, 'Bone')],
  ['no duration', motion(LINE_AND_BEZIER, { Fps: 30 })],
  ['no JSON', new ArrayBuffer(3)],
])('a motion with %s is passed on as it is', (_, bytes) => {
  // Identity, not equality: a file that cannot be understood or needs no change must come back as
  // the same buffer, not encoded anew.
  expect(repairLive2DMotionCounts('a.motion3.json', bytes)).toBe(bytes)
})
