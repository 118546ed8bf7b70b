import { createLogger } from '@engine/base/log'
import type { CameraState } from '@engine/types/camera'
import type { LensEffectEntry } from '@engine/types/lens'
import { LateTextures, loadPictureTexture } from '../../late-textures'
import { TexturedLensFilter } from '../../textured-lens-filter'
import { prepareShaderEffect, type ShaderEffect } from './shader-effect'

const log = createLogger('[overlayEffect]')

/** Drawn by scripts/lens-overlays.mjs. Not inlined, so that each is fetched on its first use. */
const OVERLAY_URLS = import.meta.glob<string>('../overlays/*.png', {
  eager: true,
  import: 'default',
  query: '?url&no-inline',
})

interface OverlayEffect extends ShaderEffect {
  /** The name of the picture in `overlays` that the program reads as `uOverlay`. */
  picture(camera: CameraState): string
}

/** A shader effect that lays one of the player's own pictures over the stage. It holds textures: make one an engine. */
export function createOverlayEffect({ picture, ...effect }: OverlayEffect): LensEffectEntry<TexturedLensFilter> {
  const { entry, filterOptions } = prepareShaderEffect(effect)
  const textures = new LateTextures({
    load: (name) => loadPictureTexture(OVERLAY_URLS[`../overlays/${name}.png`] ?? name),
    onFailure: (name, error) => log.warn(`无法读取镜头效果的图片「${name}」`, error),
  })
  return {
    ...entry,
    createFilter: (container) =>
      new TexturedLensFilter({ ...filterOptions(), sampler: 'uOverlay', textures, container }),
    applyParams(filter, camera) {
      filter.useTexture(picture(camera))
      entry.applyParams(filter, camera)
    },
    whenLoaded: () => textures.whenLoaded(),
    dispose: () => textures.destroy(),
  }
}
