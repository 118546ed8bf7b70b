/*
 * Reads the loosely typed parts of a scene cue: layers, transition mode and options, display type
 * and anchor. Unusable optional fields are left out instead of being filled in, so a result holds
 * only what was authored, within its bounds. The exceptions are layer ids, particle presets, the
 * transition mode and the point of an anchor, which have fallbacks. Layers go through
 * readSceneLayerLook, which can also be called alone for a layer whose id and picture are handled
 * elsewhere.
 */
import type { Point } from '@engine/base/coordinates'
import {
  SCENE_ANCHORS,
  SCENE_DISPLAY_TYPES,
  SCENE_TRANSITION_DIRECTIONS,
  SCENE_TRANSITION_MODES,
  type SceneAnchor,
  type SceneDisplayType,
  type SceneLayerData,
  type SceneTransitionMode,
  type SceneTransitionOptions,
} from '@engine/types/scene'
import type { SceneCueLayer } from '@engine/types/stage-clip'
import { presentMembers, unlessEmpty, withDistinctIds } from '../members'
import { optionalBoolean, optionalNumber, optionalText, optionalTrimmed } from '../optional-fields'
import { readList, readOneOf, readRecord, readText } from '../read'

export const DEFAULT_SCENE_TRANSITION_DURATION = 500
export const DEFAULT_PARTICLE_PRESET = 'LIGHT_SNOW'

export function normalizeSceneCueLayers(value: unknown): SceneCueLayer[] {
  // flatMap drops an entry without a picture by returning an empty list. The index is still the
  // authored place, so removing a picture from one layer does not rename the unnamed ones after
  // it.
  const layers = readList(value).flatMap((entry, index) => {
    const raw = readRecord(entry)
    const uri = optionalTrimmed(raw.uri)
    return uri ? { id: optionalText(raw.id) ?? `layer-${index}`, uri, ...readSceneLayerLook(raw) } : []
  })
  // Run last, on the finished list, so that authored and fallback ids are compared together: an
  // author may have typed `layer-1` too.
  return withDistinctIds(layers)
}

/** How a layer is placed and lit: all of it but its id and its picture. */
export function readSceneLayerLook(
  raw: Readonly<Partial<Record<keyof SceneLayerData, unknown>>>,
): Omit<SceneLayerData, 'id' | 'uri'> {
  // The `|| undefined` makes a distance of 0 count as unset, so 0 and anything negative leave no
  // key. The other numbers keep their 0, which is why a strength of 0 stays. Members that are
  // undefined are removed here.
  return presentMembers({
    distance: optionalNumber(raw.distance, 0) || undefined,
    ...sceneParticleFields(raw),
    offset: optionalText(raw.offset),
    normal_uri: optionalTrimmed(raw.normal_uri),
    depth_uri: optionalTrimmed(raw.depth_uri),
    normal_strength: optionalNumber(raw.normal_strength, 0, 2),
    depth_strength: optionalNumber(raw.depth_strength, 0, 2),
    invert_depth: optionalBoolean(raw.invert_depth),
    flip_normal_y: optionalBoolean(raw.flip_normal_y),
  })
}

function sceneParticleFields(layer: { kind?: unknown; particle?: unknown }): Pick<SceneLayerData, 'kind' | 'particle'> {
  // Particle data on a layer of another kind is dropped, and with it the kind itself, so `kind` is
  // either 'particle' or missing.
  if (layer.kind !== 'particle') return {}
  const { preset, optionsJson } = readRecord(layer.particle)
  return {
    kind: 'particle',
    particle: { preset: optionalText(preset) ?? DEFAULT_PARTICLE_PRESET, optionsJson: readText(optionsJson) },
  }
}

/**
 * Unlike the readers for display type and anchor, this one gives a usable value even for unknown
 * input.
 */
export function normalizeSceneCueTransitionMode(value: unknown): SceneTransitionMode {
  return readOneOf(value, SCENE_TRANSITION_MODES, 'cover')
}

/**
 * Numbers beyond their range are moved to its edge, not rejected: a blur_strength of 50 becomes
 * 32. The result is undefined when no option is left, so callers need not tell an empty object
 * from a missing one.
 */
export function normalizeSceneCueTransitionOptions(value: unknown): SceneTransitionOptions | undefined {
  const raw = readRecord(value)
  const options = presentMembers<SceneTransitionOptions>({
    direction: readOneOf(raw.direction, SCENE_TRANSITION_DIRECTIONS, undefined),
    strips: optionalWholeNumber(raw.strips, 2, 64),
    rule_uri: optionalTrimmed(raw.rule_uri),
    center_x: optionalNumber(raw.center_x, 0, 1),
    center_y: optionalNumber(raw.center_y, 0, 1),
    edge_softness: optionalNumber(raw.edge_softness, 0, 0.2),
    zoom_scale: optionalNumber(raw.zoom_scale, 1, 2),
    blur_strength: optionalNumber(raw.blur_strength, 0, 32),
    mosaic_size: optionalWholeNumber(raw.mosaic_size, 2, 128),
    glitch_strength: optionalNumber(raw.glitch_strength, 0, 1),
    glitch_color_shift: optionalNumber(raw.glitch_color_shift, 0, 0.08),
    glitch_scanlines: optionalWholeNumber(raw.glitch_scanlines, 4, 64),
    page_perspective: optionalNumber(raw.page_perspective, 0, 1),
    page_shadow: optionalNumber(raw.page_shadow, 0, 1),
  })
  return unlessEmpty(options)
}

/**
 * Rounding after bounding can't leave the range as long as both bounds are whole: with 4 to 64,
 * 63.7 gives 64 and 3.2 gives 4.
 */
function optionalWholeNumber(value: unknown, min: number, max: number): number | undefined {
  const number = optionalNumber(value, min, max)
  return number === undefined ? undefined : Math.round(number)
}

export function normalizeSceneDisplayType(value: unknown): SceneDisplayType | undefined {
  return readOneOf(value, SCENE_DISPLAY_TYPES, undefined)
}

export function normalizeSceneAnchor(value: unknown): SceneAnchor | undefined {
  return readOneOf(value, SCENE_ANCHORS, undefined)
}

/**
 * Fractions of the width and height, with y growing downwards. The Record type makes the compiler
 * demand an entry for each anchor.
 */
const SCENE_ANCHOR_TO_XY: Readonly<Record<SceneAnchor, Point>> = {
  'top-left': { x: 0, y: 0 },
  'top-center': { x: 0.5, y: 0 },
  'top-right': { x: 1, y: 0 },
  'center-left': { x: 0, y: 0.5 },
  center: { x: 0.5, y: 0.5 },
  'center-right': { x: 1, y: 0.5 },
  'bottom-left': { x: 0, y: 1 },
  'bottom-center': { x: 0.5, y: 1 },
  'bottom-right': { x: 1, y: 1 },
}

/**
 * An unknown anchor gives the centre, { x: 0.5, y: 0.5 }. The point is copied so that a caller
 * changing it leaves the table alone.
 */
export function mapSceneAnchor(anchor: unknown): Point {
  return { ...SCENE_ANCHOR_TO_XY[normalizeSceneAnchor(anchor) ?? 'center'] }
}
