/*
 * Works out a swaying pose for the stage on the page's animation frames and hands it to the
 * containers under the key 'breath'. Changes to the config, the speaker or the clocks only set
 * targets and wake a loop; each frame then moves intensity and steadiness towards those targets
 * and writes a pose if one is due. Once the breath has faded out and should stay out, the pose is
 * removed and the loop sleeps until it is resumed.
 */
import { createLogger } from '@engine/base/log'
import { clamp } from '@engine/base/numbers'
import type { PerformanceAnimationClock } from '@engine/base/performance-clock'
import { prefersReducedMotion } from '@engine/base/reduced-motion'
import type { StageBreathApi, StageBreathConfig } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { SleepingLoop } from '../sleeping-loop'
import { resolveStageContainerSize, setStageContainerPoses } from '../stage-container-transform'
import { DEFAULT_STAGE_BREATH_CONFIG, normalizeStageBreathConfig } from './config'
import { sampleStageBreathPose } from './sway'

const log = createLogger('[镜头呼吸]')

/** Each write redraws two whole layers. A little under 1/30 s, or a frame that comes early would be dropped. */
const WRITE_INTERVAL_MS = 32
const FADE_SECONDS = 1.2
/**
 * After this time 1/e of the difference, about 37 percent, remains.
 */
const STEADY_TIME_CONSTANT_SECONDS = 0.8

/** Sways the whole stage like a hand-held camera. */
export class StageBreathController implements StageBreathApi {
  private readonly clock: PerformanceAnimationClock
  private readonly loop: SleepingLoop
  private config = DEFAULT_STAGE_BREATH_CONFIG
  private speaking = false
  private intensity = 0
  private steady = 0
  /**
   * Minus infinity makes the first frame after a standstill write without waiting for the
   * interval.
   */
  private lastWriteMs = -Infinity

  constructor(private readonly engine: QEVEngine) {
    this.clock = engine.getPerformanceAnimationClock()
    this.loop = new SleepingLoop({
      attach: (onFrame) => onEveryFrame(this.clock, onFrame),
      step: (nowMs, dtSeconds) => this.step(nowMs, dtSeconds),
      onFirstError: (error) => log.warn('更新失败，已跳过这一帧', error),
    })
    // The animation clock does not report a hold that begins while its parent is paused.
    for (const clock of [this.clock, engine.getPerformanceClock()]) clock.subscribe(() => this.resume())
  }

  /**
   * Replaces the whole config: a field that is left out returns to its default, not to its
   * previous value.
   */
  configure(config: Partial<StageBreathConfig>, immediate = false): void {
    this.config = normalizeStageBreathConfig(config)
    if (immediate) this.intensity = this.targetIntensity()
    this.resume()
  }

  setSpeaking(speaking: boolean, immediate = false): void {
    this.speaking = speaking
    if (immediate) this.steady = this.targetSteadiness()
    this.resume()
  }

  reset(): void {
    this.config = DEFAULT_STAGE_BREATH_CONFIG
    this.speaking = false
    this.intensity = 0
    this.steady = 0
    this.standStill()
  }

  /**
   * Safe to call at any time: with nothing to show now or next, it clears the pose instead of
   * starting the loop.
   */
  resume(): void {
    if (this.intensity === 0 && this.targetIntensity() === 0) this.standStill()
    else this.loop.wake()
  }

  getState(): ReturnType<StageBreathApi['getState']> {
    return { config: { ...this.config }, speaking: this.speaking, intensity: this.intensity }
  }

  private targetIntensity(): number {
    return this.config.enabled && !this.clock.isHeld() && !prefersReducedMotion() ? 1 : 0
  }

  private targetSteadiness(): number {
    return this.speaking ? this.config.speakingSteady : 0
  }

  /**
   * An undefined pose withdraws only the breath's share; poses under other keys stay.
   */
  private standStill(): void {
    this.loop.sleep()
    this.lastWriteMs = -Infinity
    setStageContainerPoses(this.engine, 'breath', undefined)
  }

  /** Returns whether the next frame may look different. */
  private step(nowMs: number, dtSeconds: number): boolean {
    if (this.engine.isRenderPaused() || this.engine.isDestroyed()) return false
    const target = this.targetIntensity()
    // A held clock allows the full range in one step, so the sway vanishes at once. Otherwise a 16
    // ms frame moves intensity by 0.016 / 1.2, about 0.013.
    const fade = this.clock.isHeld() ? 1 : dtSeconds / FADE_SECONDS
    this.intensity = clamp(target, this.intensity - fade, this.intensity + fade)
    // The exponential makes the result independent of the frame rate: two steps of 16 ms end where
    // one of 32 ms does.
    this.steady += (this.targetSteadiness() - this.steady) * (1 - Math.exp(-dtSeconds / STEADY_TIME_CONSTANT_SECONDS))
    if (this.intensity === 0 && target === 0) {
      this.standStill()
      return false
    }
    // The pose stays as it is, but the loop remains awake so the sway continues by itself after
    // the seek.
    if (this.engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).isInSeek()) return true

    const isPaused = this.clock.isPaused()
    // A paused clock skips the interval: its time stands still, so the wait might never end. This
    // writes the pose of the paused moment before the loop sleeps.
    if (isPaused || nowMs - this.lastWriteMs >= WRITE_INTERVAL_MS) this.write(nowMs)
    return !isPaused
  }

  private write(nowMs: number): void {
    const { engine, config, intensity, steady } = this
    this.lastWriteMs = nowMs
    const moment = { seconds: nowMs / 1000, intensity, steady }
    const pose = sampleStageBreathPose(config, resolveStageContainerSize(engine), moment)
    const { backgroundParallax } = config
    setStageContainerPoses(engine, 'breath', {
      Scene: { ...pose, x: pose.x * backgroundParallax, y: pose.y * backgroundParallax },
      NormalCharacter: pose,
    })
  }
}

/** On the page's animation frames, not on the render ticker. Returns the function that ends it. */
function onEveryFrame(clock: PerformanceAnimationClock, listener: (nowMs: number) => void): () => void {
  const onFrame = (nowMs: number) => {
    // The next frame is requested before the listener runs, so a listener that stops the loop
    // cancels that request too.
    cancel = clock.requestFrame(onFrame)
    listener(nowMs)
  }
  let cancel = clock.requestFrame(onFrame)
  // Reads `cancel` when called, since each frame replaces it.
  return () => cancel()
}
