import { createLogger } from '@engine/base/log'
import { isPositive } from '@engine/base/numbers'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import { REST_REAL_CAMERA_POSE } from '@engine/content/stage/real-camera'
import { normalizeRealCameraShot } from '@engine/content/stage/real-camera-shot'
import type {
  RealCameraConfigInput,
  RealCameraControllerApi,
  RealCameraMotion,
  RealCameraPose,
  RealCameraShot,
  RealCameraShotRequest,
  RealCameraState,
} from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { SleepingLoop } from '../sleeping-loop'
import { CameraStage, toRealCameraState } from './camera-stage'
import { DEFAULT_REAL_CAMERA_CONFIG, normalizeRealCameraConfig, normalizeRealCameraMotion } from './config'
import type { CoveredScreen } from './coverage'
import { HeldShot } from './held-shot'
import { CUT, isSmoothMove, type Move, type Picture, startMove } from './moves'
import { isRestPose } from './pose'
import { isSameTarget, ShotChoice, type Target } from './shot-choice'

const log = createLogger('[真实摄像机]')

/** A frame time further back than this is taken for another time base, and ignored. */
const MAX_FRAME_LAG_MS = 100
const AT_REST: Readonly<Picture> = { pose: REST_REAL_CAMERA_POSE, tilt: 0 }

const takesTime = ({ mode, duration }: RealCameraMotion) => mode !== 'cut' && duration > 0

/**
 * Keeps the real camera on its shot. It solves the shot anew on every frame, so it follows a subject that moves, and
 * asks for no frames while the picture stands. Switched off, it glides back to rest before it lets go of the stage.
 */
export class RealCameraController implements RealCameraControllerApi {
  private readonly stage: CameraStage
  private readonly held: HeldShot
  private readonly loop: SleepingLoop
  private readonly choice = new ShotChoice()
  private config = DEFAULT_REAL_CAMERA_CONFIG
  private isReturning = false
  private target: Target
  private picture = AT_REST
  /** None after switching on: the first frame cuts, unless a shot brings a move before it. */
  private move?: Move
  private lastMotion?: RealCameraMotion
  /** The move to a target whose subject is away begins when that one comes. */
  private awaitedMotion?: RealCameraMotion

  constructor(private readonly engine: QEVEngine) {
    this.stage = new CameraStage(engine)
    this.held = new HeldShot(this.stage)
    this.loop = new SleepingLoop({
      attach: (onFrame) => engine.onBeforeRenderFrame((frameTimeMs) => onFrame(this.frameClock(frameTimeMs))),
      step: (nowMs, dtSeconds) => this.step(nowMs, dtSeconds),
      onFirstError: (error) => log.warn('更新失败，已跳过这一帧', error),
    })
    this.stage.watch(() => this.resume())
    engine.getPerformanceAnimationClock().subscribe(() => this.resume())
  }

  configure(config: RealCameraConfigInput, immediate = false): void {
    const { enabled: wasEnabled, backgroundDepth, stageDepth } = this.config
    // Switched off, the camera glides back to rest. The background must not jump to another depth before that.
    this.config = normalizeRealCameraConfig(config.enabled ? config : { backgroundDepth, stageDepth, ...config })
    if (this.config.enabled) {
      if (!wasEnabled) this.restart()
      this.show()
    } else if (wasEnabled || this.isReturning) this.switchOff(immediate)
  }

  shot(request: RealCameraShotRequest, immediate = false): void {
    this.lastMotion = normalizeRealCameraMotion(request.motion, this.config.motion)
    if (this.choice.request(request)) this.retarget(this.lastMotion, immediate)
  }

  release(motion?: Partial<RealCameraMotion>, immediate = false): void {
    if (this.choice.release()) this.retarget(normalizeRealCameraMotion(motion, this.config.motion), immediate)
  }

  reset(): void {
    this.config = DEFAULT_REAL_CAMERA_CONFIG
    this.lastMotion = undefined
    this.choice.clear()
    this.letGo()
  }

  setStageDepth(depth: number | undefined): void {
    const stageDepth = isPositive(depth) ? depth : undefined
    if (stageDepth === this.config.stageDepth) return
    this.config = normalizeRealCameraConfig({ ...this.config, stageDepth })
    if (this.isActive) this.show()
  }

  holdFraming(id: string): boolean {
    const shot = this.held.shotFor(this.target)
    if (!this.isActive || shot?.subjectId !== id || !this.stage.hasSubject(shot)) return false
    this.held.keep(this.target)
    return true
  }

  measureHeldSubject(): void {
    this.held.measure()
  }

  getAbsentSubjectId(): string | undefined {
    const shot = this.held.shotFor(this.target)
    return this.stage.hasSubject(shot) ? undefined : shot?.subjectId
  }

