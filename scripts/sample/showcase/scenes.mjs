import { sceneRecords } from '../pictures/scenes.mjs'

/** @param {string} id A scene that the demo draws. */
export function findScene(id) {
  const scene = sceneRecords.find((record) => record.id === id)
  if (!scene) throw new Error(`The demo has no scene "${id}".`)
  return scene
}

/** @param {string} id */
export const layersOf = (id) => findScene(id).layers ?? []
