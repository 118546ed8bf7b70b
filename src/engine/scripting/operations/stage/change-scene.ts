import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { QEV_DEFAULT_SCENE_ID, type SceneData } from '@engine/types/scene'
import { prepareForCameraReset } from '../camera/handover'
import { logFailure } from '../failures'
import { type FollowUpWording, startFollowUpMethod } from '../follow-up-method'
import { DEFERRED, StageNode } from '../stage-node'
import { layersOf, lightingMapsOf, scenePreloadURIs, stageLayersOf, withLayerIds } from './scene-record'

const DISPLAY_METHOD: FollowUpWording = {
  prefix: '[SceneDisplayMethod]',
  methodFailed: '扩展方法执行失败，场景仍保持展示',
  unexpected: '展示后附加调用发生未预期错误，已隔离',
}

/** Shows a scene in place of all that stand. */
export class OPChangeScene extends StageNode<SceneData> {
  constructor(data: SceneData) {
    super(OPType.OP_ChangeScene, withLayerIds({ ...data, sceneId: data.sceneId || QEV_DEFAULT_SCENE_ID }))
  }

  protected async play(engine: QEVEngine): Promise<void> {
    const scene = this.data
    const orElse = syncToDirector(engine, scene)
    resetCameraIfNeeded(engine, scene)
    const isCut = scene.animated === false || scene.transition_mode === 'cut'
    if (scene.wait_for_complete || isCut) await showScene(engine, scene, orElse)
    else void logFailure('[OPChangeScene] 非阻塞场景切换出错:', () => showScene(engine, scene, orElse))
  }

  protected replay(engine: QEVEngine): Promise<void> {
    const scenes = engine.getSubSystem(QEVEngineSubSystem.SceneSystem)
    // An open transaction hands the director its final scene when it commits.
    if (!scenes.isSeekSceneTransactionActive()) syncToDirector(engine, this.data)
    resetCameraIfNeeded(engine, this.data)
    return scenes.changeScene({ ...this.data, animated: false }, DEFERRED)
  }

  override getPreloadURIs(): string[] {
    const layers = layersOf(this.data)
    const maps = layers.flatMap((layer) => lightingMapsOf(this.data, layer))
    return scenePreloadURIs(this.data, [...layers.map((layer) => layer.uri), ...maps])
  }
}

async function showScene(engine: QEVEngine, scene: SceneData, orElse: SceneData[]): Promise<void> {
  await engine.getSubSystem(QEVEngineSubSystem.SceneSystem).changeScene(scene, { orElse })
  const sceneId = scene.sceneId?.trim()
  if (sceneId) startFollowUpMethod(engine, scene.on_display_method, DISPLAY_METHOD, { scene: sceneId })
}

/** Returns the scenes that would have come before this one. */
function syncToDirector(engine: QEVEngine, scene: SceneData): SceneData[] {
  const passedOver = engine.getSubSystem(QEVEngineSubSystem.AnimationSystem).releaseScene(scene.sceneId)
  const layers = stageLayersOf(scene)
  engine.getSubSystem(QEVEngineSubSystem.StageDirector).applyScene(scene.sceneId, layers, scene.mouse_parallax)
  return passedOver
}

function resetCameraIfNeeded(engine: QEVEngine, scene: SceneData): void {
  if (!scene.reset_camera) return
  void logFailure('[OPChangeScene] 镜头复位出错:', () => {
    prepareForCameraReset(engine)
    return engine.getSubSystem(QEVEngineSubSystem.StageDirector).resetCamera()
  })
}
