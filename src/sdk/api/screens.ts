import type { UnknownRecord } from '@engine/base/records'
import type { UIHostContainerOptions, VisualUIHandle } from '@engine/types/extension'
import type { SystemSlotBinding, SystemSlotListing } from '@engine/types/system-slots'
import type { VisualUIProps } from '@engine/types/visual-ui'

export interface ShowOptions {
  /** A coordinate string; "(100%, 100%)" by default. */
  size?: string
  /** A coordinate string; "(0, 0)" by default. */
  position?: string
  /** With false the screen takes no input. */
  interactable?: boolean
  /** Presses beside the screen's own elements reach the game. Ignored for a modal screen. */
  pointerEventsPassthrough?: boolean
  /** A modal screen takes all input until it closes. */
  modal?: boolean
}

/** Screens written as classes. An id without "/" names a class of this extension; "EXTENSION/ID" names any. */
export interface UIAPI {
  /** Opens the screen with `props` as its `data`. Resolves when it is open, or for a modal one when it has closed. */
  show(id: string, props?: UnknownRecord, options?: ShowOptions): Promise<void>
  /** Closes the screen. */
  hide(id: string): Promise<void>
  /** Closes every open screen, the game's own too. */
  hideAll(): void
  /** Returns whether the screen is open. */
  isVisible(id: string): boolean
}

export interface VisualUIOpenOptions extends ShowOptions {
  /** With false neither Escape nor a right click closes the document. */
  closeOnContextMenu?: boolean
}

/** Screen documents. A name is that of a file in the project's "ui" folder, or "@EXTENSION/FILE". */
export interface VisualUIAPI {
  /** Opens the document and resolves to its handle as soon as it shows, also when it is modal. */
  open(name: string, options?: VisualUIOpenOptions): Promise<VisualUIHandle>
  /** Returns the handle of an open document, or null. */
  attach(name: string): VisualUIHandle | null
  /** Runs and awaits the listener before each opening, whoever opens the document. Returns the remover. */
  onBeforeOpen(name: string, listener: (props: VisualUIProps) => void | Promise<void>): () => void
  /** Hands the listener the handle after each opening, and at once if the document is open. Returns the remover. */
  onOpen(name: string, listener: (handle: VisualUIHandle) => void): () => void
}

/** The system screens, such as title or save, by the ids of `INTERNAL_SYSTEM_SLOT`. */
export interface SystemAPI {
  /** Opens what the project binds to the slot. Resolves when it is open, or for a modal one when it has closed. */
  invoke(
    slot: string,
    payload?: unknown,
    options?: { modal?: boolean; containerOptions?: UIHostContainerOptions },
  ): Promise<void>
  /** Closes what is open for the slot. */
  close(slot: string): Promise<void>
  /** Returns the reference of the screen that the slot opens. */
  getBinding(slot: string): SystemSlotBinding | undefined
  /** Lists the built-in slots with their bindings. */
  listSlots(): SystemSlotListing[]
}
