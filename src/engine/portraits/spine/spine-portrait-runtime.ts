// The build names a script after this file, and the README tells game makers that name.
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { SpinePortraitConfig } from '@engine/types/portrait'
import type { PortraitDisplay } from '@engine/types/portrait-display'
import { createSpineDisplay, type SpineModelLoader } from './display'
import { Spine43Figure } from './figure-4-3'
import { foreignExportVersion, loadSpineAtlas, readSpineSkeleton } from './files'
import { AtlasAttachmentLoader, SkeletonBinary, SkeletonJson } from './library'

const loadSpineSkeletonData: SpineModelLoader = async (config, assets, leases) => {
  const atlas = await loadSpineAtlas(await assets.toPlainText(config.atlasAssetPath), config, assets, leases)
  const attachments = new AtlasAttachmentLoader(atlas)
  const readers = { binary: new SkeletonBinary(attachments), json: new SkeletonJson(attachments) }
  const data = await readSpineSkeleton(config, assets, readers)
  const found = foreignExportVersion(data, config.runtimeVersion)
  if (found) throw new Error(`Spine 导出版本为 ${found}，当前仅支持 ${config.runtimeVersion}.x`)
  return { data, createFigure: () => new Spine43Figure(data) }
}

/** Always a new display. The runtime of version 3.8 is fetched with the first portrait that needs it. */
export async function loadSpinePortraitDisplay(
  config: SpinePortraitConfig,
  assets: AssetsServerSystemApi,
): Promise<PortraitDisplay> {
  if (config.runtimeVersion !== '3.8') return createSpineDisplay(config, assets, loadSpineSkeletonData)
  const { loadSpine38SkeletonData } = await import('./3-8/spine-portrait-runtime-3-8')
  return createSpineDisplay(config, assets, loadSpine38SkeletonData)
}
