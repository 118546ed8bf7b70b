/*
 * Lays tinted smoke over the frame, with a still picture as its density and noise that moves with
 * time to bend it. The camera's style and variant choose the picture, and the same two fields also
 * set the shader's switches for side, softness and darkness. Picture and switches therefore have
 * to agree.
 */
import type { CameraState } from '@engine/types/camera'
import { aboveZero, chosen, fraction, ranged } from './kit/camera-values'
import { createOverlayEffect } from './kit/overlay-effect'

/**
 * The names of the pictures by style and variant. The left and right ones must thin out towards
 * the far side, because the shader repeats their last column there instead of mirroring them.
 */
const PICTURES: Record<CameraState['smokeOverlayStyle'], Record<CameraState['smokeOverlayVariant'], string>> = {
  warm: { full: 'smoke-full', left: 'smoke-left', right: 'smoke-right' },
  // The program softens this style, so "full" needs no picture of its own.
  soft: { full: 'smoke-full', left: 'smoke-left-soft', right: 'smoke-right-soft' },
  dark: { full: 'smoke-full-dark', left: 'smoke-left-dark', right: 'smoke-right-dark' },
}

/** A picture holds the density of the smoke. */
const FRAGMENT = `
// The picture is mirrored beyond its edges, except on the side where a plume has thinned out to nothing.
float densityAt(vec2 position) {
  if (uLeft > 0.5) position.x = min(position.x, 1.0);
  if (uRight > 0.5) position.x = max(position.x, 0.0);
  return texture(uOverlay, 1.0 - abs(1.0 - mod(position, 2.0))).r;
}

void main() {
  vec2 anchor = vec2(0.5 + 0.5 * (uRight - uLeft), 0.5);
  vec2 pictureShape = vec2(uTextureAspect, 1.0);
  vec2 coverSize = pictureShape * max(frameShape().x / uTextureAspect, frameShape().y);
  vec2 position = anchor + (framePosition() - anchor) * frameShape() / (coverSize * uScale);
  vec2 draught = position * pictureShape * 2.6 + vec2(20.0, uTime * 1.6);
  position += 0.11 * (vec2(hills(draught), hills(draught + 13.0)) - 0.5) / pictureShape;

  float density = densityAt(position);
  if (uSoft > 0.5) {
    vec2 reach = 0.014 / pictureShape;
    density += densityAt(position + reach) + densityAt(position - reach);
    density += densityAt(position + vec2(reach.x, -reach.y)) + densityAt(position - vec2(reach.x, -reach.y));
    density *= 0.17;
  }
  // Light comes from above, so a billow is darker on its underside.
  float relief = (densityAt(position) - densityAt(position - vec2(0.008, 0.025))) * (1.0 - 0.7 * uSoft);

  vec3 tint = mix(mix(vec3(1.0, 0.9, 0.78), vec3(0.97, 0.99, 1.04), uSoft), vec3(0.17, 0.165, 0.18), uDark);
  vec3 color = clamp(tint * (0.5 + 0.5 * uTone) * (1.0 + relief * (0.5 + 2.5 * uDark)), 0.0, 1.0);
  finalColor = paint(texture(uTexture, vTextureCoord), color, density * uIntensity * uTextureReady);
}
`

/** Smoke that curls over the whole stage or in from one side. Its tone goes from black at -1 to its lightest at 1. */
export function createSmokeOverlayEffect() {
  // The shader scales the picture to cover the frame. For a frame shape of (1.6, 1) and a square
  // picture the cover size is 1.6 by 1.6, so at scale 1 the full width and 0.625 of the height are
  // seen. The anchor is x = 0 for left, 1 for right and 0.5 for full, so a plume stays at its side
  // while its scale changes. The soft style adds up five samples and multiplies by 0.17, so full
  // density ends at 0.85.
  return createOverlayEffect({
    id: 'smokeOverlay',
    fragment: FRAGMENT,
    isActive: aboveZero('smokeOverlayIntensity'),
    // A style or variant that is not in the table falls back to the full warm picture.
    picture: (camera) => PICTURES[camera.smokeOverlayStyle]?.[camera.smokeOverlayVariant] ?? PICTURES.warm.full,
    animated: true,
    speed: ranged('smokeOverlaySpeed', -3, 3),
    uniforms: {
      uIntensity: fraction('smokeOverlayIntensity'),
      uScale: ranged('smokeOverlayScale', 0.5, 3),
      uTone: ranged('smokeOverlayTone', -1, 1),
      uLeft: chosen('smokeOverlayVariant', 'left'),
      uRight: chosen('smokeOverlayVariant', 'right'),
      uSoft: chosen('smokeOverlayStyle', 'soft'),
      uDark: chosen('smokeOverlayStyle', 'dark'),
    },
  })
}
