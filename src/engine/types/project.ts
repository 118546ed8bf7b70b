import type { ChapterDocument } from './chapter'
import type { CharacterRecord } from './character-record'
import type {
  GalleryThumbnails,
  GameCursorSettings,
  GraphicsRenderingSettings,
  TextureVariantManifest,
} from './engine-config'
import type { ExtensionRecord, ExtensionSourceProvider, VisualUILoader } from './extension'
import type { LocalizationData } from './localization'
import type {
  ActiveDialoguePreset,
  CharacterAttributeDefinition,
  CharacterGlobalSettings,
  DialoguePreset,
  ProjectStyle,
  ProjectVariableDeclaration,
  SceneDefinition,
  StyleRef,
} from './project-meta'
import type { ChapterFlowGraph, ScheduleNodeData } from './schedule'
import type { AuthorAudioSettings } from './sound'

export interface PlayerResolution {
  width: number
  height: number
}

/** For the desktop shell's window. The player itself reads only `allowFullscreen`. */
export interface PlayerWindowSettings {
  lockAspectRatio: boolean
  allowMaximize: boolean
  allowFullscreen: boolean
  launchMode: 'fullscreen' | 'windowed'
}

export interface PlayerEncryption {
  format: 'vornix'
  version: number
  container: string
}

export interface GameStatsPlayerConfig {
  official: true
  gameVersion: string
  operationsKey?: string
  /** Replaces the build's default address. */
  endpoint?: string
}

export interface SteamConfig {
  enabled: boolean
  appId: string
  cloud?: boolean
  overlay?: boolean
  screenshots?: boolean
  tools?: boolean
}

/** The file "config.json" beside the page, checked and completed. */
export interface PlayerConfig {
  version: 1
  /** The asset base; ends with "/". */
  assetsUrl: string
  title: string
  gameId: string
  resolution: PlayerResolution
  graphicsRendering: GraphicsRenderingSettings
  backgroundColor: string
  window: PlayerWindowSettings
  cursor: GameCursorSettings
  encryption: PlayerEncryption | null
  textureVariantsUrl?: string
  analytics?: GameStatsPlayerConfig
  steam?: SteamConfig
  debug?: true
}

export interface ManifestChapter {
  id: string
  name: string
  /** Under the asset base. */
  file: string
  /** "preprocessing" marks a chapter that is not played as part of the story. */
  scheduleRole?: string
  /** The id that stories and play statistics know, when it is not `id`. */
  sourceId?: string
}

export interface ManifestSchedule {
  id: string
  entryChapterIds: string[]
  scheduledChapterIds: string[]
  strategy: ScheduleNodeData['strategy']
  graph?: ChapterFlowGraph
  preprocessingChapterId?: string
}

export interface ManifestAsset {
  /** Under the asset base. */
  file: string
  /** The file's name in the authoring project. */
  originalName?: string
  type: string
}

/** The project's table of contents. Its outline is checked; the entries are as the export wrote them. */
export interface PlayerManifest {
  version: 1
  gameId: string
  entryChapter: string
  chapters: ManifestChapter[]
  schedule?: ManifestSchedule
  /** By hash. */
  assets: Record<string, ManifestAsset>
  meta: { file: string }
  preprocessingChapterId?: string
  systemBindings?: Record<string, unknown>
  systemSlotOrder?: string[]
  actionBindings?: Record<string, string[]>
  pathToHash?: Record<string, string>
  galleryThumbnails?: GalleryThumbnails
  buildId?: string
}

export interface AndroidShellRuntimeConfig {
  pauseInBackground: boolean
}

/** Addresses under the asset base; null for what the manifest does not list. */
export interface UrlResolver {
  resolveAsset(hash: string): string | null
  resolveChapter(chapterId: string): string | null
  resolveMeta(): string
}

export interface ChapterLoaderApi {
  /** All callers get the same document, so none may change it. */
  load(chapterId: string): Promise<ChapterDocument>
}

export interface AssetLoaderApi {
  resolve(hash: string): string
  preload(hash: string): Promise<ArrayBuffer>
}

export interface PlayerExtensions {
  /** The extensions that loaded, in the listing's order. */
  records: ExtensionRecord[]
  /** Their programs as text. The loader that runs them comes with the engine, so the page's first script is smaller. */
  sources: ExtensionSourceProvider
}

/** A loaded project, as the boot hands it to the stage. */
export interface PlayerRuntimeContext {
  readonly config: PlayerConfig
  readonly manifest: PlayerManifest
  readonly textureVariants: TextureVariantManifest | null
  /** Null unless this is the Android player page. */
  readonly androidShell: AndroidShellRuntimeConfig | null
  readonly resolver: UrlResolver
  readonly chapters: ChapterLoaderApi
  readonly assets: AssetLoaderApi
  readonly extensions: PlayerExtensions
}

/** What a project says about itself. A source that lacks an operation has nothing of that kind. */
export interface ManifestDataSource {
  getCharacters?(): readonly CharacterRecord[]
  isAssetAvailable?(path: string): boolean
  getAssetOriginalName?(path: string): string | undefined
  getCharacterAttributeTemplate?(): readonly CharacterAttributeDefinition[]
  getCharacterGlobalSettings?(): CharacterGlobalSettings
  getScenes?(): readonly SceneDefinition[]
  getAuthorAudioSettings?(): AuthorAudioSettings
  getUserDialoguePreset?(id: string): DialoguePreset | null
  getPresetDialoguePreset?(id: string): DialoguePreset | null
  getActiveDialoguePreset?(): ActiveDialoguePreset | null
  getDefaultShellThemePresetId?(): string | null
  getActiveParagraphStyle?(): StyleRef | null
  getParagraphUserStyle?(id: string): DialoguePreset | null
  getParagraphExtensionStyle?(extensionId: string, styleId: string): ProjectStyle | null
  loadVisualUIDocument?: VisualUILoader
  getDialogueStyle?(ref: StyleRef): ProjectStyle | null
  getActiveDialogueStyle?(): ProjectStyle | null
  getVariableDeclarations?(): readonly ProjectVariableDeclaration[]
  getLocalizationData?(): LocalizationData | null
}

export interface ManifestVoiceResolver {
  /** The path of a voice's file; empty for an unknown voice. */
  resolve(voiceId: string): string
}
