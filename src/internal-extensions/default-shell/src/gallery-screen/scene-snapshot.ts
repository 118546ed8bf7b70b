// A scene as a gallery keeps it: its layers and its light, without the ids of the project they came from.
import { optionalTrimmedText } from './texts'
import { isRecord, plainCopy, type StoredRecord } from './unlock-lists'

/**
 * Stands in field by field in `parseSceneLighting`, so one bad number does not cost the scene its
 * other settings.
 */
const DEFAULT_LIGHT = { ambient: 0.35, intensity: 1.2, color: '#ffd6a0', position: [0.7, 0.25, 0.8] } as const

/**
 * Text that is blank, malformed or no string at all gives undefined, so callers need no error
 * handling of their own.
 */
function parseJson(text: unknown): unknown {
  if (typeof text !== 'string' || !text.trim()) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

const clamp = (value: number, min: number, max: number) => Math.min(max, Math.max(min, value))
const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)
const flagOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
/**
 * `Number.isFinite` does not convert, so the text '1' gives undefined, while the number 3 is held
 * to 2.
 */
const strengthOf = (value: unknown) => (Number.isFinite(value) ? clamp(Number(value), 0, 2) : undefined)

/** Reads the JSON of a scene's authored layers. Whatever is no layer with a picture is left out. */
export function parseLayerSnapshots(text: unknown): StoredRecord[] {
  const layers = parseJson(text)
  if (!Array.isArray(layers)) return []
  return layers.filter((layer) => isRecord(layer) && optionalTrimmedText(layer.assetPath)).map(layerSnapshot)
}

/**
 * Fields of the wrong type become undefined here, and `plainCopy` then drops them, so a stored
 * layer has only usable members. `kind` and `particle` are kept for particle layers alone.
 */
function layerSnapshot(layer: StoredRecord): StoredRecord {
  const particle = isRecord(layer.particle) ? layer.particle : {}
  return plainCopy({
    assetPath: layer.assetPath,
    ...(layer.kind === 'particle' && {
      kind: 'particle',
      particle: { preset: textOf(particle.preset) ?? 'LIGHT_SNOW', optionsJson: textOf(particle.optionsJson) ?? '' },
    }),
    distance: typeof layer.distance === 'number' ? layer.distance : undefined,
    offset: textOf(layer.offset),
    name: textOf(layer.name),
    depthMapPath: optionalTrimmedText(layer.depthMapPath),
    normalMapPath: optionalTrimmedText(layer.normalMapPath),
    normalStrength: strengthOf(layer.normalStrength),
    depthStrength: strengthOf(layer.depthStrength),
    invertDepth: flagOf(layer.invertDepth),
    flipNormalY: flagOf(layer.flipNormalY),
  })
}

/**
 * Gives undefined only when the text holds no JSON object. Otherwise each field is filled in, from
 * the text or from the default.
 */
export function parseSceneLighting(text: unknown): StoredRecord | undefined {
  const light = parseJson(text)
  if (!isRecord(light)) return undefined
  const read = (value: unknown, fallback: number, min: number, max: number) => {
    // A missing value becomes NaN and takes the fallback, but null converts to 0 and counts as
    // given. A height of 0 is then raised to 0.05.
    const number = Number(value)
    return clamp(Number.isFinite(number) ? number : fallback, min, max)
  }
  const [x, y, height] = Array.isArray(light.position) ? light.position : []
  return {
    enabled: light.enabled !== false,
    ambient: read(light.ambient, DEFAULT_LIGHT.ambient, 0, 1),
    intensity: read(light.intensity, DEFAULT_LIGHT.intensity, 0, 4),
    color: /^#[0-9a-f]{6}$/i.test(String(light.color)) ? String(light.color).toLowerCase() : DEFAULT_LIGHT.color,
    position: [
      read(x, DEFAULT_LIGHT.position[0], 0, 1),
      read(y, DEFAULT_LIGHT.position[1], 0, 1),
      read(height, DEFAULT_LIGHT.position[2], 0.05, 2),
    ],
  }
}

/** The path of the lowest layer that shows a picture of its own. */
export function pickCoverImage(layers: readonly unknown[]): string {
  // The first match counts as the lowest, so the order of the layers matters. Without a match the
  // result is an empty string.
  const cover = layers.find(
    (layer) => isRecord(layer) && layer.kind !== 'particle' && optionalTrimmedText(layer.assetPath),
  )
  return isRecord(cover) ? String(cover.assetPath) : ''
}
