/*
 * Converts camera blocks, resets and the camera tags in dialogue text, and gives the performance
 * side their timing and object claims. Blocks and tags share readCommands: a block's commands
 * become op nodes, while a tag's are stored in a cue under the tag's key. A move comes before its
 * shake and a real camera shot comes last. If the block names objects, one stage animation
 * replaces both move and shake. The timing functions read the props separately, so a change to the
 * duration rules has to be made on both sides.
 */
import { isPositive } from '@engine/base/numbers'
import { normalizeCameraEasing } from '@engine/content/easing'
import { presentMembers } from '@engine/content/members'
import { CAMERA_OBJECT_KEY, characterObjectKey, SCENE_OBJECT_KEY } from '@engine/content/performance/object-keys'
import { readRealCameraShotBlock } from '@engine/content/performance/real-camera-rule'
import { PERFORMANCE_DEFAULT_RESET_CAMERA_MS } from '@engine/content/performance/segment-timing-defaults'
import { readLooseNumber, readNumeric } from '@engine/content/read'
import { runtimeCameraEffectTarget } from '@engine/content/stage/clip-camera-target'
import { parseCameraObjectTargets } from '@engine/content/stage/target'
import type { DialogueCameraCommand, DialogueCameraCue, DialogueCameraCues } from '@engine/types/camera'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { createCameraNode } from '../../../operations/camera/command'
import { OPResetCamera } from '../../../operations/stage/reset-camera'
import type { BlockType } from '../../block-type'
import { durationFieldSpec, type PerformanceBlockTiming, POINT } from '../../performance/block-timing'
import { claims } from '../../performance/part'
import { readCameraTweenFields } from '../../props'
import { finiteNumberOrUndefined, readTextFlag, waitsForComplete } from '../read-props'
import { changesCamera, readCameraPatch, readCameraShake } from './camera-props'
import { convertPreciseCameraBlock } from './object-camera'

type CameraBlock = Pick<ChapterBlock, 'id' | 'props'>

const convertCamera: BlockConverter = (block) => readCommands(block, { inline: false }).map(createCameraNode)

const convertResetCamera: BlockConverter = ({ props = {} }) => {
  if (props.resetMode !== 'animated') return new OPResetCamera()
  // Only easeInOut is kept as authored; every other easing becomes linear. The default duration
  // applies when the prop is missing, whereas an empty string counts as 0.
  return new OPResetCamera({
    resetMode: 'animated',
    duration: readLooseNumber(props.duration, PERFORMANCE_DEFAULT_RESET_CAMERA_MS, 0),
    easing: props.easing === 'easeInOut' ? 'easeInOut' : 'linear',
    waitForComplete: waitsForComplete(props),
  })
}

/** The cues of a line's camera tags. Of several tags with one key, the first that has a configuration counts. */
export function convertInlineCameraCues(text: string, blockId = ''): DialogueCameraCues | undefined {
  const cues = new Map<string, DialogueCameraCue>()
  for (const { key, config, start } of scanDialogueCameraTags(text)) {
    if (!config || cues.has(key)) continue
    // These two come after the spread so that they override the tag's own values. Whether the line
    // waits is recorded once on the cue, and the commands inside it wait in either case.
    const props = { ...config.props, waitForComplete: 'true', shakeWaitForComplete: 'true' }
    // The wait is read from config.props because props already has it forced to 'true'. The tag's
    // start index in the id keeps several tags in one line apart.
    cues.set(key, {
      wait: config.props.waitForComplete === 'true',
      commands: readCommands({ id: `${blockId}-inline-camera-${start}`, props }, { inline: true }),
    })
  }
  // A line without usable tags gives undefined and not an empty object.
  return cues.size > 0 ? Object.fromEntries(cues) : undefined
}

function readCommands({ id, props = {} }: CameraBlock, { inline }: { inline: boolean }): DialogueCameraCommand[] {
  // Holds back the real camera shot as well as the move. cameraTiming makes the same test, so such
  // a block is a point there.
  if (props.targetSelectionPending === 'true') return []
  return [...convertMoveAndShake(id, props), ...convertRealCameraShot(props, inline)]
}

