import { isRecord, type UnknownRecord } from '@engine/base/records'
import { distinctBy } from '../members'
import { readJsonText } from '../optional-fields'
import { readList, readText } from '../read'

interface GallerySceneLayer {
  readonly [field: string]: unknown
  readonly assetPath: string
}

/** One scene as it was unlocked. Members such as `lighting` pass unchanged. */
export interface GallerySceneSnapshot {
  readonly [field: string]: unknown
  readonly sceneId: string
  readonly title: string
  readonly layers: readonly GallerySceneLayer[]
}

type SceneRecord = UnknownRecord & Pick<GallerySceneSnapshot, 'sceneId' | 'layers'>

/** Reads a list of scenes or its JSON text. A scene with a bad layer is left out; the first of each id wins. */
export function gallerySceneSnapshots(scenes: unknown): GallerySceneSnapshot[] {
  const records = readList(readJsonText(scenes)).filter(isSceneRecord)
  return distinctBy(records, ({ sceneId }) => sceneId).map(titledScene)
}

function titledScene(scene: SceneRecord): GallerySceneSnapshot {
  return { ...scene, title: isFilled(scene.title) ? scene.title : scene.sceneId }
}

function isSceneRecord(value: unknown): value is SceneRecord {
  if (!isRecord(value) || !isFilled(value.sceneId)) return false
  return Array.isArray(value.layers) && value.layers.length > 0 && value.layers.every(isSceneLayer)
}

function isSceneLayer(value: unknown): value is UnknownRecord & GallerySceneLayer {
  return isRecord(value) && isFilled(value.assetPath)
}

function isFilled(value: unknown): value is string {
  return readText(value).trim() !== ''
}
