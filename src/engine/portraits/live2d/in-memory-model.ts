/*
 * Turns a stored model into settings that the library can load. The JSON and the files in
 * `fileAssetPaths` are read at the same time, the references are checked, and each file gets a
 * blob address that takes its reference's place in a new settings object. The same bytes are
 * registered under that address for the library's loader. Both last until `dispose` is called,
 * which is up to the caller.
 */
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { listLive2DModelFiles, replaceLive2DModelFiles } from '@engine/content/portrait/live2d-files'
import type { AssetsServerSystemApi } from '@engine/types/assets'
import type { Live2DPortraitConfig } from '@engine/types/portrait'
import { registerLive2DInMemoryResources } from './in-memory-resources'
import { repairLive2DMotionCounts } from './motion-counts'

/** The library wants to know where a model lies. This host is reserved and never resolves. */
const MODEL_ORIGIN = 'https://live2d.invalid'
const MISSING_FILES_NAMED = 3

const MIME_TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  json: 'application/json',
  wav: 'audio/wav',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
}

/** A model3.json whose files are addresses that the page can fetch. */
export type Live2DModelSettings = UnknownRecord & { url: string }

export interface PreparedLive2DModel {
  settings: Live2DModelSettings
  dispose(): void
}

function live2DAssetMimeType(assetPath: string): string {
  const extension = /\.(\w+)$/.exec(assetPath)?.[1] ?? ''
  return ownValue(MIME_TYPES, extension.toLowerCase()) ?? 'application/octet-stream'
}

/** Reads a model's files through the assets server, which may decrypt them, and offers them under blob addresses. */
export async function prepareLive2DInMemoryModel(
  { modelAssetPath, fileAssetPaths }: Live2DPortraitConfig,
  assets: AssetsServerSystemApi,
): Promise<PreparedLive2DModel> {
  const [settings, files] = await Promise.all([
    assets.toJSON(modelAssetPath),
    Promise.all(
      Object.entries(fileAssetPaths).map(async ([reference, path]) => ({
        reference,
        type: live2DAssetMimeType(path),
        bytes: repairLive2DMotionCounts(reference, await assets.toArrayBuffer(path)),
      })),
    ),
  ])
  // Both checks stand before the first address is made, so throwing here leaves nothing to revoke.
  if (!isRecord(settings)) throw new Error('Live2D model3.json 内容无效')
  // An own-key check, because a reference named `constructor` would otherwise be found on the
  // object's prototype and pass as supplied.
  const missing = listLive2DModelFiles(settings).filter((reference) => !Object.hasOwn(fileAssetPaths, reference))
  if (missing.length > 0) throw missingFilesError(missing)

  const addresses = new Map<string, string>()
  const revoke = () => {
    for (const address of addresses.values()) URL.revokeObjectURL(address)
  }
  try {
    const resources = new Map<string, ArrayBuffer>()
    for (const { reference, type, bytes } of files) {
      const address = URL.createObjectURL(new Blob([bytes], { type }))
      addresses.set(reference, address)
      resources.set(address, bytes)
    }
    const url = `${MODEL_ORIGIN}/${encodeURIComponent(modelAssetPath)}`
    const prepared = { ...replaceLive2DModelFiles(settings, addresses), url }
    // Registered last, after the steps that can throw, so the failure path has only addresses to
    // revoke and no entries to take back.
    const unregister = registerLive2DInMemoryResources(resources)
    return {
      settings: prepared,
      dispose() {
        unregister()
        revoke()
      },
    }
  } catch (error) {
    revoke()
    throw error
  }
}

/**
 * With five missing files the message gives the count 5, names the first three and ends in an
 * ellipsis; with three it names them all and has none.
 */
function missingFilesError(references: string[]): Error {
  const named = references.slice(0, MISSING_FILES_NAMED).join('、')
  const more = references.length > MISSING_FILES_NAMED ? '…' : ''
  return new Error(`Live2D 模型缺少 ${references.length} 个依赖：${named}${more}`)
}
