/*
 * Lets extensions look up the project's scenes and change to one. The provider is asked anew at
 * each call, and a change is turned into the same kind of operation that scripts run, then
 * awaited.
 */
import { toRuntimeSceneLayer, toRuntimeSceneLighting } from '@engine/scripting/compiler/converters/scene/scene-record'
import { OPChangeScene } from '@engine/scripting/operations/stage/change-scene'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { SceneDefinition } from '@engine/types/project-meta'
import type { SceneAPI } from '../../../sdk/api/stage'
import { inertMember } from './inert-member'

export interface SceneProvider {
  getScenes?(): readonly SceneDefinition[]
}

export function createSceneAPI(engine: QEVEngine, provider: SceneProvider | undefined): SceneAPI {
  const scenes = () => provider?.getScenes?.() ?? []
  const find = (sceneId: string) => scenes().find(({ id }) => id === sceneId)
  return {
    // Clones, so that an extension cannot alter the project's definitions through the result.
    list: () => structuredClone([...scenes()]),
    get: (sceneId) => structuredClone(find(sceneId) ?? null),
    async change(sceneId) {
      // One signal for both checks: an ended run neither starts a change nor lets the caller
      // continue after one.
      const signal = engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getRunSignal()
      signal.throwIfAborted()
      if (!provider) throw new Error('[sdk-context] scene.change: scene provider is unavailable')
      const scene = find(sceneId)
      if (!scene) throw new Error(`[sdk-context] scene.change: scene not found: ${sceneId}`)
      await changeScene(engine, scene)
      signal.throwIfAborted()
    },
    show: inertMember('scene.show'),
    hide: inertMember('scene.hide'),
    destroy: inertMember('scene.destroy'),
    destroyAll: inertMember('scene.destroyAll'),
  }
}

function changeScene(engine: QEVEngine, scene: SceneDefinition): Promise<void> {
  // Thrown directly, but `change` is async and hands it on as a rejection.
  if (!scene.layers?.length) throw new Error(`[sdk-context] scene.change: scene has no layers: ${scene.id}`)
  const lighting = toRuntimeSceneLighting(scene)
  const node = new OPChangeScene({
    sceneId: scene.id,
    layers: scene.layers.map(toRuntimeSceneLayer),
    ...(lighting && { lighting }),
    display_type: 'cover',
    position: '(center,center)',
    anchor: { x: 0.5, y: 0.5 },
    animated: true,
    wait_for_complete: true,
  })
  // Either sign of a seek is enough to choose `runImmediately` over the ordinary run with its
  // animation settings.
  const isSeek =
    engine.getSubSystem(QEVEngineSubSystem.ScriptingSystem).getActiveSeekPurpose() !== undefined ||
    engine.getSubSystem(QEVEngineSubSystem.SceneSystem).isSeekSceneTransactionActive()
  return isSeek ? node.runImmediately(engine) : node.run(engine)
}
