/*
 * Works out where a character stands and how large it is from a layout's distances, positions and
 * default ids. Authored distances are used when there are some, else three built-in ones are
 * filled with the layout's positions. Lookups fall back step by step, so that a missing layout or
 * an unknown id still gives a coordinate string and a scale. The camera functions turn such a
 * scale into a depth relative to one reference distance.
 */
import { clamp, isFiniteNumber, positiveOr } from '@engine/base/numbers'
import { deepFreeze } from '@engine/base/records'
import type { CharacterRecord } from '@engine/types/character-record'
import type {
  CharacterDistancePreset,
  CharacterLayoutSettings,
  CharacterPositionPreset,
} from '@engine/types/performance'
import { readNumeric, readText, recordsOf } from '../read'

type Layout = CharacterLayoutSettings | undefined

export const DEFAULT_POSITION_ID = 'center'
export const DEFAULT_CHARACTER_DISTANCE_ID = 'middle'
const DEFAULT_DISTANCE_SCALE = 1
const NEUTRAL_POSITION = '(center,center)'
const POSITION_COORDINATE_MIN = -400
const POSITION_COORDINATE_MAX = 400

/**
 * Distances whose id starts with this are left out when the camera reference is chosen, but a
 * placement can still name them.
 */
const INTERNAL_DISTANCE_PREFIX = '__'
const NEAREST_LAYOUT_DEPTH = 0.1
const FARTHEST_LAYOUT_DEPTH = 10

/**
 * Frozen because resolvePositions hands out this very array and not a copy.
 */
const DEFAULT_POSITIONS: readonly CharacterPositionPreset[] = deepFreeze([
  { id: 'left', name: '左', left: 25, top: 50 },
  { id: 'center-left', name: '中左', left: 37, top: 50 },
  { id: 'center', name: '中', left: 50, top: 50 },
  { id: 'center-right', name: '中右', left: 63, top: 50 },
  { id: 'right', name: '右', left: 75, top: 50 },
])

const DEFAULT_CHARACTER_DISTANCES = deepFreeze([
  { id: 'far', name: '远', scale: 0.72 },
  { id: 'middle', name: '中', scale: 1 },
  { id: 'near', name: '近', scale: 1.38 },
] as const)

export function roundLayoutNumber(value: number, decimals = 4): number {
  // Adding zero turns -0, which a save cannot hold, into 0.
  return Math.round(value * 10 ** decimals) / 10 ** decimals + 0
}

/**
 * Text is not parsed here, unlike in formatPosition: '12' gives 0. Numbers are limited first and
 * then rounded to one decimal, so 512 gives 400 and 33.333 gives 33.3.
 */
export function normalizePositionCoordinate(value: unknown): number {
  if (!isFiniteNumber(value)) return 0
  return roundLayoutNumber(clamp(value, POSITION_COORDINATE_MIN, POSITION_COORDINATE_MAX), 1)
}

export function normalizeDistanceScale(value: unknown): number {
  return positiveOr(value, DEFAULT_DISTANCE_SCALE)
}

export function resolveCharacterLayoutSettings(
  character: Pick<CharacterRecord, 'portraitLayout'> | undefined,
  globalSettings: Layout,
): Layout {
  // The character's layout replaces the project's as a whole. Even an empty record hides the
  // project's settings, since no fields are merged.
  return character?.portraitLayout ?? globalSettings
}

function resolvePositions(positions?: readonly CharacterPositionPreset[]): readonly CharacterPositionPreset[] {
  const authored = recordsOf(positions)
  return authored.length > 0 ? authored : DEFAULT_POSITIONS
}

/**
 * The result holds at least one distance, which resolveCharacterDistance relies on for its last
 * fallback. The layout's own `positions` matter only when it has no distances, because authored
 * distances carry theirs.
 */
export function resolveCharacterDistances(layout: Layout): [CharacterDistancePreset, ...CharacterDistancePreset[]] {
  const [first, ...others] = recordsOf(layout?.distancePresets)
  if (first) return [first, ...others]
  // Each distance gets its own copies, so that changing a position in one leaves the others and
  // the frozen defaults alone.
  const withPositions = (distance: Omit<CharacterDistancePreset, 'positions'>) => ({
    ...distance,
    positions: resolvePositions(layout?.positions).map((position) => ({ ...position })),
  })
  const [far, middle, near] = DEFAULT_CHARACTER_DISTANCES
  return [withPositions(far), withPositions(middle), withPositions(near)]
}

