import type { Ticker } from 'pixi.js'
import type { PerformanceAnimationClock, PerformanceClock } from '../base/performance-clock'
import type { TweenGroup } from '../base/tweens'
import type { AnimationSystemApi } from './animation'
import type { ArchiveRecord, ArchiveSystemApi } from './archive'
import type { AssetsServerSystemApi } from './assets'
import type { PanCameraSystemApi, RealCameraControllerApi, StageBreathApi } from './camera'
import type { CharacterSystemApi } from './character'
import type { DataStoreSystemApi } from './datastore'
import type { EngineDebugSystemApi } from './debug'
import type { DialogueSystemApi } from './dialogue'
import type { CurtainLayerApi, CurtainSystemApi, EffectSystemApi, FloatingTextsApi } from './effects'
import type { EngineConfig, GameCursorSettings } from './engine-config'
import type { ExtensionMethodHostApi, UIExtensionHostApi } from './extension'
import type { ExternalUrlAdapter, FileSystemAdapter, ScreenshotAdapter } from './host'
import type { DeviceInputSystemApi } from './input'
import type { DecisionProvider, OPNode } from './operation'
import type { ParagraphSystemApi } from './paragraph'
import type { ContentReadSystemApi, GallerySystemApi, HistorySystemApi } from './play-records'
import type { PresentationRelease, RenderLayerApi, SceneLayerApi } from './render'
import type { SceneSystemApi } from './scene'
import type { ScheduleStrategyHostApi } from './schedule'
import type { SavedStory, ScriptingSystemApi, ScriptRunOptions, ScriptSeekApi } from './scripting'
import type { ConfigSystemApi } from './settings'
import type { CustomSlotSystemApi } from './slots'
import type { SoundSystemApi } from './sound'
import type { FilterSystemApi } from './sprite'
import type { LensEffectsApi, ParticleCameraFrame, StageDirectorApi } from './stage'
import type { StageMaskSystemApi } from './stage-mask'
import type { SteamAdapter } from './steam'
import type { SystemSlotHostApi } from './system-slots'
import type { MaskSystemApi, UIObject, UISystemApi, WidgetSystemApi } from './ui'
import type { VariableSystemApi } from './variables'

export interface SubSystem {
  initialize(): void | Promise<void>
  /** Never awaited. May come before `initialize`, and more than once. */
  destroy(): void
}

export const QEVEngineSubSystem = {
  DataStoreSystem: 0,
  ContentReadSystem: 1,
  EngineDebugSystem: 2,
  ConfigSystem: 3,
  CharacterSystem: 4,
  SceneSystem: 5,
  CurtainSystem: 6,
  WidgetSystem: 7,
  DialogueSystem: 8,
  ScriptingSystem: 9,
  AssetsServerSystem: 10,
  DeviceInputSystem: 11,
  SoundSystem: 12,
  VariableSystem: 13,
  AnimationSystem: 14,
  UISystem: 15,
  ParagraphSystem: 16,
  FilterSystem: 17,
  EffectSystem: 18,
  ArchiveSystem: 19,
  PanCameraSystem: 20,
  CustomSlotSystem: 21,
  HistorySystem: 22,
  GallerySystem: 23,
  MaskSystem: 24,
  StageDirector: 25,
  StageMaskSystem: 26,
} as const
export type QEVEngineSubSystem = (typeof QEVEngineSubSystem)[keyof typeof QEVEngineSubSystem]
type SubSystemName = keyof typeof QEVEngineSubSystem

export interface SubSystemsByName {
  DataStoreSystem: DataStoreSystemApi
  ContentReadSystem: ContentReadSystemApi
  EngineDebugSystem: EngineDebugSystemApi
  ConfigSystem: ConfigSystemApi
  CharacterSystem: CharacterSystemApi
  SceneSystem: SceneSystemApi
  CurtainSystem: CurtainSystemApi
  WidgetSystem: WidgetSystemApi
  DialogueSystem: DialogueSystemApi
  ScriptingSystem: ScriptingSystemApi
  AssetsServerSystem: AssetsServerSystemApi
  DeviceInputSystem: DeviceInputSystemApi
  SoundSystem: SoundSystemApi
  VariableSystem: VariableSystemApi
  AnimationSystem: AnimationSystemApi
  UISystem: UISystemApi
  ParagraphSystem: ParagraphSystemApi
  FilterSystem: FilterSystemApi
  EffectSystem: EffectSystemApi
  ArchiveSystem: ArchiveSystemApi
  PanCameraSystem: PanCameraSystemApi
  CustomSlotSystem: CustomSlotSystemApi
  HistorySystem: HistorySystemApi
  GallerySystem: GallerySystemApi
  MaskSystem: MaskSystemApi
  StageDirector: StageDirectorApi
  StageMaskSystem: StageMaskSystemApi
}

