import type { AnimationTarget } from './animation-target'
import { ANIMATED_FIELDS, type AnimatedField } from './keyframes'

/** Smaller differences come from dividing by a scale and multiplying by it again. */
const ROUNDING = 1e-6

/** A running animation or clip, as far as it moves one sprite. */
export interface SpriteMover {
  /** Puts the sprite where the animation will leave it. */
  showEnd(): void
  /** Puts the sprite back where the animation has come to. */
  showNow(): void
  /** Leaves these to others for good. */
  giveUp(fields: Iterable<AnimatedField>): void
}

/** With `atEnd`, the fields jump to where the movers would have left them, else they stay where they stand. */
export function releaseFields(
  movers: readonly SpriteMover[],
  fields: readonly AnimatedField[],
  { atEnd }: { atEnd: boolean },
): void {
  for (const mover of movers) {
    if (atEnd) mover.showEnd()
    mover.giveUp(fields)
    if (atEnd) mover.showNow()
  }
}

/**
 * Makes a change that may measure the sprite or set any part of it, as it is made after a load: with the animations at
 * their end. They give up what it sets, and go on with the rest.
 */
export function changeUnderMovers<Result>(
  movers: readonly SpriteMover[],
  target: AnimationTarget,
  change: () => Result,
): Result {
  for (const mover of movers) mover.showEnd()
  const hadBase = target.hasBase
  const end = target.read()
  try {
    return change()
  } finally {
    const changed = target.read()
    const isSet = (field: AnimatedField) => Math.abs(changed[field] - end[field]) > ROUNDING
    // With the camera's hold on the sprite its coordinates change, and cannot be compared.
    const fields = target.hasBase === hadBase ? ANIMATED_FIELDS.filter(isSet) : ANIMATED_FIELDS
    for (const mover of movers) {
      mover.giveUp(fields)
      mover.showNow()
    }
  }
}