export function findById<Entry extends { id: string }>(entries: readonly Entry[], id: string | undefined) {
  return id ? entries.find((entry) => entry.id === id) : undefined
}

/**
 * The layout's default is used only when no id is given. An id that is given but unknown goes on
 * to 'middle', then to the first distance.
 */
function resolveCharacterDistance(layout: Layout, distanceId?: string): CharacterDistancePreset {
  const distances = resolveCharacterDistances(layout)
  return (
    findById(distances, distanceId || layout?.defaultDistanceId) ??
    findById(distances, DEFAULT_CHARACTER_DISTANCE_ID) ??
    distances[0]
  )
}

export function resolveDistancePositions(layout: Layout, distanceId?: string): readonly CharacterPositionPreset[] {
  return recordsOf(resolveCharacterDistance(layout, distanceId).positions)
}

function resolvePositionId(layout: Layout, positionId?: string): string {
  return positionId || layout?.defaultPositionId || DEFAULT_POSITION_ID
}

/** A point in percent of the stage as a coordinate string, such as "(25%,50%)". Every digit is kept. */
export function formatPosition({ left, top }: { left: number; top: number }): string {
  // The values are read as unknown because a damaged record may hold text or nothing at all; what
  // cannot be read as a number becomes 0.
  const percent = (value: unknown) => clamp(readNumeric(value) ?? 0, POSITION_COORDINATE_MIN, POSITION_COORDINATE_MAX)
  return `(${percent(left)}%,${percent(top)}%)`
}

function getPositionValue(positionId?: string, positions = DEFAULT_POSITIONS): string {
  const position = findById(positions, positionId)
  // An unknown position gives the neutral point, not the first position in the list.
  return position ? formatPosition(position) : NEUTRAL_POSITION
}

export function getDistancePositionValue(layout: Layout, distanceId?: string, positionId?: string): string {
  return getPositionValue(resolvePositionId(layout, positionId), resolveDistancePositions(layout, distanceId))
}

export function resolvePlacementScale(layout: Layout, distanceId?: string, positionId?: string): number {
  const distance = resolveCharacterDistance(layout, distanceId)
  const position = findById(recordsOf(distance.positions), resolvePositionId(layout, positionId))
  // A position's scale replaces that of its distance and is not multiplied with it: 1.2 within a
  // distance of 1.5 gives 1.2.
  return normalizeDistanceScale(position?.scale ?? distance.scale)
}

/** The scale at which a character stands at depth 1 before the real camera. */
export function resolveRealCameraReferenceScale(layout: Layout): number {
  const distances = resolveCharacterDistances(layout).filter(
    ({ id }) => !readText(id).startsWith(INTERNAL_DISTANCE_PREFIX),
  )
  // The logarithm makes half and double size equally far from 1, whereas plain differences of 0.5
  // and 1 would favour the smaller.
  const offUnit = ({ scale }: CharacterDistancePreset) => Math.abs(Math.log(normalizeDistanceScale(scale)))
  // Sorting in place is harmless to the layout, as the filter above has made a new array. If that
  // left nothing, the reference is undefined and its scale becomes 1.
  const reference =
    findById(distances, layout?.defaultDistanceId) ??
    findById(distances, DEFAULT_CHARACTER_DISTANCE_ID) ??
    distances.sort((a, b) => offUnit(a) - offUnit(b))[0]
  return normalizeDistanceScale(reference?.scale)
}

export function realCameraDepthForScale(layout: Layout, scale: unknown): number {
  // Depth falls as scale grows: with a reference of 1, a scale of 2 stands at depth 0.5.
  // Normalizing the divisor keeps zero out of it.
  const depth = resolveRealCameraReferenceScale(layout) / normalizeDistanceScale(scale)
  return clamp(depth, NEAREST_LAYOUT_DEPTH, FARTHEST_LAYOUT_DEPTH)
}
