import { createLogger } from '@engine/base/log'
import type { PlayerConfig, PlayerManifest, PlayerRuntimeContext, UrlResolver } from '@engine/types/project'
import { bootPlayerExtensions } from '../extensions/boot-extensions'
import { loadAndroidShellRuntimeConfig } from '../project/android-shell-config'
import { askAhead } from '../project/ask-ahead'
import { AssetLoader } from '../project/asset-loader'
import { ChapterLoader } from '../project/chapter-loader'
import { loadManifest } from '../project/manifest'
import { loadTextureVariantManifest } from '../project/texture-variants'
import { createUrlResolver } from '../project/url-resolver'

const log = createLogger('[Player]')

/** Fetches what a game needs before an engine is made. Only the manifest and the entry chapter can fail it. */
export async function loadProject(config: PlayerConfig): Promise<PlayerRuntimeContext> {
  const loadingExtensions = bootPlayerExtensions()
  const [manifest, textureVariants, androidShell] = await Promise.all([
    loadManifest(config),
    loadTextureVariantManifest(config),
    loadAndroidShellRuntimeConfig(),
  ])
  const resolver = createUrlResolver(config, manifest)
  // The engine's code reads it, and has yet to start.
  askAhead(resolver.resolveMeta())
  const chapters = new ChapterLoader(resolver)
  await chapters.load(manifest.entryChapter)
  const extensions = await loadingExtensions
  const assets = new AssetLoader(resolver)
  if (config.debug) checkFiles(manifest, resolver)
  return { config, manifest, textureVariants, androidShell, resolver, chapters, assets, extensions }
}

/** Beside the game's start, for whoever is writing it. */
function checkFiles(manifest: PlayerManifest, resolver: UrlResolver): void {
  import('../check/check-project')
    .then(({ checkProject }) => checkProject({ manifest, resolver }))
    .catch((error: unknown) => log.warn('项目文件没有检查', error))
}
