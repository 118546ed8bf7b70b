import { isOneOf } from '@engine/content/read'
import { isObjectCameraProperty } from '@engine/content/stage/camera'
import { stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import type { CameraPatch, CameraState } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { StageDirectorApi } from '@engine/types/stage'
import {
  type SpriteTarget,
  STAGE_ANIMATION_SPRITE_PROPERTIES,
  type StageAnimationClip,
  type StageAnimationObjectCameraPatchEvent,
  type StageAnimationTrack,
} from '@engine/types/stage-clip'
import type { SpriteMover } from '../../sprite-mover'
import { NO_SUPPRESSED_STAGE_CAMERA_FIELDS, type SuppressedCamera } from '../camera-suppression'
import { movesCameraThroughScene } from '../channels'
import { ClipCamera } from './clip-camera'
import { ClipObjects } from './clip-objects'
import { ClipScenes } from './clip-scenes'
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
  private readonly scenes: ClipScenes
  private readonly passedScenes = new Set<string>()
  private timeMs = 0
  private readonly lensPatches: { event: StageAnimationObjectCameraPatchEvent; lens: ObjectLens }[]

  /** The clip must be normalised for playback. `arriving` is what the camera will be when earlier motions are over. */
  constructor(
    engine: QEVEngine,
    private clip: StageAnimationClip,
    arriving?: CameraState,
  ) {
    this.director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
    const camera = new ClipCamera(this.director, clip.events, arriving)
    const objects = new ClipObjects(engine)
    this.camera = camera
    this.objects = objects
    const scenes = new ClipScenes(engine)
    this.scenes = scenes
    const context = { engine, camera, objects, scenes, passedScenes: this.passedScenes }
    this.runs = clip.tracks.map((track) => {
      const run = new TrackRun(createTrackOutput(track, context))
      if (track.keyframes.length > 0) run.begin(0)
      return run
    })
    this.lensPatches = clip.events
      .filter((event) => event.type === 'objectCameraPatch')
      .flatMap((event) => stageAnimationTrackTargets(event).map((target) => ({ event, lens: objects.lensOf(target) })))
    for (const { event, lens } of this.lensPatches) lens.capturePatched(event.patch)
    this.shakes = new ObjectShakes(this.director, objects, scenes, clip.events)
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

  /** The part of the clip that moves the sprite, if there is one. */
  moverOf(target: SpriteTarget): SpriteMover | undefined {
    const sprite = this.objects.findSprite(target)
    return (
      sprite && {
        showEnd: () => {
          this.setSprites(this.clip.duration)
          this.shakes.rest()
          this.writeSprites()
        },
        showNow: () => {
          this.setSprites(this.timeMs)
          this.shakes.apply(this.timeMs)
          this.writeSprites()
        },
        giveUp: (properties) => sprite.giveUp(properties),
      }
    )
  }

  /** Leaves these lenses to others for good. */
  giveUpLenses(channels: ReadonlySet<string>): void {
    for (const lens of this.objects.lenses) lens.giveUp(channels)
  }

  /**
   * The story is changing the scene: what the clip does to the one that is shown ends with that. The others may come if
   * the story's has no picture.
   */
  leaveScene(others: ReadonlySet<string | undefined>): void {
    this.scenes.hold()
    for (const sprite of this.objects.sprites) sprite.leaveScene(others)
  }

  /** For a scene change of the clip that comes after `leaveScene`. */
  passSceneUnseen(sceneId: string): void {
    this.scenes.passUnseen(sceneId)
  }

  /** Writes the camera, each lens and each sprite at most once, and projects the stage once. */
  apply(timeMs: number, suppressed: SuppressedCamera = NO_SUPPRESSED_STAGE_CAMERA_FIELDS): void {
    this.timeMs = timeMs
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

  /**
   * A camera that sees the characters for a while sorts those on stage at its beginning by depth, and they stay so when
   * it lets go of them. Ends on the clip's first frame.
   */
  passCameraScopes(suppressed?: SuppressedCamera): void {
    const scopeTimes = this.clip.events.flatMap((event) =>
      event.type === 'cameraPatch' && event.patch.targets ? event.time : [],
    )
    if (scopeTimes.length === 0) return
    for (const scopeTime of [...scopeTimes, 0]) {
      this.apply(scopeTime, suppressed)
      this.director.renderNow()
    }
  }

  /** What the clip leaves in the camera. */
  getCameraAtEnd(suppressed: SuppressedCamera): CameraPatch {
    const { duration, events } = this.clip
    this.clip.tracks.forEach((track, index) => {
      if (track.keyframes.length === 0) return
      if (track.target.kind === 'camera' || movesCameraThroughScene(track))
        this.runs[index]?.writeAhead(track, duration)
    })
    return this.camera.take(events, duration, suppressed)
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

  private setSprites(timeMs: number): void {
    this.setTracks(
      timeMs,
      ({ target, property }) => target.kind !== 'scene' && isOneOf(property, STAGE_ANIMATION_SPRITE_PROPERTIES),
    )
  }

  private setTracks(timeMs: number, isMeant: (track: StageAnimationTrack) => boolean): void {
    this.clip.tracks.forEach((track, index) => {
      if (track.keyframes.length > 0 && isMeant(track)) this.runs[index]?.write(track, timeMs)
    })
  }

  private writeSprites(): void {
    this.director.batch(() => {
      for (const sprite of this.objects.sprites) sprite.write()
    })
  }
}
