import { deepEqual } from '@engine/base/records'
import { normalizeCameraDistance } from '@engine/content/stage/character-camera'
import type { CharacterShowData } from '@engine/types/character'
import type { StageCharacter, StageCharacterPicture, StageCharacterWriter } from '@engine/types/stage'
import { resolvePortraitAddress } from '../portrait-displays'
import type { CharacterPoseState } from '../pose/pose-request'
import { resolveStageScreenPosition } from '../stage-sync'

type Listing = StageCharacterPicture & { cameraDistance: number; position: string | undefined }

/**
 * Follows the entry that play would keep for a character in the stage snapshot. Of camera-bound characters at one
 * distance, the one whose entry changed last stands in front; a commit writes end states only and cannot tell which.
 */
export class PendingListing {
  /** The turn of the step that last changed the entry; absent while it is as the seek found it. */
  changedAt?: number
  private listing?: Listing

  constructor(
    found?: StageCharacter,
    private picture: StageCharacterPicture = { assetPath: '', expression: '' },
  ) {
    if (!found) return
    const { assetPath, expression, cameraDistance, screenTransform } = found
    this.listing = { assetPath, expression, cameraDistance, position: screenTransform?.position }
  }

  /** Absent while the character is not bound to the camera. */
  get cameraDistance(): number | undefined {
    return this.listing?.cameraDistance
  }

  /** A camera-bound character that is shown at this position again stays where it is. */
  get position(): string | undefined {
    return this.listing?.position
  }

  /** A pose's depth changes the entry where it stands in the list. */
  moveToDepth(depth: number | undefined): void {
    if (this.listing && depth !== undefined) this.listing.cameraDistance = normalizeCameraDistance(depth)
  }

  /** Without a turn the entry keeps its place, as at a change of expression. */
  show(data: CharacterShowData, pose: CharacterPoseState | undefined, turn?: number): void {
    const { listing } = this
    this.picture = { assetPath: resolvePortraitAddress(data) ?? '', expression: data.expression ?? '' }
    if (data.cameraBound ?? listing) {
      const cameraDistance = normalizeCameraDistance(data.cameraDistance ?? listing?.cameraDistance ?? pose?.depth)
      const position = resolveStageScreenPosition(data, pose, listing?.position)
      this.write({ ...this.picture, cameraDistance, position }, turn)
    } else this.write(undefined, turn)
  }

  bind(distance: number | undefined, turn: number): void {
    const cameraDistance = normalizeCameraDistance(distance ?? this.listing?.cameraDistance)
    // The director lists a character anew at another distance, and then without its position.
    if (cameraDistance !== this.cameraDistance)
      this.write({ ...this.picture, position: undefined, cameraDistance }, turn)
  }

  /** What the entry says is restated too: it decides whether the next request counts as a change. */
  bringToFront(writer: StageCharacterWriter, committed: StageCharacter): void {
    const { assetPath, expression, position } = this.listing ?? { ...committed, position: undefined }
    const screenTransform = position ? { position, scale: 1 } : undefined
    writer.showCharacter({ ...committed, assetPath, expression, screenTransform })
    writer.bringToFront(committed.id)
  }

  private write(listing: Listing | undefined, turn: number | undefined): void {
    if (turn !== undefined && !deepEqual(listing, this.listing)) this.changedAt = turn
    this.listing = listing
  }
}