function convertMoveAndShake(id: string | undefined, props: BlockProps): DialogueCameraCommand[] {
  const patch = readCameraPatch(props)
  const shake = readCameraShake(props)
  // Shared by both paths below, so a block treats its timing alike whether it moves the camera or
  // objects.
  const motion = {
    duration: finiteNumberOrUndefined(props.duration) ?? 0,
    easing: normalizeCameraEasing(props.easing),
    tweenFields: readCameraTweenFields(props.tweenFields, patch),
    waitForComplete: waitsForComplete(props),
  }
  const objects = parseCameraObjectTargets(props.objectTargetsJson).map(runtimeCameraEffectTarget)
  // Returns even when the clip comes out empty; falling through would apply the block to the stage
  // camera instead of the objects.
  if (objects.length > 0) {
    const data = convertPreciseCameraBlock({ id: id || 'camera-object', props, objects, patch, shake, ...motion })
    return data ? [{ kind: 'stageAnimation', data }] : []
  }

  const commands: DialogueCameraCommand[] = []
  // Targets alone give no camera command, though the shake below still receives them. The motion
  // is spread last, so its values win over any of the same name in the patch.
  if (changesCamera(patch)) commands.push({ kind: 'camera', data: presentMembers({ ...patch, ...motion }) })
  if (shake) {
    // The shake has a wait flag of its own, and a missing one means not waiting. The block's
    // waitForComplete governs only the move.
    const waitForComplete = readTextFlag(props.shakeWaitForComplete) ?? false
    commands.push({ kind: 'shake', data: presentMembers({ ...shake, targets: patch.targets, waitForComplete }) })
  }
  return commands
}

/**
 * The inline flag matters to the result: a hold of 'line' gives holdAutoShots 1 for a block but 0
 * for a tag.
 */
function convertRealCameraShot(props: BlockProps, inline: boolean): DialogueCameraCommand[] {
  const data = readRealCameraShotBlock(props, inline)
  return data ? [{ kind: 'realCamera', data }] : []
}

export const camera: BlockType = {
  convert: convertCamera,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'camera',
    timing: cameraTiming,
    objectKeys: cameraKeys,
  },
}

export const resetCamera: BlockType = {
  convert: convertResetCamera,
  performance: {
    inSegment: 'allowed',
    inLoop: 'allowed',
    lane: 'camera',
    timing: resetCameraTiming,
    objectKeys: claims(CAMERA_OBJECT_KEY),
  },
}

function cameraTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (props.targetSelectionPending === 'true') return POINT
  // Missing, unreadable, zero and negative durations all become 0, which lets the sums below treat
  // them as no time.
  const positive = (value: unknown) => {
    const number = readNumeric(value)
    return isPositive(number) ? number : 0
  }
  const move = positive(props.duration)
  const shakes = readNumeric(props.shakeAmplitude) !== undefined && readNumeric(props.shakeFrequency) !== undefined
  // Follows readCameraShake: amplitude and frequency are both required, and the move's duration
  // goes before the shake's own. A move of 500 with a shakeDuration of 300 gives 500; without a
  // move it gives 300.
  const shake = shakes ? move || positive(props.shakeDuration) : 0
  const duration = Math.max(move, shake)
  // Names the prop that set the length, which is shakeDuration only when there is a shake and no
  // move.
  const field = durationFieldSpec(move === 0 && shake > 0 ? 'shakeDuration' : 'duration', 'string')
  return { duration, advances: duration > 0, ...field }
}

function resetCameraTiming({ props = {} }: ChapterBlock): PerformanceBlockTiming {
  if (props.resetMode !== 'animated') return POINT
  // A negative duration counts as 0, and then the reset does not advance the time.
  const duration = Math.max(0, readNumeric(props.duration) ?? PERFORMANCE_DEFAULT_RESET_CAMERA_MS)
  return { duration, advances: duration > 0, ...durationFieldSpec('duration', 'string') }
}

/** A block that names objects moves them and not the camera, but the camera blocks still take turns. */
function cameraKeys({ props = {} }: ChapterBlock): string[] {
  const objects = parseCameraObjectTargets(props.objectTargetsJson).map((target) =>
    target.kind === 'character' ? characterObjectKey(target.characterId) : SCENE_OBJECT_KEY,
  )
  // The set removes repeats, since two layers both map to the scene key. The camera key is there
  // even when objects are named.
  return [...new Set([CAMERA_OBJECT_KEY, ...objects])]
}
