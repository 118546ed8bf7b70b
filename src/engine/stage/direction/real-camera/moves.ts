import { followOmegaForDuration } from '@engine/base/follow-channel'
import { clamp } from '@engine/base/numbers'
import { applyCameraEasing } from '@engine/content/easing'
import type { RealCameraMotion, RealCameraPose } from '@engine/types/camera'
import { DEG_TO_RAD } from 'pixi.js'
import { type CoveredScreen, keepCovered } from './coverage'
import { interpolatePose } from './pose'
import { PoseChannels } from './pose-channels'
import {
  applyRealCameraArc,
  measureRealCameraSwing,
  realCameraArcPushFade,
  realCameraFollowSwingLevel,
  realCameraSwingBell,
} from './swing'

/** A frame that comes later than this moves the camera no further, so a hitch is no jump. */
const MAX_MOTION_STEP_SECONDS = 1 / 30
/** How soon a camera that has arrived catches up with a subject that moves. */
const TRACKING_SECONDS = 0.35
const FOCUS_PULL_RATIO = 0.4
const FOCUS_PULL_SECONDS = { min: 0.3, max: 1.2 }
const TILT_SETTLE_SECONDS = 0.25
const FOLLOW_SWING_SMOOTH_SECONDS = 0.08
export const TILT_EPSILON = 0.00001

/** What the camera shows. The tilt is in radians. */
export interface Picture {
  pose: RealCameraPose
  tilt: number
}

interface MoveStart extends Picture {
  /** The depth of the subject that the camera leaves. */
  depth: number
}

interface MoveFrame {
  /** Where the shot wants the camera in this frame; it changes while the subject moves. */
  solved: RealCameraPose
  subjectDepth: number
  screen: CoveredScreen
  nowMs: number
  dtSeconds: number
}

interface MoveResult extends Picture {
  /** The picture stays as it is until the solved pose changes. */
  hasArrived: boolean
  /** The move that takes over from the next frame on. */
  next?: Move
}

export interface Move {
  advance(frame: MoveFrame): MoveResult
}

/** Stays locked to the solved pose. */
export const CUT: Move = { advance: ({ solved }) => ({ pose: solved, tilt: 0, hasArrived: true }) }

export function startMove(motion: RealCameraMotion, start: MoveStart, replaced?: Move): Move {
  if (motion.mode === 'smooth') return new SmoothMove(motion, start)
  return new FollowMove(motion, start, replaced instanceof FollowMove ? replaced : undefined)
}

export function isSmoothMove(move: Move | undefined): boolean {
  return move instanceof SmoothMove
}

function realCameraFocusPullSeconds(durationSeconds: number): number {
  return clamp(durationSeconds * FOCUS_PULL_RATIO, FOCUS_PULL_SECONDS.min, FOCUS_PULL_SECONDS.max)
}

function zeroIfTiny(value: number): number {
  return Math.abs(value) <= TILT_EPSILON ? 0 : value
}

/** An eased move of a fixed length, timed from its first frame. */
class SmoothMove implements Move {
  private startedAtMs?: number
  /** Measured once, or a subject that moves would make arc and roll flutter. */
  private swing?: { level: number; depth: number; arcFade: number }

  constructor(
    private readonly motion: RealCameraMotion,
    private readonly start: MoveStart,
  ) {}

  advance(frame: MoveFrame): MoveResult {
    const { solved, screen } = frame
    const { duration, easing, arc, roll } = this.motion
    const elapsedSeconds = this.elapsedSeconds(frame)
    if (elapsedSeconds >= duration) return this.finish(solved)

    const framing = applyCameraEasing(elapsedSeconds / duration, easing)
    const focus = applyCameraEasing(elapsedSeconds / Math.min(duration, realCameraFocusPullSeconds(duration)), easing)
    const pose = keepCovered(interpolatePose(this.start.pose, solved, { framing, focus }), screen)
    this.swing ??= this.measureSwing(frame)
    const { depth, arcFade } = this.swing
    const level = this.swing.level * realCameraSwingBell(framing)
    return {
      pose: applyRealCameraArc(pose, { amount: arc * Math.abs(level) * arcFade, depth }, screen),
      tilt: this.start.tilt * (1 - framing) + roll * DEG_TO_RAD * level,
      hasArrived: false,
    }
  }

