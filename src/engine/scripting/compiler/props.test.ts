/*
 * Pins how loosely authored block properties become strict compiler values, including what happens
 * to malformed ones.
 */
import { expect, test } from 'vitest'
import { enforceSingleDefault, normalizeVarOp, readCameraTweenFields, readPortraitPose } from './props'

// In the last row `aLit` is present, so `value` does not make it the older form; the unknown `%=`
// falls back to `=`.
test.each([
  [
    { name: 'hp', value: 3 },
    { key: 'hp', op: '=', aKind: 'lit', aLit: '3', bKind: 'none', binOp: '+', value: 3 },
  ],
  [{ key: 'bag', value: ['key'] }, { aLit: '["key"]' }],
  [
    { key: 'hp', op: '%=', aLit: '1', value: 3, bVar: 7 },
    { op: '=', aLit: '1', bVar: '' },
  ],
])('the variable operation %j', (authored, expected) => expect(normalizeVarOp(authored)).toMatchObject(expected))

// Percentages are divided by 100: 150 gives 1.5, while 200 gives 2 and is capped at 1. Unreadable
// fields and a depth of 0 leave no pose.
test.each([
  [
    { poseX: '12.5', poseY: 0, poseScale: 150, poseAlpha: 200, poseFlip: 'normal' },
    { x: 12.5, y: 0, scale: 1.5, alpha: 1, flipX: false },
  ],
  [{ poseX: '', poseY: 'abc', poseDepth: 0, poseFlip: 'other' }, undefined],
])('the pose of %j', (props, pose) => expect(readPortraitPose(props)).toEqual(pose))

test('only the first default option stays the default', () => {
  const options = [{}, { isDefault: true }, { isDefault: true }]
  // Strict equality also demands that the mark is deleted, not set to undefined.
  expect(enforceSingleDefault(options)).toStrictEqual([{}, { isDefault: true }, {}])
})

test('fixed camera parameters never glide', () => {
  expect(readCameraTweenFields('zoom, mirrorShatterSeed, nonsense', {})).toEqual(['zoom'])
  expect(readCameraTweenFields('', { zoom: 2 })).toEqual([])
  expect(readCameraTweenFields(undefined, { zoom: 2 })).toBeUndefined()
  const fields = readCameraTweenFields(undefined, { mirrorShatterSeed: 4 })
  expect(fields).toContain('zoom')
  expect(fields).not.toContain('mirrorShatterSeed')
})
