import { isFiniteNumber } from '@engine/base/numbers'
import { normalizeRealCameraShot } from '@engine/content/stage/real-camera-shot'
import type { RealCameraShot, RealCameraShotRequest } from '@engine/types/camera'

/** Without a shot, the full view. */
export type Target = RealCameraShot | undefined

const COMPARED_FIELDS = ['subjectId', 'focusId', 'size', 'framing', 'headroom', 'approach', 'aperture'] as const

/** Shots that differ only in `framingMode` count as the same, and so start no new move. */
export function isSameTarget(a: Target, b: Target): boolean {
  return a && b ? COMPARED_FIELDS.every((field) => a[field] === b[field]) : a === b
}

/** Chooses between the shots of the speaking rules and a manual one, which overrides them while it holds. */
export class ShotChoice {
  private automatic: Target
  private manual?: { target: Target; remainingAutoShots: number }

  get target(): Target {
    return this.manual ? this.manual.target : this.automatic
  }

  get isManual(): boolean {
    return this.manual !== undefined
  }

  /** Returns whether the camera is to aim at `target` anew. */
  request({ source, shot, keep, holdAutoShots }: RealCameraShotRequest): boolean {
    const target = shot && normalizeRealCameraShot(shot)
    if (source === 'manual') {
      this.manual = { target, remainingAutoShots: isFiniteNumber(holdAutoShots) ? Math.floor(holdAutoShots) : Infinity }
      return true
    }
    if (!keep) this.automatic = target
    const { manual } = this
    if (!manual) return !keep
    if (manual.remainingAutoShots-- > 0) return false
    if (keep) this.automatic = manual.target
    return this.release()
  }

  /** Returns whether a manual shot was holding. */
  release(): boolean {
    const wasManual = this.isManual
    this.manual = undefined
    return wasManual
  }

  clear(): void {
    this.manual = undefined
    this.automatic = undefined
  }
}
