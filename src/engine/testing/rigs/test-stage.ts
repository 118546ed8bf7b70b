/*
 * Draws with the real scene and character layers in a browser, and reads single pixels back from
 * them. The rig builds a test engine, gives both layers an offscreen canvas, and removes its host
 * element through the same teardown hook as the engine.
 */
import { QEVCharacterLayer } from '@engine/application/render/plain-layers'
import { createPresentationHold } from '@engine/application/render/presentation-hold'
import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { createOffscreenCanvas } from '@engine/application/render/webgl-context-manager'
import { DEFAULT_GRAPHICS_RENDERING_SETTINGS } from '@engine/content/display/graphics'
import type { RenderLayerApi } from '@engine/types/render'
import { onTestFinished } from 'vitest'
import { createTestEngine, type TestEngineOptions } from '../test-engine'

/** For browser tests: the test engine with real Scene and NormalCharacter layers on small canvases. */
export function createTestStage({ parts, config, onFinished = onTestFinished, ...options }: TestEngineOptions = {}) {
  const testEngine = createTestEngine({
    ...options,
    onFinished,
    config: {
      width: 160,
      height: 90,
      graphicsRendering: { ...DEFAULT_GRAPHICS_RENDERING_SETTINGS, mode: 'fixed' },
      ...config,
    },
    parts: {
      presentationHold: createPresentationHold,
      NormalCharacter: (engine) => new QEVCharacterLayer(engine),
      Scene: (engine) => new QEVSceneLayer(engine),
      ...parts,
    },
  })
  const host = document.body.appendChild(document.createElement('div'))
  onFinished(() => host.remove())
  const scene = testEngine.engine.getRenderLayer('Scene')
  const characters = testEngine.engine.getRenderLayer('NormalCharacter')
  // `initLayer` gives each layer a canvas of its own.
  for (const layer of [scene, characters]) layer.initLayer(createOffscreenCanvas(host))
  return { ...testEngine, host, scene, characters }
}

/** Red, green, blue and alpha at a point of the layer's last picture. */
export function pixelAt(layer: RenderLayerApi, x: number, y: number): number[] {
  const view = layer.view()
  // A layer without a view, or one whose capture gives nothing, ends in the error below instead of
  // a made-up colour.
  const context = view && layer.captureScreenshotCanvas(view)?.getContext('2d')
  if (!context) throw new Error('The layer has no picture.')
  // The four numbers run from 0 to 255; opaque red is [255, 0, 0, 255].
  return [...context.getImageData(x, y, 1, 1).data]
}
