import { layersOf, lightingMapsOf, scenePreloadURIs, withLayerIds } from '@engine/content/stage/scene-record'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import type { SceneData } from '@engine/types/scene'
import { ReplayableNode } from '../replayable-node'
import { DEFERRED } from '../stage-node'

/** Shows a scene beside those that stand. Unlike the story's stage operations it fails: a preview reports that. */
export class OPAddScene extends ReplayableNode<SceneData> {
  constructor(data: SceneData) {
    super(OPType.OP_ChangeScene, withLayerIds(data))
  }

  run(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.SceneSystem).addScene(this.data)
  }

  runImmediately(engine: QEVEngine): Promise<void> {
    return engine.getSubSystem(QEVEngineSubSystem.SceneSystem).addScene({ ...this.data, animated: false }, DEFERRED)
  }

  override getPreloadURIs(): string[] {
    const pictures = layersOf(this.data).flatMap((layer) => [layer.uri, ...lightingMapsOf(this.data, layer)])
    return scenePreloadURIs(this.data, pictures)
  }
}
