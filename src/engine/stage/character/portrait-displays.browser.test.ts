import { loadImage, paint } from '@engine/testing/probes/pictures'
import { expect, test } from 'vitest'
import { TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI } from './portrait-displays'

test('the picture that stands for a model that failed to load is invisible', async () => {
  const image = await loadImage(TRANSPARENT_DYNAMIC_PORTRAIT_DATA_URI)
  const canvas = paint(1, 1, (pen) => pen.drawImage(image, 0, 0))
  expect(canvas.getContext('2d')?.getImageData(0, 0, 1, 1).data[3]).toBe(0)
})
