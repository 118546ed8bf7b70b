import { CAMERA_CHANNEL_PREFIX, type ClipClaim } from './channels'

/** The parts of the camera that a playing clip must leave alone. */
export interface SuppressedCamera {
  /** Takes a camera field, "shake", or "reset" for the camera reset of a scene cue. */
  has(field: string): boolean
  readonly hasObjectLenses: boolean
}

export const NO_SUPPRESSED_STAGE_CAMERA_FIELDS: SuppressedCamera = { has: () => false, hasObjectLenses: false }

/** Collects what other camera authors have taken from one player. Nothing is given back before the player ends. */
export class CameraSuppression implements SuppressedCamera {
  hasObjectLenses = false
  private hasEveryField = false
  private readonly suppressed = new Set<string>()
  /** Everything of the global camera that the clip writes, under the names that `has` takes. */
  private readonly written: string[]

  constructor({ channels, cameraScope }: ClipClaim) {
    this.written = [...channels]
      .filter((channel) => channel.startsWith(CAMERA_CHANNEL_PREFIX))
      .map((channel) => channel.slice(CAMERA_CHANNEL_PREFIX.length))
      .map((field) => (field === '*' ? 'reset' : field))
    if (cameraScope !== null) this.written.push('targets')
  }

  has(field: string): boolean {
    return this.hasEveryField || this.suppressed.has(field)
  }

  yieldToPatch(fields: ReadonlySet<string>): void {
    this.suppress((field) => field === 'reset' || fields.has(field))
  }

  yieldToReset(): void {
    this.hasObjectLenses = true
    this.hasEveryField = this.written.length > 0
  }

  yieldToPortraitFocus(): void {
    const framesTargets = this.written.includes('targets')
    this.suppress((field) => framesTargets || field === 'reset' || field === 'offsetX' || field === 'zoom')
  }

  yieldToShake(): void {
    this.suppress((field) => field === 'shake')
  }

  private suppress(isTaken: (field: string) => boolean): void {
    for (const field of this.written) {
      if (isTaken(field)) this.suppressed.add(field)
    }
  }
}
