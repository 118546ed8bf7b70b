import { QEVPoint } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import { finiteOr, lerp, positiveOr } from '@engine/base/numbers'
import {
  normalizeCameraDistance,
  resolveCharacterCameraTransform,
  withoutShake,
} from '@engine/content/stage/character-camera'
import type { CameraTarget, PortraitCameraPatch } from '@engine/types/camera'
import type { StageCharacterFocus } from '@engine/types/stage'
import type { CharacterStage } from '../character-stage'
import type { FocusCameraRequest } from './focus-values'
import type { FocusWriter } from './focus-writer'

const CHARACTERS: readonly CameraTarget[] = ['characters']
const SCENE_AND_CHARACTERS: readonly CameraTarget[] = ['scene', 'characters']

/** All that the camera must know of the character it turns to, so that a seek can answer without a sprite. */
export interface FocusSubject {
  /** Where it comes to stand: its base when it is camera-bound, else its place on screen. */
  x: number
  /** Absent while it is not camera-bound. */
  cameraDistance?: number
}

/** One movement of the portrait camera. What has no `to…` value stays untouched. */
export interface FocusCameraPlan {
  runId: number
  motion: FocusCameraRequest['motion']
  fromOffsetX: number
  toOffsetX: number
  fromZoom: number
  toZoom?: number
  fromDepthBlur: number
  toDepthBlur?: number
  focalDistance?: number
  depthBlurBackground?: boolean
  targets: readonly CameraTarget[]
  /** Take the place of `targets` at the end. */
  restoreTargets?: readonly CameraTarget[]
}

/** Plans the portrait camera's movements, and remembers where it stood before the first focus took it. */
export class FocusCamera {
  private runId = 0
  private base?: { offsetX: number; targets: readonly CameraTarget[] }
  private unfinishedPlan?: FocusCameraPlan
  private readonly patch: PortraitCameraPatch = {}

  constructor(
    private readonly stage: CharacterStage,
    private readonly writer: FocusWriter,
  ) {}

  hasOwnership(): boolean {
    return this.base !== undefined
  }

  isCurrent(plan: FocusCameraPlan): boolean {
    return plan.runId === this.runId
  }

  /** A plan outdates all earlier ones. There is none for a focus without a subject, or with no focus to clear. */
  createPlan(request: FocusCameraRequest, focus: StageCharacterFocus, subject?: FocusSubject) {
    const { base } = this
    switch (request.motion) {
      case 'none':
        return this.plan(request, {})
      case 'clear':
        // The blur gets a target even while it is 0: the plan before may be about to raise it.
        return (
          base &&
          this.plan(request, {
            motion: 'clear',
            toOffsetX: base.offsetX,
            restoreTargets: base.targets,
            toDepthBlur: 0,
          })
        )
      case 'focus':
        return subject && this.stage.metrics.screenWidth > 0 ? this.planFocus(request, focus, subject) : undefined
    }
  }

  /** Does nothing for an outdated plan. `progress` is eased and may pass 1 on the way, hence `isLast`. */
  apply(plan: FocusCameraPlan, progress: number, isLast: boolean): void {
    if (!this.isCurrent(plan)) return
    const at = (from: number, to: number | undefined) => (to === undefined || isLast ? to : lerp(from, to, progress))
    const { patch } = this
    patch.offsetX = at(plan.fromOffsetX, plan.toOffsetX)
    patch.zoom = at(plan.fromZoom, plan.toZoom)
    patch.depthBlurStrength = at(plan.fromDepthBlur, plan.toDepthBlur)
    patch.focalDistance = plan.focalDistance
    patch.depthBlurBackground = plan.depthBlurBackground
    patch.targets = (isLast && plan.restoreTargets) || plan.targets
    if (isLast) this.unfinishedPlan = undefined
    if (isLast && plan.motion === 'clear') this.base = undefined
    this.writer.writeCamera(patch)
  }

  /** Outdates every plan and puts the camera back to its default. */
  release(): void {
    this.runId++
    this.base = this.unfinishedPlan = undefined
    this.stage.director.resetPortraitCamera()
  }

  /** What a plan leaves alone goes on to where the one before was taking it: the whole pan, when it only zooms. */
  private plan({ zoom }: FocusCameraRequest, changes: Partial<FocusCameraPlan>): FocusCameraPlan {
    const { offsetX, zoom: fromZoom, depthBlurStrength, targets } = this.stage.director.getSnapshot().portraitCamera
    const standing = { motion: 'none', toOffsetX: offsetX, targets } as const
    this.unfinishedPlan = {
      ...(this.unfinishedPlan ?? standing),
      runId: ++this.runId,
      fromOffsetX: offsetX,
      fromZoom: positiveOr(fromZoom, 1),
      fromDepthBlur: Math.max(0, finiteOr(depthBlurStrength, 0)),
      ...(zoom !== undefined && { toZoom: zoom }),
      ...changes,
    }
    return this.unfinishedPlan
  }

  private planFocus(request: FocusCameraRequest, focus: StageCharacterFocus, subject: FocusSubject): FocusCameraPlan {
    const { portraitCamera } = this.stage.director.getSnapshot()
    // A pan that is on its way would take the subject out of the frame again.
    const camera = this.stage.getArrivingCamera()
    const { designScale } = this.stage.metrics
    this.base ??= { offsetX: portraitCamera.offsetX, targets: portraitCamera.targets }

    // Offsets are in design units, and move a character by less the farther away it is.
    const distance = normalizeCameraDistance(focus.focusDistance ?? subject.cameraDistance)
    const baseX = this.baseXOf(subject) / designScale
    const mainOffsetX = camera.targets.includes('characters') ? finiteOr(camera.offsetX, 0) : 0
    const restingX = baseX - (this.base.offsetX + mainOffsetX) / distance
    const wantedX = lerp(restingX, this.referenceX(request.centerPosition) / designScale, focus.centerStrength)

    const { depthBlur, depthBlurBackground } = request
    return this.plan(request, {
      motion: 'focus',
      toOffsetX: (baseX - wantedX) * distance - mainOffsetX,
      restoreTargets: undefined,
      targets: request.movesScene ? SCENE_AND_CHARACTERS : CHARACTERS,
      ...(depthBlur !== undefined && { toDepthBlur: depthBlur, focalDistance: distance, depthBlurBackground }),
    })
  }

  /** An unbound subject is read against the end of the running movements, where a skip or a load has the cameras. */
  private baseXOf({ x, cameraDistance }: FocusSubject): number {
    if (cameraDistance !== undefined) return x
    const camera = this.stage.getArrivingCamera()
    const { portraitCamera } = this.stage.director.getSnapshot()
    const plan = this.unfinishedPlan
    const arrived = plan
      ? { ...portraitCamera, offsetX: plan.toOffsetX, targets: plan.restoreTargets ?? plan.targets }
      : portraitCamera
    const { designScale } = this.stage.metrics
    return x - resolveCharacterCameraTransform(withoutShake(camera), 1, undefined, designScale, arrived).offset.x
  }

  private referenceX(position: string | undefined): number {
    const { screenWidth, screenHeight } = this.stage.metrics
    const point = position
      ? unlessFailing(() => new QEVPoint(position).transform(screenWidth, screenHeight))
      : undefined
    return point?.x ?? screenWidth / 2
  }
}
