/*
 * Resolves a portrait's enter or exit motion into a tween with a duration, easings and two frames.
 * The motion is normalised, an automatic direction is settled, and the preset yields a displaced
 * frame holding just the fields it moves. That frame becomes the start on entering and the end on
 * leaving; anchoring then fills the opposite side from the sprite's resting pose. The function
 * holds no state, and the sprite passed in is taken as the pose at rest.
 */
import type {
  PortraitMotion,
  PortraitMotionLayout,
  PortraitMotionPhase,
  PortraitMotionTiming,
  PortraitRestPose,
  PortraitRevealEffect,
  ResolvedPortraitMotionDirection,
} from '@engine/types/portrait-motion'
import { resolveEasing } from '../easing'
import { presentMembers } from '../members'
import { readOneOf, readStrictNumber } from '../read'
import {
  DEFAULT_DISSOLVE_EDGE_SOFTNESS,
  DEFAULT_DISSOLVE_GRAIN_SIZE,
  DEFAULT_WIPE_EDGE_SOFTNESS,
  defaultFadeEnabledForPreset,
  normalizePortraitMotion,
  PORTRAIT_DISSOLVE_SEED,
} from './motion'
import { anchorPortraitMotionTween } from './motion-anchor'
import { resolveOffscreenPortraitFrame } from './motion-offscreen'

interface PortraitMotionTweenInput {
  phase: PortraitMotionPhase
  motion?: Partial<PortraitMotion>
  sprite: PortraitRestPose
  /** Used when the layout gives none. */
  viewportWidth?: number
  layout?: PortraitMotionLayout
}

/**
 * The input once the motion is normalised and `auto` has been replaced by a real direction, which
 * the displacement helpers need.
 */
interface ResolvedInput extends PortraitMotionTweenInput {
  motion: PortraitMotion
  direction: ResolvedPortraitMotionDirection
}

/**
 * Screen coordinates, with y growing downwards.
 */
const UNIT_STEPS = { left: [-1, 0], right: [1, 0], up: [0, -1], down: [0, 1] } as const

/** The easings of a portrait's enter and exit motions. */
const PORTRAIT_MOTION_EASINGS = ['linear', 'inQuad', 'outQuad', 'inOutQuad', 'outCubic', 'inBack', 'outBack'] as const
type PortraitMotionEasing = (typeof PORTRAIT_MOTION_EASINGS)[number]

interface PortraitMotionFrame extends Partial<PortraitRestPose> {
  /** From 0, hidden, to 1, fully shown. */
  revealProgress?: number
}

interface PortraitMotionTween {
  duration: number
  easing: PortraitMotionEasing
  /** Without it, alpha follows `easing`. */
  channelEasings?: { alpha: PortraitMotionEasing }
  /**
   * When present, anchoring also makes `revealProgress` run between 0 on the displaced side and 1
   * at rest.
   */
  revealEffect?: PortraitRevealEffect
  /** A field absent on both sides is not animated. */
  start: PortraitMotionFrame
  end: PortraitMotionFrame
}

export function resolvePortraitMotionTween(input: PortraitMotionTweenInput): PortraitMotionTween {
  const { phase, sprite } = input
  const motion = normalizePortraitMotion(input.motion, phase)
  const { preset } = motion
  // Returns before anchoring, with empty frames, so no field of the sprite is touched.
  if (preset === 'none') return { duration: 0, easing: 'linear', start: {}, end: {} }

  const direction = motion.direction === 'auto' ? nearerSide(input) : motion.direction
  // The fade preset fades even when `fadeEnabled` is false, since it would otherwise do nothing.
  const fades = preset === 'fade' || (motion.fadeEnabled ?? defaultFadeEnabledForPreset(preset))
  // Entering by `slide` from the left at intensity 1, a sprite resting at x 400 without offscreen
  // distance gets x 316 here, plus alpha 0 if it fades.
  const away = { ...displacedFrame({ ...input, motion, direction }), ...(fades && { alpha: 0 }) }
  const presetEasing = preset === 'pop' || preset === 'drop' ? backEasing(phase) : quadEasing(phase)
  const easings = resolvePortraitMotionTimingEasings(motion.timing, phase, presetEasing)
  // `anchorPortraitMotionTween` fills in the resting side.
  const tween = presentMembers<PortraitMotionTween>({
    duration: motion.durationMs,
    easing: easings.geometry,
    channelEasings: fades && easings.alpha ? { alpha: easings.alpha } : undefined,
    revealEffect: revealEffectOf(motion, direction),
    start: phase === 'enter' ? away : {},
    end: phase === 'enter' ? {} : away,
  })
  // Fields missing from the displaced frame stay out of both sides. Anchoring also sets the
  // duration to 0 when the two frames turn out equal.
  return anchorPortraitMotionTween({ phase, reference: sprite, tween })
}

function nearerSide({ sprite, layout, viewportWidth }: PortraitMotionTweenInput): ResolvedPortraitMotionDirection {
  const width = readStrictNumber(layout?.viewportWidth ?? viewportWidth, 0)
  const place = sprite.x - readStrictNumber(layout?.viewportX, 0)
  // Without a usable width the answer is left. A sprite exactly in the middle counts as right.
  return width <= 0 || place < width / 2 ? 'left' : 'right'
}

