/*
 * Turns untrusted data into frozen portrait mesh animations and splits these into the layers that
 * sampling works on. A layer's outline is read first, since the topology built from it gives the
 * point count that limits pins and sets the length of each keyframe. The first mesh must be valid
 * or the whole animation is refused; a bad additional mesh is just left out. Two weak maps keep
 * results by object identity, which relies on normalised animations never changing.
 */
import { clamp, isFiniteNumber } from '@engine/base/numbers'
import { deepFreeze, isRecord, type UnknownRecord } from '@engine/base/records'
import type {
  PortraitMeshAnimation,
  PortraitMeshFalloffDirection,
  PortraitMeshKeyframe,
  PortraitMeshLayer,
  PortraitMeshShape,
  PortraitPoint,
  PortraitRect,
} from '@engine/types/portrait'
import { presentMembers, readEntries, unlessEmpty } from '../../members'
import { readList, readRecord, readStrictNumber, readText, readTrimmed } from '../../read'
import { readPortraitSize } from '../size'
import { EPSILON, turnAt, wrapDegrees } from './geometry'
import { validatePortraitMeshPolygon } from './polygon'
import { portraitMeshTopology } from './topology'

const MAX_PORTRAIT_MESH_LAYERS = 32
const MAX_PORTRAIT_MESH_FALLOFF_DIRECTIONS = 24
const MAX_KEYFRAMES = 500
const PRESET_BASELINE = /^sha256:[0-9a-f]{64}$/

/** Normalised animations are frozen, so reading one again gives the same object and all that was prepared for it. */
const normalizedAnimations = new WeakMap<object, PortraitMeshAnimation>()
const layersOfAnimation = new WeakMap<PortraitMeshAnimation, readonly PortraitMeshLayer[]>()

export function normalizePortraitMeshAnimation(raw: unknown): PortraitMeshAnimation | undefined {
  if (!isRecord(raw)) return undefined
  // Keys of this map are finished animations, not raw input, so a raw record that is edited and
  // passed in again is read afresh.
  const known = normalizedAnimations.get(raw)
  if (known) return known
  const first = normalizePortraitMeshLayer(raw)
  if (!first) return undefined
  // The list is cut before reading, so an invalid entry still uses up a place. The first mesh's
  // size is spread last and therefore wins over the entry's own. Meshes nested inside an entry are
  // ignored, because the layer reader does not look at them.
  const additional = readList(raw.additionalMeshes)
    .slice(0, MAX_PORTRAIT_MESH_LAYERS - 1)
    .flatMap(
      (mesh) => normalizePortraitMeshLayer({ ...readRecord(mesh), width: first.width, height: first.height }) ?? [],
    )
  const animation = deepFreeze(presentMembers({ ...first, additionalMeshes: unlessEmpty(additional) }))
  normalizedAnimations.set(animation, animation)
  return animation
}

export function normalizePortraitPartMeshes(raw: unknown): Record<string, PortraitMeshAnimation> | undefined {
  return unlessEmpty(readEntries(raw, normalizePortraitMeshAnimation))
}

function normalizePortraitMeshLayer(raw: unknown): PortraitMeshLayer | undefined {
  if (!isRecord(raw) || raw.version !== 1) return undefined
  const outline = {
    ...readPortraitSize(raw),
    columns: readWholeNumber(raw.columns, 4, 2, 12),
    rows: readWholeNumber(raw.rows, 5, 2, 12),
    rect: readMeshRect(readRecord(raw.rect)),
    shape: normalizePortraitMeshShape(raw.shape),
  }
  // Pins and keyframe offsets refer to points by index, so both depend on this count: a 4 by 5
  // grid has 20 points and accepts pins 0 to 19.
  const pointCount = portraitMeshTopology(outline).points.length
  const pinned = [...new Set(readList(raw.pinned))]
    .filter(isFiniteNumber)
    .filter((index) => Number.isInteger(index) && index >= 0 && index < pointCount)
  // Read ahead of the result because each falloff direction without a range of its own falls back
  // to this value.
  const falloff = readFalloff(raw.falloff, 0.15)
  const durationMs = readStrictNumber(raw.durationMs, 2400, 100, 600_000)
  return presentMembers<PortraitMeshLayer>({
    version: 1,
    enabled: raw.enabled !== false,
    id: readTrimmed(raw.id) ? readText(raw.id).slice(0, 128) : undefined,
    name: readTrimmed(raw.name).slice(0, 120) || undefined,
    ...outline,
    rotation: readRotation(raw.rotation),
    falloff,
    falloffDirections: unlessEmpty(readFalloffDirections(raw.falloffDirections, falloff)),
    softness: readStrictNumber(raw.softness, 1, 0.25, 4),
    strength: readStrictNumber(raw.strength, 1, 0, 3),
    pinned,
    durationMs,
    loop: raw.loop !== false,
    keyframes: readKeyframes(raw.keyframes, durationMs, pointCount, new Set(pinned)),
    presetBaseline: PRESET_BASELINE.exec(readText(raw.presetBaseline))?.[0],
  })
}

