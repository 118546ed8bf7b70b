import { isOneOf } from '@engine/content/read'
import { isCameraTweenField, isObjectCameraProperty } from '@engine/content/stage/camera'
import { findNextKeyframe, sampleStageAnimationTrack } from '@engine/content/stage/clip-sampling'
import { sceneTrackCameraField, stageAnimationTrackTargets } from '@engine/content/stage/clip-track'
import { resolveStageMetrics } from '@engine/content/stage/design-scale'
import type { CameraTweenField } from '@engine/types/camera'
import type { QEVEngine } from '@engine/types/engine'
import { STAGE_ANIMATION_SPRITE_PROPERTIES, type StageAnimationTrack } from '@engine/types/stage-clip'
import { isStageAnimationSceneActive } from '../targets'
import type { ClipCamera } from './clip-camera'
import type { ClipObjects } from './clip-objects'

/** Below this a start value gives no proportion to scale by. */
const SMALLEST_DIVISOR = 0.000001

/** Where the values of a track go. */
interface TrackOutput {
  /** Returns the value that the track starts from, or undefined while its layer or scene is not on stage yet. */
  capture(): number | undefined
  write(value: number, startValue: number, isRelative: boolean): void
}

/** One track with the value it started from. The keyframes are passed in, because a preview may edit them. */
export class TrackRun {
  private startValue?: number
  private startMs = 0
  private nextKeyframe = 0

  constructor(private readonly output: TrackOutput) {}

  get hasBegun(): boolean {
    return this.startValue !== undefined
  }

  /** Takes the start value, unless the track has one. It eases from there, at `timeMs`, to its first keyframe. */
  begin(timeMs: number): void {
    if (this.startValue !== undefined) return
    this.startValue = this.output.capture()
    this.startMs = timeMs
  }

  write(track: StageAnimationTrack, timeMs: number): void {
    this.begin(timeMs)
    if (this.startValue === undefined) return
    const isRelative = track.valueMode === 'cameraRelative'
    const neutral = track.property === 'scaleX' || track.property === 'scaleY' ? 1 : 0
    const from = isRelative ? neutral : this.startValue
    this.nextKeyframe = findNextKeyframe(track.keyframes, timeMs, this.nextKeyframe)
    const value = sampleStageAnimationTrack(track, timeMs, from, this.startMs, this.nextKeyframe)
    this.output.write(value, this.startValue, isRelative)
  }
}

interface TrackContext {
  engine: QEVEngine
  camera: ClipCamera
  objects: ClipObjects
  /** Scenes that the clip has shown and taken away again, which a sample passes over. */
  passedScenes: ReadonlySet<string>
}

export function createTrackOutput(track: StageAnimationTrack, context: TrackContext): TrackOutput {
  const { engine, camera, objects, passedScenes } = context
  const { property } = track
  const targets = stageAnimationTrackTargets(track).filter((target) => target.kind !== 'camera')
  if (track.target.kind === 'camera' && isCameraTweenField(property)) {
    return { capture: () => camera.capture(property), write: (value) => camera.set(property, value, 'camera') }
  }
  if (isObjectCameraProperty(property)) {
    return objectsOutput({ engine, property, objects: targets.map((target) => objects.lensOf(target)) })
  }
  if (track.target.kind !== 'scene' && isOneOf(property, STAGE_ANIMATION_SPRITE_PROPERTIES)) {
    const sprites = targets.flatMap((target) => (target.kind === 'scene' ? [] : objects.spriteOf(target)))
    return objectsOutput({ engine, property, objects: sprites, waitsForFirst: track.target.kind === 'sceneLayer' })
  }
  const sceneIds = targets.flatMap((target) => (target.kind === 'scene' ? target.sceneId : []))
  const isShown = () => sceneIds.some((sceneId) => isStageAnimationSceneActive(engine, sceneId))
  const hasPassed = () => sceneIds.some((sceneId) => passedScenes.has(sceneId))
  return sceneOutput(camera, sceneTrackCameraField(property), isShown, hasPassed)
}

/** Once its scene has gone, the track holds the camera at the value it started from. */
function sceneOutput(
  camera: ClipCamera,
  field: CameraTweenField,
  isShown: () => boolean,
  hasPassed: () => boolean,
): TrackOutput {
  return {
    capture: () => (isShown() || hasPassed() ? camera.capture(field) : undefined),
    write(value, startValue) {
      if (isShown()) camera.set(field, value, 'scene')
      else camera.set(field, startValue, 'absentScene')
    },
  }
}

/** A sprite or a lens. */
interface TrackObject<Property> {
  readonly isPresent: boolean
  read(property: Property): number
  capture(property: Property): number
  set(property: Property, value: number): void
}

interface ObjectsTrack<Property> {
  engine: QEVEngine
  property: Property
  objects: TrackObject<NoInfer<Property>>[]
  /** The track starts only when its first object is on stage. */
  waitsForFirst?: boolean
}

function objectsOutput<Property extends string>(track: ObjectsTrack<Property>): TrackOutput {
  const { engine, property, waitsForFirst } = track
  const [first] = track.objects
  const members = track.objects.map((object): { object: typeof object; start?: number } => ({ object }))
  return {
    capture() {
      if (waitsForFirst && !first?.isPresent) return undefined
      for (const member of members) {
        if (member.object.isPresent) member.start = member.object.capture(property)
      }
      return first?.read(property)
    },
    write(value, firstStart, isRelative) {
      for (const member of members) {
        const { object } = member
        if (!object.isPresent) continue
        member.start ??= object.capture(property)
        if (isRelative) object.set(property, resolveCameraRelativeValue(engine, property, value, member.start))
        else if (object === first) object.set(property, value)
        else object.set(property, resolveFollowerValue(property, value, firstStart, member.start))
      }
    },
  }
}

/** The keyframes are those of the first object; the others move by the same amount or scale in proportion. */
function resolveFollowerValue(property: string, value: number, firstStart: number, start: number): number {
  switch (property) {
    case 'x':
    case 'y':
    case 'rotation':
      return start + (value - firstStart)
    case 'scaleX':
    case 'scaleY':
    case 'width':
    case 'height':
      return Math.abs(firstStart) > SMALLEST_DIVISOR ? start * (value / firstStart) : value
    default:
      return value
  }
}

/** The object moves as it would under a camera with that offset or zoom: a pan to the right takes it to the left. */
function resolveCameraRelativeValue(engine: QEVEngine, property: string, value: number, start: number): number {
  if (property === 'scaleX' || property === 'scaleY') return start * value
  return start - value * resolveStageMetrics(engine.getConfig()).designScale
}
