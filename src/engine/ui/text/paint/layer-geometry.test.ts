import { expect, test } from 'vitest'
import {
  dialogueLayerTransformStyle,
  dialogueTextLayerTransformOrigin,
  resolveDialogueLayerRect,
  singleUnitToCss,
} from './layer-geometry'

const viewport = { width: 1000, height: 500 }

test('a layer is centred by its own size, and an unreadable one counts as absent', () => {
  expect(resolveDialogueLayerRect({ size: ['50%', '100px'], position: ['center', '100%-100px'] }, viewport)).toEqual({
    x: 250,
    y: 400,
    width: 500,
    height: 100,
  })
  expect(resolveDialogueLayerRect({ size: ['10-20', '1'], position: ['0', '0'] }, viewport)).toBeUndefined()
  expect(resolveDialogueLayerRect({ size: ['wide', '1'], position: ['0', '0'] }, viewport)).toBeUndefined()
})

test.each([
  [190, '-170deg'],
  [180, '-180deg'],
  [-540, '-180deg'],
  [360, undefined],
  [Number.NaN, undefined],
])('a rotation of %d', (rotation, expected) => expect(dialogueLayerTransformStyle({ rotation })?.rotate).toBe(expected))

test('the text turns about the middle of what its padding leaves', () => {
  expect(dialogueTextLayerTransformOrigin(viewport, { left: 200, top: 400, bottom: 400 })).toBe('600px 400px')
})

test.each([
  ['Center', 'center'],
  ['bottom-20', 'calc(100% - 20px)'],
  ['left+5%', 'calc(0% + 5%)'],
  ['-1.5', '-1.5px'],
  ['0', '0'],
  [' 30% ', '30%'],
])('the unit %s', (unit, css) => expect(singleUnitToCss(unit)).toBe(css))
