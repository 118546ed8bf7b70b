import type { DialogueLine, SpeakerPortraitRenderSnapshot } from './dialogue'
import type { MessageInvocation, SystemSlotInvokeOptions } from './system-slots'
import type { PersonalizationShellThemeId } from './theme'
import type { VisualUIAction, VisualUIElement, VisualUIProps } from './visual-ui'

type Remover = () => void

export const VISUAL_UI_TOOLBAR_ACTIONS = [
  'skip',
  'jumpToChoice',
  'auto',
  'save',
  'load',
  'quickSave',
  'quickLoad',
  'history',
  'settings',
  'mute',
  'hide',
] as const
export type VisualUIToolbarAction = (typeof VISUAL_UI_TOOLBAR_ACTIONS)[number]

export type VisualUIConfirmRequest = Omit<MessageInvocation, 'mode' | 'onResolve'>
export type VisualUIGridMode = 'save' | 'load'

export interface ArchiveSlotSummary {
  /** The quick save is -1. */
  id: number
  /** When the save was made, in milliseconds since 1970. */
  createdTime: number
  /** When it was last written, in milliseconds since 1970. */
  modifiedTime: number
  /** How long the game had been played. */
  playTimeSeconds?: number
  /** The thumbnail, for an image's `src`; "" when the save has none. */
  snapshotDataUri: string
  /** Who was speaking, or "". */
  currentSpeaker: string
  /** The line on screen, or "". */
  currentDialogueText: string
  /** Whether this is the quick save. */
  isQuickSave: boolean
  /** What the caller of `save` attached. */
  userParams?: unknown
}

export interface HistoryEntrySummary {
  uuid?: string
  text: string
  characterId?: string
  name?: string
  voiceUri?: string
  isReadBefore?: boolean
  isChoice?: boolean
}

export interface GalleryOrderItem {
  entryId: string
  /** Finds the entry by its picture when its id differs at run time. */
  asset?: string
}

export type GalleryKind = 'cg' | 'music' | 'fragment'

export interface VisualUILanguageBinding {
  options: { value: string; label: string }[]
  value: string
  set(code: string): void
}

export interface VisualUISpeakerPortraitState extends SpeakerPortraitRenderSnapshot {
  hidden: boolean
}

export interface GallerySceneOptions {
  lighting?: unknown
  displayType?: string
  signal?: AbortSignal
}

/** Names the templates of a save grid or a CG gallery that its author changed from those of the theme. */
export type CustomTemplateKinds = (element: VisualUIElement, themeId: PersonalizationShellThemeId) => readonly string[]

/** What the host and the services over it have in common. */
interface VisualUIScreenAccess {
  closeSelf(): Promise<void>
  useArchiveSlots(): readonly ArchiveSlotSummary[]
  useGalleryOrder?(sharedSource: string, slotSource?: string, kind?: GalleryKind): readonly GalleryOrderItem[]
  getVariable(name: string): unknown
  subscribeVariables(listener: (name: string) => void): Remover
  resolveAssetUrl(reference: string): string
  resolveGalleryThumbnailUrl?(reference: string): string | undefined
  /** Fetches these themes to compare with. Without it, every template counts as the theme's own. */
  loadCustomTemplateKinds?(themeIds: readonly PersonalizationShellThemeId[]): Promise<CustomTemplateKinds>
  /** Without it, full screen counts as possible. */
  canFullscreen?(): boolean
  mountGalleryScene?(
    container: HTMLElement,
    layers: readonly unknown[],
    options?: GallerySceneOptions,
  ): Promise<{ dispose(): void }>
}

/** What a host may lack; the services always offer it, doing nothing where the host cannot. */
interface VisualUIOptionalAccess {
  setVariable(name: string, value: unknown): void
  playSound(url: string, id: string): void | Promise<void>
  pauseSound(id: string): void | Promise<void>
  resumeSound(id: string): void | Promise<void>
  stopSound(id: string): void | Promise<void>
  suspendBackgroundMusic(): Remover
  replayFragment(fragmentId: string, chapterId?: string): Promise<void>
}

