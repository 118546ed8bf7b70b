import { FrameAnimation } from '@engine/application/render/frame-animation'
import { registerPerformancePreviewAnimationSource } from '@engine/application/render/preview-animations'
import { Mover } from '@engine/base/mover'
import { positiveOr } from '@engine/base/numbers'
import { PerformanceClock } from '@engine/base/performance-clock'
import { resolveCameraEasing } from '@engine/content/easing'
import {
  CAMERA_FIELDS,
  CAMERA_TWEEN_FIELDS,
  copyCameraField,
  DEFAULT_CAMERA,
  definedCameraFields,
  isCameraParameterAnimatable,
} from '@engine/content/stage/camera'
import { sampleShakeOffset, shakeEnvelope } from '@engine/content/stage/shake'
import type {
  CameraAuthor,
  CameraField,
  CameraMotionOptions,
  CameraPatch,
  CameraResetOptions,
  CameraShakeOptions,
  CameraState,
} from '@engine/types/camera'
import type { StageCameraWriter } from '@engine/types/stage'
import type { SnapshotBus } from '../snapshot-bus'
import { applyCameraPatch, interpolateCamera } from './camera-state'

/** All that a reset brings back over time. */
const UNSHAKEN_FIELDS = CAMERA_FIELDS.filter((field) => field !== 'shakeOffsetX' && field !== 'shakeOffsetY')
const SHAKE_FIELDS: readonly CameraField[] = ['shakeOffsetX', 'shakeOffsetY']

function blendedFields(fields: readonly string[] = CAMERA_TWEEN_FIELDS): ReadonlySet<string> {
  return new Set(fields.filter(isCameraParameterAnimatable))
}

function copyFields(fields: Iterable<CameraField>, from: Readonly<CameraState>, to: CameraState): void {
  for (const field of fields) copyCameraField(from, to, field)
}

interface CameraMotion {
  /** Without those that others have taken. */
  listFields(): CameraField[]
  readonly target: Readonly<CameraState>
  readonly owner?: object
  readonly animation: FrameAnimation
}

interface CameraCourse {
  durationMs: number
  cameraAt(progress: number): CameraState
  target: Readonly<CameraState>
  owner?: object
}

/**
 * Writes the snapshot's `camera`. Motions run side by side, and beside one shake: each field follows whoever named it
 * last, so a replay, which applies them one after another, ends on the same camera. Their promises resolve however
 * they end.
 */
export class CameraSubsystem implements StageCameraWriter {
  private clock = new PerformanceClock()
  private unregisterPreviewSource?: () => void
  private motions: CameraMotion[] = []
  private shaking?: FrameAnimation
  private shakeMover?: Mover

  constructor(private readonly bus: SnapshotBus) {}

  attachClock(clock: PerformanceClock): void {
    this.clock = clock
    this.unregisterPreviewSource?.()
    this.unregisterPreviewSource = registerPerformancePreviewAnimationSource(clock, {
      listPreviewAnimations: () =>
        [...this.runningMotions().map(({ animation }) => animation), this.shaking].filter((each) => each?.isAlive()),
    })
  }

  getCamera(): CameraState {
    return this.bus.get().camera
  }

  getArrivingCamera(): CameraState {
    const camera = { ...this.getCamera() }
    for (const { listFields, target } of this.runningMotions()) copyFields(listFields(), target, camera)
    return camera
  }

  /** Leaves out what others have taken from the mover. */
  applyImmediate(patch: CameraPatch, clearFields: readonly CameraField[] = [], mover = new Mover()): void {
    const named = [...definedCameraFields(patch), ...clearFields]
    const fields = this.take(mover, named)
    if (fields.length === 0 && named.length > 0) return
    this.publishFields(fields, applyCameraPatch(this.getCamera(), patch, clearFields))
  }

