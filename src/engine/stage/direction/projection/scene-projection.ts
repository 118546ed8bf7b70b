import { requestRenderInvalidation } from '@engine/application/render/render-invalidation'
import { type FollowCameraInput, resolveParticleCameraFrame } from '@engine/content/stage/follow-camera'
import {
  projectRealCameraPoint,
  type RealCameraProjection,
  resolveRealCameraLayerDepth,
} from '@engine/content/stage/real-camera'
import { type QEVEngine, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import { QEV_DEFAULT_SCENE_ID } from '@engine/types/scene'
import type { StageSprite } from '@engine/types/sprite'
import type { LayerBase, StageLayer, StageSceneState } from '@engine/types/stage'
import { applyDepthOfField, resolveDepthOfField, resolveRealCameraDepthOfField } from './depth-of-field'
import { baseOf, patchBase, place } from './placement'

const EDGE_TOLERANCE_PX = 1

type MouseView = Pick<FollowCameraInput, 'mouseParallax' | 'pointerX' | 'pointerY'>

/** A layer with the id under which its sprite and its base are found. */
interface ListedLayer {
  layer: StageLayer
  spriteId: string
  /** How its own scene last followed the mouse: a leaving layer would jump if it took over that of the next. */
  leavingView?: MouseView
}

/** Layers of these ids only mark where the characters stand among the others. */
export function isCharacterPlaceholder({ id }: StageLayer): boolean {
  return id === QEVRenderLayers.NormalCharacter || id === QEVRenderLayers.OverlayCharacter
}

export function layerOffsetPx(percent: number | undefined, extent: number): number {
  return ((percent ?? 0) / 100) * extent
}

/** Keeps the bases of the scene layers, and places their sprites by base and camera. */
export class SceneProjection {
  private readonly bases = new Map<string, LayerBase>()
  private listedScene?: StageSceneState
  private listed = new Map<string, ListedLayer>()
  private projected?: FollowCameraInput
  private readonly point: RealCameraProjection = { x: 0, y: 0, scale: 1, fade: 1 }

  constructor(private readonly engine: QEVEngine) {}

  getSprite(sceneId: string | undefined, layerId: string): StageSprite | undefined {
    return this.engine.getRenderLayer(QEVRenderLayers.Scene).getSprite(spriteIdOf(sceneId, layerId))
  }

  getBase(sceneId: string | undefined, layerId: string): LayerBase | undefined {
    const base = this.bases.get(spriteIdOf(sceneId, layerId))
    return base && { ...base }
  }

  writeBase(sceneId: string | undefined, layerId: string, patch: Partial<LayerBase>): void {
    const spriteId = spriteIdOf(sceneId, layerId)
    this.bases.set(spriteId, patchBase(this.bases.get(spriteId) ?? baseOf(this.getSprite(sceneId, layerId)), patch))
  }

  /**
   * Also forgets the bases of layers that have gone. A sprite that still stands keeps its base: it is listed again when
   * the next scene does not load, and would otherwise take its projected place for its base.
   */
  project(scene: StageSceneState, input: FollowCameraInput): void {
    if (scene !== this.listedScene) this.list(scene)
    this.placeLayers(input)
    this.projected = input
    const sprites = this.engine.getRenderLayer(QEVRenderLayers.Scene)
    for (const spriteId of this.bases.keys()) {
      if (!this.listed.has(spriteId) && !sprites.getSprite(spriteId)) this.bases.delete(spriteId)
    }
  }

  clear(): void {
    this.bases.clear()
  }

  private placeLayers(input: FollowCameraInput): void {
    const { camera, portraitCamera } = input
    const currentFrame = resolveParticleCameraFrame(input)
    const isTargeted = camera.targets.includes('scene')
    // Another camera may need another picture though nothing moves: its lenses change too.
    const hasNewCamera = camera !== this.projected?.camera || portraitCamera !== this.projected.portraitCamera
    const needsRedraw = hasNewCamera && !currentFrame.real && (isTargeted || portraitCamera.targets.includes('scene'))
    const depthOfField = currentFrame.real
      ? resolveRealCameraDepthOfField(camera, input.realCamera, isTargeted)
      : resolveDepthOfField(camera, portraitCamera, isTargeted, portraitCamera.depthBlurBackground === true)
    const sprites = this.engine.getRenderLayer(QEVRenderLayers.Scene)

    for (const { layer, spriteId, leavingView } of this.listed.values()) {
      const sprite = sprites.getSprite(spriteId)
      if (!sprite || isCharacterPlaceholder(layer)) continue
      const frame = leavingView ? resolveParticleCameraFrame({ ...input, ...leavingView }) : currentFrame
      const { real } = frame
      const base = this.bases.get(spriteId) ?? this.adopt(sprite)
      const { distance } = layer
      let x = base.baseX + layerOffsetPx(layer.offsetXPercent, input.screenWidth)
      let y = base.baseY + layerOffsetPx(layer.offsetYPercent, input.screenHeight)
      let zoom = frame.zoom
      let depth = distance
      if (real) {
        depth = resolveRealCameraLayerDepth(distance, real.backgroundDepth, real.backgroundFloor)
        const point = projectRealCameraPoint(x, y, depth, real.view, this.point)
        x = point.x + real.pointerX / distance
        y = point.y + real.pointerY / distance
        zoom = point.scale * real.mouseScale
      } else {
        x += frame.offsetX / distance
        y += frame.offsetY / distance
      }
      place(sprite, x, y, base.baseScaleX * zoom, base.baseScaleY * zoom)
      applyDepthOfField(sprite, depthOfField, depth, depthOfField && fillsStage(sprite, input))
      if (needsRedraw) requestRenderInvalidation(sprite.rawSprite)
    }
  }

  private adopt(sprite: StageSprite): LayerBase {
    const base = baseOf(sprite)
    this.bases.set(sprite.id, base)
    return base
  }

  /**
   * A scene changed to its own id lists a recurring layer as leaving and as current, but has one sprite for it.
   * The current record comes last, and so wins.
   */
  private list(scene: StageSceneState): void {
    const layers = [
      ...scene.leavingLayers.map((layer) => this.listLeaving(layer)),
      ...scene.layers.map((layer) => listLayer(scene.id, layer)),
    ]
    this.listed = new Map(layers.map((layer) => [layer.spriteId, layer]))
    this.listedScene = scene
  }

  private listLeaving(layer: StageLayer): ListedLayer {
    const listed = listLayer(layer.ownerSceneId, layer)
    const { leavingView } = this.listed.get(listed.spriteId) ?? {}
    if (leavingView || !this.projected) return { ...listed, leavingView }
    const { mouseParallax, pointerX, pointerY } = this.projected
    return { ...listed, leavingView: { mouseParallax, pointerX, pointerY } }
  }
}

function listLayer(sceneId: string | undefined, layer: StageLayer): ListedLayer {
  return { layer, spriteId: spriteIdOf(sceneId, layer.id) }
}

function spriteIdOf(sceneId: string | undefined, layerId: string): string {
  return QEV_SPRITE_ID_WITH_SCENE(sceneId ?? QEV_DEFAULT_SCENE_ID, layerId)
}

function fillsStage(sprite: StageSprite, { screenWidth, screenHeight }: FollowCameraInput): boolean {
  const { x, y, width, height, anchor } = sprite
  const left = x - anchor.x * width
  const top = y - anchor.y * height
  return Math.max(left, top, screenWidth - left - width, screenHeight - top - height) <= EDGE_TOLERANCE_PX
}
