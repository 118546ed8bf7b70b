/*
 * Loads visual UI documents by name, mounts them in containers of the UI system and keeps track of
 * what is mounting or shown. `open` joins or waits out whatever already exists under the name,
 * then `mount` takes the document through loading, the before-open listeners, an optional save
 * picture and `show`. A name is in `mounts` until that work settles, and in `views` from just
 * before its container is requested until the document reports that it has closed.
 */
import { attempt } from '@engine/base/errors'
import { importChecked } from '@engine/base/late-code'
import { getOrCreate } from '@engine/base/maps'
import { dropAbsent } from '@engine/base/records'
import { QEVEngineSubSystem } from '@engine/types/engine'
import {
  DEFAULT_SHELL_EXTENSION_ID,
  ScreenNotProvidedError,
  type UIExtensionHostApi,
  type VisualUIHandle,
} from '@engine/types/extension'
import { excludesSystemSlotFromArchiveSnapshot, INTERNAL_SYSTEM_SLOT } from '@engine/types/system-slots'
import type { UIContainerOptions } from '@engine/types/ui'
import type { VisualUIDocument, VisualUIProps } from '@engine/types/visual-ui'
import type { VisualUIGridMode } from '@engine/types/visual-ui-runtime'
import {
  defaultShellVisualUIBinding,
  getDefaultShellVisualUISlots,
  makeVisualUIBinding,
  parseVisualUIName,
  visualUIBindingName,
  visualUIContainerId,
} from '@engine/ui/visual-ui/document/names'
import { log } from '@engine/ui/visual-ui/runtime/log'
import type { OpenRequest, UIExtensionHostOptions } from './host-options'
import type { MountedDocument } from './mounted-document'
import { giveUpInputToNextScreen, waitForScreenToClose, waitForUILifecycle } from './opening'
import { hasGridToSaveIn, SavePicture } from './save-picture'
import { visualUIDocumentHasUsableElement } from './usable-element'
import { createVisualUIServices, resolveVisualUIAssetUrl } from './visual-ui-host'

type DocumentRuntime = typeof import('./document-runtime')

export const fetchDocumentRuntime = (): Promise<DocumentRuntime> => importChecked(() => import('./document-runtime'))
type BeforeOpenListener = (props: VisualUIProps) => void | Promise<void>
type OpenListener = (handle: VisualUIHandle) => void

/**
 * An object rather than the bare promise: an async function that returned `closed` itself would
 * wait for it, and `onOpened` could then not run before a modal screen closes.
 */
interface Mount {
  /** For a modal document this settles when its container closes. */
  closed?: Promise<void>
}

/**
 * The starter's signal is kept beside the promise so that a caller who joins can tell an aborted
 * mount from a failed one.
 */
interface PendingMount {
  mount: Promise<Mount>
  signal: AbortSignal | undefined
}

/** The screen documents of one engine, by name. A document is absent, mounting, open or closing, and never twice. */
export class VisualUIDocuments {
  /**
   * A document playing its exit is still in here; `isLive` tells it from an open one.
   */
  private readonly views = new Map<string, MountedDocument>()
  private readonly mounts = new Map<string, PendingMount>()
  private readonly beforeOpenListeners = new Map<string, Set<BeforeOpenListener>>()
  private readonly openListeners = new Map<string, Set<OpenListener>>()
  private readonly savePicture: SavePicture

  constructor(
    private readonly host: UIExtensionHostApi,
    private readonly options: UIExtensionHostOptions,
  ) {
    this.savePicture = new SavePicture(options.engine)
  }

  /** True while the document plays its exit, too. */
  isOpen(name: string): boolean {
    return this.views.has(name)
  }

  /**
   * Searches the values, because the map is keyed by document name and not by container id.
   */
  inContainer(containerId: string): MountedDocument | undefined {
    return [...this.views.values()].find((mounted) => mounted.view.id === containerId)
  }

  handleOf(name: string): VisualUIHandle | undefined {
    const mounted = this.views.get(name)
    return mounted?.isLive ? mounted.handle : undefined
  }

  /**
   * The mount waits for an async listener before it makes the container. A listener added while
   * the others are running has to wait for the next opening, since that loop goes over a copy.
   */
  onBeforeOpen(name: string, listener: BeforeOpenListener): () => void {
    return addListener(this.beforeOpenListeners, name, listener)
  }

