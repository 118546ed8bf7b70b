/*
 * Joins the parts of the stage once they can be looked up in the registry. The director gets its
 * clock, its renderer and its lenses, and camera transforms for videos flow back from the renderer
 * to the effects. The lenses receive functions instead of fixed objects, and sprite changes make
 * them refresh.
 */
import { type QEVEngine, QEVRenderLayers } from '@engine/types/engine'
import type { PartRegistry } from './engine-parts'

/** Connects the director with what draws its snapshots, and tells the lenses what they look at. */
export function wireStage(engine: QEVEngine, parts: PartRegistry): void {
  const director = parts.get('StageDirector')
  const stageRender = parts.get('stageRender')
  const lenses = parts.get('lensEffects')
  director.attachPerformanceClock(engine.getPerformanceAnimationClock())
  director.attachRender(stageRender)
  // The effect system is looked up when a transform arrives, not while the stage is being wired.
  stageRender.attachVideoCameraSink((transform) => parts.get('EffectSystem').setVideoCameraTransform(transform))
  director.attachLensEffects(lenses)
  engine.onDestroy(engine.on('resolution_changed', (width, height) => parts.get('uiLens').setSize(width, height)))

  const scene = parts.get(QEVRenderLayers.Scene)
  const characters = [parts.get(QEVRenderLayers.NormalCharacter), parts.get(QEVRenderLayers.OverlayCharacter)]
  lenses.registerTarget('scene', [() => scene.getFilterContainer()])
  lenses.registerTarget(
    'characters',
    characters.map((layer) => () => layer.getFilterContainer()),
  )
  // The sprite list differs from one moment to the next, so it is filtered anew whenever the
  // lenses call this.
  lenses.registerObjectTarget('scene', () =>
    scene
      .getSpriteList()
      .filter((sprite) => sprite.isScene())
      .map((sprite) => sprite.rawSprite),
  )
  lenses.registerObjectTarget('characters', () =>
    characters
      .flatMap((layer) => layer.getSpriteList())
      .filter((sprite) => sprite.isCharacter())
      .map((sprite) => sprite.rawSprite),
  )
  for (const layer of [scene, ...characters]) {
    // What the subscription returns goes to onDestroy, which ties the listener to the life of the
    // engine.
    engine.onDestroy(layer.onSpritesChanged(() => lenses.refreshObjectTargets()))
  }
}
