import type { RealCameraSubject } from '@engine/types/camera'
import type { CameraStage } from './camera-stage'
import type { Target } from './shot-choice'

/**
 * What the camera frames while its target's subject is away: the last shot that had its subject. The shot is kept and
 * not the pose, because a pose depends on how far a move had come, which a load cannot know.
 */
export class HeldShot {
  private shot: Target
  /** As the shot's subject stood before it left. */
  private departed?: RealCameraSubject

  constructor(private readonly stage: CameraStage) {}

  get subjectDepth(): number {
    return this.subjectOf(this.shot)?.depth ?? 1
  }

  /** The shot that is framed in place of `target`, which is mostly `target` itself. */
  shotFor(target: Target): Target {
    return this.stage.hasSubject(target) ? target : this.shot
  }

  subjectOf(shot: Target): RealCameraSubject | undefined {
    return this.stage.hasSubject(shot) ? this.stage.subject(shot?.subjectId) : this.departed
  }

  /** To be called before the target changes or loses its subject. */
  keep(target: Target): void {
    this.shot = this.shotFor(target)
  }

  measure(): void {
    this.departed = this.stage.subject(this.shot?.subjectId)
  }

  clear(): void {
    this.shot = this.departed = undefined
  }
}