  /**
   * A listener that comes after the opening is called at once, before its remover is returned. It
   * stays registered and hears of later openings too.
   */
  onOpen(name: string, listener: OpenListener): () => void {
    const remove = addListener(this.openListeners, name, listener)
    const handle = this.handleOf(name)
    if (handle) callOpenListener(listener, handle)
    return remove
  }

  async preload(name: string, signal: AbortSignal | undefined): Promise<void> {
    signal?.throwIfAborted()
    if (!parseVisualUIName(name) || !this.options.visualUILoader) return
    try {
      const { document, runtime } = await this.load(name, { signal })
      const context = this.options.contextProvider()
      const resolve = (reference: string) => resolveVisualUIAssetUrl(this.options, context, reference)
      await waitForUILifecycle(runtime.preloadVisualUIAssets(runtime.collectVisualUIAssets(document, resolve)), signal)
    } catch (error) {
      // An abort goes on to the caller. Any other failure is only logged, since `open` loads the
      // document again for itself.
      if (signal?.aborted) throw error
      log.warn(`预加载界面 "${name}" 失败，将在打开时重试`, error)
    }
  }

  async open(binding: string, request: OpenRequest): Promise<void> {
    const { signal, onOpened, modal, waitForClose = true } = request
    signal?.throwIfAborted()
    const name = visualUIBindingName(binding)
    if (!parseVisualUIName(name)) throw new Error(`[visual-ui] 非法界面绑定 "${binding}"`)
    if (!this.options.visualUILoader) {
      throw new ScreenNotProvidedError(`[visual-ui] 当前运行环境没有注入界面文档加载器,无法打开 "${binding}"`)
    }

    // The shell asks for its toolbar at the start of every run, since it cannot tell whether that closed the screens.
    const isRepeatExpected = request.containerOptions.toolbar === true
    const shown = this.views.get(name)
    if (shown?.isLive) {
      onOpened?.()
      if (!isRepeatExpected) warnAlreadyOpen(name)
      return
    }
    // In `views` but no longer live means closing. Without this wait, `mount` could find the old
    // container still open under the same id and give up as a duplicate.
    if (shown) await waitForUILifecycle(shown.close(false), signal)

    // When the mount under way is aborted, another waiting caller may start the next one first.
    for (let other = this.mounts.get(name); other; other = this.mounts.get(name)) {
      if (await joinMount(other, signal)) {
        onOpened?.()
        if (!isRepeatExpected) log.warn(`界面 "${name}" 正在打开,忽略重复打开`)
        // The joined request may not have been modal, and its `closed` would then have settled at
        // the opening. So the container itself is watched.
        if (modal && waitForClose) await waitForScreenToClose(this.options.engine, visualUIContainerId(name), signal)
        return
      }
    }

    // `finally` is part of the stored promise, so the entry is gone before anyone waiting on it
    // wakes. Otherwise a waiter could find the settled mount in the map and join it again.
    const mount = this.mount(name, request).finally(() => this.mounts.delete(name))
    this.mounts.set(name, { mount, signal })
    const { closed } = await mount
    onOpened?.()
    if (modal && waitForClose) await closed
  }

  private async load(name: string, { signal, builtinOnly }: Pick<OpenRequest, 'signal' | 'builtinOnly'>) {
    const loader = this.options.visualUILoader
    if (!loader) throw new Error('[visual-ui] 当前运行环境没有注入界面文档加载器')
    const loading = builtinOnly ? loader(name, { builtinOnly }) : loader(name)
    // The raw document and the runtime load side by side, but parsing needs both, and the widgets
    // are known only from the parsed elements.
    const [raw, runtime] = await waitForUILifecycle(Promise.all([loading, fetchDocumentRuntime()]), signal)
    signal?.throwIfAborted()
    const parsed = runtime.parseVisualUIDocument(raw, { sourceName: name })
    await waitForUILifecycle(runtime.fetchWidgets(parsed.document.elements), signal)
    return { ...parsed, runtime }
  }

