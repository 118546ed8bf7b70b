import type { CharacterShowData, CharacterShowOptions } from '@engine/types/character'
import type { CharacterPoseState } from '../pose/pose-request'

export interface AddCharacterOptions extends Omit<CharacterShowOptions, 'deferMaterialization'> {
  /** The record's layered portrait is shown as it is, not resolved against what the sprite shows now. */
  differentialStateResolved?: boolean
}

/**
 * What a show did to the character's running placement: "kept" when that is already heading for the record's
 * position, "interrupted" when it was stopped on the way.
 */
export type RunningPlacement = 'kept' | 'interrupted' | 'untouched'

/** One show on its way, with its pose and its portrait settled. */
export interface ShowRequest {
  id: string
  data: CharacterShowData & { uri: string }
  options: AddCharacterOptions
  pose: CharacterPoseState
  /** Resolves when a character that was on stage has reached the pose. */
  poseReached: Promise<void>
  runningPlacement: RunningPlacement
  /** Whether the character gets another position than it had. */
  setsPlace: boolean
  /** For a show that fails: a load finds the character with its former place and size, and not halfway along a glide. */
  giveUp(): void
  /** A newer request for the character has come, or this one was aborted. */
  isStale(): boolean
}
