/*
 * Checks which images and durations a sequence gives under the skin 'red', and which ids its
 * timeline blocks get. The table compares with toMatchObject, so fields that a case leaves out go
 * unchecked.
 */
import type { CharacterRecord, SequencePresentation } from '@engine/types/character-record'
import { expect, test } from 'vitest'
import { resolveExpressionPortraitSequence, resolveSequenceTimeline } from './expression-sequence'

const character: CharacterRecord = {
  id: 'ann',
  expressions: [
    { name: 'A', assetPath: 'a.png', skinAssetPaths: { red: 'a-red.png' } },
    { name: 'B', assetPath: 'b.png' },
  ],
}
const frame = (expressionName: string) => ({ type: 'frame', expressionName, durationMs: 100 })
const delay = (durationMs: number) => ({ type: 'delay', durationMs })

// In the first case both delays go to A: 100 + 200 + 50 = 350. 'gone' is neither an expression nor
// a listed path and vanishes, while 'c.png' counts because `frames` lists it.
test.each<[string, Partial<SequencePresentation>, object]>([
  [
    'delays lengthen the frame beside them',
    { timeline: [delay(200), frame('A'), delay(50), frame('gone'), frame('B'), frame('c.png')], frames: ['c.png'] },
    { frames: ['a-red.png', 'b.png', 'c.png'], frameDurationsMs: [350, 100, 100] },
  ],
  [
    'named expressions win over paths',
    { frameExpressionNames: ['B', 'A'], frames: ['c.png'] },
    { frames: ['b.png', 'a-red.png'] },
  ],
  ['the cover stands in for no frames', { timeline: [frame('gone')] }, { frames: ['cover.png'] }],
])('%s', (_, fields, expected) => {
  const presentation: SequencePresentation = { type: 'sequence', ...fields }
  const expression = { name: 'run', assetPath: 'cover.png', presentation }
  expect(resolveExpressionPortraitSequence(character, expression, 'red')).toMatchObject(expected)
})

test('timeline blocks get distinct ids', () => {
  const twin = { ...delay(1), id: 'x' }
  // The null entry gives no block but still uses up index 2, so the frame after it is 'block-3'.
  const timeline = resolveSequenceTimeline({ type: 'sequence', timeline: [twin, twin, null, frame('A'), twin] })
  expect(timeline.map(({ id }) => id)).toEqual(['x', 'x-copy', 'block-3', 'x-copy-copy'])
})
