import type { CameraState } from '@engine/types/camera'
import { aboveZero, fraction, point, radians, ranged } from './kit/camera-values'
import { createOverlayEffect } from './kit/overlay-effect'

const PICTURES: Record<CameraState['inkSplashVariant'], string> = {
  cluster: 'ink-splash',
  burst: 'ink-burst',
  slash: 'ink-slash',
}

/** A picture holds the depth of the ink, whose edge lies at half grey. That edge stays sharp at any scale. */
const FRAGMENT = `
const vec3 INK = vec3(0.035, 0.04, 0.075);

void main() {
  vec2 position = rotate((framePosition() - uCenter) * frameShape(), -uRotation) / uScale;
  vec2 inPicture = position / vec2(uTextureAspect, 1.0) + 0.5;
  float depth = texture(uOverlay, inPicture).r;
  // The ink spreads a little as it comes.
  float edge = mix(0.62, 0.5, uIntensity);
  float softness = 0.05 / max(uScale, 1.0);
  float body = smoothstep(edge - softness, edge + softness, depth);
  float wash = 0.22 * smoothstep(0.7, 1.0, depth) * smoothstep(0.4, 0.8, clouds(position * 7.0 + 30.0));
  float bleed = 0.2 * smoothstep(0.15, 0.5, depth);

  vec3 color = mix(INK, vec3(step(0.0, uTone)), abs(uTone));
  float cover = max(body * (1.0 - wash), bleed) * uIntensity * uTextureReady;
  finalColor = paint(texture(uTexture, vTextureCoord), color, cover);
}
`

/** Ink thrown at the lens. Its tone goes from black at -1 over blue-black to white at 1. */
export function createInkSplashEffect() {
  return createOverlayEffect({
    id: 'inkSplash',
    fragment: FRAGMENT,
    isActive: aboveZero('inkSplashIntensity'),
    picture: (camera) => PICTURES[camera.inkSplashVariant] ?? PICTURES.cluster,
    uniforms: {
      uIntensity: fraction('inkSplashIntensity'),
      uScale: ranged('inkSplashScale', 0.25, 3),
      uRotation: radians('inkSplashRotation'),
      uTone: ranged('inkSplashTone', -1, 1),
      uCenter: point('inkSplashCenterX', 'inkSplashCenterY'),
    },
  })
}
