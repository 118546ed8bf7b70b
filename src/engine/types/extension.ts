import type { UIContainerOptions } from './ui'
import type { VariablePersistence } from './variables'
import type { VisualUIProps, VisualUIStyle } from './visual-ui'

export const SDK_VERSION = '2.9.0'
export const DEFAULT_SHELL_EXTENSION_ID = 'qev.internal.default-shell'

export const UI_EXTENSION_HOST_KEY = 'ui-extension-host'
export const EXTENSION_BLOCK_HOST_KEY = 'extension-block-host'
export const SCHEDULE_STRATEGY_HOST_KEY = 'schedule-strategy-host'

export interface ParagraphStyleContribution {
  id: string
  name: string
  /** The name of one of the extension's screen documents. */
  visualUI: string
  description?: string
}

export interface DialogueBoxStyleContribution extends ParagraphStyleContribution {
  dialogueBox?: Record<string, unknown>
}

export interface InputActionContribution {
  id: string
  label: string
  defaultKeys: string[]
}

export interface ExtensionContributions {
  dialogueBoxStyles?: DialogueBoxStyleContribution[]
  paragraphStyles?: ParagraphStyleContribution[]
  inputActions?: InputActionContribution[]
}

export interface ExtensionPropField {
  type: 'string' | 'number' | 'boolean' | 'enum'
  default?: unknown
  description?: string
  options?: string[]
}

export type ExtensionAssetKind = 'image' | 'audio' | 'video' | 'any'

type DatabaseColumnType =
  'text' | 'long-text' | 'number' | 'boolean' | 'select' | 'image' | 'asset' | 'color' | 'character' | 'fragment'

export interface DatabaseColumn {
  key: string
  label: string
  type: DatabaseColumnType
  description?: string
  default?: unknown
  options?: { label: string; value: string }[]
  accepts?: ExtensionAssetKind[]
}

type SchemaTypeName = 'string' | 'number' | 'boolean' | 'object' | 'array' | 'null'

export interface SchemaProperty {
  type?: SchemaTypeName | SchemaTypeName[]
  description?: string
  enum?: (string | number | boolean | null)[]
  items?: SchemaProperty
  properties?: Record<string, SchemaProperty>
  required?: string[]
  additionalProperties?: boolean
  /** This and the next two stand on the root node only. */
  columns?: DatabaseColumn[]
  titleColumn?: string
  imageColumn?: string
}

export interface CollectionTemplate {
  contractVersion: string
  name?: string
  runtimePolicy?: 'readonly' | 'session' | 'archive' | 'profile'
  schema?: SchemaProperty
  documents?: Record<string, unknown>[]
}

export interface DataDependency {
  contract: string
  /** The range of contract versions the extension accepts. */
  version: string
  name?: string
  description?: string
  access?: 'read' | 'runtime-write'
  optional?: boolean
  autoCreate?: false | CollectionTemplate
}

export type OverridableComponentId = 'DialogueBox' | 'Choice' | 'InputBox'

export interface ExtensionManifest {
  id: string
  name: string
  author: string
  version: string
  entry: string
  /** False for an extension that only brings documents and styles. */
  hasProgram: boolean
  /** The range of SDK versions the extension works with. */
  sdkVersion: string
  description?: string
  icon?: string
  studioEntry?: string
  dataDependencies?: Record<string, DataDependency>
  contributes?: ExtensionContributions
  propsSchema?: Record<string, ExtensionPropField>
  overrides?: OverridableComponentId[]
  builtin?: boolean
  permissions?: string[]
  network?: { domains?: string[] }
  riskTier?: 'safe' | 'standard' | 'privileged'
  minHostVersion?: string
}

export interface ExtensionSaveField {
  type: 'number' | 'string' | 'boolean' | 'list'
  persistence: VariablePersistence
  default: unknown
  label?: string
}

/** Each field is the engine variable named by the extension id, "." and the field name. */
export type ExtensionSaveSchema = Readonly<Record<string, ExtensionSaveField>>

/** The static side of a module class, as far as the engine reads it. */
export interface ExtensionModuleClass {
  new (): object
  readonly name: string
  readonly uiId?: string
  /** Written by the extension's author, so it is validated before use. */
  readonly saveSchema?: unknown
}

export interface ExtensionModuleExports {
  defaultExport?: unknown
  /** The module classes that can show a screen. */
  ui: ExtensionModuleClass[]
  blocks: (new () => object)[]
  modules: ExtensionModuleClass[]
  onRegister?: (context: unknown) => unknown
  settingsSchema?: Record<string, unknown>
  overrides?: Partial<Record<OverridableComponentId, unknown>>
  /** Unparsed screen documents by name, served before the extension's "ui/" files. */
  visualUI?: Record<string, unknown>
}

