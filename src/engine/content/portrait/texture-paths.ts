import type { PortraitSources } from '@engine/types/portrait'
import { differentialPortraitAssetPaths } from './differential'

/** The still images a record needs. Spine and Live2D load their own. */
export function portraitTexturePaths({ spine, live2d, differential, sequence, uri = '' }: PortraitSources): string[] {
  if (spine || live2d) return []
  const paths = differential ? differentialPortraitAssetPaths(differential) : (sequence?.frames ?? [uri])
  return [...new Set(paths.map((path) => path.trim()).filter(Boolean))]
}
