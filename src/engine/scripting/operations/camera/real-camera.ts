import type { OPRealCameraData } from '@engine/types/camera'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { StageNode } from '../stage-node'

/** Never waits: the camera moves over the following frames. */
export class OPRealCamera extends StageNode<OPRealCameraData> {
  constructor(data: OPRealCameraData) {
    super(OPType.OP_RealCamera, data)
  }

  protected play(engine: QEVEngine): void {
    this.apply(engine, false)
  }

  protected replay(engine: QEVEngine): void {
    this.apply(engine, true)
  }

  private apply(engine: QEVEngine, immediate: boolean): void {
    const { configure, release, shot } = this.data
    const camera = engine.getRealCameraController()
    if (configure?.enabled && configure.depths) {
      engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).bindCharactersToCamera(configure.depths)
    }
    if (configure) camera.configure(configure, immediate)
    if (release) camera.release(release.motion, immediate)
    if (shot) camera.shot(shot, immediate)
  }
}
