/*
 * Finds the display objects that a mask's scope and targets stand for at the moment of the call.
 * Nothing is remembered between calls, so the caller has to resolve again when the stage changes.
 * The layer beside each object is the one that draws it, which for particles among the characters
 * is not the scene that owns them.
 */
import { type QEVEngine, QEVEngineSubSystem, QEVRenderLayers } from '@engine/types/engine'
import { QEV_SPRITE_ID_WITH_SCENE, type RenderLayerApi } from '@engine/types/render'
import type { StageSprite } from '@engine/types/sprite'
import type { StageMaskDefinition, StageMaskTarget } from '@engine/types/stage-mask'
import { Container } from 'pixi.js'

/** A whole layer's filter container, one of its sprites, or a container of particles between the characters. */
export type ClipObject = Container | StageSprite

/** What a clip mask cuts on the stage as it stands now, each with the layer that draws it. */
export function resolveClipTargets(
  engine: QEVEngine,
  { scope, targets }: StageMaskDefinition,
): Map<ClipObject, RenderLayerApi> {
  const scene = engine.getRenderLayer(QEVRenderLayers.Scene)
  const characters = engine.getRenderLayer(QEVRenderLayers.NormalCharacter)
  // Keyed by object, so a sprite named by two targets, say by its layer and by its whole scene, is
  // cut once.
  const found = new Map<ClipObject, RenderLayerApi>()
  // A target whose sprite is not on the stage is skipped.
  const add = (layer: RenderLayerApi, object: ClipObject | undefined) => object && found.set(object, layer)

  if (scope === 'scene' || scope === 'stage') add(scene, scene.getFilterContainer())
  if (scope === 'characters' || scope === 'stage') add(characters, characters.getFilterContainer())
  if (scope === 'particles') {
    for (const sprite of scene.getSpriteList()) if (sprite.isEffect()) add(scene, sprite)
    for (const effect of scene.getAllEffects()) {
      for (const container of effect.containersAmongCharacters ?? []) add(characters, container)
    }
  }
  // Targets count only under the scope "selected".
  for (const target of scope === 'selected' ? targets : []) {
    const layer = target.kind === 'character' ? characters : scene
    for (const id of spriteIdsOf(engine, target)) add(layer, layer.getSprite(id))
  }
  return found
}

export function isSprite(object: ClipObject): object is StageSprite {
  return !(object instanceof Container)
}

function spriteIdsOf(engine: QEVEngine, target: StageMaskTarget): string[] {
  if (target.kind === 'character') return [target.characterId]
  if (target.kind === 'sceneLayer') return [QEV_SPRITE_ID_WITH_SCENE(target.sceneId, target.layerId)]
  // A target of any other kind means the whole scene, including layers on their way out. A layer
  // without an owner belongs to the current scene.
  const { id, layers, leavingLayers } = engine.getSubSystem(QEVEngineSubSystem.StageDirector).getSnapshot().scene
  return [...layers, ...leavingLayers]
    .filter((layer) => (layer.ownerSceneId ?? id) === target.sceneId)
    .map((layer) => QEV_SPRITE_ID_WITH_SCENE(target.sceneId, layer.id))
}
