/*
 * Checks the vignette's reach and strength on single pixels.
 */
import { createLensStage } from '@engine/testing/rigs/lens-stage'
import { pixelAt } from '@engine/testing/rigs/test-stage'
import { expect, test } from 'vitest'
import { vignetteEffect } from './vignette'

test('the vignette darkens outside a circle, whatever the shape of the frame, and leaves empty parts empty', () => {
  const { scene, characters, show } = createLensStage(vignetteEffect)
  show({ vignetteIntensity: 0.5, vignetteSize: 0.45 })
  const greyAt = (x: number, y: number) => pixelAt(scene, x, y)[0]
  // Both side points lie 43 pixels from the middle, just beyond 0.45 * 90 = 40.5, so half the grey
  // of 100 is left in either direction.
  expect([greyAt(80, 45), greyAt(80 + 43, 45), greyAt(80, 45 + 43), greyAt(0, 0)]).toEqual([100, 50, 50, 50])
  expect(pixelAt(characters, 0, 0)).toEqual([0, 0, 0, 0])
})
