import { positiveOr } from '@engine/base/numbers'
import { deepEqual } from '@engine/base/records'
import { resolveStageMetrics } from '@engine/content/stage/design-scale'
import { REST_REAL_CAMERA_POSE } from '@engine/content/stage/real-camera'
import type { RealCameraConfig, RealCameraPose, RealCameraState, RealCameraSubject } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import type { StageDirectorApi } from '@engine/types/stage'
import { type StageContainerPose, setStageContainerPoses } from '../stage-container-transform'
import { type CoveredScreen, computeRealCameraTiltOverscan } from './coverage'
import { type Picture, TILT_EPSILON } from './moves'
import { isSamePose } from './pose'
import type { Target } from './shot-choice'
import { solveRealCameraShot } from './shot-solver'

export function toRealCameraState(pose: RealCameraPose, config: RealCameraConfig): RealCameraState {
  const state: RealCameraState = { active: true, ...pose, backgroundDepth: config.backgroundDepth }
  if (config.stageDepth !== undefined) state.stageDepth = config.stageDepth
  return state
}

/** The stage as the real camera meets it: what it measures there, and where it puts its picture. */
export class CameraStage {
  private readonly director: StageDirectorApi
  private writtenPose?: RealCameraPose
  private writtenTilt?: StageContainerPose

  constructor(private readonly engine: QEVEngine) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  }

  /** Tells of everything that may change what a shot solves to, for as long as the engine lives. */
  watch(listener: () => void): void {
    this.director.onProjected(listener)
    this.engine.on('resolution_changed', listener)
    this.engine.getRenderLayer(QEVRenderLayers.Scene).onSpritesChanged(listener)
    this.engine.getRenderLayer(QEVRenderLayers.NormalCharacter).onSpritesChanged(listener)
  }

  /** An animated portrait can change its size without telling anyone. */
  isSubjectAnimated(target: Target): boolean {
    if (!target?.subjectId) return false
    const sprite = this.engine.getRenderLayer(QEVRenderLayers.NormalCharacter).getSprite(target.subjectId)
    return sprite?.needsContinuousUpdates() === true
  }

  subjectDepth(target: Target): number {
    return positiveOr(this.subject(target?.subjectId)?.depth, 1)
  }

  measure({ backgroundDepth, stageDepth }: RealCameraConfig): CoveredScreen {
    const cover = this.director.getRealCameraCoverLayers(backgroundDepth, stageDepth)
    return { ...resolveStageMetrics(this.engine.getConfig()), cover }
  }

  /** A shot that names no subject lacks none. */
  hasSubject(shot: Target): boolean {
    const id = shot?.subjectId
    return !id || this.engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).isCharacterCameraBound(id)
  }

  subject(id: string | undefined): RealCameraSubject | undefined {
    return id ? this.director.getRealCameraSubject(id) : undefined
  }

  /** Returns undefined for a shot whose subject could not be measured. */
  solve(shot: Target, subject: RealCameraSubject | undefined, screen: CoveredScreen): RealCameraPose | undefined {
    if (screen.screenWidth <= 0 || screen.screenHeight <= 0) return undefined
    if (!shot) return REST_REAL_CAMERA_POSE
    if (shot.subjectId && !subject) return undefined
    return solveRealCameraShot({ ...screen, shot, subject, focusDepth: (this.subject(shot.focusId) ?? subject)?.depth })
  }

  show(picture: Picture, config: RealCameraConfig, screen = this.measure(config)): void {
    this.writeTilt(picture, screen)
    this.writePose(picture.pose, config)
  }

  /**
   * For the frames of the loop: leaves out a change too small to see. The last pose of a move is written exactly, so
   * that playing ends on the numbers that loading gives.
   */
  showIfChanged(picture: Picture & { hasArrived: boolean }, config: RealCameraConfig, screen: CoveredScreen): void {
    this.writeTilt(picture, screen)
    const isSame = picture.hasArrived ? deepEqual : isSamePose
    if (!this.writtenPose || !isSame(this.writtenPose, picture.pose)) this.writePose(picture.pose, config)
  }

  /** Gives the stage back to the ordinary camera. */
  clear(): void {
    this.setTilt(undefined)
    if (!this.writtenPose) return
    this.writtenPose = undefined
    this.director.resetRealCamera()
  }

  private writePose(pose: RealCameraPose, config: RealCameraConfig): void {
    this.writtenPose = pose
    const state = toRealCameraState(pose, config)
    if (!config.enabled) state.isReturning = true
    this.director.setRealCamera(state)
  }

  private writeTilt({ pose, tilt }: Picture, screen: CoveredScreen): void {
    if (Math.abs(tilt) <= TILT_EPSILON) {
      this.setTilt(undefined)
      return
    }
    const scale = computeRealCameraTiltOverscan(pose, tilt, screen)
    const written = this.writtenTilt
    if (written && Math.max(Math.abs(written.rotation - tilt), Math.abs(written.scale - scale)) <= TILT_EPSILON) return
    this.setTilt({ x: 0, y: 0, scale, rotation: tilt })
  }

  private setTilt(tilt: StageContainerPose | undefined): void {
    if (tilt === this.writtenTilt) return
    this.writtenTilt = tilt
    setStageContainerPoses(this.engine, 'cameraTilt', tilt && { Scene: tilt, NormalCharacter: tilt })
  }
}
