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
    const arrival = this.letSceneCome(engine)
    if (arrival && !(await arrival)) return
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    const destroy = () =>
      data.sceneId === 'all' ? scenes.destroyAllScenes() : scenes.destroyScene(data, data.animated ?? true)
    if (data.wait_for_complete) await destroy()
    else void logFailure('[OPDestroyScene] 非阻塞场景销毁出错:', destroy)
  }

  protected async replay(engine: QEVEngine): Promise<void> {
    const { data } = this
    const arrival = this.letSceneCome(engine)
    if (arrival && !(await arrival)) return
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    return data.sceneId === 'all' ? scenes.destroyAllScenes(DEFERRED) : scenes.destroyScene(data, false, DEFERRED)
  }

  /**
   * A clip may still have to show the scene that is to go. Of all scenes, one that would come later stays away. Resolves
   * to whether the story still goes on.
   */
  private letSceneCome(engine: QEVEngine): Promise<boolean> | undefined {
    const { sceneId = QEV_DEFAULT_SCENE_ID } = this.data
    const animations = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem)
    const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
    if (sceneId !== 'all') return animations.waitForScene(sceneId)?.then(() => !signal.aborted)
    animations.releaseScene()
    return undefined
  }
}
