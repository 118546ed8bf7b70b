import { Mover } from '@engine/base/mover'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageDirectorApi } from '@engine/types/stage'
import type { StageAnimationClip, StageAnimationObjectCameraPatchEvent } from '@engine/types/stage-clip'
import { ClipCamera } from './clip-camera'
import { ClipObjects } from './clip-objects'
import type { ObjectLens } from './object-lens'
import { ObjectShakes } from './object-shakes'
import { haveSameStructure } from './signature'
import { createTrackOutput, TrackRun } from './tracks'

/**
 * Captures the stage as it is before a clip, and writes the clip's frame for any time against those initial values.
 * A track whose layer or scene comes on stage later is captured at the first frame that finds it.
 */
export class ClipFrames {
  private readonly director: StageDirectorApi
  private readonly camera: ClipCamera
  private readonly objects: ClipObjects
  private readonly shakes: ObjectShakes
  /** One for each of the clip's tracks, in their order. */
  private readonly runs: TrackRun[]
  private readonly passedScenes = new Set<string>()
  private readonly lensPatches: { event: StageAnimationObjectCameraPatchEvent; lens: ObjectLens }[]

  /** The clip must be normalised for playback. */
  constructor(
    engine: QEVEngine,
    private clip: StageAnimationClip,
    readonly mover = new Mover(),
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const camera = new ClipCamera(this.director, clip.events, mover)
    const objects = new ClipObjects(engine, mover)
    this.camera = camera
    this.objects = objects
    const context = { engine, camera, objects, passedScenes: this.passedScenes }
    this.runs = clip.tracks.map((track) => {
      const run = new TrackRun(createTrackOutput(track, context))
      if (track.keyframes.length > 0) run.begin(0)
      return run
    })
    this.lensPatches = clip.events
      .filter((event) => event.type === 'objectCameraPatch')
      .flatMap((event) => stageAnimationTrackTargets(event).map((target) => ({ event, lens: objects.lensOf(target) })))
    for (const { event, lens } of this.lensPatches) lens.capturePatched(event.patch)
    this.shakes = new ObjectShakes(this.director, objects, clip.events)
  }

  /** Goes on with an edited form of the clip if the initial values still hold for it, and returns whether they do. */
  adopt(clip: StageAnimationClip): boolean {
    if (!haveSameStructure(this.clip, clip)) return false
    this.clip = clip
    this.mover.renew()
    this.findSprites()
    for (const sprite of this.objects.sprites) sprite.takeAgain()
    for (const lens of this.objects.lenses) lens.takeAgain()
    return true
  }

  /** Must be called after sprites have come or gone; a frame does not look them up. */
  findSprites(): void {
    for (const sprite of this.objects.sprites) sprite.findSprite()
  }

  /** For a sample: a track on a scene leaves its mark on the camera even if the scene has gone by then. */
  passScenes(ids: Iterable<string>): void {
    for (const id of ids) this.passedScenes.add(id)
  }

  /** Writes the camera, each lens and each sprite at most once, and projects the stage once. */
  apply(timeMs: number): void {
    for (const lens of this.objects.lenses) lens.beginFrame()
    this.clip.tracks.forEach((track, index) => {
      if (track.keyframes.length > 0) this.runs[index]?.write(track, timeMs)
    })
    for (const { event, lens } of this.lensPatches) {
      if (event.time <= timeMs) lens.merge(event.patch)
    }
    this.shakes.apply(timeMs)

    this.director.batch(() => {
      this.camera.write(this.clip.events, timeMs)
      for (const lens of this.objects.lenses) lens.write()
      for (const sprite of this.objects.sprites) sprite.write()
    })
  }

  /**
   * A camera that sees the characters for a while sorts those on stage at its beginning by depth, and they stay so when
   * it lets go of them. Ends on the clip's first frame.
   */
  passCameraScopes(): void {
    const scopeTimes = this.clip.events.flatMap((event) =>
      event.type === 'cameraPatch' && event.patch.targets ? event.time : [],
    )
    if (scopeTimes.length === 0) return
    for (const scopeTime of [...scopeTimes, 0]) {
      this.apply(scopeTime)
      this.director.renderNow()
    }
  }

  /** Whether all that the clip moved has gone or is moved by others now. */
  hasNothingToMove(): boolean {
    const { camera, objects, runs, clip } = this
    const isMoved = [camera, ...objects.sprites, ...objects.lenses].some((part) => part.isMoved)
    return !isMoved && clip.events.length === 0 && runs.every((run) => run.hasBegun)
  }

  restoreShakes(): void {
    this.director.batch(() => this.shakes.restore())
  }

  /** Writes the initial values back. */
  restore(): void {
    this.findSprites()
    this.director.batch(() => {
      this.shakes.restore()
      for (const sprite of this.objects.sprites) sprite.restore()
      this.camera.restore()
      for (const lens of this.objects.lenses) lens.restore()
    })
  }

  clearAbsentCameraFields(): void {
    this.camera.clearAbsentFields()
  }
}
