import { placeholder } from '@engine/base/placeholder'
import type { DialogueCameraCommand, DialogueCameraCues, DialogueCameras } from '@engine/types/camera'
import type { QEVEngine } from '@engine/types/engine'
import type { OPNode } from '@engine/types/operation'

// Camera cues inside a line are not played yet: the first one reached warns, and the line goes on.

const missing = placeholder<DialogueCameras>('DialogueInlineCameraRuntime')

const idleCommand = placeholder<OPNode>('DialogueCameraCommand', {
  requiresSceneMaterialization: () => false,
  requiresCharacterMaterialization: () => false,
})

/** The cameras of one run of a line. */
export function createDialogueCameras(
  _engine: QEVEngine,
  _cues: DialogueCameraCues,
  _runSignal: AbortSignal,
): DialogueCameras {
  return {
    trigger: async (key, immediate) => missing.trigger(key, immediate),
    restore: async (text) => missing.restore(text),
    finish: async () => {},
  }
}

export function createDialogueCameraCommand(_command: DialogueCameraCommand): OPNode {
  return idleCommand
}
