/*
 * Draws shafts of light with the library's filter, whose program is patched to add the cone of a
 * spotlight. Camera values reach it by two routes: the library's own properties, and a separate
 * uniform group for the cone. The centre is kept as a share of the frame and becomes pixels in
 * `apply`, where the frame's size is known.
 */
import type { LensEffectEntry } from '@engine/types/lens'
import { type FilterSystem, type RenderSurface, type Texture, UniformGroup } from 'pixi.js'
import { GodrayFilter } from '../../filter/filter-library'
import { CameraUniforms } from './kit/camera-uniforms'
import { aboveZero, chosen, fraction, point, radians, ranged } from './kit/camera-values'
import { type ProgramPatch, patchProgram } from './kit/patch-program'

/** The first that the ready-made filter leaves free. */
const SPOTLIGHT_BIND_GROUP = 2

/**
 * A cone of 60 degrees with a softness of 0.5 is fully lit within 15 degrees of its axis and dark
 * from 30. The least softness keeps the two cosines apart, as `smoothstep` needs.
 */
const SPOTLIGHT_PROGRAM = `
uniform float uSpotlight;
uniform float uSpotlightAngle;
uniform float uConeAngle;
uniform float uConeSoftness;
uniform float uConeReach;

float spotlightMask(vec2 position) {
  vec2 ray = (position - uLight / uDimensions) * vec2(1.0, uAspect);
  float away = length(ray);
  float outer = uConeAngle / 2.0;
  float inner = outer * (1.0 - max(uConeSoftness, 0.001));
  // At the angle 0 the cone points straight down.
  float alignment = dot(ray / max(away, 0.00001), vec2(-sin(uSpotlightAngle), cos(uSpotlightAngle)));
  return smoothstep(cos(outer), cos(inner), alignment) * (1.0 - smoothstep(0.35 * uConeReach, uConeReach, away));
}
`

/** Adds the spotlight, and lets the rays fall only on what the layer has drawn. */
const STAGE_PATCHES: ProgramPatch[] = [
  ['uniform vec3 uRay;', `uniform vec3 uRay;\n${SPOTLIGHT_PROGRAM}`],
  ['* (1.0 - coord.y);', '* (uSpotlight > 0.5 ? spotlightMask(coord) : 1.0 - coord.y);'],
  [
    'finalColor = texture(uTexture, vTextureCoord) + mist;',
    `vec4 source = texture(uTexture, vTextureCoord);
    finalColor = vec4(min(source.rgb + mist.rgb * source.a, source.a), source.a);`,
  ],
]

const SPOTLIGHT_UNIFORMS = new CameraUniforms({
  uSpotlight: chosen('godrayParallel', 'spotlight'),
  uSpotlightAngle: radians('godrayAngle', -360, 360),
  uConeAngle: radians('godrayConeAngle', 5, 180),
  uConeSoftness: fraction('godrayConeSoftness'),
  uConeReach: ranged('godrayDistance', 0.1, 3),
})

class StageGodrayFilter extends GodrayFilter {
  normalizedCenterX = 0.5
  normalizedCenterY = 0
  /**
   * Starts with the default camera's values. Each entry is typed as a single float, so a vector
   * source would not fit here.
   */
  readonly spotlight = new UniformGroup(
    Object.fromEntries(
      Object.entries(SPOTLIGHT_UNIFORMS.create()).map(([name, value]) => [name, { value, type: 'f32' as const }]),
    ),
  )

  constructor() {
    // Without a `center` of its own, every filter would write to the one of the library's defaults.
    super({ alpha: 0, center: { x: 0, y: 0 } })
    // The patches name exact pieces of the library's shader text and must follow it if it changes.
    // The last one limits light to the layer's alpha: a colour of 0.4 at alpha 0.5 with a mist of
    // 0.4 would reach 0.6, and stops at 0.5.
    patchProgram(this, 'stage-godray-alpha-safe', STAGE_PATCHES)
    // Comes before the next line, which needs the bind group that this call makes.
    this.addResource('spotlightUniforms', SPOTLIGHT_BIND_GROUP, 0)
    this.groups[SPOTLIGHT_BIND_GROUP]?.setResource(this.spotlight, 0)
  }

  /**
   * A centre of 0.5 in a frame 1280 wide becomes 640. It is set before the library's `apply`,
   * which reads it.
   */
  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    this.centerX = this.normalizedCenterX * input.frame.width
    this.centerY = this.normalizedCenterY * input.frame.height
    super.apply(system, input, output, clear)
  }
}

const readIntensity = fraction('godrayIntensity')
const readAngle = ranged('godrayAngle', -360, 360)
const readGain = fraction('godrayGain')
const readLacunarity = ranged('godrayLacunarity', 1, 5)
const [readCenterX, readCenterY] = point('godrayCenterX', 'godrayCenterY')

/** Shafts of light: parallel, from one point, or in the cone of a spotlight. */
export const godrayEffect: LensEffectEntry<StageGodrayFilter> = {
  id: 'godray',
  isActive: aboveZero('godrayIntensity'),
  createFilter: () => new StageGodrayFilter(),
  applyParams(filter, camera) {
    filter.alpha = readIntensity(camera)
    filter.angle = readAngle(camera)
    filter.gain = readGain(camera)
    filter.lacunarity = readLacunarity(camera)
    // A spotlight needs rays from a point too, since its cone starts at the same light; the mask
    // then narrows them.
    filter.parallel = camera.godrayParallel !== false && camera.godrayParallel !== 'spotlight'
    filter.normalizedCenterX = readCenterX(camera)
    filter.normalizedCenterY = readCenterY(camera)
    SPOTLIGHT_UNIFORMS.write(filter.spotlight.uniforms, camera)
  },
  animate(filter, { seconds }) {
    filter.time = seconds
  },
  speed: ranged('godraySpeed', -3, 3),
}