  private async mount(name: string, request: OpenRequest): Promise<Mount> {
    const { signal, requiredElementType, modal, containerOptions } = request
    const { engine } = this.options
    signal?.throwIfAborted()
    const { document, warnings, runtime } = await this.load(name, request)
    // Looked up after loading, as the container may have been opened in the meantime. The empty
    // result counts as success: `open` calls `onOpened` and has no close to wait for.
    if (engine.getSubSystem(QEVEngineSubSystem.UISystem).isUIOpened(visualUIContainerId(name))) {
      warnAlreadyOpen(name)
      return {}
    }
    request.onLoaded?.()
    for (const warning of warnings) log.warn(`${name}: ${warning}`)
    // The story would wait for ever behind a page with nothing on it.
    if (modal && warnings.length > 0 && document.elements.length === 0) {
      // Two warnings and no elements are refused here; two warnings and one element still mount,
      // and so does a document that is empty without a warning.
      throw new Error(`[visual-ui] 界面 "${name}" 没有可用的元素,已拒绝挂载`)
    }
    if (requiredElementType && !visualUIDocumentHasUsableElement(document, requiredElementType)) {
      throw new Error(`[visual-ui] 界面 "${name}" 缺少可用的必需智能组件 "${requiredElementType}",已拒绝挂载`)
    }

    const gridMode = gridModeOf(request)
    // A frozen shallow copy: listeners and services get the same top-level values, whatever the
    // caller does to its own object later. Nested objects are still shared.
    const props = Object.freeze({ ...request.props })
    const stopWatching = giveUpInputToNextScreen(engine, request)
    await this.runBeforeOpenListeners(name, props, request).finally(stopWatching)
    try {
      if (needsSavePicture(request, document, gridMode)) {
        await waitForUILifecycle(this.savePicture.keepFor(name), signal)
      }
      // The last look at the signal. `show` does not check it, so an abort from here on no longer
      // stops the opening.
      signal?.throwIfAborted()

      const binding = makeVisualUIBinding(name)
      const passthrough = containerOptions.pointerEventsPassthrough ?? document.container?.pointerEventsPassthrough
      const mounted = new runtime.MountedDocument({
        name,
        document,
        createServices: (lifetime) =>
          createVisualUIServices(this.host, this.options, {
            binding,
            props,
            gridMode,
            modal,
            lifetime,
            // `mounted` has no value until the constructor returns, so this may only be called
            // later; a call from inside the constructor would throw.
            close: (): Promise<void> => mounted.close(false),
          }),
        closeContainer: (restoreReplay) => this.host.close(binding, { skipTransition: true, restoreReplay }),
        // The name is freed before the slots are told, so whoever reacts to the notice no longer
        // finds the document in `views`.
        onClosed: () => {
          this.views.delete(name)
          this.savePicture.release(name)
          engine.getInternalSystemSlotHost().notifyBindingClosed(binding)
        },
        isPartOfGame: !modal,
        pointerEventsPassthrough: !modal && passthrough === true,
        closeOnContextMenu:
          request.closeOnContextMenu ?? binding !== defaultShellVisualUIBinding(INTERNAL_SYSTEM_SLOT.Title),
        toolbar: containerOptions.toolbar === true,
      })
      // The `await` matters: without it a rejection from `show` would bypass the `catch`, and the
      // picture would not be released.
      return await this.show(mounted, containerOptionsOf(name, document, request), request)
    } catch (error) {
      this.savePicture.release(name)
      throw error
    }
  }

  private async runBeforeOpenListeners(name: string, props: VisualUIProps, request: OpenRequest): Promise<void> {
    const { signal, restoreReplay = false } = request
    for (const listener of [...(this.beforeOpenListeners.get(name) ?? [])]) {
      // Starting inside `then` turns a synchronous throw into a rejection, so it is logged like a
      // late one and the next listener still runs.
      const running = Promise.resolve().then(() =>
        this.host.runRestoreReplayLifecycle(restoreReplay, () => listener(props)),
      )
      await waitForUILifecycle(
        running.catch((error) => log.error(`"${name}" 的 onBeforeOpen 回调抛错`, error)),
        signal,
      )
    }
    signal?.throwIfAborted()
  }

