/*
 * Lights a layer's picture with a single point light, using a normal map, a depth map or both. The
 * constructor writes the light and the strengths into the uniforms once and takes a hold on each
 * map. Before each pass, apply refreshes what can change between frames: the screen size and the
 * matrix that leads from the filter's input to the picture. The shader reads the maps through that
 * matrix but measures the light in screen space, and destroy gives the maps back.
 */
import { retainTextureResidency } from '@engine/application/assets/textures/texture-residency'
import { StageFilter } from '@engine/application/render/stage-filter'
import { readStrictNumber } from '@engine/content/read'
import type { SceneLightingConfig } from '@engine/types/scene'
import { Color, type FilterSystem, Matrix, type RenderSurface, type Sprite, Texture, UniformGroup } from 'pixi.js'

const FRAGMENT_SHADER = `
uniform sampler2D uNormalSampler;
uniform sampler2D uDepthSampler;
uniform mat3 uMapMatrix;
uniform vec2 uScreenSize;
uniform float uHasNormal;
uniform float uHasDepth;
uniform float uNormalStrength;
uniform float uDepthStrength;
uniform float uInvertDepth;
uniform float uFlipNormalY;
uniform float uAmbient;
uniform float uIntensity;
uniform vec3 uLightColor;
uniform vec3 uLightPosition;

const vec3 FLAT = vec3(0.0, 0.0, 1.0);

// Up to a strength of 1 the map is blended in; beyond, its slopes grow steeper.
vec3 normalAt(vec2 position) {
  if (uHasNormal < 0.5) return FLAT;
  vec3 normal = texture(uNormalSampler, position).rgb * 2.0 - 1.0;
  if (uFlipNormalY > 0.5) normal.y = -normal.y;
  normal = mix(FLAT, normal, min(uNormalStrength, 1.0));
  normal.xy *= max(uNormalStrength, 1.0);
  return length(normal) > 0.0001 ? normalize(normal) : FLAT;
}

float depthAt(vec2 position) {
  if (uHasDepth < 0.5) return 0.5;
  float depth = texture(uDepthSampler, position).r;
  return uInvertDepth > 0.5 ? 1.0 - depth : depth;
}

void main() {
  vec2 inPicture = clamp((uMapMatrix * vec3(vTextureCoord, 1.0)).xy, 0.0, 1.0);
  vec2 onScreen = clamp(worldPosition() / uScreenSize, 0.0, 1.0);
  vec3 surface = vec3(onScreen, (depthAt(inPicture) - 0.5) * uDepthStrength);
  vec3 toLight = (uLightPosition - surface) * vec3(uScreenSize.x / uScreenSize.y, 1.0, 1.0);
  float range = max(length(toLight), 0.0001);
  float diffuse = max(dot(normalAt(inPicture), toLight / range), 0.0);
  vec3 light = uAmbient + uLightColor * (uIntensity * diffuse / (1.0 + 1.6 * range * range));

  vec4 color = texture(uTexture, vTextureCoord);
  finalColor = color.a > 0.0 ? vec4(min(color.rgb * light, color.a), color.a) : color;
}
`

interface SceneLayerLightingFilterOptions {
  /** Normalised. */
  lighting: SceneLightingConfig
  /** The layer's picture, over which the maps are stretched. */
  picture: Sprite
  /**
   * Without it the surface counts as flat, facing straight out of the screen.
   */
  normalTexture?: Texture
  /**
   * Without it each point has depth 0.5, which the shader turns into height 0.
   */
  depthTexture?: Texture
  /**
   * At 0.5 the map's normal is mixed halfway with a flat one; at 2 its sideways parts are doubled
   * before it is normalised.
   */
  normalStrength?: number
  /**
   * The height between the darkest and the brightest depth: 0.35 lets the surface run from -0.175
   * to 0.175.
   */
  depthStrength?: number
  invertDepth?: boolean
  /** Default true. */
  flipNormalY?: boolean
}

/**
 * Copies the light's position, so later edits to that array do not reach the filter.
 */
function createUniforms({ lighting, ...options }: SceneLayerLightingFilterOptions) {
  // Flags become 0 or 1, which the shader tests against 0.5.
  const float = (value: number | boolean) => ({ value: Number(value), type: 'f32' as const })
  return new UniformGroup({
    uMapMatrix: { value: new Matrix(), type: 'mat3x3<f32>' },
    uScreenSize: { value: new Float32Array([1, 1]), type: 'vec2<f32>' },
    uHasNormal: float(options.normalTexture !== undefined),
    uHasDepth: float(options.depthTexture !== undefined),
    uNormalStrength: float(readStrictNumber(options.normalStrength, 1, 0, 2)),
    uDepthStrength: float(readStrictNumber(options.depthStrength, 0.35, 0, 2)),
    uInvertDepth: float(options.invertDepth === true),
    uFlipNormalY: float(options.flipNormalY !== false),
    uAmbient: float(lighting.ambient),
    uIntensity: float(lighting.intensity),
    uLightColor: { value: new Color(lighting.color).toRgbArray(), type: 'vec3<f32>' },
    uLightPosition: { value: [...lighting.position], type: 'vec3<f32>' },
  })
}

/** Lights a scene layer with one point light. The light stays put on the screen while the layer moves beneath it. */
export class SceneLayerLightingFilter extends StageFilter {
  private readonly uniforms: ReturnType<typeof createUniforms>['uniforms']
  private readonly picture: Sprite
  /**
   * One function for each map that was given.
   */
  private readonly releaseMaps: (() => void)[]
  private isDisposed = false

  /**
   * White fills the sampler of an absent map so that there is a source to bind. The shader does
   * not read it, since the matching uHasNormal or uHasDepth is 0.
   */
  constructor(options: SceneLayerLightingFilterOptions) {
    const { normalTexture, depthTexture } = options
    const lightingUniforms = createUniforms(options)
    super({
      name: 'scene-layer-lighting',
      fragment: FRAGMENT_SHADER,
      resources: {
        lightingUniforms,
        uNormalSampler: (normalTexture ?? Texture.WHITE).source,
        uDepthSampler: (depthTexture ?? Texture.WHITE).source,
      },
    })
    this.uniforms = lightingUniforms.uniforms
    this.picture = options.picture
    // Comes after super, so a constructor that fails there leaves no hold behind.
    this.releaseMaps = [normalTexture, depthTexture].flatMap((map) => (map ? retainTextureResidency(map) : []))
  }

  override apply(system: FilterSystem, input: Texture, output: RenderSurface, clear: boolean): void {
    // A destroyed filter has given up its maps and draws nothing.
    if (this.isDisposed) return
    // The light's position is in fractions of the screen: on a width of 1920, a fragment at 480
    // lies at 0.25.
    const { width, height } = system.renderer.screen
    // Needed on each pass, because the picture can move or grow while the light stays where it is.
    system.calculateSpriteMatrix(this.uniforms.uMapMatrix, this.picture)
    // The shader divides by both sides, so neither may be 0.
    this.uniforms.uScreenSize[0] = Math.max(1, width)
    this.uniforms.uScreenSize[1] = Math.max(1, height)
    super.apply(system, input, output, clear)
  }

  override destroy(): void {
    // A second call must not release the maps again.
    if (this.isDisposed) return
    this.isDisposed = true
    // Releasing a map may destroy it, and by then the filter must no longer be bound to it.
    this.resources.uNormalSampler = Texture.WHITE.source
    this.resources.uDepthSampler = Texture.WHITE.source
    for (const release of this.releaseMaps) release()
    super.destroy()
  }
}
