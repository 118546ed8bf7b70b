import { uuid } from '@engine/base/uuid'
import type { SceneData, SceneLayerData } from '@engine/types/scene'
import type { StageLayerInput } from '@engine/types/stage'
import { withDistinctIds } from '../members'

export function layersOf({ layers }: SceneData): SceneLayerData[] {
  return Array.isArray(layers) ? layers : [layers]
}

/** Given once per node, so that each of its runs addresses the same layers. Of two layers with one id, one would show. */
export function withLayerIds(scene: SceneData): SceneData {
  return { ...scene, layers: withDistinctIds(layersOf(scene).map((layer) => ({ ...layer, id: layer.id || uuid() }))) }
}

/** The layers as the stage director is told of them. */
export function stageLayersOf(scene: SceneData): StageLayerInput[] {
  return layersOf(scene).map((layer, index) => ({
    id: layer.id || `layer-${index}`,
    assetPath: layer.uri ?? '',
    distance: layer.distance ?? 1,
    offset: layer.offset,
  }))
}

export function lightingMapsOf(scene: SceneData, layer: SceneLayerData): (string | undefined)[] {
  return scene.lighting?.enabled ? [layer.normal_uri, layer.depth_uri] : []
}

/** The given layer pictures, then the rule image of the transition; each once. */
export function scenePreloadURIs(scene: SceneData, pictures: (string | undefined)[]): string[] {
  const rule = scene.transition_mode === 'rule' ? scene.transition_options?.rule_uri?.trim() : undefined
  return [...new Set([...pictures, rule].filter((uri): uri is string => Boolean(uri)))]
}
