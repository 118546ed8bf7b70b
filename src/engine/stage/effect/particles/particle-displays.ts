// The entry of the particle code, which is fetched on first use. Outside this folder import it only with `import()`.
import { resolveParticleCameraDepthPercent } from '@engine/content/stage/follow-camera'
import { resolveParticleEffectOptions } from '@engine/content/stage/particle-options'
import type { SceneParticleLayer } from '@engine/types/effects'
import { type QEVEngine, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE, type QEVEffect } from '@engine/types/render'
import type { ParticleCameraBinding } from './particle-camera'
import { type ParticleEffectSetup, ParticleObjectsEffect } from './particle-objects-effect'

/**
 * Both defaults are fallbacks for camera_depth_percent. At 0 the particle camera has no
 * fly-through and no parallax by depth, and a zoom magnifies the particles instead of bringing
 * them nearer.
 */
const PARTICLE_CAMERA_FOLLOW_DEFAULT_DEPTH_PERCENT = 100
const PARTICLE_CAMERA_SCENE_LAYER_DEFAULT_DEPTH_PERCENT = 0
/**
 * The sprite reports seconds while onUpdate counts steps, so half a second becomes 30 steps.
 */
const STEPS_PER_SECOND = 60

export function isParticleEffect(effect: QEVEffect): effect is ParticleObjectsEffect {
  return effect instanceof ParticleObjectsEffect
}

/** An effect for the Scene layer's list of effects. It follows the camera only when its options say so. */
export function createStageParticles(engine: QEVEngine, setup: ParticleEffectSetup): ParticleObjectsEffect {
  const { options, placement } = setup
  const scene = engine.getRenderLayer(QEVRenderLayers.Scene)
  const anchorId = placement && QEV_SPRITE_ID_WITH_SCENE(placement.sceneId, placement.layerId)
  // Without camera_follow the effect gets no binding.
  const cameraBinding: ParticleCameraBinding | undefined = options.camera_follow && {
    parentFollowsCamera: false,
    // Passed as a function because the particle camera asks for the distance at the start of each
    // frame, so a layer that changes its distance later is followed. Without a placement the
    // distance is 1.
    resolveLayerDistance: () => (anchorId ? scene.getSceneLayerDistance(anchorId) : 1),
    depthPercent: resolveParticleCameraDepthPercent(
      options.camera_depth_percent,
      PARTICLE_CAMERA_FOLLOW_DEFAULT_DEPTH_PERCENT,
    ),
    interleaveCharacters: options.camera_interleave === true && !placement,
  }
  // Spread first, so the binding made here wins over one in the setup.
  return new ParticleObjectsEffect(engine, { ...setup, cameraBinding })
}

/** Makes an effect the picture of a scene layer's sprite, which drives it and in the end destroys it. */
export function attachSceneParticleDisplay(engine: QEVEngine, { sprite, texture, particle }: SceneParticleLayer): void {
  const scene = engine.getRenderLayer(QEVRenderLayers.Scene)
  const options = resolveParticleEffectOptions(particle?.preset ?? 'LIGHT_SNOW', particle?.optionsJson)
  const effect = new ParticleObjectsEffect(engine, {
    id: `${sprite.id}:particles`,
    texture,
    options,
    skipDebugger: true,
    cameraBinding: {
      parentFollowsCamera: true,
      resolveLayerDistance: () => scene.getSceneLayerDistance(sprite.id),
      depthPercent: resolveParticleCameraDepthPercent(
        options.camera_depth_percent,
        PARTICLE_CAMERA_SCENE_LAYER_DEFAULT_DEPTH_PERCENT,
      ),
    },
  })
  const displayObject = effect.parentSprite.rawSprite
  // May run twice, once from the catch below and once from the sprite, so a destroyed display
  // object ends it early. The effect is disposed before the display object, while its container
  // still exists.
  const destroy = () => {
    if (displayObject.destroyed) return
    effect.dispose()
    effect.parentSprite.dispose()
    displayObject.destroy({ children: true })
  }
  const { width, height } = engine.getConfig()
  try {
    sprite.setDynamicDisplay({
      displayObject,
      bounds: { x: 0, y: 0, width, height },
      compositeAlpha: true,
      update(seconds) {
        effect.onUpdate(seconds * STEPS_PER_SECOND)
        return displayObject.visible
      },
      destroy,
    })
  } catch (error) {
    // The sprite has not taken the effect over when this call throws, so it is destroyed here
    // before the error goes on.
    destroy()
    throw error
  }
}
