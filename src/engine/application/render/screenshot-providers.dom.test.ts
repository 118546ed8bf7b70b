import { expect, test } from 'vitest'
import {
  SCREENSHOT_CANVAS_PROVIDER_ATTRIBUTE as ATTRIBUTE,
  getScreenshotCanvasProvider,
  registerScreenshotCanvasProvider,
} from './screenshot-providers'

test('a newer provider keeps the id, outlives the older release and restores what stood before both', () => {
  const canvas = document.createElement('canvas')
  canvas.setAttribute(ATTRIBUTE, 'foreign')
  const releaseOlder = registerScreenshotCanvasProvider(canvas, () => undefined)
  const id = canvas.getAttribute(ATTRIBUTE)
  const newer = () => canvas
  const releaseNewer = registerScreenshotCanvasProvider(canvas, newer)

  releaseOlder()
  expect([canvas.getAttribute(ATTRIBUTE), getScreenshotCanvasProvider(canvas)]).toEqual([id, newer])
  releaseNewer()
  expect([canvas.getAttribute(ATTRIBUTE), getScreenshotCanvasProvider(canvas)]).toEqual(['foreign', undefined])
})
