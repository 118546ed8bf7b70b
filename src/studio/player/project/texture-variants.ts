/*
 * Loads the list of scaled-down textures, or answers null when there is no usable one. The fetched
 * value is rebuilt member by member, and the first flaw throws. loadTextureVariantManifest catches
 * that together with fetch failures and logs a warning, so its callers have one case to handle:
 * null.
 */
import { createLogger } from '@engine/base/log'
import { emptyRecord, isRecord } from '@engine/base/records'
import type { TextureVariantEntry, TextureVariantManifest } from '@engine/types/engine-config'
import type { PlayerConfig } from '@engine/types/project'
import { type Fetch, fetchJson, PLAIN_FAILURES, pageFetch } from './fetch-file'

const log = createLogger('[Player]')

/** Never fails: without the list, the assets server scales oversized pictures itself. */
export async function loadTextureVariantManifest(
  { textureVariantsUrl: url }: Pick<PlayerConfig, 'textureVariantsUrl'>,
  fetchImpl: Fetch = pageFetch,
): Promise<TextureVariantManifest | null> {
  // A project without a list is an ordinary case, so it gets null with no warning.
  if (!url) return null
  try {
    // The await has to stay inside the try; a returned promise that rejects later would slip past
    // the catch.
    return normalizeTextureVariantManifest(await fetchJson(fetchImpl, url, PLAIN_FAILURES))
  } catch (error) {
    log.warn('安卓纹理兼容清单不可用，将使用运行时兜底', { url, error })
    return null
  }
}

/** One bad entry rejects the whole file. */
function normalizeTextureVariantManifest(value: unknown): TextureVariantManifest {
  if (!isRecord(value) || value.version !== 1) throw new Error('纹理兼容清单版本无效')
  const { maxTextureSize } = value
  // Settled before the entries, because their physical sides are measured against it.
  if (!isIntegerWithin(maxTextureSize, 1)) throw new Error('纹理兼容清单缺少有效的 maxTextureSize')
  if (!isRecord(value.variants)) throw new Error('纹理兼容清单 variants 无效')
  const variants = emptyRecord<TextureVariantEntry>()
  for (const [sourceUrl, entry] of Object.entries(value.variants)) {
    variants[sourceUrl] = normalizeEntry(sourceUrl, entry, maxTextureSize)
  }
  // Built anew, so unknown members of the file don't get through.
  return { version: 1, maxTextureSize, variants }
}

function normalizeEntry(sourceUrl: string, entry: unknown, maxTextureSize: number): TextureVariantEntry {
  if (!isSafeRelativeAssetUrl(sourceUrl) || !isRecord(entry)) throw new Error(`纹理兼容条目路径无效：${sourceUrl}`)
  const { variantUrl } = entry
  if (typeof variantUrl !== 'string' || !isSafeRelativeAssetUrl(variantUrl)) {
    throw new Error(`纹理兼容衍生路径无效：${sourceUrl}`)
  }
  // The limit applies to physical sides alone: with a maximum of 4096, an original height of 8000
  // passes and a physical height of 4097 throws. Left out, max arrives below as undefined and
  // takes its default of Infinity.
  const integer = (value: unknown, min: number, max?: number) => {
    if (!isIntegerWithin(value, min, max)) throw new Error(`纹理兼容条目尺寸无效：${sourceUrl}`)
    return value
  }
  return {
    sourceUrl,
    variantUrl,
    originalWidth: integer(entry.originalWidth, 1),
    originalHeight: integer(entry.originalHeight, 1),
    physicalWidth: integer(entry.physicalWidth, 1, maxTextureSize),
    physicalHeight: integer(entry.physicalHeight, 1, maxTextureSize),
    sourceBytes: integer(entry.sourceBytes, 0),
    variantBytes: integer(entry.variantBytes, 0),
  }
}

/** Whether a path stays under the asset base. */
function isSafeRelativeAssetUrl(path: string): boolean {
  // Refuses backslashes, NUL characters, a leading slash and a leading scheme such as "https:";
  // the scheme is matched in either case.
  if (path === '' || /[\\\0]|^\/|^[a-z]+:/i.test(path)) return false
  // Whole segments are compared, so "a..b.png" passes and "x/../a.png" doesn't. Empty segments
  // pass too, as in "images//a.png".
  return path.split('/').every((segment) => segment !== '.' && segment !== '..')
}

/**
 * Number.isInteger also refuses NaN and Infinity, so the default max admits no infinite size.
 */
function isIntegerWithin(value: unknown, min: number, max = Infinity): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= min && value <= max
}
