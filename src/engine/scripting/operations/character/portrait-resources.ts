import { portraitTexturePaths } from '@engine/content/portrait/texture-paths'
import type { PreloadResource } from '@engine/types/operation'
import type { PortraitSources } from '@engine/types/portrait'

export function portraitResources(sources: PortraitSources): PreloadResource[] {
  if (sources.spine) return [{ kind: 'spine', config: sources.spine }]
  if (sources.live2d) return [{ kind: 'live2d', config: sources.live2d }]
  return portraitTexturePaths(sources).map((uri) => ({ kind: 'texture', uri }))
}