function normalizePortraitMeshShape(value: unknown): PortraitMeshShape | undefined {
  const { type, points, sides, detail: rawDetail } = readRecord(value)
  const detail = readWholeNumber(rawDetail, 3, 1, 6)
  if (type === 'circle' || type === 'ellipse') return { type, detail }
  if (type === 'polygon') return { type, sides: readWholeNumber(sides, 6, 3, 24), detail }
  // Returning undefined here makes the mesh a plain grid. Validation has to come before the corner
  // filter, since an outline that doubles back also has points with no turn, and dropping them
  // would hide the fault.
  if (type !== 'custom' || !validatePortraitMeshPolygon(points)) return undefined
  // Points on a straight run are dropped: of (0,0), (0.5,0), (1,0) the middle one goes. This
  // changes the number of mesh points, so offsets are counted against the reduced outline.
  const corners = points.filter((_, index) => Math.abs(turnAt(points, index)) > EPSILON)
  return { type, points: corners.map(({ x, y }) => ({ x, y })), detail }
}

/** The first mesh and the additional ones, as the same objects on every call. */
export function getPortraitMeshLayers(animation: PortraitMeshAnimation | undefined): readonly PortraitMeshLayer[] {
  if (!animation) return []
  // The destructuring below makes new layer objects, so without this lookup callers that compare
  // or cache by layer identity would see a change on each call.
  const known = layersOfAnimation.get(animation)
  if (known) return known
  const meshes: PortraitMeshAnimation[] = [animation, ...(animation.additionalMeshes ?? [])]
  const layers = meshes
    .slice(0, MAX_PORTRAIT_MESH_LAYERS)
    .filter((mesh) => mesh.version === 1)
    .map(({ additionalMeshes: _, ...layer }) => layer)
  layersOfAnimation.set(animation, layers)
  return layers
}

export function hasEnabledPortraitMesh(animation: PortraitMeshAnimation | undefined): boolean {
  return getPortraitMeshLayers(animation).some((layer) => layer.enabled)
}

function readWholeNumber(value: unknown, fallback: number, min: number, max: number): number {
  // Rounding comes before clamping: 2.5 columns become 3, and 40 become 12.
  return clamp(Math.round(readStrictNumber(value, fallback)), min, max)
}

function readFalloff(value: unknown, fallback: number): number {
  return readStrictNumber(value, fallback, 0.01, 2)
}

/**
 * The rectangle may reach beyond the picture, but its sides stay at 0.01 or more; the topology
 * divides by them for circles.
 */
function readMeshRect(raw: Readonly<UnknownRecord>): PortraitRect {
  return {
    x: readStrictNumber(raw.x, 0.2, -1, 2),
    y: readStrictNumber(raw.y, 0.12, -1, 2),
    width: readStrictNumber(raw.width, 0.6, 0.01, 3),
    height: readStrictNumber(raw.height, 0.68, 0.01, 3),
  }
}

function readRotation(value: unknown): number | undefined {
  const given = readStrictNumber(value, 0)
  // Angles beyond half a turn are wrapped, so 4 becomes about -2.28. Those within range skip the
  // trigonometry, whose rounding could otherwise alter a value each time it is read.
  const rotation = Math.abs(given) > Math.PI ? Math.atan2(Math.sin(given), Math.cos(given)) : given
  return Math.abs(rotation) > 1e-12 ? rotation : undefined
}

function readFalloffDirections(value: unknown, falloff: number): PortraitMeshFalloffDirection[] {
  return readList(value)
    .slice(0, MAX_PORTRAIT_MESH_FALLOFF_DIRECTIONS)
    .filter(isRecord)
    .map((raw) => ({
      angle: wrapDegrees(readStrictNumber(raw.angle, 0)),
      range: readFalloff(raw.range, falloff),
      spread: readStrictNumber(raw.spread, 45, 5, 180),
    }))
}

function readKeyframes(
  value: unknown,
  durationMs: number,
  pointCount: number,
  pinned: ReadonlySet<number>,
): PortraitMeshKeyframe[] {
  // The result has `pointCount` entries whatever was given: surplus offsets are ignored, and
  // missing or pinned ones become zero.
  const readOffsets = (given: readonly unknown[]): PortraitPoint[] =>
    Array.from({ length: pointCount }, (_, index) => {
      const { x, y } = readRecord(pinned.has(index) ? undefined : given[index])
      return { x: readStrictNumber(x, 0, -2, 2), y: readStrictNumber(y, 0, -2, 2) }
    })

  // Times are clamped before they serve as keys, and a later keyframe replaces an earlier one at
  // the same time. Sampling divides by the gap between neighbouring keyframes, so two must not
  // share a time.
  const byTime = new Map<number, PortraitMeshKeyframe>()
  for (const raw of readList(value).slice(0, MAX_KEYFRAMES).map(readRecord)) {
    if (!Array.isArray(raw.points)) continue
    const timeMs = readStrictNumber(raw.timeMs, 0, 0, durationMs)
    byTime.set(timeMs, {
      timeMs,
      easing: raw.easing === 'linear' ? 'linear' : 'smooth',
      points: readOffsets(raw.points),
    })
  }
  // A layer thus has at least one keyframe, here a still one that leaves the mesh undeformed.
  if (byTime.size === 0) return [{ timeMs: 0, easing: 'smooth', points: readOffsets([]) }]
  return [...byTime.values()].sort((a, b) => a.timeMs - b.timeMs)
}
