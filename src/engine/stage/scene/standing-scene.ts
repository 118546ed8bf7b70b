import { uuid } from '@engine/base/uuid'
import { layersOf } from '@engine/content/stage/scene-record'
import { QEV_DEFAULT_SCENE_ID, type SceneData, type SceneLayerData } from '@engine/types/scene'

export interface StandingLayer extends SceneLayerData {
  id: string
}

/** A scene record as the registry keeps it: its own copy, in which the scene and every layer has an id. */
export interface StandingScene extends SceneData {
  sceneId: string
  layers: StandingLayer[]
}

/** In the order in which they came; the stage director shows the last. */
export type SceneRegistry = Map<string, StandingScene>

/** The record itself stays untouched: it belongs to an operation, which may run again. */
export function toStandingScene(record: SceneData): StandingScene {
  const { lighting, mouse_parallax: parallax, on_display_method: method, transition_options: options } = record
  return {
    ...record,
    sceneId: record.sceneId || QEV_DEFAULT_SCENE_ID,
    layers: layersOf(record).map((layer) => ({ ...layer, id: layer.id || uuid() })),
    animated: record.animated ?? true,
    display_type: record.display_type ?? 'stretch',
    ...(lighting && { lighting: { ...lighting, position: lighting.position && [...lighting.position] } }),
    ...(parallax && { mouse_parallax: { ...parallax } }),
    ...(method && { on_display_method: { ...method, params: method.params && { ...method.params } } }),
    ...(options && { transition_options: { ...options } }),
  }
}

export function lastSceneOf(scenes: SceneRegistry): StandingScene | undefined {
  return [...scenes.values()].at(-1)
}
