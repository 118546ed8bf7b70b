import { Mover } from '@engine/base/mover'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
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
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    const mover = new Mover()
    // Scenes that running clips were still to show stay away.
    if (data.sceneId === 'all') mover.take(engine.getSubSystem(QEVEngineSubSystem.StageDirector), ['scene'])
    else mover.take(scenes, [data.sceneId ?? QEV_DEFAULT_SCENE_ID])
    const destroy = () =>
      data.sceneId === 'all' ? scenes.destroyAllScenes() : scenes.destroyScene(data, data.animated ?? true)
    if (data.wait_for_complete) await destroy()
    else void logFailure('[OPDestroyScene] 非阻塞场景销毁出错:', destroy)
  }

  protected replay(engine: QEVEngine): Promise<void> {
    const { data } = this
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    return data.sceneId === 'all' ? scenes.destroyAllScenes(DEFERRED) : scenes.destroyScene(data, false, DEFERRED)
  }
}
