import type { Mover } from '@engine/base/mover'
import { isExecutableStageAnimationSceneCue, willStartStageAnimationShake } from '@engine/content/stage/clip-event'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type {
  StageAnimationAudioCue,
  StageAnimationCameraShakeEvent,
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationParticleCue,
  StageAnimationSceneCue,
} from '@engine/types/stage-clip'
import { log } from '../log'
import { AudioCues } from './audio-cues'
import { ParticleCues } from './particle-cues'
import { applyStageAnimationSceneCue } from './scene-cue'

/** Playback counts from this much before its start, so that an event exactly at the start fires. */
const START_LEAD_MS = 0.001
const PREPARED_START_TOLERANCE_MS = 0.0005

type LastingCue = StageAnimationParticleCue | StageAnimationAudioCue

interface CueRunner<Cue> {
  start(cue: Cue): Promise<void>
  stop(cue: Cue): void
}

interface TimedEventsOptions {
  clipId: string
  clip: StageAnimationClip
  startMs: number
  /** A preview has put the scene and the particles of `startMs` on stage already. */
  isStartPrepared: boolean
  mover: Mover
}

/** Fires the events of one playing clip as its time passes them. Times run on through the cycles of a loop. */
export class TimedEvents {
  readonly sounds: AudioCues
  readonly particles: ParticleCues
  private reachedMs: number
  private isHushed = false
  /** The cues whose stop waits for their start to finish, each with that start. */
  private readonly awaitedStarts = new Map<LastingCue, Promise<void>>()

  constructor(
    private readonly engine: QEVEngine,
    private readonly options: TimedEventsOptions,
  ) {
    this.sounds = new AudioCues(engine, options.clipId, options.mover)
    this.particles = new ParticleCues(engine, options.clipId)
    this.reachedMs = options.startMs - START_LEAD_MS
  }

  /** With `isEnd`, no further cycle begins at `timeMs`. */
  advanceTo(timeMs: number, { isEnd }: { isEnd: boolean }): void {
    const { duration, events } = this.options.clip
    const fromMs = this.reachedMs
    this.reachedMs = timeMs
    const lastCycle = isEnd ? Math.ceil(timeMs / duration) - 1 : Math.floor(timeMs / duration)
    // A hidden page gets no frames, and must not make up for every cycle that it has missed.
    const firstCycle = Math.max(0, Math.floor(fromMs / duration), lastCycle - 1)
    for (let cycle = firstCycle; cycle <= lastCycle; cycle++) {
      for (const event of events) this.visit(event, cycle * duration, fromMs)
    }
  }

  /** In order. */
  get sceneTimes(): number[] {
    return this.options.clip.events.flatMap(({ type, time }) => (type === 'sceneCue' ? time : []))
  }

  /** For a clip whose time passes at once: nothing sounds, shakes or appears only to go again. */
  hush(): void {
    this.isHushed = true
    this.sounds.clear()
  }

  /** A stop that still waits must not hit what the next player of this clip starts. */
  dropAwaitedStops(): void {
    this.awaitedStarts.clear()
  }

  private get director() {
    return this.engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  }

  private visit(event: StageAnimationEvent, cycleStartMs: number, fromMs: number): void {
    const atMs = cycleStartMs + event.time
    const begins = fromMs < atMs && atMs <= this.reachedMs
    switch (event.type) {
      case 'cameraShake':
        if (begins) this.shakeCamera(event)
        break
      case 'sceneCue':
        if (begins && !this.isPrepared(atMs)) this.changeScene(event)
        break
      case 'particleCue':
        this.run(this.particles, event, begins && !this.isPrepared(atMs), this.ends(event, cycleStartMs, fromMs))
        break
      case 'audioCue':
        this.run(this.sounds, event, begins, this.ends(event, cycleStartMs, fromMs))
        break
    }
  }

  private ends({ time, duration }: LastingCue, cycleStartMs: number, fromMs: number): boolean {
    // The sum can pass the clip's end by a rounding error, and the cue would then never end.
    const endMs = cycleStartMs + Math.min(time + duration, this.options.clip.duration)
    return fromMs < endMs && endMs <= this.reachedMs && !this.isPrepared(endMs)
  }

  private isPrepared(timeMs: number): boolean {
    const { isStartPrepared, startMs } = this.options
    return isStartPrepared && Math.abs(timeMs - startMs) < PREPARED_START_TOLERANCE_MS
  }

  private run<Cue extends LastingCue>(runner: CueRunner<Cue>, cue: Cue, begins: boolean, ends: boolean): void {
    if (!begins || this.isHushed) {
      // A sound that would have begun takes the place of the story's sound of the same id, and then ends.
      if (begins || ends) runner.stop(cue)
      return
    }
    // The start of a later cycle takes over the sound or effect, which an earlier cycle must not stop any more.
    this.awaitedStarts.delete(cue)
    const started = runner.start(cue)
    if (!ends) return
    this.awaitedStarts.set(cue, started)
    void started.then(() => {
      if (this.awaitedStarts.get(cue) === started) runner.stop(cue)
    })
  }

  private shakeCamera(shake: StageAnimationCameraShakeEvent): void {
    if (this.isHushed || !willStartStageAnimationShake(shake)) return
    void this.director.shakeCamera({ ...shake, mover: this.options.mover })
  }

  /** The scene that was asked for last stays. What this one would have done to the camera still comes. */
  private changeScene(cue: StageAnimationSceneCue): void {
    if (!isExecutableStageAnimationSceneCue(cue)) return
    const { engine, director } = this
    const { mover } = this.options
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    mover.take(director, ['scene'])
    mover.take(scenes, [cue.sceneId])
    const mayShow = mover.moves(director, 'scene')
    if (mayShow && mover.moves(scenes, cue.sceneId)) {
      applyStageAnimationSceneCue(engine, cue, { animated: !this.isHushed, mover }).catch((error: unknown) =>
        log.warn('场景段切换失败:', error),
      )
      return
    }
    // The story has taken it away before it came.
    if (mayShow) void scenes.destroyAllScenes()
    if (cue.resetCamera) void director.resetCamera({ mover })
  }
}
