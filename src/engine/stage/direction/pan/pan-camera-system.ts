import { QEVEngineSystem } from '@engine/application/engine-system'
import { createLogger } from '@engine/base/log'
import type { PanCameraMoveOptions, PanCameraSystemApi } from '@engine/types/camera'
import type { EasingFunction } from '@engine/types/easing'
import { QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'

const log = createLogger('[PanCameraSystem]')

const NO_LAYER_MESSAGE = '[PanCameraSystem] sceneId is empty.'

/** The share of its way that a layer has come, when its speed is the inverse of a distance that changes evenly. */
function calculateVelocityIntegral(startDistance: number, endDistance: number, progress: number): number {
  if (!(startDistance > 0 && endDistance > 0)) throw new Error('z1 and z2 must be greater than 0')
  const change = endDistance - startDistance
  return change === 0 ? progress / startDistance : Math.log1p((change * progress) / startDistance) / change
}

/**
 * Pans by moving the scene layers themselves, the near ones further than the far ones.
 *
 * @public For hosts. The camera blocks of a story move the stage camera.
 */
export class QEVPanCameraSystem extends QEVEngineSystem implements PanCameraSystemApi {
  async moveScene(layerIds: readonly string[], options: PanCameraMoveOptions, sceneId?: string): Promise<void> {
    if (layerIds.length === 0) throw new Error(NO_LAYER_MESSAGE)
    for (const layerId of layerIds) {
      this.moveSceneElement(layerId, options, sceneId).catch((error: unknown) => {
        log.warn(`图层移动失败，已跳过: ${layerId}`, error)
      })
    }
  }

  async moveSceneElement(
    layerId: string,
    options: PanCameraMoveOptions,
    sceneId = QEV_DEFAULT_SCENE_ID,
  ): Promise<void> {
    if (!layerId) throw new Error(NO_LAYER_MESSAGE)
    const spriteId = QEV_SPRITE_ID_WITH_SCENE(sceneId, layerId)
    const layer = this.application.getRenderLayer(QEVRenderLayers.Scene)
    if (!layer.getSprite(spriteId)) throw new Error(`[PanCameraSystem] Scene sprite not found: ${spriteId}`)

    const distance = layer.getSceneLayerDistance(spriteId)
    const startDistance = options.startDistanceMap?.get(spriteId) ?? distance
    const endDistance = options.endDistanceMap?.get(spriteId) ?? distance
    const easingFunction: EasingFunction = (progress) => calculateVelocityIntegral(startDistance, endDistance, progress)
    // A bad distance fails here, where the caller hears of it, and not in a later frame.
    easingFunction(0)

    // Only the given properties move. The sprite's own position includes the camera, and must not become its base.
    const to = { duration: options.duration || 1, properties: options.properties }
    const playback = { easingFunction, waitForComplete: options.waitForComplete }
    await this.application
      .getSubSystem(QEVEngineSubSystem.AnimationSystem)
      .animate(layerId, { to }, playback, QEVObjectType.SceneLayer, sceneId, 'transform')
  }
}
