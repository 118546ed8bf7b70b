import { Mover } from '@engine/base/mover'
import {
  layersOf,
  lightingMapsOf,
  scenePreloadURIs,
  stageLayersOf,
  withLayerIds,
} from '@engine/content/stage/scene-record'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import { OPType } from '@engine/types/operation'
import { QEV_DEFAULT_SCENE_ID, type SceneData } from '@engine/types/scene'
import { prepareForCameraReset } from '../camera/handover'
import { logFailure } from '../failures'
import { type FollowUpWording, startFollowUpMethod } from '../follow-up-method'
import { DEFERRED, StageNode } from '../stage-node'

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
    syncToDirector(engine, scene)
    resetCameraIfNeeded(engine, scene)
    const isCut = scene.animated === false || scene.transition_mode === 'cut'
    if (scene.wait_for_complete || isCut) await showScene(engine, scene)
    else void logFailure('[OPChangeScene] 非阻塞场景切换出错:', () => showScene(engine, scene))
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

async function showScene(engine: QEVEngine, scene: SceneData): Promise<void> {
  await engine.getSubSystem(QEVEngineSubSystem.SceneSystem).changeScene(scene)
  const sceneId = scene.sceneId?.trim()
  if (sceneId) startFollowUpMethod(engine, scene.on_display_method, DISPLAY_METHOD, { scene: sceneId })
}

function syncToDirector(engine: QEVEngine, scene: SceneData): void {
  const director = engine.getSubSystem(QEVEngineSubSystem.StageDirector)
  // Scenes that running clips were still to show stay away.
  new Mover().take(director, ['scene'])
  director.applyScene(scene.sceneId, stageLayersOf(scene), scene.mouse_parallax)
}

function resetCameraIfNeeded(engine: QEVEngine, scene: SceneData): void {
  if (!scene.reset_camera) return
  void logFailure('[OPChangeScene] 镜头复位出错:', () => {
    prepareForCameraReset(engine)
    return engine.getSubSystem(QEVEngineSubSystem.StageDirector).resetCamera()
  })
}