  continueFrom(pose: RealCameraPose): void {
    const motion = this.lastMotion ?? this.config.motion
    if (!this.config.enabled || !takesTime(motion) || prefersReducedMotion()) return
    this.picture = { pose: { ...pose }, tilt: this.picture.tilt }
    this.move = startMove(motion, { ...this.picture, depth: this.stage.subjectDepth(this.target) })
    this.show()
  }

  resume(): void {
    if (this.isActive && !this.engine.isRenderPaused()) this.loop.wake()
  }

  getState(): ReturnType<RealCameraControllerApi['getState']> {
    return {
      config: { ...this.config, motion: { ...this.config.motion } },
      pose: { ...this.picture.pose },
      manual: this.choice.isManual,
      target: this.target && { ...this.target },
    }
  }

  previewShot(shot: Partial<RealCameraShot> | undefined): RealCameraState | undefined {
    const { stage } = this
    const target = shot && normalizeRealCameraShot(shot)
    const pose = stage.solve(target, stage.subject(target?.subjectId), stage.measure(this.config))
    return pose && toRealCameraState(pose, this.config)
  }

  private get isActive(): boolean {
    return this.config.enabled || this.isReturning
  }

  private get scripting() {
    return this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
  }

  private shouldCut(): boolean {
    return this.scripting.isInSeek() || this.scripting.isInSkipMode() || prefersReducedMotion()
  }

  private restart(): void {
    this.isReturning = false
    this.target = this.choice.target
    this.picture = AT_REST
    this.move = this.awaitedMotion = undefined
    this.held.clear()
  }

  private switchOff(immediate: boolean): void {
    this.choice.clear()
    if (immediate || this.shouldCut() || isRestPose(this.picture.pose)) {
      this.letGo()
      return
    }
    this.isReturning = true
    this.retarget(this.config.motion, false)
    if (this.isReturning) this.show()
  }

  private letGo(): void {
    this.restart()
    this.loop.sleep()
    this.stage.clear()
  }

  private retarget(motion: RealCameraMotion, immediate: boolean): void {
    const previous = this.target
    // A shot that comes while the camera is off or on its way out waits in `choice` until it is switched on.
    this.target = this.isReturning ? undefined : this.choice.target
    if (!this.isActive) return
    this.held.keep(previous)
    if (this.move && !immediate && isSameTarget(previous, this.target)) this.resume()
    else if (immediate || !takesTime(motion) || this.shouldCut()) this.cut()
    else {
      this.awaitedMotion = motion
      this.startAwaitedMove()
      this.resume()
    }
  }

  private startAwaitedMove(): void {
    if (!this.awaitedMotion || !this.stage.hasSubject(this.target)) return
    this.move = startMove(this.awaitedMotion, { ...this.picture, depth: this.held.subjectDepth }, this.move)
    this.awaitedMotion = undefined
  }

  private solve(screen: CoveredScreen): RealCameraPose | undefined {
    const shot = this.held.shotFor(this.target)
    return this.stage.solve(shot, this.held.subjectOf(shot), screen)
  }

  private cut(): void {
    if (this.isReturning) {
      this.letGo()
      return
    }
    this.move = CUT
    this.awaitedMotion = undefined
    this.picture = { pose: this.solve(this.stage.measure(this.config)) ?? this.picture.pose, tilt: 0 }
    this.show()
  }

  private show(): void {
    this.stage.show(this.picture, this.config)
    this.resume()
  }

  /** The clock's time at the start of the frame, which is evenly spaced however late this listener runs. */
  private frameClock(frameTimeMs: number): number {
    const clock = this.engine.getPerformanceAnimationClock()
    const lagMs = performance.now() - frameTimeMs
    return clock.now() - (!clock.isPaused() && lagMs > 0 && lagMs < MAX_FRAME_LAG_MS ? lagMs : 0)
  }

  /** Returns whether the next frame may look different. */
  private step(nowMs: number, dtSeconds: number): boolean {
    if (this.engine.isRenderPaused()) return false
    if (this.scripting.isInSeek()) return true
    const { stage } = this
    const target = this.held.shotFor(this.target)
    const screen = stage.measure(this.config)
    const solved = this.solve(screen)
    if (!solved) return stage.isSubjectAnimated(target)

    this.startAwaitedMove()
    // A move that was cut short must not start over when skipping ends.
    if (this.move && this.move !== CUT && this.shouldCut()) this.move = CUT
    const subjectDepth = stage.subjectDepth(target)
    const result = (this.move ?? CUT).advance({ solved, subjectDepth, screen, nowMs, dtSeconds })
    this.picture = { pose: result.pose, tilt: result.tilt }
    this.move = result.next ?? this.move
    if (this.isReturning && isRestPose(result.pose) && !isSmoothMove(this.move)) {
      this.letGo()
      return false
    }
    stage.showIfChanged(result, this.config, screen)
    if (this.engine.getPerformanceAnimationClock().isPaused()) return false
    return !result.hasArrived || stage.isSubjectAnimated(target)
  }
}
