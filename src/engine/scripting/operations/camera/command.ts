import type { DialogueCameraCommand } from '@engine/types/camera'
import type { OPNode } from '@engine/types/operation'
import { OPCamera } from './camera'
import { OPRealCamera } from './real-camera'
import { OPShakeCamera } from './shake-camera'
import { OPStageAnimation } from './stage-animation'

export function createCameraNode(command: DialogueCameraCommand): OPNode {
  switch (command.kind) {
    case 'camera':
      return new OPCamera(command.data)
    case 'shake':
      return new OPShakeCamera(command.data)
    case 'stageAnimation':
      return new OPStageAnimation(command.data)
    case 'realCamera':
      return new OPRealCamera(command.data)
  }
}
