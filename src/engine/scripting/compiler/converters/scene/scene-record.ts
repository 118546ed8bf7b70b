/*
 * Looks up a project scene by id and turns its stored layers and lighting into the form that the
 * runtime operations carry. Converters call the lookup first, then map the layers and the lighting
 * of the scene they found.
 */
import { presentMembers } from '@engine/content/members'
import { anyText } from '@engine/content/optional-fields'
import { readText } from '@engine/content/read'
import { normalizeSceneLightingConfig } from '@engine/content/stage/lighting'
import { readSceneLayerLook } from '@engine/content/stage/scene-cue'
import type { ChapterCompileContext } from '@engine/types/chapter'
import type { SceneDefinition, SceneLayerDefinition } from '@engine/types/project-meta'
import type { SceneLayerData, SceneLightingConfig } from '@engine/types/scene'

export function findScene(context: ChapterCompileContext | undefined, id: unknown): SceneDefinition | undefined {
  // The match is strict, so the number 7 does not find a scene with the id "7". An empty id, or a
  // context without a data source, finds nothing.
  return id ? context?.dataSource?.getScenes?.().find((scene) => scene.id === id) : undefined
}

export function toRuntimeSceneLayer(layer: SceneLayerDefinition): SceneLayerData {
  // The stored camelCase map settings are passed on under the snake_case names given here.
  return presentMembers({
    id: readLayerId(layer.id),
    uri: readText(layer.assetPath),
    ...readSceneLayerLook({
      ...layer,
      depth_uri: layer.depthMapPath,
      normal_uri: layer.normalMapPath,
      normal_strength: layer.normalStrength,
      depth_strength: layer.depthStrength,
      invert_depth: layer.invertDepth,
      flip_normal_y: layer.flipNormalY,
    }),
  })
}

/** A layer without one gets an id when its scene is shown. */
function readLayerId(id: unknown): string | undefined {
  // A numeric id becomes text, so 7 and "7" give the same layer id.
  return typeof id === 'number' ? String(id) : anyText(id)
}

export function toRuntimeSceneLighting(scene: SceneDefinition): SceneLightingConfig | undefined {
  return normalizeSceneLightingConfig(scene.lighting)
}
