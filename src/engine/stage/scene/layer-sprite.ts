/*
 * Turns one layer of a scene into a sprite from textures that were loaded beforehand. Particle
 * layers hand their texture to the effect system; the others show it as their picture and may get
 * a lighting filter. Layout comes last, and a failure in any of these steps disposes the half-made
 * sprite before the error goes on to the caller.
 */
import type { Size } from '@engine/base/coordinates'
import { normalizeSceneLightingConfig } from '@engine/content/stage/lighting'
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEVObjectType } from '@engine/types/kinds'
import { QEV_SPRITE_ID_WITH_SCENE } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import type { HeldTextures } from '../sprite/held-textures'
import { QEVSprite } from '../sprite/qev-sprite'
import { SceneLayerLightingFilter } from './lighting-filter'
import type { StandingLayer, StandingScene } from './standing-scene'

const SCENE_LAYER_LIGHTING_FILTER_OWNER = 'scene-layer-lighting'

/** Makes the sprites of scene layers: sized, placed and lit, but not yet on stage. */
export class LayerSpriteFactory {
  constructor(private readonly engine: QEVEngine) {}

  /** A layer whose picture is missing gets no sprite. */
  create(scene: StandingScene, layer: StandingLayer, textures: HeldTextures): StageSprite | undefined {
    const texture = textures.get(layer.uri)
    if (!texture) return undefined
    const config = this.engine.getConfig()
    // Such a layer still needs its texture, but for the particles: the sprite itself is made
    // without a picture.
    const isParticleLayer = layer.kind === 'particle'
    const sprite = new QEVSprite(
      QEV_SPRITE_ID_WITH_SCENE(scene.sceneId, layer.id),
      QEVObjectType.SceneLayer,
      isParticleLayer ? undefined : texture,
      config.graphicsRendering?.imageSampling,
      this.engine.getRenderLayer(QEVRenderLayers.Scene).getEffectResolution(),
    )
    const effects = this.engine.getSubSystem(QEVEngineSubSystem.EffectSystem)
    try {
      if (isParticleLayer) effects.attachSceneParticleDisplay({ sprite, texture, particle: layer.particle })
      else light(sprite, scene, layer, textures)
      layOut(sprite, scene, config)
    } catch (error) {
      // Nobody else knows the sprite yet, so it has to be disposed here.
      sprite.dispose()
      throw error
    }
    return sprite
  }
}

function light(sprite: StageSprite, scene: StandingScene, layer: StandingLayer, textures: HeldTextures): void {
  const lighting = normalizeSceneLightingConfig(scene.lighting)
  const normalTexture = textures.get(layer.normal_uri)
  const depthTexture = textures.get(layer.depth_uri)
  // One map is enough for lighting; the filter copes with the other being absent.
  if (!lighting?.enabled || (!normalTexture && !depthTexture)) return
  const filter = new SceneLayerLightingFilter({
    lighting,
    picture: sprite.picture,
    normalTexture,
    depthTexture,
    normalStrength: layer.normal_strength,
    depthStrength: layer.depth_strength,
    invertDepth: layer.invert_depth,
    flipNormalY: layer.flip_normal_y,
  })
  try {
    sprite.setOwnedPersistentFilter(SCENE_LAYER_LIGHTING_FILTER_OWNER, filter)
  } catch (error) {
    // Until the sprite has accepted the filter, it belongs to this function, and destroying it
    // lets go of the maps it holds.
    filter.destroy()
    throw error
  }
}

function layOut(sprite: StageSprite, scene: StandingScene, { width, height }: Size): void {
  // Set before the position, whose default depends on it.
  sprite.anchor = scene.anchor ?? 'center'
  // An explicit size wins over the display type.
  if (scene.size) sprite.setSize(scene.size)
  else sprite.setDisplayType(scene.display_type ?? 'by_width', width, height)
  // Without a position, a layer anchored at its horizontal middle goes to the centre of the
  // canvas, and any other to the origin.
  sprite.setPosition(scene.position || (sprite.anchor.x === 0.5 ? '(center,center)' : '(0,0)'), width, height)
}
