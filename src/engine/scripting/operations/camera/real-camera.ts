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
    if (configure?.enabled && configure.depths) bindCharacters(engine, configure.depths)
    if (configure) camera.configure(configure, immediate)
    if (release) camera.release(release.motion, immediate)
    if (shot) camera.shot(shot, immediate)
  }
}

/** During a seek the characters are only recorded, and the director knows none of them. */
function bindCharacters(engine: QEVEngine, depths: Readonly<Record<string, number>>): void {
  engine.getSubSystem(QEVEngineSubSystem.CharacterSystem).ensurePendingCharactersCameraBound(depths)
  engine.getSubSystem(QEVEngineSubSystem.StageDirector).bindCharactersForRealCamera(depths)
}
