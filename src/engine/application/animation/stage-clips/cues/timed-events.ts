import { isExecutableStageAnimationSceneCue, willStartStageAnimationShake } from '@engine/content/stage/clip-event'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneData } from '@engine/types/scene'
import type {
  StageAnimationAudioCue,
  StageAnimationCameraShakeEvent,
  StageAnimationClip,
  StageAnimationEvent,
  StageAnimationParticleCue,
  StageAnimationSceneCue,
} from '@engine/types/stage-clip'
import type { SuppressedCamera } from '../camera-suppression'
import { SCENE_CHANNEL, soundChannel } from '../channels'
import { log } from '../log'
import { AudioCues } from './audio-cues'
import { ParticleCues } from './particle-cues'
import { applyStageAnimationSceneCue, resetCameraForScene, sceneRecordOf } from './scene-cue'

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
  suppressed: SuppressedCamera
  /** Called at a scene change that comes after the story has changed the scene itself. */
  onSceneUnseen(sceneId: string): void
}

/** Fires the events of one playing clip as its time passes them. Times run on through the cycles of a loop. */
export class TimedEvents {
  readonly sounds: AudioCues
  readonly particles: ParticleCues
  private reachedMs: number
  private isHushed = false
  /** The cues whose stop waits for their start to finish, each with that start. */
  private readonly awaitedStarts = new Map<LastingCue, Promise<void>>()
  /** The events whose place others have taken. */
  private readonly givenUp = new Set<StageAnimationEvent>()
  /** The scenes of earlier clips whose place the next scene of this one takes. */
  private readonly passedOver: SceneData[] = []

  constructor(
    private readonly engine: QEVEngine,
    private readonly options: TimedEventsOptions,
  ) {
    this.sounds = new AudioCues(engine, options.clipId)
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

  /** Leaves to others for good what these channels name. */
  giveUp(channels: ReadonlySet<string>): void {
    for (const event of this.options.clip.events) {
      if (event.type === 'sceneCue' && channels.has(SCENE_CHANNEL)) this.givenUp.add(event)
      if (event.type !== 'audioCue' || !channels.has(soundChannel(event))) continue
      this.givenUp.add(event)
      this.awaitedStarts.delete(event)
      this.sounds.silence(event)
    }
  }

  /** Without one that comes with the last frame, when the clip can move it no more. */
  get comingSceneIds(): string[] {
    const { duration } = this.options.clip
    return this.scenesToShow.flatMap(({ time, sceneId }) => (time < duration ? sceneId : []))
  }

  /** Leaves the scene to others. Returns those that would still have come. */
  giveUpScenes(): SceneData[] {
    const passedOver = [...this.passedOver.splice(0), ...this.scenesToShow.map(sceneRecordOf)]
    this.giveUp(new Set([SCENE_CHANNEL]))
    return passedOver
  }

  passOver(scenes: readonly SceneData[]): void {
    this.passedOver.push(...scenes)
  }

  willResetCamera(): boolean {
    return this.comingScenes.some(({ resetCamera }) => resetCamera)
  }

  /** Without an id, any. */
  willShowScene(sceneId: string | undefined): boolean {
    return this.scenesToShow.some((cue) => (sceneId ?? cue.sceneId) === cue.sceneId)
  }

  private get scenesToShow(): StageAnimationSceneCue[] {
    return this.comingScenes.filter((cue) => !this.givenUp.has(cue))
  }

  /** Also those that will pass unseen. */
  private get comingScenes(): StageAnimationSceneCue[] {
    return this.options.clip.events
      .filter((event) => event.type === 'sceneCue')
      .filter((cue) => cue.time > this.reachedMs && isExecutableStageAnimationSceneCue(cue))
  }

  private visit(event: StageAnimationEvent, cycleStartMs: number, fromMs: number): void {
    const atMs = cycleStartMs + event.time
    const begins = fromMs < atMs && atMs <= this.reachedMs
    if (this.givenUp.has(event)) {
      if (begins && event.type === 'sceneCue') this.passSceneUnseen(event)
      return
    }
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
    if (this.isHushed || !willStartStageAnimationShake(shake) || this.options.suppressed.has('shake')) return
    void this.engine.getSubSystem(QEVEngineSubSystem.StageDirector).shakeCamera(shake)
  }

  private changeScene(cue: StageAnimationSceneCue): void {
    if (!isExecutableStageAnimationSceneCue(cue)) return
    const { suppressed } = this.options
    const orElse = this.passedOver.splice(0)
    applyStageAnimationSceneCue(this.engine, cue, { animated: !this.isHushed, suppressed, orElse }).catch(
      (error: unknown) => log.warn('场景段切换失败:', error),
    )
  }

  /** Of the scene nothing can be seen any more, but what it does to the camera lasts. */
  private passSceneUnseen(cue: StageAnimationSceneCue): void {
    if (!isExecutableStageAnimationSceneCue(cue)) return
    if (cue.resetCamera) resetCameraForScene(this.engine, this.options.suppressed)
    this.options.onSceneUnseen(cue.sceneId)
  }
}
