import { CAMERA_CHANNEL_PREFIX, type ClipClaim } from './channels'

/** The parts of the camera that a playing clip must leave alone. */
export interface SuppressedCamera {
  /** Takes a camera field, "shake", or "reset" for the camera reset of a scene cue. */
  has(field: string): boolean
  readonly hasObjectLenses: boolean
  /** A camera reset must leave the lenses of single objects alone, the clip's own and others. */
  readonly sparesObjectLenses: boolean
}

export const NO_SUPPRESSED_STAGE_CAMERA_FIELDS: SuppressedCamera = {
  has: () => false,
  hasObjectLenses: false,
  sparesObjectLenses: false,
}

/** Collects what other camera authors have taken from one player. Nothing is given back before the player ends. */
export class CameraSuppression implements SuppressedCamera {
  hasObjectLenses = false
  private areLensesReset = false
  private hasEveryField = false
  private readonly suppressed = new Set<string>()

  constructor(private readonly claim: ClipClaim) {}

  has(field: string): boolean {
    return this.hasEveryField || this.suppressed.has(field)
  }

  get sparesObjectLenses(): boolean {
    return this.hasObjectLenses || this.areLensesReset
  }

  /** For a reset that has taken the lenses already. */
  passLensReset(): void {
    this.areLensesReset = true
  }

  yieldToPatch(fields: Iterable<string>): void {
    for (const field of fields) this.suppressed.add(field)
  }

  yieldToReset(): void {
    this.hasObjectLenses = true
    this.hasEveryField = true
  }

  yieldToPortraitFocus(): void {
    const written = writtenCameraFields(this.claim)
    this.yieldToPatch(written.includes('targets') ? [...written, 'reset'] : ['reset', 'offsetX', 'zoom'])
  }

  yieldToShake(): void {
    this.suppressed.add('shake')
  }

  yieldToClip(claim: ClipClaim): void {
    const fields = writtenCameraFields(claim)
    if (fields.includes('reset')) this.yieldToReset()
    else this.yieldToPatch(fields)
  }
}

/** Everything of the global camera that a clip writes, under the names that `SuppressedCamera.has` takes. */
function writtenCameraFields({ channels, cameraScope }: ClipClaim): string[] {
  const fields = [...channels]
    .filter((channel) => channel.startsWith(CAMERA_CHANNEL_PREFIX))
    .map((channel) => channel.slice(CAMERA_CHANNEL_PREFIX.length))
    .map((field) => (field === '*' ? 'reset' : field))
  return cameraScope === null ? fields : [...fields, 'targets']
}
