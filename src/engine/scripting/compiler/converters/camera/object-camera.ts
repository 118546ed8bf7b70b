/*
 * Builds a stage clip that applies a camera block's settings to chosen objects. The targets are
 * first sorted into groups. Each group then gets a track for every property that a set tween field
 * drives, plus events for the lens choices and the shake. A track has a single keyframe with the
 * end value, and the events all start at time 0. Ids are built up from the block's id through the
 * group to the property, so group ids must differ within a clip.
 */
import { presentMembers } from '@engine/content/members'
import { CAMERA_TWEEN_FIELDS, isCameraParameterAnimatable } from '@engine/content/stage/camera'
import { normalizeObjectCameraPatch } from '@engine/content/stage/camera-patch'
import { groupCameraObjectTargets, objectPropertiesFor } from '@engine/content/stage/clip-camera-target'
import { canBeCameraRelative } from '@engine/content/stage/clip-track'
import type { CameraPatch, CameraShakeOptions } from '@engine/types/camera'
import type { BlockProps } from '@engine/types/chapter'
import type { CameraEasing } from '@engine/types/easing'
import type {
  StageAnimationEvent,
  StageAnimationObjectCameraPatch,
  StageAnimationObjectTarget,
  StageAnimationPlayData,
  StageAnimationSelection,
  StageAnimationTrack,
} from '@engine/types/stage-clip'
import { changesCamera } from './camera-props'

/** A camera block that names objects, as it has been read. */
interface ObjectCameraBlock {
  id: string
  props: BlockProps
  objects: StageAnimationObjectTarget[]
  patch: CameraPatch
  shake: Omit<CameraShakeOptions, 'targets'> | undefined
  /**
   * May be fractional or not positive; wholeMs makes it fit for a keyframe.
   */
  duration: number
  easing: CameraEasing
  /**
   * When undefined, each field falls back to isCameraParameterAnimatable. An empty list is a
   * choice too, and makes every field jump.
   */
  tweenFields: readonly string[] | undefined
  waitForComplete: boolean
}

interface ObjectGroup {
  /** What the ids of the group's tracks and events begin with. */
  id: string
  /**
   * Spread whole into each track and event of the group, while its target decides which properties
   * a field drives.
   */
  selection: StageAnimationSelection
}

/** Makes a clip that does to the chosen objects what the block would do to the stage camera, which stays as it is. */
export function convertPreciseCameraBlock(block: ObjectCameraBlock): StageAnimationPlayData | undefined {
  const { id, patch, shake, waitForComplete } = block
  const groups = groupsOf(block)
  const tracks = groups.flatMap((group) => tracksOf(block, group))
  const events = groups.flatMap((group) => eventsOf(block, group))
  // A shake or a lens choice that stands alone passes through its event. With neither of these and
  // no change of the camera, the caller gets undefined and emits nothing.
  if (!changesCamera(patch) && events.length === 0) return undefined
  // The clip covers the longer of move and shake and is never shorter than 1, even for a block
  // without any duration. A move of 0 with a shake of 300 gives 300.
  const duration = Math.max(1, wholeMs(block.duration), wholeMs(shake?.duration ?? 0))
  return { id, clip: { version: 1, duration, tracks, events }, loop: 0, playbackRate: 1, waitForComplete }
}

/** Any time above 0 lasts at least a millisecond. */
function wholeMs(time: number): number {
  // Rounding alone would turn 0.4 into 0 and make a glide a jump.
  return time > 0 ? Math.max(1, Math.round(time)) : 0
}

function groupsOf({ id, objects }: ObjectCameraBlock): ObjectGroup[] {
  const selections = groupCameraObjectTargets(objects)
  const ofLayers = selections.filter(({ target }) => target.kind === 'sceneLayer')
  return selections.map((selection) => {
    // Layer groups are numbered only when there are several, and other kinds between them do not
    // count. indexOf compares by identity, which works because filter keeps the same selection
    // objects.
    const number = ofLayers.length > 1 ? ofLayers.indexOf(selection) + 1 : 0
    return { id: `${id}-object-${selection.target.kind}${number > 0 ? `-${number}` : ''}`, selection }
  })
}

function tracksOf(block: ObjectCameraBlock, group: ObjectGroup): StageAnimationTrack[] {
  const { patch, duration, easing, tweenFields } = block
  const { selection } = group
  return CAMERA_TWEEN_FIELDS.flatMap((field) => {
    const value = patch[field]
    if (value === undefined) return []
    // A given list decides alone, even against isCameraParameterAnimatable. A field that does not
    // glide has its keyframe at 0 and so takes its value at once, while the clip runs on.
    const glides = tweenFields?.includes(field) ?? isCameraParameterAnimatable(field)
    // One field can drive several properties, as zoom does with scaleX and scaleY, so the property
    // and not the field goes into the track id.
    return objectPropertiesFor(field, selection.target).map((property) => {
      const id = `${group.id}-${property}`
      return presentMembers<StageAnimationTrack>({
        id,
        name: `指定对象 ${property}`,
        ...selection,
        property,
        valueMode: canBeCameraRelative(selection.target, property) ? 'cameraRelative' : undefined,
        keyframes: [{ id: `${id}-end`, time: glides ? wholeMs(duration) : 0, value, easing }],
      })
    })
  })
}

function eventsOf(block: ObjectCameraBlock, { id, selection }: ObjectGroup): StageAnimationEvent[] {
  const events: StageAnimationEvent[] = []
  const patch = lensChoicesOf(block)
  if (patch) events.push({ id: `${id}-camera-state`, type: 'objectCameraPatch', time: 0, ...selection, patch })
  const { shake } = block
  if (shake) {
    // The order of members matters. The default falloff and axis stand before the spread so that
    // authored ones replace them, which needs readCameraShake to leave out unset ones: an
    // undefined member would wipe the default. Amplitude and frequency stand after it, so negative
    // values end as 0.
    events.push({
      id: `${id}-shake`,
      type: 'objectShake',
      time: 0,
      ...selection,
      falloff: 'linear',
      axis: 'both',
      ...shake,
      amplitude: Math.max(0, shake.amplitude),
      frequency: Math.max(0, shake.frequency),
    })
  }
  return events
}

/** A tone, a kind of god rays or a LUT counts by itself; the other choices only beside a change of the camera. */
function lensChoicesOf({ props, patch }: ObjectCameraBlock): StageAnimationObjectCameraPatch | undefined {
  // Only a text value is passed on. A boolean is replaced by undefined, and for that the override
  // has to follow the spread of the props.
  const godrayParallel = typeof props.godrayParallel === 'string' ? props.godrayParallel : undefined
  // The angle is a number, and so has a track.
  const { speedLinesAngle: _, ...choices } = normalizeObjectCameraPatch({ ...props, godrayParallel })
  // A missing tone and the tone 'none' are treated alike, so neither makes an event by itself.
  const { colorToneMode = 'none' } = choices
  const countsAlone = colorToneMode !== 'none' || 'godrayParallel' in choices || 'lutPreset' in choices
  return countsAlone || (changesCamera(patch) && Object.keys(choices).length > 0) ? choices : undefined
}
