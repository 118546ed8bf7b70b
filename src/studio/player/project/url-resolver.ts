/*
 * Looks up manifest entries by id and gives their addresses under the asset base, with null for an
 * unknown asset or chapter.
 */
import { ownValue } from '@engine/base/records'
import type { ManifestVoiceResolver, PlayerConfig, PlayerManifest, UrlResolver } from '@engine/types/project'

export function createUrlResolver(
  { assetsUrl }: Pick<PlayerConfig, 'assetsUrl'>,
  manifest: PlayerManifest,
): UrlResolver {
  const addressOf = (entry: { file: string } | undefined) => (entry ? assetsUrl + entry.file : null)
  return {
    resolveAsset: (hash) => addressOf(ownValue(manifest.assets, hash)),
    resolveChapter: (chapterId) => addressOf(manifest.chapters.find(({ id }) => id === chapterId)),
    resolveMeta: () => assetsUrl + manifest.meta.file,
  }
}

/**
 * Gives the bare file without the asset base, and an empty string for an unknown voice.
 */
export function createManifestVoiceResolver(manifest: PlayerManifest): ManifestVoiceResolver {
  return { resolve: (voiceId) => ownValue(manifest.assets, voiceId)?.file ?? '' }
}