export type SubSystemsByNumber = {
  [Name in SubSystemName as (typeof QEVEngineSubSystem)[Name]]: SubSystemsByName[Name]
}

/** In the order in which the engine visits its layers. */
export const QEVRenderLayers = {
  UI: 'UI',
  Widgets: 'Widgets',
  OverlayCharacter: 'OverlayCharacter',
  NormalCharacter: 'NormalCharacter',
  Scene: 'Scene',
  Curtain: 'Curtain',
} as const
export type QEVRenderLayers = keyof typeof QEVRenderLayers

export interface RenderLayersByKey extends Record<QEVRenderLayers, RenderLayerApi> {
  Scene: SceneLayerApi
  Curtain: CurtainLayerApi
}

export const QEVEngineAdapters = {
  FileSystem: 'FileSystem',
  ExternalUrl: 'ExternalUrl',
  Screenshot: 'Screenshot',
  Steam: 'Steam',
} as const

/** What the host offers. A browser has neither files nor Steam. */
export interface EngineAdapters {
  FileSystem?: FileSystemAdapter
  ExternalUrl?: ExternalUrlAdapter
  Screenshot?: ScreenshotAdapter
  Steam?: SteamAdapter
}

export const DEBUG_DECISION_PROVIDER_KEY = 'debug-decision-provider'
export const PENDING_WRITES_KEY = 'pending-writes'
export const SAVED_STORY_KEY = 'saved-story'

/** The hosts that are registered with a running engine, by their keys. */
export interface EngineExtensions {
  'ui-extension-host': UIExtensionHostApi
  'extension-block-host': ExtensionMethodHostApi
  'schedule-strategy-host': ScheduleStrategyHostApi
  [DEBUG_DECISION_PROVIDER_KEY]: DecisionProvider
  /** Resolves when everything that is still being saved has been written. */
  [PENDING_WRITES_KEY]: () => Promise<void>
  [SAVED_STORY_KEY]: SavedStory
}

export interface EngineEvents {
  cursor_changed: [cursor: GameCursorSettings]
  resolution_changed: [width: number, height: number]
  /** The game cannot go on: a load failed and there was none to go back to, a later run failed, or the view did. */
  run_failed: [error: unknown]
  destroyed: []
}

export const GAME_VIEW_ID = 'game-view'

export interface PreviewOptions {
  isPreview?: boolean
  restartBehavior?: 'reload-current-queue' | 'suppress'
  skipDuplicateAudioOnSeek?: boolean
  /** Invoking one of these system slots opens nothing. */
  suppressedSystemSlots?: readonly string[]
}

/** The UI layer's size in its own pixels, and the factor that maps it onto the game view. */
export interface UIViewport {
  width: number
  height: number
  scale: number
}

export interface ReloadOptions extends Omit<ScriptRunOptions, 'soundSeekReplayMode'> {
  /** Also unloads every sound. To the first node it is a new game, which knows no decisions of the last. */
  hard?: boolean
}

/** Starting the script anew on a cleared stage. The newest request wins; older ones resolve to false. */
export interface EngineReloadApi {
  /** For a caller that must wait before it restores: any later request makes this one give up. Null once destroyed. */
  beginReloadRequest(): number | null
  isPreparingReload(): boolean
  /** Rises whenever a load or a reload begins to replace the game. */
  getReloadGeneration(): number
  /**
   * Replays the story from its beginning, with the variables of a new game. Resolves when the restarted run ends: to true
   * when it ran to its end.
   */
  reload(nodes: readonly OPNode[], seekNodeIndex?: number, options?: ReloadOptions): Promise<boolean>
  /** Resolves when the stage stands at the saved place; the run goes on. Rejects an invalid record before any change. */
  reloadFromArchive(archive: ArchiveRecord, request?: number | null): Promise<boolean>
  resetPresentationForRuntimeSeek(): Promise<void>
}

