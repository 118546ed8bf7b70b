/*
 * Checks the picture chosen when few shapes are drawn. Openness 0 becomes closed, which has no
 * fallback; u borrows o; i finds no e and takes open.
 */
import type { LipSyncShapeNames } from '@engine/types/portrait'
import { expect, test } from 'vitest'
import { discreteLipSyncShape, resolveLipSyncShapeAsset } from './lip-sync'

const drawn: LipSyncShapeNames = { open: 'open.png', o: 'o.png' }

test.each([
  ['open', 0, undefined],
  ['open', 1, 'open.png'],
  ['u', 0.5, 'o.png'],
  ['i', 0.5, 'open.png'],
] as const)('a mouth with only two pictures shows for "%s" at %s: %s', (shape, openness, picture) => {
  expect(resolveLipSyncShapeAsset(discreteLipSyncShape({ shape, openness }), (wanted) => drawn[wanted])).toBe(picture)
})
