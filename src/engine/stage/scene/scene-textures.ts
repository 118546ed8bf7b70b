import { normalizeSceneLightingConfig } from '@engine/content/stage/lighting'
import type { HeldTextures } from '../sprite/held-textures'
import type { StandingScene } from './standing-scene'

/** The layers' pictures, then the maps that the lighting reads. */
export function sceneTextureUris({ layers, lighting }: StandingScene): string[] {
  const isLit = normalizeSceneLightingConfig(lighting)?.enabled
  const maps = isLit ? layers.flatMap((layer) => [layer.normal_uri || [], layer.depth_uri || []].flat()) : []
  return [...layers.map((layer) => layer.uri), ...maps]
}

/** For a scene whose textures have been asked for. */
export function hasNoPicture({ layers }: StandingScene, textures: HeldTextures): boolean {
  return layers.length > 0 && !layers.some(({ uri }) => textures.get(uri))
}
