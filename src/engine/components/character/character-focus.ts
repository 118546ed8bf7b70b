import type { CharacterFocusData } from '@engine/types/character'

/** What the controller asks of character focus. */
export interface CharacterFocusControl {
  set(data: CharacterFocusData): Promise<void>
  /** Running movements jump to their end; with `keepFollow` the spring follow goes on. */
  completeAnimations(options?: { keepFollow?: boolean }): void
  /** The character is leaving: its animation stops and what is queued for it is dropped. */
  invalidateTarget(id: string): void
  /** Requests in flight lose their camera part. */
  invalidatePendingCameraRequests(): void
  releaseCameraOwnership(): void
  /** Stops everything where it is and resets the portrait camera. */
  cancelAll(): void
  /** Completes what runs and outdates the requests in flight. */
  settleForSeek(): void
}

const doNothing = () => {}

/** A stage on which no character ever has a focus. */
export const NO_CHARACTER_FOCUS: CharacterFocusControl = {
  set: async () => {},
  completeAnimations: doNothing,
  invalidateTarget: doNothing,
  invalidatePendingCameraRequests: doNothing,
  releaseCameraOwnership: doNothing,
  cancelAll: doNothing,
  settleForSeek: doNothing,
}
