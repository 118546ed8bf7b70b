import { QEVPoint } from '@engine/base/coordinates'
import { unlessFailing } from '@engine/base/errors'
import { finiteOr, lerp, positiveOr } from '@engine/base/numbers'
import {
  normalizeCameraDistance,
  resolveCharacterCameraTransform,
  withoutShake,
} from '@engine/content/stage/character-camera'
import type { CameraTarget, PortraitCameraPatch, PortraitCameraState } from '@engine/types/camera'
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

type FocusCameraBase = Pick<PortraitCameraState, 'offsetX' | 'targets'>

/** Where a request sends the portrait camera. What has no value stays untouched. */
export interface FocusCameraPlan {
  offsetX: number
  zoom?: number
  depthBlur?: number
  focalDistance?: number
  depthBlurBackground?: boolean
  targets: readonly CameraTarget[]
  /** Take the place of `targets` on arrival. */
  restoreTargets?: readonly CameraTarget[]
  /** Where the next clear takes the camera back to. Absent unless a focus has the camera. */
  base?: FocusCameraBase
}

/** The movement that carries out a plan, from where the camera stood when it began. */
export interface FocusCameraMove {
  plan: FocusCameraPlan
  fromOffsetX: number
  fromZoom: number
  fromDepthBlur: number
  /** What the camera was doing until then. */
  replaced?: FocusCameraPlan
}

/**
 * Plans the portrait camera's movements at the moment of their requests. One that has to wait, for an entry, thus goes
 * where a load has the camera, whatever moves in the meantime.
 */
export class FocusCamera {
  /** Where the camera will be when all requests are carried out. Absent once it is there. */
  private latest?: FocusCameraPlan
  /** Of the running movement. */
  private current?: FocusCameraPlan
  /** Of the last plan that was carried out. */
  private arrivedBase?: FocusCameraBase
  private readonly patch: PortraitCameraPatch = {}

  constructor(
    private readonly stage: CharacterStage,
    private readonly writer: FocusWriter,
  ) {}

  hasOwnership(): boolean {
    return this.base !== undefined
  }

  /** As it will be when all requests are carried out. */
  getArrivingCamera(): PortraitCameraState {
    const { portraitCamera } = this.stage.director.getSnapshot()
    const { latest } = this
    if (!latest) return portraitCamera
    const { offsetX, zoom = portraitCamera.zoom } = latest
    return { ...portraitCamera, offsetX, zoom, targets: arrivalTargets(latest) }
  }

  isCurrent({ plan }: FocusCameraMove): boolean {
    return plan === this.current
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
          this.plan(request, { offsetX: base.offsetX, restoreTargets: base.targets, depthBlur: 0, base: undefined })
        )
      case 'focus':
        return subject && this.stage.metrics.screenWidth > 0 ? this.planFocus(request, focus, subject) : undefined
    }
  }

  /** Takes the camera from whatever moves it. Returns undefined for an outdated plan. */
  begin(plan: FocusCameraPlan): FocusCameraMove | undefined {
    if (plan !== this.latest) return undefined
    const { offsetX, zoom, depthBlurStrength } = this.stage.director.getSnapshot().portraitCamera
    const replaced = this.current
    this.current = plan
    return {
      plan,
      fromOffsetX: offsetX,
      fromZoom: positiveOr(zoom, 1),
      fromDepthBlur: Math.max(0, finiteOr(depthBlurStrength, 0)),
      replaced,
    }
  }

  /** Does nothing once another movement has begun. `progress` is eased and may pass 1 on the way, hence `isLast`. */
  apply(move: FocusCameraMove, progress: number, isLast: boolean): void {
    if (!this.isCurrent(move)) return
    const { plan, fromOffsetX, fromZoom, fromDepthBlur } = move
    const at = (from: number, to: number | undefined) => (to === undefined || isLast ? to : lerp(from, to, progress))
    const { patch } = this
    patch.offsetX = at(fromOffsetX, plan.offsetX)
    patch.zoom = at(fromZoom, plan.zoom)
    patch.depthBlurStrength = at(fromDepthBlur, plan.depthBlur)
    patch.focalDistance = plan.focalDistance
    patch.depthBlurBackground = plan.depthBlurBackground
    patch.targets = isLast ? arrivalTargets(plan) : plan.targets
    if (isLast) {
      this.arrivedBase = plan.base
      this.current = undefined
      if (this.latest === plan) this.latest = undefined
    }
    this.writer.writeCamera(patch)
  }

  /** Plans that have not begun never will. */
  dropWaitingPlan(): void {
    this.latest = this.current
  }

  /** Outdates every plan and puts the camera back to its default. */
  release(): void {
    this.latest = this.current = this.arrivedBase = undefined
    this.stage.director.resetPortraitCamera()
  }

  private get base(): FocusCameraBase | undefined {
    return this.latest ? this.latest.base : this.arrivedBase
  }

  /** What a plan leaves alone goes on to where the one before was taking it: the whole pan, when it only zooms. */
  private plan({ zoom }: FocusCameraRequest, changes: Partial<FocusCameraPlan>): FocusCameraPlan {
    const { offsetX, targets } = this.stage.director.getSnapshot().portraitCamera
    const before = this.latest ?? { offsetX, targets, base: this.arrivedBase }
    this.latest = { ...before, ...(zoom !== undefined && { zoom }), ...changes }
    return this.latest
  }

  private planFocus(request: FocusCameraRequest, focus: StageCharacterFocus, subject: FocusSubject): FocusCameraPlan {
    // A pan that is on its way would take the subject out of the frame again.
    const camera = this.stage.director.camera.getArrivingCamera()
    const { designScale } = this.stage.metrics
    const { offsetX, targets } = this.getArrivingCamera()
    const base = this.base ?? { offsetX, targets }

    // Offsets are in design units, and move a character by less the farther away it is.
    const distance = normalizeCameraDistance(focus.focusDistance ?? subject.cameraDistance)
    const baseX = this.baseXOf(subject) / designScale
    const mainOffsetX = camera.targets.includes('characters') ? finiteOr(camera.offsetX, 0) : 0
    const restingX = baseX - (base.offsetX + mainOffsetX) / distance
    const wantedX = lerp(restingX, this.referenceX(request.centerPosition) / designScale, focus.centerStrength)

    const { depthBlur, depthBlurBackground } = request
    return this.plan(request, {
      offsetX: (baseX - wantedX) * distance - mainOffsetX,
      restoreTargets: undefined,
      targets: request.movesScene ? SCENE_AND_CHARACTERS : CHARACTERS,
      base,
      ...(depthBlur !== undefined && { depthBlur, focalDistance: distance, depthBlurBackground }),
    })
  }

  /** An unbound subject is read against the end of the running movements, where a skip or a load has the cameras. */
  private baseXOf({ x, cameraDistance }: FocusSubject): number {
    if (cameraDistance !== undefined) return x
    const camera = withoutShake(this.stage.director.camera.getArrivingCamera())
    const { designScale } = this.stage.metrics
    return x - resolveCharacterCameraTransform(camera, 1, undefined, designScale, this.getArrivingCamera()).offset.x
  }

  private referenceX(position: string | undefined): number {
    const { screenWidth, screenHeight } = this.stage.metrics
    const point = position
      ? unlessFailing(() => new QEVPoint(position).transform(screenWidth, screenHeight))
      : undefined
    return point?.x ?? screenWidth / 2
  }
}

function arrivalTargets({ restoreTargets, targets }: FocusCameraPlan): readonly CameraTarget[] {
  return restoreTargets ?? targets
}
