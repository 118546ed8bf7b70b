/*
 * Cleans the camera stagings a project defines and answers questions about who stands where in
 * them. Raw data passes through `normalizeCameraStagings`, which drops what it can't use and keeps
 * ids unique; `resolveCameraStagings` puts a two-person staging in place of an empty result. A
 * cast maps slot ids to character ids, and the lookups at the end join it with a staging's slots.
 * Normalising is repeatable: a second pass returns the same values.
 */
import { clamp, isFiniteNumber, isNonNegative, isPositive, positiveOr } from '@engine/base/numbers'
import { ownValue } from '@engine/base/records'
import type {
  CameraStaging,
  CameraStagingCamera,
  CameraStagingShot,
  CameraStagingSlot,
  CharacterLayoutSettings,
  StagingCast,
} from '@engine/types/performance'
import {
  DEFAULT_POSITION_ID,
  findById,
  formatPosition,
  normalizePositionCoordinate,
  resolveDistancePositions,
  roundLayoutNumber,
} from '../character/layout'
import { distinctBy, presentMembers, readEntries, unlessEmpty } from '../members'
import { optionalBoolean, optionalTrimmed, readJsonText } from '../optional-fields'
import { readList, readOneOf, readRecord, readTrimmed } from '../read'
import { PORTRAIT_REAL_CAMERA_MOTION_VALUES, PORTRAIT_REAL_CAMERA_NARRATION_VALUES } from './style-rule-props'

const DEFAULT_CAMERA_STAGING_ID = 'two-person'
const CAMERA_STAGING_DEPTH_MIN = 0.1
const CAMERA_STAGING_DEPTH_MAX = 100

const DEFAULT_NAMES = { staging: '双人对话', left: '左', right: '右' }
const STAGE_MIDDLE = 50

export function clampDepth(value: unknown): number {
  // Zero, negative numbers and text become 1 before the limits apply, so they don't end at the
  // minimum. Only a small positive depth does: 0.05 gives 0.1, while 0 gives 1, and 250 gives 100.
  const depth = positiveOr(value, 1)
  return roundLayoutNumber(clamp(depth, CAMERA_STAGING_DEPTH_MIN, CAMERA_STAGING_DEPTH_MAX), 3)
}

/** All five numbers or nothing: half a shot would mix with the rule's into a framing that nobody chose. */
function normalizeCameraStagingShot(value: unknown): CameraStagingShot | undefined {
  const { size, framing, headroom, approach, aperture } = readRecord(value)
  // The size must be above zero; framing and headroom may be zero or negative.
  if (!isFiniteNumber(size) || size <= 0 || !isFiniteNumber(framing) || !isFiniteNumber(headroom)) return undefined
  if (!isFiniteNumber(approach) || !isFiniteNumber(aperture)) return undefined
  return { size, framing, headroom, approach, aperture }
}

function normalizeCameraStagingSlot(value: unknown): CameraStagingSlot | undefined {
  const raw = readRecord(value)
  const id = readTrimmed(raw.id)
  // A slot without an id could never be cast. The caller turns the undefined into no entry at all.
  if (!id) return undefined
  return presentMembers({
    id,
    name: readTrimmed(raw.name, id),
    left: normalizePositionCoordinate(raw.left ?? STAGE_MIDDLE),
    top: normalizePositionCoordinate(raw.top ?? STAGE_MIDDLE),
    depth: clampDepth(raw.depth),
    shot: normalizeCameraStagingShot(raw.shot),
  })
}

function normalizeCameraStagingCamera(value: unknown): CameraStagingCamera | undefined {
  const { autoFollow, narration, motion, duration, arc, roll, backgroundDepth } = readRecord(value)
  // Unlike a shot, a camera may be partial: each bad member goes alone, and the whole camera goes
  // when none is left. A duration of 0 is kept, a background depth of 0 isn't.
  return unlessEmpty(
    presentMembers({
      autoFollow: optionalBoolean(autoFollow),
      narration: readOneOf(narration, PORTRAIT_REAL_CAMERA_NARRATION_VALUES, undefined),
      motion: readOneOf(motion, PORTRAIT_REAL_CAMERA_MOTION_VALUES, undefined),
      duration: isNonNegative(duration) ? duration : undefined,
      arc: isFiniteNumber(arc) ? arc : undefined,
      roll: isFiniteNumber(roll) ? roll : undefined,
      backgroundDepth: isPositive(backgroundDepth) ? backgroundDepth : undefined,
    }),
  )
}

