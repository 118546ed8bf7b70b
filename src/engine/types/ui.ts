import type { ComponentType, CSSProperties, ReactNode } from 'react'
import type { ReadableStore } from '../base/reactive-store'
import type { QEVEngine, SubSystem } from './engine'

export const UI_CONTAINER_ID_ATTRIBUTE = 'data-game-ui-container-id'
export const UI_MODAL_ID_ATTRIBUTE = 'data-game-ui-modal-id'

/** Set to "true" on elements that save thumbnails leave out. */
export const ARCHIVE_SNAPSHOT_EXCLUDE_ATTRIBUTE = 'data-qev-archive-snapshot-exclude'

export type UILayer = 'topmost' | 'top' | 'bottom' | 'behind-scene'
export type UILifecycleEvent = 'init' | 'show' | 'close'

/**
 * A function component with the props to draw it with; the container adds `context`. `component` is declared as a
 * method so that objects with different props fit into one list of containers.
 */
export interface UIRenderResult<Props extends object = object> {
  component(props: Props & { context: UIObject }): ReactNode
  props: Props
}

/** Something a UI container can show. `UIBase` is its common implementation. */
export interface UIObject {
  /** Also the id of its container, so an object is open at most once. */
  readonly id: string
  /** Set by the UI system when the object is opened. */
  application?: QEVEngine

  getID(): string
  close(destroy?: boolean): void
  setActive(active: boolean): void
  isActive(): boolean
  setInteractable(interactable: boolean): void
  isInteractable(): boolean
  setPointerEventsPassthrough(passthrough: boolean): void
  allowsPointerEventsPassthrough(): boolean
  /** True when the object starts closing and so consumes the key. */
  requestEscapeClose(): boolean
  on(event: UILifecycleEvent, handler: () => void): void
  emit(event: UILifecycleEvent): void

  render(): UIRenderResult
  onInit?(): void
  onShow?(): void
  onClose?(): void
  /** The UI system is about to close the object, because it cannot be drawn. */
  onDrawFailed?(error: unknown): void
  /** Required of objects opened as a stage UI. */
  setStageResolver?(resolver: () => void): void
}

export interface UIContainerOptions {
  /** Coordinate strings, resolved against the UI viewport. */
  size?: string
  position?: string
  interactable?: boolean
  layer?: UILayer
  sortOrder?: number
  archiveSnapshotExclude?: boolean
}

export interface StageUIOptions extends UIContainerOptions {
  stageResolver: () => void
}

export interface UIContainer {
  id: string
  ui: UIObject
  /** The coordinate strings it was opened with. */
  size: string
  position: string
  type: 'normal' | 'modal'
  layer: UILayer
  /** It has been drawn once. */
  isInitialized: boolean
  sortOrder?: number
  /** Settles the open call of a modal container. */
  closeResolver: (() => void) | null
}

/** What the container views draw from; the rectangle is in UI-layer pixels. */
export interface UIContainerNode {
  id: string
  /** New at every opening, so that a screen opened again under its id mounts afresh. */
  openingId: string
  ui: UIObject
  x: number
  y: number
  width: number
  height: number
  layer: UILayer
  modal: boolean
  restoreFocusTo: HTMLElement | null
  sortOrder?: number
  archiveSnapshotExclude: boolean
}

export interface GameUINodesState {
  ui_list: UIContainerNode[]
  /** Ids of the nodes that are shown. */
  activated_ui: string[]
}

/** What the built-in input view shares with the operation that opened it. */
export interface InputBoxContext {
  id: string
  title: string
  description: string
  placeholder: string
  buttonText?: string
  default_value: string
  value: string
  /** Why the last submission was refused. */
  errorMessage: string
  setValue(value: string): void
  setErrorMessage(message: string): void
  onInputChanged(): void
  /** Whether the current value may be submitted. */
  onInputValidated(): boolean
  /** Closes the view, or leaves the reason for refusing in `errorMessage`. */
  onInputSubmitted(): Promise<{ status: boolean; message?: string }>
  close(): void
}