  applyAnimated(patch: CameraPatch, { duration = 0, easing, tweenFields, owner }: CameraMotionOptions): Promise<void> {
    if (tweenFields && !tweenFields.some((field) => field in patch)) {
      this.applyImmediate(patch)
      return Promise.resolve()
    }
    const start = this.getCamera()
    const target = applyCameraPatch(start, patch)
    const curve = resolveCameraEasing(easing)
    const blended = blendedFields(tweenFields)
    const cameraAt = (progress: number) => interpolateCamera(start, target, progress, curve, blended)
    const fields = definedCameraFields(patch)
    const finished = this.startMotion(fields, { durationMs: Math.max(1, duration), cameraAt, target, owner })
    this.publishFields(fields, cameraAt(0))
    return finished
  }

  resetToDefaultAnimated({ mover, ...options }: CameraResetOptions & CameraAuthor): Promise<void> {
    const duration = positiveOr(options.duration, 0)
    if (duration === 0) {
      this.applyImmediate({}, CAMERA_FIELDS, mover)
      return Promise.resolve()
    }
    const start = this.getCamera()
    const curve = resolveCameraEasing(options.easing)
    const blended = blendedFields()
    const cameraAt = (progress: number) => interpolateCamera(start, DEFAULT_CAMERA, progress, curve, blended)
    const course = { durationMs: duration, cameraAt, target: DEFAULT_CAMERA, owner: options.owner }
    const finished = this.startMotion(UNSHAKEN_FIELDS, course)
    this.finishCurrentShake()
    return finished
  }

  /** A shake without amplitude, frequency or duration is none, and leaves a running one alone. */
  shake({ mover = new Mover(), ...options }: CameraShakeOptions & CameraAuthor): Promise<void> {
    const { amplitude, frequency, duration, falloff, targets } = options
    if ([amplitude, frequency, duration].some((value) => positiveOr(value, 0) === 0)) return Promise.resolve()
    if (this.take(mover, SHAKE_FIELDS).length === 0) return Promise.resolve()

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
    this.shakeMover = mover
    if (targets) this.applyImmediate({ targets: [...targets] })
    return shaking.finished
  }

  finishMotionsOf(owner: object): void {
    for (const motion of this.runningMotions()) if (motion.owner === owner) motion.animation.settle()
  }

  finishCurrentShake(): void {
    this.shaking?.cancel()
    this.publishShakeOffset(0, 0)
  }

  cancelAnimations(): void {
    for (const { animation } of this.motions) animation.cancel()
    this.shaking?.cancel()
  }

  /** Ends on `target` itself, as a replay does: a blend would keep for good the tone or LUT that was only fading. */
  private startMotion(named: readonly CameraField[], { durationMs, cameraAt, target, owner }: CameraCourse) {
    const mover = new Mover()
    this.take(mover, named)
    const listFields = () => named.filter((field) => mover.moves(this, field))
    const animation = new FrameAnimation(this.clock, {
      step: (elapsedMs) => {
        const hasEnded = elapsedMs >= durationMs
        this.publishFields(listFields(), hasEnded ? target : cameraAt(elapsedMs / durationMs))
        return hasEnded
      },
      settle: () => this.publishFields(listFields(), target),
    })
    this.motions = [...this.runningMotions(), { listFields, target, owner, animation }]
    return animation.finished
  }

  /** Returns the fields that the mover gets. Motions and a shake that have nothing else to write are over. */
  private take(mover: Mover, fields: readonly CameraField[]): CameraField[] {
    mover.take(this, fields)
    for (const { listFields, animation } of this.runningMotions()) if (listFields().length === 0) animation.cancel()
    if (!this.shakeMover?.moves(this, 'shakeOffsetX')) this.shaking?.cancel()
    return fields.filter((field) => mover.moves(this, field))
  }

  private runningMotions(): CameraMotion[] {
    return this.motions.filter(({ animation }) => animation.isAlive())
  }

  private publishFields(fields: Iterable<CameraField>, from: Readonly<CameraState>): void {
    const camera = { ...this.getCamera() }
    copyFields(fields, from, camera)
    this.bus.publish({ camera })
  }

  private publishShakeOffset(shakeOffsetX: number, shakeOffsetY: number): void {
    this.bus.publish({ camera: { ...this.getCamera(), shakeOffsetX, shakeOffsetY } })
  }
}
