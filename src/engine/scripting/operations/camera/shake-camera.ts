import { willStartStageAnimationShake as willStartCameraShake } from '@engine/content/stage/clip-event'
import type { OPShakeCameraData } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'
import { bindCharactersToCamera, prepareForCameraPatch } from './handover'

export class OPShakeCamera extends StageNode<OPShakeCameraData> {
  constructor(data: OPShakeCameraData) {
    super(OPType.OP_ShakeCamera, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { waitForComplete, ...shake } = this.data
    if (!willStartCameraShake(shake)) return
    prepareForCameraPatch(engine)
    bindCharactersToCamera(engine, shake.targets)
    const shaking = this.tolerate(() => engine.getSubSystem(QEVEngineSubSystem.StageDirector).shakeCamera(shake))
    if (waitForComplete !== false) await shaking
  }

  /** Nothing shakes, but the camera's targets and the binding of the characters outlast a shake. */
  protected async replay(engine: QEVEngine): Promise<void> {
    if (!willStartCameraShake(this.data)) return
    const { targets } = this.data
    bindCharactersToCamera(engine, targets)
    if (targets) return engine.getSubSystem(QEVEngineSubSystem.StageDirector).applyCamera({ targets })
  }
}
