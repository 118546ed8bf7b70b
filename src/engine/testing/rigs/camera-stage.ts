import { QEVSceneLayer } from '@engine/application/render/scene-layer'
import { QEVAnimationSystem } from '@engine/stage/animation/animation-system'
import { StageBreathController } from '@engine/stage/direction/breath/stage-breath-controller'
import { QEVPanCameraSystem } from '@engine/stage/direction/pan/pan-camera-system'
import { RealCameraController } from '@engine/stage/direction/real-camera/real-camera-controller'
import { QEVSprite } from '@engine/stage/sprite/qev-sprite'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import { Container, Texture, TextureSource } from 'pixi.js'
import { onTestFinished, vi } from 'vitest'
import { createCharacterStage } from './character-stage'

const FRAME_MS = 16

/**
 * The character stage with the real camera, the breath and the pan camera, under fake timers. Its scene has the layers
 * "near" and "far", at distances 1 and 2, which fill the screen exactly.
 */
export async function createCameraStage() {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const stage = await createCharacterStage({
    parts: {
      Scene: (engine) => new QEVSceneLayer(engine),
      AnimationSystem: (engine) => new QEVAnimationSystem(engine),
      PanCameraSystem: (engine) => new QEVPanCameraSystem(engine),
      realCamera: (engine) => new RealCameraController(engine),
      stageBreath: (engine) => new StageBreathController(engine),
    },
  })
  const scene = stage.engine.getRenderLayer('Scene')
  const texture = new Texture({ source: new TextureSource({ width: 1920, height: 1080 }) })
  const addLayer = (id: string, distance: number) => {
    const sprite = new QEVSprite(QEV_SPRITE_ID_WITH_SCENE(QEV_DEFAULT_SCENE_ID, id), QEVObjectType.SceneLayer, texture)
    void scene.addSprite(sprite, false)
    scene.setSceneLayerDistance(sprite.id, distance)
    return { id, distance, assetPath: '', sprite }
  }
  const [far, near] = [addLayer('far', 2), addLayer('near', 1)]
  stage.director.applyScene(QEV_DEFAULT_SCENE_ID, [far, near])

  // Layers without a canvas have no containers.
  const containers = { scene: new Container(), characters: new Container() }
  vi.spyOn(scene, 'getOffscreenContainer').mockReturnValue(containers.scene)
  vi.spyOn(stage.layer, 'getOffscreenContainer').mockReturnValue(containers.characters)

  /** Makes the frames of that time, and looks at each. */
  function pass(ms: number, afterFrame?: () => void): void {
    for (let elapsedMs = 0; elapsedMs < ms; elapsedMs += FRAME_MS) {
      stage.ticker.step(FRAME_MS)
      afterFrame?.()
    }
  }

  /** The most pixels by which a corner of the screen lies outside a scene layer. */
  function exposure(): number {
    const corners = [0, 1920].flatMap((x) => [0, 1080].map((y) => ({ x, y })))
    const outside = [far, near].flatMap(({ sprite }) =>
      corners.flatMap((corner) => {
        const { x, y } = sprite.rawSprite.toLocal(containers.scene.toLocal(corner))
        return [-x, -y, x - 1920, y - 1080]
      }),
    )
    return Math.max(0, ...outside)
  }

  const asksForFrames = () => stage.ticker.getTicker().count > 0 || vi.getTimerCount() > 0

  return { ...stage, far: far.sprite, near: near.sprite, containers, pass, exposure, asksForFrames }
}
