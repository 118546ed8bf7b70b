// The build names a script after this file, and the README tells game makers that name.
import { readRecord } from '@engine/content/read'
import type { SpineModelLoader } from '../display'
import { foreignExportVersion, loadSpineAtlas, readSpineSkeleton } from '../files'
import { repairSpine38AtlasRegions } from './atlas-repair'
import { Spine38Attachments } from './attachments'
import { Spine38Figure } from './figure'
import { SkeletonBinary, SkeletonJson } from './library'

/** The reader throws on a header without a version. Nothing else in the header is needed, so such a one is dropped. */
function parseSkeleton(text: string): object {
  const root = readRecord(JSON.parse(text))
  return readRecord(root.skeleton).spine ? root : { ...root, skeleton: undefined }
}

export const loadSpine38SkeletonData: SpineModelLoader = async (config, assets, leases) => {
  const atlasText = repairSpine38AtlasRegions(await assets.toPlainText(config.atlasAssetPath))
  const attachments = new Spine38Attachments(await loadSpineAtlas(atlasText, config, assets, leases))
  const data = await readSpineSkeleton(config, assets, {
    binary: new SkeletonBinary(attachments),
    json: { readSkeletonData: (text) => new SkeletonJson(attachments).readSkeletonData(parseSkeleton(text)) },
  })
  const found = foreignExportVersion(data, config.runtimeVersion)
  if (found) throw new Error(`Spine 导出版本为 ${found}，当前模型配置使用 3.8 Runtime`)
  const surfaces = attachments.createSurfaces()
  return { data, createFigure: () => new Spine38Figure(data, surfaces) }
}
