import { AssetAddresses } from '@engine/application/assets/asset-addresses'
import { resolveAndroidTextureVariant } from '@engine/application/assets/textures/texture-variants'
import type { EngineConfig } from '@engine/types/engine-config'
import type { OPNode } from '@engine/types/operation'
import { askAhead } from '../project/ask-ahead'

/** Lets the first scene's pictures travel while the engine makes its canvases, which keeps the page busy for long. */
export function askForFirstPictures(nodes: readonly OPNode[], config: EngineConfig): void {
  const addresses = new AssetAddresses(() => config)
  const uris = nodes.map((node) => node.getPreloadURIs()).find(({ length }) => length > 0) ?? []
  // Whether the device takes the original or its smaller copy is known only once there is a canvas.
  const smallLimit = config.androidTextureVariants?.maxTextureSize
  const urls = uris.flatMap((uri) => {
    const url = addresses.getURL(uri)
    return resolveAndroidTextureVariant(uri, url, smallLimit, config) ? [] : url
  })
  for (const url of new Set(urls)) askAhead(url)
}