  private async show(mounted: MountedDocument, options: UIContainerOptions, request: OpenRequest): Promise<Mount> {
    const { modal, restoreReplay = false } = request
    const { view, handle } = mounted
    const { name } = handle
    const ui = this.options.engine.getSubSystem(QEVEngineSubSystem.UISystem)
    // Has to precede the request for the container. If the view closed during that call, an entry
    // set afterwards would never be deleted.
    this.views.set(name, mounted)
    const opening = this.host.runRestoreReplayLifecycle(restoreReplay, () =>
      modal ? ui.openModal(view, options) : ui.open(view, options),
    )
    try {
      // A modal's promise lasts until it closes, so awaiting it would hold up the open listeners.
      // The UI system is asked instead; only if the modal is missing is the promise awaited, to
      // bring out its error.
      const isMissingModal = modal && !ui.isUIOpened(view.id)
      if (!modal || isMissingModal) await opening
      if (isMissingModal) throw new Error(`[visual-ui] 界面 "${name}" 未成功挂载`)
    } catch (error) {
      view.onClose()
      throw error
    }
    // Goes over a copy, because a listener added meanwhile is already called by `onOpen` and would
    // otherwise be called again here.
    for (const listener of mounted.isLive ? [...(this.openListeners.get(name) ?? [])] : []) {
      this.host.runRestoreReplayLifecycle(restoreReplay, () => callOpenListener(listener, handle))
    }
    return { closed: opening }
  }
}

/** Waits for another caller's mount. Returns false when that caller aborted it. */
async function joinMount(other: PendingMount, signal: AbortSignal | undefined): Promise<boolean> {
  try {
    await waitForUILifecycle(other.mount, signal)
    return true
  } catch (error) {
    // This caller's own abort comes first. An error without an abort by the starter is a real
    // failure, shared by those who joined. What remains is the starter's abort, which must not
    // fail the others.
    signal?.throwIfAborted()
    if (!other.signal?.aborted) throw error
    return false
  }
}

/**
 * Adding the same function twice under one name keeps one entry, and either remover drops it.
 */
function addListener<Listener>(listenersByName: Map<string, Set<Listener>>, name: string, listener: Listener) {
  const listeners = getOrCreate(listenersByName, name, () => new Set())
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

function callOpenListener(listener: OpenListener, handle: VisualUIHandle): void {
  attempt(
    () => listener(handle),
    (error) => log.error(`"${handle.name}" 的 onOpen 控制器回调抛错`, error),
  )
}

function warnAlreadyOpen(name: string): void {
  log.warn(`界面 "${name}" 已打开,忽略重复打开`)
}

/**
 * The flag decides only where the mode is neither 'save' nor 'load': with it set, no mode gives
 * 'save', while 'load' stays 'load'.
 */
function gridModeOf({ props, prepareArchiveSnapshot }: OpenRequest): VisualUIGridMode {
  return props.mode === 'save' || (prepareArchiveSnapshot && props.mode !== 'load') ? 'save' : 'load'
}

/** With `reuseSnapshot`, the opener has taken the picture itself. */
function needsSavePicture(
  { props, prepareArchiveSnapshot, restoreReplay }: OpenRequest,
  document: VisualUIDocument,
  gridMode: VisualUIGridMode,
): boolean {
  if (props.reuseSnapshot === true || restoreReplay) return false
  return (prepareArchiveSnapshot && gridMode === 'save') || hasGridToSaveIn(document, gridMode)
}

/** The caller's options win over the document's. The UI system has defaults for what both leave open. */
function containerOptionsOf(name: string, { container }: VisualUIDocument, request: OpenRequest): UIContainerOptions {
  // Absent options are dropped before the spread, since an explicit `size: undefined` from the
  // caller would wipe out the document's size.
  const { size, position, interactable } = container ?? {}
  return {
    archiveSnapshotExclude: isShellMenu(name),
    size,
    position,
    interactable,
    ...dropAbsent(request.containerOptions),
  }
}

/**
 * One excluded slot among those the file serves is enough. Names that do not parse and documents
 * of other extensions give false.
 */
function isShellMenu(name: string): boolean {
  const parsed = parseVisualUIName(name)
  if (parsed?.extensionId !== DEFAULT_SHELL_EXTENSION_ID) return false
  return getDefaultShellVisualUISlots(parsed.fileName).some(excludesSystemSlotFromArchiveSnapshot)
}
