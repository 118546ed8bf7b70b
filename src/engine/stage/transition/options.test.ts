/*
 * Runs the option normaliser over a table of mode, authored options and expected result. The rows
 * cover defaults that depend on the mode, unusable and out-of-range numbers, rounding, and
 * directions a mode does not offer.
 */
import type { SceneTransitionMode, SceneTransitionOptions } from '@engine/types/scene'
import { expect, test } from 'vitest'
import { normalizeSceneTransitionOptions } from './options'

test.each<[SceneTransitionMode, SceneTransitionOptions | undefined, SceneTransitionOptions]>([
  ['rule', undefined, { edge_softness: 0.055 }],
  ['rule', { edge_softness: 0 }, { edge_softness: 0 }],
  ['iris', { center_x: NaN, center_y: 7 }, { edge_softness: 0, center_x: 0.5, center_y: 1 }],
  ['blinds', { strips: 1 }, { strips: 2, direction: 'vertical' }],
  ['blinds', { strips: 12.5 }, { strips: 13 }],
  ['blinds', { strips: 100 }, { strips: 64 }],
  ['page-turn', { direction: 'top-to-bottom' }, { direction: 'left-to-right' }],
  ['rotate', { direction: 'counterclockwise' }, { direction: 'counterclockwise' }],
])('%s with %o', (mode, authored, expected) => {
  // Only the listed fields are compared, so a row names just the values it is about.
  expect(normalizeSceneTransitionOptions(mode, authored)).toMatchObject(expected)
})
