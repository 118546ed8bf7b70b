import { differentialPortraitAssetPaths } from '@engine/content/portrait/differential'
import type { DialogueSpeakerPortrait } from '@engine/types/dialogue'
import type { Live2DPortraitConfig, SpinePortraitConfig } from '@engine/types/portrait'

function sortedEntries(paths: Record<string, string>): [string, string][] {
  return Object.entries(paths).sort(([a], [b]) => (a < b ? -1 : 1))
}

/** Equal for configurations that one display can show. */
export function spinePortraitAssetKey(config: SpinePortraitConfig): string {
  const { runtimeVersion, skeletonAssetPath, atlasAssetPath, textureAssetPaths } = config
  return JSON.stringify([runtimeVersion, skeletonAssetPath, atlasAssetPath, sortedEntries(textureAssetPaths)])
}

/** Equal for configurations that name the same Core and the same files. */
export function live2DPortraitAssetKey({
  coreAssetPath,
  modelAssetPath,
  fileAssetPaths,
}: Live2DPortraitConfig): string {
  return JSON.stringify([coreAssetPath, modelAssetPath, sortedEntries(fileAssetPaths)])
}

/** Motion, expression and loop count too: not every model can change them in place. */
function live2DPortraitKey(config: Live2DPortraitConfig): string {
  const { motionName = '', expressionName = '', loop } = config
  return live2DPortraitAssetKey(config) + JSON.stringify([motionName, expressionName, loop])
}

/** The key under which a stage portrait is parked. It leaves out what the taker can apply in place. */
export function portraitPreloadKey(
  ...[kind, config]: ['spine', SpinePortraitConfig] | ['live2d', Live2DPortraitConfig]
): string {
  return `${kind}:${kind === 'spine' ? spinePortraitAssetKey(config) : live2DPortraitKey(config)}`
}

/** A speaker's model is shown as it was prepared, so its whole configuration counts. Of pictures only the files do. */
export function dialoguePortraitPreloadKey({ uri, differential, spine, live2d }: DialogueSpeakerPortrait): string {
  const source = differential ? differentialPortraitAssetPaths(differential) : (spine ?? live2d ?? uri)
  return `dialogue-portrait:${JSON.stringify(source)}`
}
