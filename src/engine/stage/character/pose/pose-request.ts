import { normalizeCharacterPosePatch } from '@engine/content/character/pose-patch'
import { presentMembers } from '@engine/content/members'
import type { CharacterPosePatch, CharacterShowData, CharacterSizeSpec } from '@engine/types/character'

export interface CharacterPoseState extends CharacterPosePatch {
  /** The position string of the last preset placement. */
  presetPosition?: string
  sizeSpec?: CharacterSizeSpec
}

export interface CharacterPoseRequest {
  /** Absent for a character that was not on stage. */
  previous?: CharacterPoseState
  state: CharacterPoseState
  /** The show record to apply in place of the one given. */
  data: CharacterShowData
  patch?: CharacterPosePatch
}

export function hasCharacterCustomPosition(pose: CharacterPosePatch | undefined): boolean {
  return pose?.x !== undefined || pose?.y !== undefined
}

export function hasExplicitSize({ heightRatio, size, displayType }: CharacterSizeSpec): boolean {
  return typeof heightRatio === 'number' || Boolean(size) || Boolean(displayType)
}

/** An expression may bring a size of its own. In a custom place the size that the last show gave holds instead. */
export function resolveExpressionSize(
  pose: CharacterPoseState | undefined,
  expression: CharacterSizeSpec,
): CharacterSizeSpec {
  const { size, heightRatio } = (hasCharacterCustomPosition(pose) && pose?.sizeSpec) || expression
  return { size, heightRatio }
}

/** Settles between a record's preset position and the pose the character has reached. Play and seek both ask here. */
export function resolveCharacterPoseRequest(
  previous: CharacterPoseState | undefined,
  request: CharacterShowData,
  exists: boolean,
): CharacterPoseRequest {
  const patch = normalizeCharacterPosePatch(request.pose)
  const base = exists ? previous : undefined
  const state: CharacterPoseState = { ...base }
  const { placementOrigin: _origin, pose: _pose, ...record } = request
  const yields =
    Boolean(request.position) && ((exists && hasCharacterCustomPosition(patch)) || keepsPlace(base, request))
  const data: CharacterShowData = yields ? withoutPlacement(record) : record
  if (data.position) {
    state.presetPosition = data.position
    delete state.x
    delete state.y
  }

  const isTouched = yields || request.pose !== undefined
  const { size, heightRatio, displayType } = data
  if (hasExplicitSize(data)) state.sizeSpec = presentMembers({ size, heightRatio, displayType })
  else if (isTouched) Object.assign(data, base?.sizeSpec)
  Object.assign(state, patch)
  if (isTouched) data.pose = patch ?? {}
  if (state.flipX !== undefined) data.flipX = state.flipX

  // On stage, the depth channel moves the character; the record's own distance would undo that.
  if (exists && state.depth !== undefined) delete data.cameraDistance
  else if (patch?.depth !== undefined) data.cameraDistance = patch.depth
  return { previous: base, state, data, patch }
}

/** All that a show whose picture cannot be loaded leaves behind: a character on stage takes its pose before that. */
export function keepReachedPose(
  previous: CharacterPoseState | undefined,
  patch: CharacterPosePatch | undefined,
): CharacterPoseState {
  return { ...previous, ...withoutFlip(patch) }
}

/** The mirroring comes with the picture. */
export function withoutFlip({ flipX: _flip, ...channels }: CharacterPosePatch = {}): CharacterPosePatch {
  return channels
}

/** A later preset position ends the earlier custom one. */
export function mergeCharacterPosePatches(
  earlier: CharacterPosePatch | undefined,
  later: CharacterPosePatch | undefined,
  laterSetsPosition: boolean,
): CharacterPosePatch | undefined {
  if (!earlier) return later
  const { x: _x, y: _y, ...unplaced } = earlier
  return { ...(laterSetsPosition ? unplaced : earlier), ...later }
}

/** A position that the author did not choose anew leaves a posed character where it is. */
function keepsPlace(base: CharacterPoseState | undefined, { placementOrigin, position }: CharacterShowData): boolean {
  if (!hasCharacterCustomPosition(base)) return false
  return placementOrigin === 'default' || (placementOrigin === 'carried' && position === base?.presetPosition)
}

function withoutPlacement(data: CharacterShowData): CharacterShowData {
  const { position: _position, anchor: _anchor, size: _size, heightRatio: _ratio, displayType: _type, ...rest } = data
  return rest
}
