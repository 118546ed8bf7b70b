import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { logFailure } from '../failures'
import { DEFERRED, StageNode } from '../stage-node'

interface DestroySceneData {
  /** "all" destroys every scene. */
  sceneId?: string
  animated?: boolean
  wait_for_complete?: boolean
}

export class OPDestroyScene extends StageNode<DestroySceneData> {
  constructor(data: DestroySceneData = {}) {
    super(OPType.OP_DestroyScene, data)
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const { data } = this
    this.letSceneGo(engine)
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    const destroy = () =>
      data.sceneId === 'all' ? scenes.destroyAllScenes() : scenes.destroyScene(data, data.animated ?? true)
    if (data.wait_for_complete) await destroy()
    else void logFailure('[OPDestroyScene] 非阻塞场景销毁出错:', destroy)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    const { data } = this
    this.letSceneGo(engine)
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    return data.sceneId === 'all' ? scenes.destroyAllScenes(DEFERRED) : scenes.destroyScene(data, false, DEFERRED)
  }

  /** A clip may still have a scene to show, which would come after all are gone. */
  private letSceneGo(engine: QEVEngine): void {
    if (this.data.sceneId === 'all') engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).releaseScene()
  }
}
