import { ownValue } from '@engine/base/records'
import { normalizeRuntimeAssetPath } from '@engine/content/project-references'
import type { EngineConfig } from '@engine/types/engine-config'
import { isAbsoluteAssetUrl, joinAssetUrl, resolveCanonicalAssetURI } from '../asset-paths'
import type { TextureVariant } from './texture-request'
import { textureExceedsLimit } from './texture-size'

/** Unlike the manifest's other keys, these keep their letter case. */
function variantKey(path: string): string {
  return normalizeRuntimeAssetPath(path).replace(/^\/*(?:assets\/)?/i, '')
}

/** The shipped smaller copy of the picture `uri`, when the original at `url` is too large for the device. */
export function resolveAndroidTextureVariant(
  uri: string,
  url: string,
  limit: number | undefined,
  config: EngineConfig,
): TextureVariant | undefined {
  const manifest = config.androidTextureVariants
  if (manifest?.version !== 1) return undefined
  const key = variantKey(resolveCanonicalAssetURI(uri, config))
  const entry = ownValue(manifest.variants, key) ?? ownValue(manifest.variants, variantKey(uri))
  if (!entry) return undefined

  const originalSize = { width: entry.originalWidth, height: entry.originalHeight }
  if (!textureExceedsLimit(originalSize, limit)) return undefined
  const onMainServer = (path: string) =>
    isAbsoluteAssetUrl(path) ? path.trim() : joinAssetUrl(config.assets_server, variantKey(path))
  // A picture that the patch server replaces is not the one from which the variant was made.
  if (onMainServer(entry.sourceUrl || key) !== url) return undefined
  return {
    url: onMainServer(entry.variantUrl),
    originalSize,
    physicalSize: { width: entry.physicalWidth, height: entry.physicalHeight },
  }
}
