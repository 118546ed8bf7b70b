import { FrameAnimation } from '@engine/application/render/frame-animation'
import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { positiveOr } from '@engine/base/numbers'
import { PerformanceClock } from '@engine/base/performance-clock'
import { resolveCameraEasing } from '@engine/content/easing'
import { CAMERA_TWEEN_FIELDS, DEFAULT_CAMERA, isCameraParameterAnimatable } from '@engine/content/stage/camera'
import { sampleShakeOffset, shakeEnvelope } from '@engine/content/stage/shake'
import type {
  CameraField,
  CameraMotionOptions,
  CameraPatch,
  CameraResetOptions,
  CameraShakeOptions,
  CameraState,
  CameraTarget,
} from '@engine/types/camera'
import type { StageCameraWriter } from '@engine/types/stage'
import type { SnapshotBus } from '../snapshot-bus'
import { applyCameraPatch, interpolateCamera } from './camera-state'

function blendedFields(fields: readonly string[] = CAMERA_TWEEN_FIELDS): ReadonlySet<string> {
  return new Set(fields.filter(isCameraParameterAnimatable))
}

/**
 * Writes the snapshot's `camera`. One motion and one shake may run side by side, each keeping the other's fields.
 * Their promises resolve however they end.
 */
export class CameraSubsystem implements StageCameraWriter {
  private clock = new PerformanceClock()
  private unregisterPreviewSource?: () => void
  private motion?: FrameAnimation
  private shaking?: FrameAnimation
  /** Targets set since the running motion began, which its frames must not undo. */
  private laterTargets?: CameraState['targets']

  constructor(private readonly bus: SnapshotBus) {}

  attachClock(clock: PerformanceClock): void {
    this.clock = clock
    this.unregisterPreviewSource?.()
    this.unregisterPreviewSource = registerPerformancePreviewAnimationSource(clock, {
      listPreviewAnimations: () => [this.motion, this.shaking].filter((animation) => animation?.isAlive()),
    })
  }

  getCamera(): CameraState {
    return this.bus.get().camera
  }

  setTargets(targets: readonly CameraTarget[]): void {
    this.laterTargets = [...targets]
    this.bus.publish({ camera: { ...this.getCamera(), targets: this.laterTargets } })
  }

  applyImmediate(patch: CameraPatch, clearFields?: readonly CameraField[]): void {
    this.cancelCurrentAnimation()
    this.bus.publish({ camera: applyCameraPatch(this.getCamera(), patch, clearFields) })
  }

  applyAnimated(patch: CameraPatch, { duration = 0, easing, tweenFields }: CameraMotionOptions): Promise<void> {
    if (tweenFields && !tweenFields.some((field) => field in patch)) {
      this.applyImmediate(patch)
      return Promise.resolve()
    }
    const start = this.getCamera()
    const target = applyCameraPatch(start, patch)
    const curve = resolveCameraEasing(easing)
    const fields = blendedFields(tweenFields)
    const cameraAt = (progress: number) => interpolateCamera(start, target, progress, curve, fields)
    const finished = this.startMotion(Math.max(1, duration), cameraAt, target)
    this.publishMotionFrame(cameraAt(0))
    return finished
  }

  resetToDefault(): void {
    this.cancelAnimations()
    this.bus.publish({ camera: { ...DEFAULT_CAMERA } })
  }

  resetToDefaultAnimated(options: CameraResetOptions): Promise<void> {
    const duration = positiveOr(options.duration, 0)
    if (duration === 0) {
      this.resetToDefault()
      return Promise.resolve()
    }
    const start = this.getCamera()
    const curve = resolveCameraEasing(options.easing)
    const fields = blendedFields()
    const cameraAt = (progress: number) => interpolateCamera(start, DEFAULT_CAMERA, progress, curve, fields)
    const finished = this.startMotion(duration, cameraAt, DEFAULT_CAMERA)
    this.finishCurrentShake()
    return finished
  }

  /** A shake without amplitude, frequency or duration is none, and leaves a running one alone. */
  shake(options: CameraShakeOptions): Promise<void> {
    const { amplitude, frequency, duration, falloff, targets } = options
    if ([amplitude, frequency, duration].some((value) => positiveOr(value, 0) === 0)) return Promise.resolve()

    this.shaking?.cancel()
    const shaking = new FrameAnimation(this.clock, {
      step: (elapsedMs) => {
        const progress = elapsedMs / duration
        if (progress >= 1) {
          this.publishShakeOffset(0, 0)
          return true
        }
        const { x, y } = sampleShakeOffset({
          ...options,
          elapsedMs,
          amplitude: amplitude * shakeEnvelope(progress, falloff),
        })
        this.publishShakeOffset(x, y)
        return false
      },
      settle: () => this.publishShakeOffset(0, 0),
    })
    this.shaking = shaking
    if (targets) this.setTargets(targets)
    return shaking.finished
  }

  cancelCurrentAnimation(): void {
    this.motion?.cancel()
  }

  finishCurrentAnimation(): void {
    this.motion?.settle()
  }

  finishCurrentShake(): void {
    this.shaking?.cancel()
    this.publishShakeOffset(0, 0)
  }

  cancelAnimations(): void {
    this.motion?.cancel()
    this.shaking?.cancel()
  }

  /** Ends on `target` itself, as a replay does: a blend would keep for good the tone or LUT that was only fading. */
  private startMotion(
    durationMs: number,
    cameraAt: (progress: number) => CameraState,
    target: Readonly<CameraState>,
  ): Promise<void> {
    this.cancelCurrentAnimation()
    this.laterTargets = undefined
    this.motion = new FrameAnimation(this.clock, {
      step: (elapsedMs) => {
        const hasEnded = elapsedMs >= durationMs
        this.publishMotionFrame(hasEnded ? { ...target } : cameraAt(elapsedMs / durationMs))
        return hasEnded
      },
      settle: () => this.publishMotionFrame({ ...target }),
    })
    return this.motion.finished
  }

  /** Takes over a fresh record, and puts the offsets and targets of a shake into it. */
  private publishMotionFrame(camera: CameraState): void {
    const current = this.getCamera()
    camera.shakeOffsetX = current.shakeOffsetX
    camera.shakeOffsetY = current.shakeOffsetY
    camera.targets = this.laterTargets ?? camera.targets
    this.bus.publish({ camera })
  }

  private publishShakeOffset(shakeOffsetX: number, shakeOffsetY: number): void {
    this.bus.publish({ camera: { ...this.getCamera(), shakeOffsetX, shakeOffsetY } })
  }
}