export interface UIContainerControllerApi {
  readonly store: ReadableStore<GameUINodesState>
  /** The layer hosts report every node they have drawn. */
  onNodeChanged(node: UIContainerNode): void
}

export interface ChoiceViewProps {
  id: string
  /** In the order shown; the texts are dialogue markup. */
  choices: readonly { text: string }[]
  isItemValid?(id: string, choice: { text: string }, position: number): boolean
  onChoiceSelected?(id: string, choice: { text: string }, position: number): void
}

export interface UISystemApi extends SubSystem {
  /** The built-in choice view, not yet opened. Operations cannot import views, so they get it here. */
  createChoiceView(props: ChoiceViewProps): UIObject
  readonly controller: UIContainerControllerApi

  /** Settles once the container exists. */
  open(ui: UIObject, options?: UIContainerOptions): Promise<void>
  /** Settles when the container closes. */
  openModal(ui: UIObject, options?: UIContainerOptions): Promise<void>
  openStageUI(ui: UIObject, options: StageUIOptions): Promise<void>
  /**
   * Takes the input for a modal screen that is still opening, and shows that it is coming if it is slow. `sortOrder` is
   * the screen's. Returns the way to give the input up: to the screen, once that is open, or else back.
   */
  expectModal(sortOrder?: number): () => void
  close(ui: UIObject, destroy?: boolean): Promise<void>
  closeUI(id: string, destroy?: boolean): void
  closeAllContainers(): void
  setInteractable(id: string, interactable: boolean): void

  isUIOpened(id: string): boolean
  getUIContainer(id: string): UIContainer | undefined
  hasModalInScreen(): boolean
  /** Some modal container is shown and takes input. */
  hasInteractiveModal(): boolean
  getTopModalUI(): UIContainer | null
  getAllNormalUI(): UIContainer[]
  /** Calls the listener whenever a container is added, removed, shown, hidden or changed. Returns the remover. */
  watchContainers(listener: () => void): () => void

  /** The built-in input view, not yet opened. */
  createInputView(context: InputBoxContext): UIObject

  loadUI(ui: UIObject, options: UIContainerOptions): void
  getLoadedUI(id: string): { ui: UIObject; options: UIContainerOptions } | undefined
}

export interface HTMLWidget {
  id: string
  node: ReactNode
  /** A coordinate string in game-resolution pixels. */
  position: string
  style?: CSSProperties
}

export interface WidgetState {
  html_widgets: { widget: HTMLWidget }[]
}

export interface WidgetSystemApi extends SubSystem {
  readonly store: ReadableStore<WidgetState>
  addWidget(id: string | undefined, node: ReactNode, position: string, style?: CSSProperties): void
}

export interface LoadingMaskCustomUI {
  component: ComponentType<object>
  props?: object
}

export interface EngineMaskState {
  isVisible: boolean
  fadeDuration: number
  color: string
  loadingCustomUI: LoadingMaskCustomUI | null
  /** Percent. */
  loadingProgress: number
  /** A seek is being covered: the mask switches without a transition and shows the loading content. */
  isInLoading: boolean
  isLoadingMaskFeatureEnabled: boolean
}

export interface MaskSystemApi extends SubSystem {
  readonly store: ReadableStore<EngineMaskState>
  /** While off, seeks leave the mask alone. */
  setIsLoadingMaskFeatureEnabled(enabled: boolean): void
  /** Whether loading content may be drawn on the mask. */
  setEnableLoadingMask(enabled: boolean): void
  setLoadingMaskCustomUI(ui: LoadingMaskCustomUI | null): void
  setFadeDuration(durationMs: number): void
  getLoadingProgress(): number
  showMask(color?: string, durationMs?: number): Promise<void>
  hideMask(color?: string, durationMs?: number): Promise<void>
}
