import { isObjectCameraProperty } from '@engine/content/stage/camera'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageDirectorApi } from '@engine/types/stage'
import type { StageAnimationClip, StageAnimationObjectCameraPatchEvent } from '@engine/types/stage-clip'
import { NO_SUPPRESSED_STAGE_CAMERA_FIELDS, type SuppressedCamera } from '../camera-suppression'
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
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const camera = new ClipCamera(this.director, clip.events)
    const objects = new ClipObjects(engine)
    this.camera = camera
    this.objects = objects
    this.runs = clip.tracks.map((track) => {
      const run = new TrackRun(createTrackOutput(track, { engine, camera, objects, passedScenes: this.passedScenes }))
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
  apply(timeMs: number, suppressed: SuppressedCamera = NO_SUPPRESSED_STAGE_CAMERA_FIELDS): void {
    const drivesLenses = !suppressed.hasObjectLenses
    if (drivesLenses) for (const lens of this.objects.lenses) lens.beginFrame()
    this.clip.tracks.forEach((track, index) => {
      if (track.keyframes.length === 0) return
      if (drivesLenses || track.target.kind === 'camera' || !isObjectCameraProperty(track.property)) {
        this.runs[index]?.write(track, timeMs)
      }
    })
    for (const { event, lens } of this.lensPatches) {
      if (drivesLenses && event.time <= timeMs) lens.merge(event.patch)
    }
    this.shakes.apply(timeMs)

    this.director.batch(() => {
      this.camera.write(this.clip.events, timeMs, suppressed)
      for (const lens of this.objects.lenses) lens.write()
      for (const sprite of this.objects.sprites) sprite.write()
    })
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