/** The engine's side of one screen. Members named `use…` are React hooks. */
export interface VisualUIHost extends VisualUIScreenAccess, Partial<VisualUIOptionalAccess> {
  returnToTitle(): void | Promise<void>
  isSystemSlotOpened(slot: string): boolean
  /** The system slot that this screen was opened for. */
  ownSystemSlot(): string | undefined
  openVisualUI(name: string): Promise<void>
  invokeSlot(slot: string, payload?: unknown, options?: SystemSlotInvokeOptions): Promise<void>
  openExternalUrl(url: string): Promise<void>
  exit(): void
  callExtensionMethod(target: string, params: Record<string, unknown>): Promise<void>
  resetConfig(): Promise<void>
  archive: {
    list(): Promise<readonly ArchiveSlotSummary[]>
    save(slot: number, options?: { confirmOverwrite?: boolean; userParams?: unknown }): Promise<boolean>
    load(slot: number): Promise<void>
    delete?(slot: number): Promise<void>
    clear?(): Promise<void>
    move?(from: number, to: number): Promise<boolean>
    quickSave(): Promise<void>
    /** False when there is no quick save. */
    quickLoad(): Promise<boolean>
  }
  useEngineConfigValue(key: string): [value: unknown, set: (value: unknown) => void]
  useFullscreen(): [value: boolean, set: (value: boolean) => void]
  setGameLanguage(locale: string): void
  setVoiceLanguage(locale: string): void
  getGameLanguages(): readonly { code: string; name: string }[]
  getVoiceLanguages(): readonly { code: string; name: string }[]
  useMuted?(): boolean
  toggleMute?(): void
  /** Whether the text is the address of a file that is not on the game's own servers. */
  isForeignAddress(text: string): boolean
  readDatabaseList(extensionId: string, alias: string): Promise<readonly Record<string, unknown>[]>
  subscribeDatabaseList(extensionId: string, alias: string, listener: () => void): Remover
  dialogue: {
    useSkipMode(): boolean
    useAutoMode(): boolean
    toggleSkipMode(): void
    toggleAutoMode(): void
    setSkipMode(on: boolean): void
    setAutoMode(on: boolean): void
    skipToNextChoice(): void
    hideBox(): void
    useLine(): DialogueLine | null
    useSpeakerPortrait(): VisualUISpeakerPortraitState
  }
  history: {
    useEntries(): readonly HistoryEntrySummary[]
    replayVoice(voiceUri: string): Promise<void>
  }
}

export interface VisualUIInterfaceText {
  subscribe(listener: () => void): Remover
  getLocale(): string
  translate(text: string, values?: Record<string, string | number>): string
}

export interface DataListItem {
  /** As stored: for texts, and for what an action hands to an extension. */
  readonly record: Record<string, unknown>
  /** The same without addresses on foreign servers: for pictures, sounds and all else that the page fetches. */
  readonly fetchable: Record<string, unknown>
}

/** A widget's only way to the engine. Members named `use…` are React hooks. */
export interface VisualUIRuntimeServices extends VisualUIScreenAccess, VisualUIOptionalAccess {
  mode: 'runtime' | 'editor'
  /** The payload the screen was invoked with. */
  invocationProps: VisualUIProps
  gridMode: VisualUIGridMode
  /** A component keeps to "fullscreen" or to player settings all its life: the two use different hooks. */
  useConfigValue(key: string): [value: unknown, set: (value: unknown) => void]
  useLanguageBinding(bindKey: string): VisualUILanguageBinding
  useResolvedText(text: string): string
  useDataList(source: string): readonly DataListItem[]
  useHistoryEntries(): readonly HistoryEntrySummary[]
  useDialogueLine(): DialogueLine | null
  useDialogueSpeakerPortrait(): VisualUISpeakerPortraitState
  replayHistoryVoice(voiceUri: string): Promise<void>
  dispatchAsync(action: VisualUIAction | undefined): Promise<void>
  dispatch(action: VisualUIAction | undefined): void
  confirm(request: VisualUIConfirmRequest): Promise<boolean>
  saveToSlot(slot: number, confirmOverwrite?: boolean): Promise<void>
  loadFromSlot(slot: number): Promise<void>
  deleteSlot?(slot: number): Promise<void>
  clearSlots?(): Promise<void>
  moveSlot?(from: number, to: number): Promise<boolean>
  useToolbarModes(): { skip: boolean; auto: boolean; muted: boolean }
  /** "empty" when a quick load found no quick save. */
  triggerToolbarAction(action: VisualUIToolbarAction): Promise<'done' | 'empty'>
  interfaceText?: VisualUIInterfaceText
  editorConditionPreview?: boolean
}

/**
 * Drives the elements' visibility motion from outside, so that the dialogue box moves as one. Elements register and
 * ask anew when one of the two functions is replaced, not when the record is.
 */
export interface VisualUIExternalMotion {
  registerTarget: (elementId: string, layer: HTMLElement, isWanted: () => boolean, scale: number) => Remover
  requestTargetVisibility: (elementId: string, layer: HTMLElement, wanted: boolean) => Promise<unknown>
  /** Keeps the set of shown elements as it is while the dialogue box plays its own exit. */
  freezeVisibility: boolean
}
