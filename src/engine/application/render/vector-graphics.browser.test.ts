import { expect, test } from 'vitest'
import { createSyncRenderer, extractCanvas } from './sync-renderer'

test('a renderer draws vector graphics, also when they were fetched after it was made', async () => {
  const renderer = createSyncRenderer({ width: 8, height: 8, backgroundAlpha: 0 })
  const { Graphics } = await import('./vector-graphics')
  // Too many shapes for the batch of the sprites, so the pipe draws them with a program of its own.
  const shapes = new Graphics()
  for (let row = 0; row < 200; row++) shapes.rect(0, 0, 4, 8)
  const texture = renderer.generateTexture({ target: shapes.fill(0xff0000), resolution: 1 })
  const pixel = extractCanvas(renderer, texture)?.getContext('2d')?.getImageData(2, 4, 1, 1).data
  expect([...(pixel ?? [])]).toEqual([255, 0, 0, 255])
  texture.destroy(true)
  renderer.destroy()
})
