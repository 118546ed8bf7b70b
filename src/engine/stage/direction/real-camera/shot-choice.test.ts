import type { RealCameraShotRequest } from '@engine/types/camera'
import { expect, test } from 'vitest'
import { ShotChoice } from './shot-choice'

const auto = (subjectId: string): RealCameraShotRequest => ({ source: 'auto', shot: { subjectId } })
const manual = (holdAutoShots?: number): RealCameraShotRequest => ({
  source: 'manual',
  shot: { subjectId: 'M' },
  holdAutoShots,
})
const KEEP: RealCameraShotRequest = { source: 'auto', keep: true }
const FULL: RealCameraShotRequest = { source: 'auto' }

/** A letter for each step: the subject aimed at, "_" for the full view, "." where the camera is left alone. */
test.each<[string, (RealCameraShotRequest | 'release')[], string]>([
  ['automatic shots', [auto('a'), KEEP, FULL, 'release'], 'a._.'],
  ['a manual shot holds until it is released', [manual(), auto('a'), auto('b'), 'release'], 'M..b'],
  ['a manual shot outlasts as many shots as it says', [manual(1.9), auto('a'), auto('b')], 'M.b'],
  ['a negative count is none', [manual(-3), auto('a')], 'Ma'],
  ['a kept shot that ends the hold keeps the manual framing', [auto('a'), manual(0), KEEP, 'release'], 'aMM.'],
])('%s', (_, steps, expected) => {
  const choice = new ShotChoice()
  const aims = steps.map((step) => {
    const aimsAnew = step === 'release' ? choice.release() : choice.request(step)
    return aimsAnew ? (choice.target?.subjectId ?? '_') : '.'
  })
  expect(aims.join('')).toBe(expected)
})
