/*
 * Drives one camera picture, a pose with a tilt, through a loop that sleeps while nothing can
 * change. Configuration, shots and releases settle on a target, and a new target either cuts or
 * starts a move from the picture now shown. Each step of the loop then solves the target, advances
 * the move and hands the result to the stage. Both paths share picture, move and target, so a move
 * begun between two frames sets out from the last pose. A gliding switch-off keeps the controller
 * active, though no longer enabled, until the rest pose is reached.
 */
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
import { CUT, isSmoothMove, type Move, type Picture, startMove } from './moves'
import { isRestPose } from './pose'
import { isSameTarget, ShotChoice, type Target } from './shot-choice'

const log = createLogger('[真实摄像机]')

/** A frame time further back than this is taken for another time base, and ignored. */
const MAX_FRAME_LAG_MS = 100
/**
 * One object serves as the starting picture each time, so `picture` is replaced as a whole and its
 * fields are not written to.
 */
const AT_REST: Readonly<Picture> = { pose: REST_REAL_CAMERA_POSE, tilt: 0 }

const takesTime = ({ mode, duration }: RealCameraMotion) => mode !== 'cut' && duration > 0

/**
 * Keeps the real camera on its shot. It solves the shot anew on every frame, so it follows a subject that moves, and
 * asks for no frames while the picture stands. Switched off, it glides back to rest before it lets go of the stage.
 */
export class RealCameraController implements RealCameraControllerApi {
  private readonly stage: CameraStage
  private readonly loop: SleepingLoop
  private readonly choice = new ShotChoice()
  private config = DEFAULT_REAL_CAMERA_CONFIG
  /**
   * True while the camera glides home. `config.enabled` is already false by then, which is why
   * `isActive` asks for both.
   */
  private isReturning = false
  private target: Target
  private picture = AT_REST
  /** None after switching on: the first frame cuts, unless a shot brings a move before it. */
  private move?: Move
  /**
   * The motion of the latest shot request, kept even if that request changed nothing.
   * `continueFrom` uses it again; a release leaves it alone and `reset` clears it.
   */
  private lastMotion?: RealCameraMotion

  constructor(private readonly engine: QEVEngine) {
    this.stage = new CameraStage(engine)
    this.loop = new SleepingLoop({
      attach: (onFrame) => engine.onBeforeRenderFrame((frameTimeMs) => onFrame(this.frameClock(frameTimeMs))),
      step: (nowMs, dtSeconds) => this.step(nowMs, dtSeconds),
      onFirstError: (error) => log.warn('更新失败，已跳过这一帧', error),
    })
    this.stage.watch(() => this.resume())
    // A step that finds this clock paused lets the loop sleep, so news from the clock has to wake
    // it.
    engine.getPerformanceAnimationClock().subscribe(() => this.resume())
  }

  /**
   * Switching on during a glide home restarts as well, since `enabled` was already false: the
   * picture goes back to rest and the old move is dropped. Switching off again matters only during
   * that glide, which `immediate` can end early.
   */
  configure(config: RealCameraConfigInput, immediate = false): void {
    const wasEnabled = this.config.enabled
    this.config = normalizeRealCameraConfig(config)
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
    // Must come before `letGo`, which reads the target from the choice again.
    this.choice.clear()
    this.letGo()
  }

  /**
   * Whatever `isPositive` refuses counts as no depth, so a 0 sent to a configuration without one
   * returns early and wakes nothing.
   */
  setStageDepth(depth: number | undefined): void {
    const stageDepth = isPositive(depth) ? depth : undefined
    if (stageDepth === this.config.stageDepth) return
    this.config = normalizeRealCameraConfig({ ...this.config, stageDepth })
    if (this.isActive) this.show()
  }

  /**
   * Puts the given pose in place of the current one, keeps the tilt, and starts a new move from
   * there to the present target. A glide home is not disturbed, because `enabled` is false by
   * then.
   */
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
    const pose = this.stage.solve(shot && normalizeRealCameraShot(shot), this.stage.measure(this.config))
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
    this.move = undefined
  }

  private switchOff(immediate: boolean): void {
    this.choice.clear()
    if (immediate || this.shouldCut() || isRestPose(this.picture.pose)) {
      this.letGo()
      return
    }
    // Set before `retarget`, which would otherwise find the camera inactive and return. If the
    // configured motion takes no time, `cut` sees this flag and lets go at once.
    this.isReturning = true
    this.retarget(this.config.motion, false)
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
    // Asking again for the same target lets the running move go on instead of starting it over.
    // The move stays set after arrival, so a late repetition merely wakes the loop.
    if (this.move && !immediate && isSameTarget(previous, this.target)) this.resume()
    else if (immediate || !takesTime(motion) || this.shouldCut()) this.cut()
    else {
      this.move = startMove(motion, { ...this.picture, depth: this.stage.subjectDepth(previous) }, this.move)
      this.resume()
    }
  }

  private cut(): void {
    if (this.isReturning) {
      this.letGo()
      return
    }
    this.move = CUT
    // Solved here and not on the next frame, so the cut reaches the stage even while paused
    // rendering keeps the loop asleep. A shot without a solution leaves the old pose.
    this.picture = {
      pose: this.stage.solve(this.target, this.stage.measure(this.config)) ?? this.picture.pose,
      tilt: 0,
    }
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
    // With the clock at 5000 and a listener 12 ms late, this gives 4988. A paused clock stands
    // still, so taking the lag off would move its time back.
    return clock.now() - (!clock.isPaused() && lagMs > 0 && lagMs < MAX_FRAME_LAG_MS ? lagMs : 0)
  }

  /** Answers whether the next frame may look different. */
  private step(nowMs: number, dtSeconds: number): boolean {
    if (this.engine.isRenderPaused()) return false
    // The picture is left alone during a seek, but the loop stays awake to catch up on the first
    // frame after it.
    if (this.scripting.isInSeek()) return true
    const { stage, target } = this
    const screen = stage.measure(this.config)
    const solved = stage.solve(target, screen)
    if (!solved) return stage.isSubjectAnimated(target)

    // A move that was cut short must not start over when skipping ends.
    if (this.move && this.move !== CUT && this.shouldCut()) this.move = CUT
    const subjectDepth = stage.subjectDepth(target)
    const result = (this.move ?? CUT).advance({ solved, subjectDepth, screen, nowMs, dtSeconds })
    this.picture = { pose: result.pose, tilt: result.tilt }
    this.move = result.next ?? this.move
    // The move for the next frame is already in place here. While that one is smooth, the glide
    // goes on even if this pose counts as rest.
    if (this.isReturning && isRestPose(result.pose) && !isSmoothMove(this.move)) {
      this.letGo()
      return false
    }
    stage.showIfChanged(result, this.config, screen)
    if (this.engine.getPerformanceAnimationClock().isPaused()) return false
    return !result.hasArrived || stage.isSubjectAnimated(target)
  }
}
