import { AssetAddresses } from '@engine/application/assets/asset-addresses'
import { isLocalUrl } from '@engine/base/local-url'
import type { EngineConfig } from '@engine/types/engine-config'
import type { OPNode } from '@engine/types/operation'

/** Lets the first scene's pictures travel while the engine makes its canvases, which keeps the page busy for long. */
export function askForFirstPictures(nodes: readonly OPNode[], config: EngineConfig): void {
  const addresses = new AssetAddresses(() => config)
  const uris = nodes.map((node) => node.getPreloadURIs()).find(({ length }) => length > 0) ?? []
  for (const href of new Set(uris.map((uri) => addresses.getURL(uri)))) {
    if (isLocalUrl(href)) continue
    // The assets server reads pictures with `fetch`, and gets an answer that was asked for in the same way.
    const link = Object.assign(document.createElement('link'), { rel: 'preload', as: 'fetch', href })
    link.crossOrigin = 'anonymous'
    document.head.append(link)
    link.onload = link.onerror = () => link.remove()
  }
}
