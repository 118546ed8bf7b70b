import { normalizeCameraEasing } from '@engine/content/easing'
import { presentMembers } from '@engine/content/members'
import { readRealCameraShotBlock } from '@engine/content/performance/real-camera-rule'
import { readLooseNumber } from '@engine/content/read'
import { runtimeCameraEffectTarget } from '@engine/content/stage/clip-camera-target'
import { parseCameraObjectTargets } from '@engine/content/stage/target'
import type { DialogueCameraCommand, DialogueCameraCue, DialogueCameraCues } from '@engine/types/camera'
import type { BlockConverter, BlockProps, ChapterBlock } from '@engine/types/chapter'
import { scanDialogueCameraTags } from '@engine/ui/text/inline-tags'
import { createCameraNode } from '../../../operations/camera/command'
import { OPResetCamera } from '../../../operations/stage/reset-camera'
import { readCameraTweenFields } from '../../props'
import { finiteNumberOrUndefined, readTextFlag, waitsForComplete } from '../read-props'
import { changesCamera, readCameraPatch, readCameraShake } from './camera-props'
import { convertPreciseCameraBlock } from './object-camera'

const DEFAULT_RESET_MS = 500

type CameraBlock = Pick<ChapterBlock, 'id' | 'props'>

export const convertCamera: BlockConverter = (block) => readCommands(block, { inline: false }).map(createCameraNode)

export const convertResetCamera: BlockConverter = ({ props = {} }) => {
  if (props.resetMode !== 'animated') return new OPResetCamera()
  return new OPResetCamera({
    resetMode: 'animated',
    duration: readLooseNumber(props.duration, DEFAULT_RESET_MS, 0),
    easing: props.easing === 'easeInOut' ? 'easeInOut' : 'linear',
    waitForComplete: waitsForComplete(props),
  })
}

/** The cues of a line's camera tags. Of several tags with one key, the first that has a configuration counts. */
export function convertInlineCameraCues(text: string, blockId = ''): DialogueCameraCues | undefined {
  const cues = new Map<string, DialogueCameraCue>()
  for (const { key, config, start } of scanDialogueCameraTags(text)) {
    if (!config || cues.has(key)) continue
    const props = { ...config.props, waitForComplete: 'true', shakeWaitForComplete: 'true' }
    cues.set(key, {
      wait: config.props.waitForComplete === 'true',
      commands: readCommands({ id: `${blockId}-inline-camera-${start}`, props }, { inline: true }),
    })
  }
  return cues.size > 0 ? Object.fromEntries(cues) : undefined
}

function readCommands({ id, props = {} }: CameraBlock, { inline }: { inline: boolean }): DialogueCameraCommand[] {
  if (props.targetSelectionPending === 'true') return []
  return [...convertMoveAndShake(id, props), ...convertRealCameraShot(props, inline)]
}

function convertMoveAndShake(id: string | undefined, props: BlockProps): DialogueCameraCommand[] {
  const patch = readCameraPatch(props)
  const shake = readCameraShake(props)
  const motion = {
    duration: finiteNumberOrUndefined(props.duration) ?? 0,
    easing: normalizeCameraEasing(props.easing),
    tweenFields: readCameraTweenFields(props.tweenFields, patch),
    waitForComplete: waitsForComplete(props),
  }
  const objects = parseCameraObjectTargets(props.objectTargetsJson).map(runtimeCameraEffectTarget)
  if (objects.length > 0) {
    const data = convertPreciseCameraBlock({ id: id || 'camera-object', props, objects, patch, shake, ...motion })
    return data ? [{ kind: 'stageAnimation', data }] : []
  }

  const commands: DialogueCameraCommand[] = []
  if (changesCamera(patch)) commands.push({ kind: 'camera', data: presentMembers({ ...patch, ...motion }) })
  if (shake) {
    const waitForComplete = readTextFlag(props.shakeWaitForComplete) ?? false
    commands.push({ kind: 'shake', data: presentMembers({ ...shake, targets: patch.targets, waitForComplete }) })
  }
  return commands
}

function convertRealCameraShot(props: BlockProps, inline: boolean): DialogueCameraCommand[] {
  const data = readRealCameraShotBlock(props, inline)
  return data ? [{ kind: 'realCamera', data }] : []
}
