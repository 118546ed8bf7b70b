/*
 * Checks, against a faked camera, which following cues make finishCameraMoveBefore complete a
 * running camera move. Each row sets one cue beside a move that lasts from 0 to 200, passes both
 * plans through the function in order and counts the completions.
 */
import { fake } from '@engine/testing/fakes/fake'
import { createTestEngine } from '@engine/testing/test-engine'
import { expect, test, vi } from 'vitest'
import { planPerformanceSegmentCues } from '../planning/cue-plan'
import { finishCameraMoveBefore } from './camera-moves'

test.each([
  ['a camera move right after it', { start: 200, kind: 'other', objectKeys: ['camera'] }, true],
  ['a later camera move', { start: 300, kind: 'other', objectKeys: ['camera'] }, true],
  ['a line right after it, which may move the camera', { start: 200, kind: 'dialogue', objectKeys: [] }, true],
  ['a later line, since another may have moved the camera', { start: 300, kind: 'dialogue', objectKeys: [] }, false],
  ['a line that is told meanwhile', { start: 100, kind: 'dialogue', objectKeys: [] }, false],
] as const)('a camera move is completed before %s: %s', (_, { objectKeys, ...next }, expected) => {
  const finishCurrentAnimation = vi.fn()
  const { engine } = createTestEngine({
    parts: { StageDirector: () => fake({ camera: fake({ finishCurrentAnimation }) }) },
  })
  const bodyRange: [number, number] = [0, 0]
  const move = { sourceBlockId: 'move', bodyRange, start: 0, end: 200, kind: 'other' as const, objectKeys: ['camera'] }
  // The rows are readonly through `as const`, so the keys are copied into a mutable array.
  const later = { ...next, sourceBlockId: 'next', bodyRange, end: 900, objectKeys: [...objectKeys] }
  const plans = planPerformanceSegmentCues([move, later], 0)
  for (const plan of plans) finishCameraMoveBefore(plan, plans, engine)
  // The move's own plan goes through the function too, so the exact count also rules out a
  // completion caused by the move itself.
  expect(finishCurrentAnimation).toHaveBeenCalledTimes(expected ? 1 : 0)
})
