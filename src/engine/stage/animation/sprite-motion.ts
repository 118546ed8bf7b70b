import { QEVPoint, QEVSize, type Size } from '@engine/base/coordinates'
import { Mover } from '@engine/base/mover'
import { resolveEasing } from '@engine/content/easing'
import { readLooseNumber, readNumeric } from '@engine/content/read'
import type { AnimatedProperties, AnimationFrame, SpriteAnimationOptions } from '@engine/types/animation'
import type { AnimationTarget } from './animation-target'
import {
  ANIMATED_FIELDS,
  type AnimatedField,
  type FieldValues,
  type Keyframe,
  keyframeLength,
  sampleKeyframes,
} from './keyframes'
import { type Motion, normalizeLoop } from './recorded-animations'

interface SpriteMotionContext {
  target: AnimationTarget
  /** The game's size, against which lengths are resolved. */
  screen: Size
  options: SpriteAnimationOptions
  /** A mirrored character stays mirrored, whatever the sign of the scale asked for. */
  preserveFlip: boolean
}

/** One eased step. The anchor is set at once. */
export function createTransitionMotion(to: AnimationFrame, context: SpriteMotionContext): Motion {
  const { target, options } = context
  const named = resolveEasing(to.easing)
  const keyframe: Keyframe = {
    ...linearKeyframe(to, context),
    easingOf: (field) => (field === 'alpha' ? named : (options.easingFunction ?? named)),
  }
  if (to.properties?.anchor) target.sprite.anchor = to.properties.anchor
  return keyframeMotion(target, [keyframe], normalizeLoop(options.loop))
}

/** Linear steps one after another; their own easings and anchors are not used. */
export function createTimelineMotion(
  frames: readonly AnimationFrame[],
  repeats: 'each-frame' | 'whole-sequence',
  context: SpriteMotionContext,
): Motion {
  const loop = normalizeLoop(context.options.loop)
  const [frameLoop, sequenceLoop] = repeats === 'each-frame' ? [loop, 0] : [0, loop]
  const keyframes = frames.map((frame) => ({ ...linearKeyframe(frame, context), loop: frameLoop }))
  return keyframeMotion(context.target, keyframes, sequenceLoop)
}

/** An empty value counts as not given. */
function givenFields(properties: AnimatedProperties = {}): AnimatedField[] {
  return ANIMATED_FIELDS.filter((field) => (properties[field] ?? '') !== '')
}

/** The fields that are given, as numbers. */
function calcSpriteProperties(properties: AnimatedProperties, screen: Size): FieldValues {
  const given = givenFields(properties)
  const pair = (first: 'x' | 'width', second: 'y' | 'height') =>
    `(${[first, second].map((field) => (given.includes(field) ? coordinateText(properties[field]) : 0)).join(',')})`
  const resolved: Record<string, unknown> = {
    ...properties,
    ...new QEVSize(pair('width', 'height')).transform(screen.width, screen.height),
    ...new QEVPoint(pair('x', 'y'), screen).transform(screen.width, screen.height),
  }
  const values: FieldValues = {}
  for (const field of given) {
    const value = readNumeric(resolved[field])
    if (value !== undefined) values[field] = value
  }
  return values
}

/** A computed number close to zero would print with an exponent, which coordinate strings do not allow. */
function coordinateText(value: number | string | undefined): string {
  return typeof value === 'number' ? value.toFixed(10) : String(value)
}

function linearKeyframe(frame: AnimationFrame, { target, screen, preserveFlip }: SpriteMotionContext): Keyframe {
  const to = target.sizesAsScales(calcSpriteProperties(frame.properties ?? {}, screen))
  if (preserveFlip && to.scaleX !== undefined && target.sprite.isHorizontallyFlipped()) to.scaleX = -Math.abs(to.scaleX)
  const linear = resolveEasing('linear')
  return { duration: readLooseNumber(frame.duration, 0, 0), loop: 0, to, easingOf: () => linear }
}

function keyframeMotion(target: AnimationTarget, keyframes: readonly Keyframe[], loop: number): Motion {
  const { sprite } = target
  const fields = ANIMATED_FIELDS.filter((field) => keyframes.some(({ to }) => to[field] !== undefined))
  const mover = new Mover()
  mover.take(sprite, fields)
  mover.isAnimating = true
  const initial: FieldValues = target.read()
  return {
    duration: keyframes.reduce((total, keyframe) => total + keyframeLength(keyframe), 0),
    loop,
    // One that only sets an anchor still takes its time, as the story may be waiting for it, but has nothing to repeat.
    hasTarget: () =>
      target.isOnStage() &&
      (fields.length === 0 ? Number.isFinite(loop) : fields.some((field) => mover.moves(sprite, field))),
    end() {
      mover.isAnimating = false
    },
    render(timeMs) {
      const values = sampleKeyframes(initial, keyframes, timeMs)
      const changes: FieldValues = {}
      for (const field of fields) {
        if (mover.moves(sprite, field)) changes[field] = values[field]
      }
      target.write(changes)
    },
  }
}
