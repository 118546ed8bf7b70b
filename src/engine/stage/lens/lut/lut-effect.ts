/*
 * Connects LUT presets and files to the lens filter that grades the picture. Whatever the source,
 * the colours end up as one 512 × 512 grid texture, so a single shader serves them all.
 * `LateTextures` gets a texture at once for a built-in recipe and a promise for a file. The
 * filters made by one effect share these textures, which `dispose` destroys.
 */
import { createLogger } from '@engine/base/log'
import { readStrictNumber } from '@engine/content/read'
import type { LensEffectEntry } from '@engine/types/lens'
import { LateTextures } from '../late-textures'
import { ACTIVATION_EPSILON } from '../lens-filter'
import { TexturedLensFilter } from '../textured-lens-filter'
import { parseCubeLut } from './cube-file'
import { bakeLutTableToGrid, createLutGridTexture, LUT_GRID_IMAGE_SIZE } from './lut-grid'
import { decodeImagePixels, lutTableFromImagePixels } from './lut-image'
import { IDENTITY_LUT_PRESET_ID, presetById } from './lut-presets'
import { bakeLutRecipe } from './lut-recipe'

const log = createLogger('[lutEffect]')

/**
 * Texture filtering blends red and green inside a tile, but neighbouring blue levels may lie far
 * apart, so blue is blended by hand. Blue 0.5 is level 31.5: half of tile 31 (row 3, column 7) and
 * half of tile 32 (row 4, column 0). Grading works on colour without alpha, which is multiplied in
 * again at the end.
 */
const FRAGMENT = `
// Between the centres of the tile's first and last texels, so that no neighbouring tile bleeds in.
vec3 lookUp(float blueLevel, vec2 redGreen) {
  float row = floor(blueLevel / 8.0);
  vec2 tile = vec2(blueLevel - row * 8.0, row);
  return texture(uLUT, (tile * 64.0 + 0.5 + 63.0 * redGreen) / 512.0).rgb;
}

void main() {
  vec4 source = texture(uTexture, vTextureCoord);
  vec3 color = clamp(straightColor(source), 0.0, 1.0);
  float blue = color.b * 63.0;
  vec3 graded = mix(lookUp(floor(blue), color.rg), lookUp(ceil(blue), color.rg), fract(blue));
  finalColor = source.a > 0.0 ? vec4(mix(color, graded, uIntensity * uTextureReady) * source.a, source.a) : source;
}
`

export type AssetReader = (path: string) => Promise<ArrayBuffer>
type LutFilter = TexturedLensFilter<{ uIntensity: number }>

/** Grades the colours by a built-in preset, a ".cube" file or a LUT image. A file has no effect until it is loaded. */
export function createLutEffect(readAsset: AssetReader): LensEffectEntry<LutFilter> {
  const textures = new LateTextures({
    load(preset) {
      const recipe = presetById(preset)
      // Built-in ids are looked up first, so a file whose path equals one is not read.
      if (recipe) return createLutGridTexture(bakeLutRecipe(recipe), preset)
      return loadLutGridPixels(preset, readAsset).then((grid) => createLutGridTexture(grid, preset))
    },
    onFailure: (path, error) => log.warn(`无法读取 LUT「${path}」，画面保持原色`, error),
  })
  return {
    id: 'lut',
    isActive: (camera) => camera.lutIntensity > ACTIVATION_EPSILON && isMeaningfulPreset(camera.lutPreset),
    createFilter: (container) =>
      new TexturedLensFilter({
        name: 'lut',
        fragment: FRAGMENT,
        uniforms: { uIntensity: 0 },
        sampler: 'uLUT',
        textures,
        container,
      }),
    applyParams(filter, camera) {
      // Blank and identity presets ask for no texture; a blank one would otherwise be loaded as a
      // path.
      if (isMeaningfulPreset(camera.lutPreset)) filter.useTexture(camera.lutPreset)
      filter.uniforms.uIntensity = readStrictNumber(camera.lutIntensity, 0, 0, 1)
    },
    whenLoaded: () => textures.whenLoaded(),
    dispose: () => textures.destroy(),
  }
}

function isMeaningfulPreset(preset: unknown): preset is string {
  return typeof preset === 'string' && preset.trim() !== '' && preset !== IDENTITY_LUT_PRESET_ID
}

async function loadLutGridPixels(path: string, readAsset: AssetReader): Promise<Uint8Array> {
  const bytes = await readAsset(path)
  // The extension alone decides, in either case of letters; other paths are decoded as images.
  if (/\.cube$/i.test(path)) return bakeLutTableToGrid(parseCubeLut(new TextDecoder().decode(bytes)))
  const { data, width, height } = await decodeImagePixels(bytes)
  // An image of this size already has the grid's 8 × 8 tiles of 64 levels, so its bytes serve
  // without resampling. Its alpha may differ from 255, but the shader reads only `rgb`.
  if (width === LUT_GRID_IMAGE_SIZE && height === LUT_GRID_IMAGE_SIZE) return new Uint8Array(data.buffer)
  return bakeLutTableToGrid(lutTableFromImagePixels(data, width, height))
}