export interface ExtensionRecord {
  source: 'project' | 'internal' | 'market'
  enabled: boolean
  manifest: ExtensionManifest
  dir: string
  hasSource: boolean
  /** An internal extension carries its module already. */
  module?: ExtensionModuleExports
}

export interface ExtensionSource {
  source: string
  sourceUrl: string
}

export interface ExtensionSourceProvider {
  getSource(extensionId: string, entry: string, version: number): Promise<ExtensionSource>
}

export interface ExtensionLoaderApi {
  loadExtensionModule(extensionId: string, entry: string): Promise<ExtensionModuleExports>
}

export interface ExtensionModuleResolverApi {
  loadRecordModule(record: ExtensionRecord, options?: { force?: boolean }): Promise<ExtensionModuleExports>
}

/** The project has no such screen, as one that leaves out the default shell. Trying again is of no use. */
export class ScreenNotProvidedError extends Error {}

/** No enabled extension has such a method. */
export class UnknownExtensionMethodError extends Error {
  constructor(method: string) {
    super(`自定义 block 未注册: ${method}`)
  }
}

/** Loads the unparsed document of a name. With `builtinOnly`, a project's copy of it is passed over. */
export type VisualUILoader = (name: string, options?: { builtinOnly?: boolean }) => Promise<unknown>

export interface UIHostContainerOptions extends Partial<UIContainerOptions> {
  /** Pointer events reach what lies below; never for a modal. */
  pointerEventsPassthrough?: boolean
  /** A document follows the dialogue box's visibility. Of an extension's screen, the outermost elements take presses. */
  toolbar?: boolean
}

export interface UIHostOpenOptions {
  signal?: AbortSignal
  /** Failures that are otherwise logged are raised. */
  requireOpened?: boolean
  restoreReplay?: boolean
  /** Called once the files of a document are there. What extensions do before it shows may take any time. */
  onLoaded?: () => void
  /** Called once the container exists, also when the screen was open already. */
  onOpened?: () => void
  requiredElementType?: string
  builtinOnly?: boolean
  closeOnContextMenu?: boolean
  prepareArchiveSnapshot?: boolean
  /** Whether a modal open waits until the screen closes; true when absent. */
  waitForClose?: boolean
}

export interface UIHostCloseOptions {
  skipTransition?: boolean
  restoreReplay?: boolean
}

export interface VisualUIElementHandle {
  setProps(props: VisualUIProps): void
  setStyle(style: VisualUIStyle): void
  setHidden(hidden: boolean): void
  on(event: string, callback: () => void): () => void
}

export interface VisualUIHandle {
  readonly name: string
  get(refId: string): VisualUIElementHandle | undefined
  close(): Promise<void>
  onClose(callback: () => void): () => void
}

type OpenScreen = (
  reference: string,
  props: Record<string, unknown>,
  containerOptions?: UIHostContainerOptions,
  modal?: boolean,
  options?: UIHostOpenOptions,
) => Promise<void>

/** A reference is "slot:" and a slot id, "ui:" and a document name, or an extension id, "/" and a ui id. */
export interface UIExtensionHostApi {
  open: OpenScreen
  openVisualUI: OpenScreen
  close(referenceOrContainerId: string, options?: UIHostCloseOptions): Promise<void>
  /** Rejects only when aborted: a document that cannot be loaded now is tried again when it opens. */
  preloadVisualUI(binding: string, signal?: AbortSignal): Promise<void>
  runRestoreReplayLifecycle<T>(restoreReplay: boolean, run: () => T): T
  isVisualUIOpened(name: string): boolean
  getVisualUIHandle(name: string): VisualUIHandle | undefined
  onVisualUIBeforeOpen(name: string, listener: (props: VisualUIProps) => void | Promise<void>): () => void
  onVisualUIOpen(name: string, listener: (handle: VisualUIHandle) => void): () => void
}

/** A method of an extension, named by the extension's id and the method's type joined by "/". */
export interface ExtensionMethodCall {
  extensionBlockType: string
  params: Record<string, unknown>
}

export type ExtensionMethodMode = 'run' | 'runImmediately' | 'skip'

/** A target is an extension id, "/" and a method id. A failure inside the method is logged, not raised. */
export interface ExtensionMethodHostApi {
  run(target: string, params: Record<string, unknown>, mode?: ExtensionMethodMode): Promise<void>
  /** Resolves to a result only when the method declares a return type and keeps to it. */
  invoke(target: string, params: Record<string, unknown>, mode?: ExtensionMethodMode): Promise<unknown>
  /** False instead of a failure when the method is not there. */
  runIfAvailable(target: string, params: Record<string, unknown>, mode?: ExtensionMethodMode): Promise<boolean>
  refresh(): Promise<void>
}