export function normalizeCameraStagings(value: unknown): CameraStaging[] | undefined {
  // Undefined means there was no list; a list without usable entries gives an empty one.
  if (!Array.isArray(value)) return undefined
  const stagings = value.map(readRecord).flatMap((raw) => {
    const id = readTrimmed(raw.id)
    if (!id) return []
    const slots = readList(raw.slots).flatMap((slot) => normalizeCameraStagingSlot(slot) ?? [])
    // The first slot with a given id wins. Ids are already trimmed here, so ` a ` and `a` count as
    // the same slot.
    return presentMembers({
      id,
      name: readTrimmed(raw.name, id),
      slots: distinctBy(slots, (slot) => slot.id),
      shot: normalizeCameraStagingShot(raw.shot),
      camera: normalizeCameraStagingCamera(raw.camera),
    })
  })
  // Runs after entries without an id are gone, and keeps the first of each id so that a selection
  // by id has one answer.
  return distinctBy(stagings, ({ id }) => id)
}

/** Two people facing each other, at the height where the layout stands its characters. */
function defaultCameraStagings(layout: CharacterLayoutSettings | undefined, names = DEFAULT_NAMES): CameraStaging[] {
  const positions = resolveDistancePositions(layout)
  // Tried in order: the layout's own default, the engine's default id, the first position. If
  // there is none at all, the height is the middle of the stage.
  const position =
    findById(positions, layout?.defaultPositionId) ?? findById(positions, DEFAULT_POSITION_ID) ?? positions[0]
  const top = normalizePositionCoordinate(position?.top ?? STAGE_MIDDLE)
  // Both stand 20 from the middle, at 30 and 70, and equally deep.
  const slots = [
    { id: 'left', name: names.left, left: 30, top, depth: 1 },
    { id: 'right', name: names.right, left: 70, top, depth: 1 },
  ]
  return [{ id: DEFAULT_CAMERA_STAGING_ID, name: names.staging, slots }]
}

export function resolveCameraStagings(
  performance: { cameraStagings?: unknown } | undefined,
  layout: CharacterLayoutSettings | undefined,
  names = DEFAULT_NAMES,
): CameraStaging[] {
  const authored = normalizeCameraStagings(performance?.cameraStagings)
  // One usable authored staging is enough to keep the default pair out; the two are never mixed.
  // `names` affects the default pair only.
  return authored?.length ? authored : defaultCameraStagings(layout, names)
}

/** Takes a record or its JSON text. */
export function parseStagingCast(value: unknown): StagingCast {
  // An entry whose callback gives undefined is dropped, so blank or non-text characters and empty
  // slot ids don't reach the cast: `{"left":" ann ","back":3}` gives only `left: 'ann'`.
  return readEntries(readJsonText(value), (characterId, slotId) => (slotId ? optionalTrimmed(characterId) : undefined))
}

export function stagingSlotForCharacter(
  staging: CameraStaging | undefined,
  cast: StagingCast | undefined,
  characterId: string | undefined,
): CameraStagingSlot | undefined {
  // The cast runs from slot to character, so the slots are searched in order and the first match
  // wins. Without the test of `characterId`, an undefined id would equal the missing entry of an
  // uncast slot and match it.
  return characterId ? staging?.slots.find(({ id }) => ownValue(cast, id) === characterId) : undefined
}

export function stagingFarthestCastDepth(
  staging: CameraStaging | undefined,
  cast: StagingCast | undefined,
): number | undefined {
  // Empty slots don't count. Only the cast's own entries do, which keeps a slot called
  // `constructor` from appearing to be filled. The depth is clamped again because a staging passed
  // in need not have been normalised.
  const depths = (staging?.slots ?? []).filter(({ id }) => ownValue(cast, id)).map(({ depth }) => clampDepth(depth))
  // `Math.max` of nothing is -Infinity, hence the undefined for a stage without a cast.
  return depths.length > 0 ? Math.max(...depths) : undefined
}

export function stagingSlotPositionValue(slot: CameraStagingSlot): string {
  return formatPosition(slot)
}
