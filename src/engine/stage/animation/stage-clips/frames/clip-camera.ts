import type { Mover } from '@engine/base/mover'
import { finiteOr } from '@engine/base/numbers'
import { keysOf } from '@engine/base/records'
import { CAMERA_FIELDS, copyCameraField } from '@engine/content/stage/camera'
import { isExecutableStageAnimationSceneCue } from '@engine/content/stage/clip-event'
import type { CameraField, CameraPatch, CameraTarget, CameraTweenField } from '@engine/types/camera'
import type { StageDirectorApi } from '@engine/types/stage'
import type { StageAnimationEvent } from '@engine/types/stage-clip'

const WHOLE_STAGE: readonly CameraTarget[] = ['scene', 'characters']
const SCENE_ALONE: readonly CameraTarget[] = ['scene']

/** Where a value comes from: a camera track, the track of a scene that is shown, or of a scene that is not. */
type CameraSource = 'camera' | 'scene' | 'absentScene'

/** When several tracks drive one field, the higher rank wins, and among equals the later track. */
const RANKS: Record<CameraSource, number> = { camera: 0, absentScene: 1, scene: 2 }

/** The global camera as a clip sees it. It collects the values of one frame and publishes them once. */
export class ClipCamera {
  private readonly initial: CameraPatch = {}
  /** What the fields of the patch events hold before the first event that sets them. */
  private readonly unpatched: CameraPatch = {}
  private readonly patchedFields = new Set<CameraField>()
  private readonly driven = new Map<CameraTweenField, { value: number; rank: number; byCameraTrack: boolean }>()

  constructor(
    private readonly director: StageDirectorApi,
    events: readonly StageAnimationEvent[],
    private readonly mover: Mover,
  ) {
    for (const event of events) {
      if (event.type === 'cameraPatch') for (const field of keysOf(event.patch)) this.patchedFields.add(field)
      if (event.type === 'sceneCue' && event.resetCamera && isExecutableStageAnimationSceneCue(event)) {
        this.keep(CAMERA_FIELDS, this.initial)
      }
    }
    this.keep(this.patchedFields, this.initial)
    this.keep(this.patchedFields, this.unpatched)
  }

  /** Reads the value and keeps it for `restore`, with the targets that a track on it will replace. */
  capture(field: CameraTweenField): number {
    this.keep([field, 'targets'], this.initial)
    return finiteOr(this.initial[field], 0)
  }

  set(field: CameraTweenField, value: number, source: CameraSource): void {
    let driven = this.driven.get(field)
    if (!driven) {
      driven = { value, rank: -1, byCameraTrack: false }
      this.driven.set(field, driven)
    }
    driven.byCameraTrack ||= source === 'camera'
    if (RANKS[source] < driven.rank) return
    driven.value = value
    driven.rank = RANKS[source]
  }

  /** Publishes what the tracks have set, under the patch events that are due at `timeMs`. */
  write(events: readonly StageAnimationEvent[], timeMs: number): void {
    if (this.driven.size === 0 && this.patchedFields.size === 0) return
    const patch: CameraPatch = {}
    let trackTargets: readonly CameraTarget[] | undefined
    for (const [field, driven] of this.driven) {
      if (driven.rank >= 0) {
        patch[field] = driven.value
        // Whoever has taken the field over counts on the targets that come with it.
        trackTargets = driven.byCameraTrack ? WHOLE_STAGE : (trackTargets ?? SCENE_ALONE)
      }
      driven.rank = -1
      driven.byCameraTrack = false
    }

    this.overlay(patch, this.unpatched)
    let hasEventTargets = false
    for (const event of events) {
      if (event.type !== 'cameraPatch' || event.time > timeMs) continue
      this.overlay(patch, event.patch)
      hasEventTargets ||= event.patch.targets !== undefined
    }
    const tracksSetTargets = trackTargets === SCENE_ALONE || (trackTargets && !hasEventTargets)
    if (tracksSetTargets) patch.targets = trackTargets
    if (keysOf(patch).length > 0) void this.director.applyCamera(patch, { mover: this.mover })
  }

  get isMoved(): boolean {
    return [...this.driven.keys()].some((field) => this.mover.moves(this.director.camera, field))
  }

  restore(): void {
    if (keysOf(this.initial).length > 0) {
      this.director.restoreCameraPatch(this.initial, this.absentFields(), this.mover)
    }
  }

  /** A frame cannot unset a field, so one that a later patch event brought in would survive a jump back in time. */
  clearAbsentFields(): void {
    const fields = this.absentFields()
    if (fields.length > 0) this.director.restoreCameraPatch({}, fields, this.mover)
  }

  private absentFields(): CameraField[] {
    return keysOf(this.initial).filter((field) => this.initial[field] === undefined)
  }

  private keep(fields: Iterable<CameraField>, store: CameraPatch): void {
    const { camera } = this.director.getSnapshot()
    for (const field of fields) copyCameraField(camera, store, field)
  }

  private overlay(patch: CameraPatch, values: CameraPatch): void {
    for (const field of this.patchedFields) {
      if (values[field] !== undefined) copyCameraField(values, patch, field)
    }
  }
}