/** A running game, as its sub-systems, operations and views see it. */
export interface QEVEngine extends EngineReloadApi, Pick<ScriptSeekApi, 'seekTo' | 'seekRuntimeFragment'> {
  /** A second engine that only draws scenes. It leaves alone all that the page has only once. */
  readonly isPreviewEngine: boolean
  readonly sceneTweenGroup: TweenGroup
  readonly uiTweenGroup: TweenGroup
  /** Applies the active dialogue style again before a reload or a load starts the script. */
  restoreDialogueStyleBaseline?: () => void

  getSubSystem<Number extends QEVEngineSubSystem>(number: Number): SubSystemsByNumber[Number]
  getRenderLayer<Key extends QEVRenderLayers>(key: Key): RenderLayersByKey[Key]
  getRenderLayers(): readonly RenderLayerApi[]
  getAdapter<Key extends keyof EngineAdapters>(key: Key): EngineAdapters[Key]
  setAdapter<Key extends keyof EngineAdapters>(key: Key, adapter: EngineAdapters[Key]): void
  registerExtension<Key extends keyof EngineExtensions>(key: Key, host: EngineExtensions[Key]): void
  getExtension<Key extends keyof EngineExtensions>(key: Key): EngineExtensions[Key] | null
  hasExtension(key: keyof EngineExtensions): boolean
  getLensEffects(): LensEffectsApi
  /** Made on first use, like the three below. */
  getInternalSystemSlotHost(): SystemSlotHostApi
  getFloatingTexts(): FloatingTextsApi
  getRealCameraController(): RealCameraControllerApi
  getStageBreath(): StageBreathApi
  /** Returns undefined until somebody has asked for the controller; likewise for the stage breath. */
  peekRealCameraController(): RealCameraControllerApi | undefined
  peekStageBreath(): StageBreathApi | undefined

  /** The record itself, not a copy. */
  getConfig(): EngineConfig
  getPerformanceClock(): PerformanceClock
  getPerformanceAnimationClock(): PerformanceAnimationClock
  getSystemVariableValue(name: string): unknown
  getPreviewOptions(): PreviewOptions
  setPreviewOptions(patch: PreviewOptions): void
  /** The studio's preview of the whole game, which is not the same as a preview engine. */
  isPreview(): boolean

  getRenderTicker(): Ticker
  onBeforeRenderFrame(listener: (frameTimeMs: number) => void): (() => void) | undefined
  getParticleCameraFrame(): ParticleCameraFrame
  getRenderResolution(): number | null
  getMaximumTextureSize(): number | undefined
  holdPresentation(): PresentationRelease
  isPresentationHeld(): boolean
  setMaxFPS(fps: number): void
  setRenderPaused(paused: boolean): void
  isRenderPaused(): boolean

  /** The game view, or before it is mounted the holder. Throws without a holder. */
  getRootContainerElement(): HTMLElement
  /** The same, but null without a holder, as in tests without a page. */
  findRootContainerElement(): HTMLElement | null
  getUIViewport(): UIViewport
  setResolution(width: number, height: number): void
  getCursorScopeId(): string
  getCursorRootSelector(): string
  setCursor(settings: unknown): void
  resolveCursorAssetUrl(path: string): string
  loadCursorAssetDataUrl(path: string): Promise<string>

  /** Initialises, mounts the game view and restores the save that the page address names. */
  whenReady(
    onRestored?: (archive: ArchiveRecord | null) => void,
    firstUI?: UIObject,
    secondUI?: UIObject,
  ): Promise<void>
  /** Ends with the script's first run cycle, which may be hours later. */
  run(nodes: readonly OPNode[], startIndex?: number, options?: ScriptRunOptions): Promise<void>
  /** Runs the script runtime's present list. True when it ran to its end. */
  start(cursor?: number, options?: ScriptRunOptions, isCurrent?: () => boolean): Promise<boolean>
  setContentNodeIds(nodes: readonly OPNode[]): void
  continue(): Promise<void>
  pause(node?: OPNode): Promise<void>

  on<Name extends keyof EngineEvents>(event: Name, handler: (...args: EngineEvents[Name]) => void): () => void
  /** Runs the disposer at once when the engine is destroyed already. Returns its remover. */
  onDestroy(disposer: () => void): () => void
  /** Sends "run_failed", for a failure that has no caller to be thrown to. */
  reportRunFailure(error: unknown): void
  isDestroyed(): boolean
  destroy(): void
}
