import { readStrictNumber } from '@engine/content/read'
import type { LensEffectEntry } from '@engine/types/lens'
import { ACTIVATION_EPSILON, LensFilter } from '../lens-filter'

const DEFAULT_VIGNETTE_SIZE = 0.7

const FRAGMENT = `
const float FALLOFF = 0.2;

void main() {
  vec4 color = texture(uTexture, vTextureCoord);
  float kept = 1.0 - smoothstep(uSize - FALLOFF, uSize, length(centredPosition()));
  finalColor = vec4(color.rgb * mix(1.0 - uIntensity, 1.0, kept), color.a);
}
`

type VignetteFilter = LensFilter<{ uIntensity: number; uSize: number }>

/** Darkens what lies outside a circle around the middle of the frame. */
export const vignetteEffect: LensEffectEntry<VignetteFilter> = {
  id: 'vignette',
  isActive: (camera) => camera.vignetteIntensity > ACTIVATION_EPSILON,
  createFilter: () =>
    new LensFilter({ name: 'vignette', fragment: FRAGMENT, uniforms: { uIntensity: 0, uSize: DEFAULT_VIGNETTE_SIZE } }),
  applyParams({ uniforms }, camera) {
    uniforms.uIntensity = readStrictNumber(camera.vignetteIntensity, 0, 0, 1)
    uniforms.uSize = readStrictNumber(camera.vignetteSize, DEFAULT_VIGNETTE_SIZE, 0, 1)
  },
}