/** Where an entering portrait comes from and a leaving one goes to. */
function displacedFrame(input: ResolvedInput): PortraitMotionFrame {
  const { phase, sprite, direction, motion } = input
  const { intensity } = motion
  // Flips the sign between phases, so that a portrait entering from below leaves upwards and keeps
  // moving the same way.
  const belowOnEnter = phase === 'enter' ? 1 : -1
  // Multiplies the resting scale, so a mirrored portrait with a negative scale keeps its sign.
  const scaled = (ratio: number) => ({ scaleX: sprite.scaleX * ratio, scaleY: sprite.scaleY * ratio })
  switch (motion.preset) {
    case 'classic':
      // Goes left in both phases whatever the direction, and three times as far on leaving.
      return { x: sprite.x - (phase === 'enter' ? 50 : 150) * intensity }
    case 'slide':
      return pointTowardsDirection(input, 84 * intensity, 1)
    case 'rise':
      return { y: sprite.y + 44 * intensity }
    case 'pop':
      // The floor stops high intensities from shrinking the portrait further; it is reached at
      // intensity 2.5, where 1 - 0.4 = 0.6.
      return scaled(Math.max(0.6, 1 - 0.16 * intensity))
    case 'swoop': {
      const ratio = Math.max(0.72, 1 - 0.08 * intensity)
      // The ratio is passed along because the distance needed to clear the viewport depends on the
      // size the portrait has there.
      const { x, y } = pointTowardsDirection(input, 112 * intensity, ratio)
      // Sideways swoops also get a vertical arc; for up and down it would merely change the
      // distance.
      const lift = direction === 'left' || direction === 'right' ? belowOnEnter * 30 * intensity : 0
      return { x, y: y + lift, ...scaled(ratio) }
    }
    case 'drop':
      return { y: sprite.y - 64 * intensity }
    case 'zoom':
      return scaled(1 + 0.12 * intensity)
    case 'float':
      // At intensity 1 an entering portrait starts 32 lower at 0.95 of its scale, and a leaving
      // one ends 32 higher at 1.05.
      return { y: sprite.y + belowOnEnter * 32 * intensity, ...scaled(1 - belowOnEnter * 0.05 * intensity) }
    case 'fade':
    case 'wipe':
    case 'dissolve':
    case 'none':
      // These presets do not move the portrait: fade works through alpha, wipe and dissolve
      // through the reveal progress added by anchoring.
      return {}
  }
}

function pointTowardsDirection(
  { motion, sprite, layout, direction }: ResolvedInput,
  distance: number,
  scaleRatio: number,
) {
  const offscreen =
    motion.distanceMode === 'offscreen' &&
    resolveOffscreenPortraitFrame({ sprite, layout, direction, scaleRatioX: scaleRatio, scaleRatioY: scaleRatio })
  const [stepX, stepY] = UNIT_STEPS[direction]
  // Falls back to the fixed distance both when offscreen mode is off and when the layout is too
  // incomplete to tell where the viewport ends.
  return offscreen || { x: sprite.x + stepX * distance, y: sprite.y + stepY * distance }
}

function revealEffectOf(
  { preset, edgeSoftness, grainSize }: PortraitMotion,
  direction: ResolvedPortraitMotionDirection,
): PortraitRevealEffect | undefined {
  // An explicit softness of 0 is kept, as `??` replaces only null and undefined.
  if (preset === 'wipe') return { kind: 'wipe', direction, edgeSoftness: edgeSoftness ?? DEFAULT_WIPE_EDGE_SOFTNESS }
  if (preset !== 'dissolve') return undefined
  return {
    kind: 'dissolve',
    edgeSoftness: edgeSoftness ?? DEFAULT_DISSOLVE_EDGE_SOFTNESS,
    grainSize: grainSize ?? DEFAULT_DISSOLVE_GRAIN_SIZE,
    seed: PORTRAIT_DISSOLVE_SEED,
  }
}

/** An overshooting curve would push alpha out of its range, so alpha then gets a curve of its own. */
function resolvePortraitMotionTimingEasings(
  timing: PortraitMotionTiming | undefined,
  phase: PortraitMotionPhase,
  presetEasing: PortraitMotionEasing,
): { geometry: PortraitMotionEasing; alpha?: PortraitMotionEasing } {
  const byTiming = {
    preset: presetEasing,
    smooth: 'inOutQuad',
    snappy: 'outCubic',
    linear: 'linear',
    bounce: backEasing(phase),
  } as const
  const geometry = byTiming[timing ?? 'preset']
  // `outBack` overshoots past its end and `inBack` first dips below its start. The matching
  // quadratic curve keeps alpha between its two values while speeding up or slowing down at the
  // same end.
  if (geometry === 'outBack') return { geometry, alpha: 'outQuad' }
  return geometry === 'inBack' ? { geometry, alpha: 'inQuad' } : { geometry }
}

function quadEasing(phase: PortraitMotionPhase): PortraitMotionEasing {
  // Entering slows down into the resting pose, and leaving gathers speed away from it.
  return phase === 'enter' ? 'outQuad' : 'inQuad'
}

function backEasing(phase: PortraitMotionPhase): PortraitMotionEasing {
  return phase === 'enter' ? 'outBack' : 'inBack'
}

/** A name outside the portrait motions' own list is linear. */
export function evaluatePortraitMotionEasing(name: string | undefined, progress: number): number {
  // The name is checked against the list before it is looked up, so other easings that
  // `resolveEasing` may know are not reachable from here.
  return resolveEasing(readOneOf(name, PORTRAIT_MOTION_EASINGS, 'linear'))(progress)
}