  private elapsedSeconds({ nowMs, dtSeconds }: MoveFrame): number {
    const hitchMs = Math.max(0, dtSeconds - MAX_MOTION_STEP_SECONDS) * 1000
    this.startedAtMs = this.startedAtMs === undefined ? nowMs : this.startedAtMs + hitchMs
    return (nowMs - this.startedAtMs) / 1000
  }

  private measureSwing({ solved, subjectDepth, screen }: MoveFrame) {
    const swing = { from: this.start.pose, to: solved, depth: Math.max(this.start.depth, subjectDepth) }
    return { level: measureRealCameraSwing(swing, screen), depth: swing.depth, arcFade: realCameraArcPushFade(swing) }
  }

  private finish(pose: RealCameraPose): MoveResult {
    const tracking = { ...this.motion, duration: TRACKING_SECONDS, arc: 0, roll: 0 }
    return { pose, tilt: 0, hasArrived: true, next: new FollowMove(tracking, { pose, tilt: 0, depth: 1 }) }
  }
}

/** A damped move. It takes over the speed of the follow that it replaces. */
class FollowMove implements Move {
  private readonly channels: PoseChannels
  /** The last pose before the arc was added; the channels never see the arc. */
  private clean: RealCameraPose
  private swingLevel: number
  private tilt: number
  private arcFade?: number

  constructor(
    private readonly motion: RealCameraMotion,
    private readonly start: MoveStart,
    replaced?: FollowMove,
  ) {
    this.channels = replaced?.channels ?? new PoseChannels(start.pose)
    this.clean = replaced?.clean ?? start.pose
    this.swingLevel = replaced?.swingLevel ?? 0
    this.tilt = start.tilt
  }

  advance({ solved, subjectDepth, screen, dtSeconds }: MoveFrame): MoveResult {
    const { duration, arc, roll } = this.motion
    const stepSeconds = Math.min(dtSeconds, MAX_MOTION_STEP_SECONDS)
    const omega = followOmegaForDuration(duration * 1000)
    const focusOmega = Math.max(omega, followOmegaForDuration(realCameraFocusPullSeconds(duration) * 1000))
    const previous = this.clean
    this.channels.aimAt(solved, solved.focus ?? previous.focus ?? 1)
    const isSettled = this.channels.step({ omega, focusOmega, stepSeconds })
    this.clean = isSettled ? solved : this.channels.toPose(solved.focus)

    const depth = Math.max(this.start.depth, subjectDepth)
    this.arcFade ??= realCameraArcPushFade({ from: this.start.pose, to: solved, depth })
    if (arc === 0 && roll === 0) this.straighten(stepSeconds)
    else {
      const swing = { from: previous, to: this.clean, depth }
      this.leanInto(realCameraFollowSwingLevel(swing, screen, stepSeconds, omega), stepSeconds)
    }
    const pose = isSettled ? solved : keepCovered(this.clean, screen)
    return {
      pose: applyRealCameraArc(pose, { amount: arc * Math.abs(this.swingLevel) * this.arcFade, depth }, screen),
      tilt: this.tilt,
      hasArrived: isSettled && this.tilt === 0 && this.swingLevel === 0,
    }
  }

  private straighten(stepSeconds: number): void {
    this.swingLevel = 0
    this.tilt = zeroIfTiny(this.tilt * Math.exp(-stepSeconds / TILT_SETTLE_SECONDS))
  }

  private leanInto(level: number, stepSeconds: number): void {
    const share = 1 - Math.exp(-stepSeconds / FOLLOW_SWING_SMOOTH_SECONDS)
    this.swingLevel = zeroIfTiny(this.swingLevel + (level - this.swingLevel) * share)
    this.tilt = zeroIfTiny(this.tilt + (this.motion.roll * DEG_TO_RAD * this.swingLevel - this.tilt) * share)
  }
}
