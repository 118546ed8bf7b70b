/*
 * Holds the default placement and animation of floating text and completes a partial animation
 * from them.
 */
import { deepFreeze, dropAbsent } from '@engine/base/records'
import type { FloatingTextAnimation } from '@engine/types/effects'

export const DEFAULT_FLOATING_TEXT_POSITION = '(50%,50%)'
export const DEFAULT_FLOATING_TEXT_ANCHOR = 'center'

export const DEFAULT_FLOATING_TEXT_ANIMATION: Readonly<Required<FloatingTextAnimation>> = deepFreeze({
  duration: 2000,
  infinite: false,
  in: ['fade'],
  inDuration: 300,
  out: ['fade'],
  outDuration: 300,
  slideFrom: 'top',
  slideDistance: 40,
  scaleFrom: 0.8,
  scaleTo: 0.8,
  blurRadius: 8,
})

/** Fills in the defaults. A negative duration makes the text infinite. */
export function resolveFloatingTextAnimation(given: FloatingTextAnimation = {}): Required<FloatingTextAnimation> {
  // Absent members go first, since an explicit undefined would overwrite its default in the
  // spread.
  const animation = { ...DEFAULT_FLOATING_TEXT_ANIMATION, ...dropAbsent(given) }
  // A duration of -1 gives `infinite: true` even beside `infinite: false`, and the -1 itself stays
  // in the result.
  return { ...animation, infinite: animation.infinite || animation.duration < 0 }
}
