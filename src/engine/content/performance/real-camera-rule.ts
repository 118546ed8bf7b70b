import { clamp } from '@engine/base/numbers'
import type { OPRealCameraData } from '@engine/types/camera'
import type { BlockProps } from '@engine/types/chapter'
import type { CameraStaging, PerformanceProps } from '@engine/types/performance'
import type { RealCameraRule } from '@engine/types/speaking-rule'
import { presentMembers, unlessEmpty } from '../members'
import { optionalTrimmed } from '../optional-fields'
import { readBooleanProp, readNumeric, readOneOf, readTrimmed } from '../read'
import {
  REAL_CAMERA_BACKGROUND_DEPTH_LIMITS,
  REAL_CAMERA_MOTION_ARC_LIMIT,
  REAL_CAMERA_MOTION_DURATION_MAX,
  REAL_CAMERA_MOTION_ROLL_LIMIT,
} from '../stage/real-camera-limits'
import { normalizeRealCameraShot } from '../stage/real-camera-shot'
import { ruleReader } from './rule-reader'
import { PORTRAIT_REAL_CAMERA_MOTION_VALUES, PORTRAIT_REAL_CAMERA_NARRATION_VALUES } from './style-rule-props'

const MS_PER_SECOND = 1000

function withinLimits({ shot, motion, backgroundDepth, ...rule }: RealCameraRule): RealCameraRule {
  const { min, max } = REAL_CAMERA_BACKGROUND_DEPTH_LIMITS
  return {
    ...rule,
    shot: normalizeRealCameraShot(shot),
    motion: {
      mode: motion.mode,
      duration: clamp(motion.duration, 0, REAL_CAMERA_MOTION_DURATION_MAX),
      arc: clamp(motion.arc, -REAL_CAMERA_MOTION_ARC_LIMIT, REAL_CAMERA_MOTION_ARC_LIMIT),
      roll: clamp(motion.roll, -REAL_CAMERA_MOTION_ROLL_LIMIT, REAL_CAMERA_MOTION_ROLL_LIMIT),
    },
    backgroundDepth: clamp(backgroundDepth, min, max),
  }
}

export function readRealCameraRule(props?: Readonly<PerformanceProps>): RealCameraRule {
  const { flag, number, choice } = ruleReader(props)
  return withinLimits({
    autoFollow: flag('focusMotionRealAutoFollow'),
    narration: choice('focusMotionRealNarration', PORTRAIT_REAL_CAMERA_NARRATION_VALUES),
    shot: {
      size: number('focusMotionRealSize'),
      framing: number('focusMotionRealFraming'),
      headroom: number('focusMotionRealHeadroom'),
      approach: number('focusMotionRealApproach'),
      aperture: number('focusMotionRealAperture'),
    },
    motion: {
      mode: choice('focusMotionRealMotion', PORTRAIT_REAL_CAMERA_MOTION_VALUES),
      duration: number('focusMotionRealDuration') / MS_PER_SECOND,
      arc: number('focusMotionRealArc'),
      roll: number('focusMotionRealRoll'),
    },
    backgroundDepth: number('focusMotionRealBackgroundDepth'),
  })
}

/** The rule with whatever the staging sets for itself. */
export function applyStagingCamera(rule: RealCameraRule, staging: CameraStaging | undefined): RealCameraRule {
  if (!staging) return rule
  const { camera = {} } = staging
  return withinLimits({
    autoFollow: camera.autoFollow ?? rule.autoFollow,
    narration: camera.narration ?? rule.narration,
    shot: staging.shot ?? rule.shot,
    motion: {
      mode: camera.motion ?? rule.motion.mode,
      duration: camera.duration === undefined ? rule.motion.duration : camera.duration / MS_PER_SECOND,
      arc: camera.arc ?? rule.motion.arc,
      roll: camera.roll ?? rule.motion.roll,
    },
    backgroundDepth: camera.backgroundDepth ?? rule.backgroundDepth,
  })
}

/** The manual shot that a camera block asks for. `inline`: the block is a cue inside a dialogue line. */
export function readRealCameraShotBlock(props: Readonly<BlockProps>, inline: boolean): OPRealCameraData | undefined {
  if (!readBooleanProp(props.realShot)) return undefined
  const subjectId = readTrimmed(props.realShotSubject)
  const durationMs = readNumeric(props.realShotDuration)
  const motion = presentMembers({
    mode: readOneOf(readTrimmed(props.realShotMotion), PORTRAIT_REAL_CAMERA_MOTION_VALUES, undefined),
    duration: durationMs === undefined ? undefined : Math.max(0, durationMs) / MS_PER_SECOND,
  })
  const shot = presentMembers({
    subjectId,
    size: readNumeric(props.realShotSize),
    framing: readNumeric(props.realShotFraming),
    headroom: readNumeric(props.realShotHeadroom),
    approach: readNumeric(props.realShotApproach),
    focusId: optionalTrimmed(props.realShotFocus),
    aperture: readNumeric(props.realShotAperture),
  })
  // To last one line, a block's shot must outlast that line's automatic shot; an inline cue comes after it.
  const autoShotsOfOneLine = inline ? 0 : 1
  return {
    shot: presentMembers({
      source: 'manual',
      shot: subjectId ? shot : undefined,
      motion: unlessEmpty(motion),
      holdAutoShots: readTrimmed(props.realShotHold) === 'line' ? autoShotsOfOneLine : undefined,
    }),
  }
}
