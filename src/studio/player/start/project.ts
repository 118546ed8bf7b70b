/*
 * Turns a loaded player context into an `OpenProject`, from which the engine's config, the
 * extension hosts and the fetching of code ahead take what they need. `openProject` prepares the
 * extension loader and two document loaders, one plain and one themed, before it reads the
 * metadata and settles the data source. The themed loader depends on that data source, while the
 * data source built here uses the plain one.
 */
import { authorAudioSettingsToGains } from '@engine/content/author-audio'
import { type ProjectDatabase, readProjectDatabase } from '@engine/extension-host/database/project-database'
import { ExtensionLoader } from '@engine/extension-host/loader/extension-loader'
import { importExtensionModuleFromUrl } from '@engine/extension-host/loader/run-program'
import type { EngineConfig } from '@engine/types/engine-config'
import { DEFAULT_SHELL_EXTENSION_ID, type VisualUILoader } from '@engine/types/extension'
import type { ManifestDataSource, ManifestVoiceResolver, PlayerRuntimeContext } from '@engine/types/project'
import { installRuntimeGlobals } from '../extensions/runtime-globals'
import { createManifestDataSource } from '../project/data-source'
import { loadMeta } from '../project/load-meta'
import { createManifestVoiceResolver } from '../project/url-resolver'
import { createPlayerVisualUIDocumentLoader } from '../screens/document-loader'
import { createDefaultShellThemedVisualUILoader } from '../screens/themed-loader'
import { hydratePlayerExtensionSettings } from './setup/extension-settings'

export interface ProjectSources {
  /** With one, the project's metadata is not loaded, and extensions have no project database. */
  dataSource?: ManifestDataSource
  /**
   * Independent of `dataSource`: either may be given alone, and the missing one is made from the
   * project.
   */
  voiceResolver?: ManifestVoiceResolver
}

/** A loaded project together with what its metadata says. */
export interface OpenProject extends PlayerRuntimeContext, Required<ProjectSources> {
  /** Gives screen documents in the project's theme. */
  loadDocument: VisualUILoader
  /**
   * Reads the screen documents here and serves the module resolver in `preloadExtensions`.
   */
  extensionLoader: ExtensionLoader
  projectDatabase: ProjectDatabase
}

export async function openProject(context: PlayerRuntimeContext, given: ProjectSources): Promise<OpenProject> {
  const { manifest, resolver, extensions } = context
  installRuntimeGlobals()
  const extensionLoader = new ExtensionLoader(extensions.sources, importExtensionModuleFromUrl)
  // Keyed by id for the document loader's lookups. Of two records with the same id, the later is
  // kept.
  const records = new Map(extensions.records.map((record) => [record.manifest.id, record]))
  const loadPlainDocument = createPlayerVisualUIDocumentLoader({
    loader: extensionLoader,
    getRecord: (id) => records.get(id),
  })
  // `dataSource` is a constant declared further down, so it is read inside a callback. Calling
  // that callback before the declaration has run would throw, so no themed document may be loaded
  // until then.
  const loadDocument = createDefaultShellThemedVisualUILoader(loadPlainDocument, () =>
    dataSource.getDefaultShellThemePresetId?.(),
  )
  const meta = given.dataSource ? {} : await loadMeta(resolver)
  // With a given data source `meta` is empty, and hydrating from it would hand the settings store
  // an empty set.
  if (!given.dataSource) hydratePlayerExtensionSettings(meta)
  // A paragraph preset that the story switches to keeps its own colours.
  const dataSource: ManifestDataSource =
    given.dataSource ?? createManifestDataSource(meta, Object.values(manifest.assets), loadPlainDocument)
  const voiceResolver = given.voiceResolver ?? createManifestVoiceResolver(manifest)
  return {
    ...context,
    dataSource,
    voiceResolver,
    loadDocument,
    extensionLoader,
    projectDatabase: readProjectDatabase(meta.projectDatabase),
  }
}

export function hasDefaultShell({ extensions }: PlayerRuntimeContext): boolean {
  // Goes by the manifest's id alone, whatever else the record says.
  return extensions.records.some(({ manifest }) => manifest.id === DEFAULT_SHELL_EXTENSION_ID)
}

/**
 * `isDebug` decides one field, the namespace of session variables: `studio-debug` or `player`. The
 * storage folder and its namespace are not set here, as `openHostServices` returns them under
 * `storage`.
 */
export function createEngineConfig(project: OpenProject, isDebug: boolean): EngineConfig {
  const { config, manifest, dataSource, textureVariants } = project
  return {
    title: config.title,
    gameId: config.gameId,
    variable_session_namespace: isDebug ? 'studio-debug' : 'player',
    width: config.resolution.width,
    height: config.resolution.height,
    graphicsRendering: config.graphicsRendering,
    assets_server: config.assetsUrl,
    background_color: config.backgroundColor,
    autoShowSeekLoadingMask: false,
    authorAudioBaseGains: authorAudioSettingsToGains(dataSource.getAuthorAudioSettings?.()),
    cursor: config.cursor,
    systemBindings: manifest.systemBindings,
    systemSlotOrder: manifest.systemSlotOrder,
    actionBindings: manifest.actionBindings,
    pathToHash: manifest.pathToHash,
    galleryThumbnails: manifest.galleryThumbnails,
    androidTextureVariants: textureVariants ?? undefined,
  }
}
