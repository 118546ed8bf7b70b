import { AssetAddresses } from '@engine/application/assets/asset-addresses'
import type { EngineConfig } from '@engine/types/engine-config'
import type { OPNode } from '@engine/types/operation'
import { askAhead } from '../project/ask-ahead'

/** Lets the first scene's pictures travel while the engine makes its canvases, which keeps the page busy for long. */
export function askForFirstPictures(nodes: readonly OPNode[], config: EngineConfig): void {
  const addresses = new AssetAddresses(() => config)
  const uris = nodes.map((node) => node.getPreloadURIs()).find(({ length }) => length > 0) ?? []
  for (const url of new Set(uris.map((uri) => addresses.getURL(uri)))) askAhead(url)
}
