/*
 * Keeps a map of open containers beside a node store that the view draws from, and changes both
 * along one opening and one closing path. Opening registers the container, runs the screen's
 * hooks, shows its node and, for a modal, pushes an input channel. Closing by screen, id, seek or
 * failure ends in closeContainer, which undoes those steps and settles the modal's promise. Hooks
 * may close or reopen a screen midway, so the steps compare the container object itself and not
 * just its id. Preloaded screens sit in a map of their own, which opening does not consult.
 */
import { QEVEngineSystem } from '@engine/application/engine-system'
import { QEVPoint, QEVSize, type Rect } from '@engine/base/coordinates'
import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { uuid } from '@engine/base/uuid'
import { QEVEngineSubSystem } from '@engine/types/engine'
import {
  type ChoiceViewProps,
  type InputBoxContext,
  type StageUIOptions,
  UI_MODAL_ID_ATTRIBUTE,
  type UIContainer,
  type UIContainerControllerApi,
  type UIContainerOptions,
  type UIObject,
  type UISystemApi,
} from '@engine/types/ui'
import { UIBuiltin_Choices } from '@engine/ui/built-in/dialogue-choice-ui'
import { UIBultin_InputBox } from '@engine/ui/built-in/input-box-ui'
import { ComingScreen } from './coming-screen'
import { inStackingOrder } from './container-order'
import { GameUINodesStore } from './ui-nodes-store'

const log = createLogger('[UI系统]')
const warnings = createLogger('⚠️ [UI系统]')
const errors = createLogger('❌ [UI系统]')

const DefaultUIContainerOptions = {
  size: '(100%, 100%)',
  position: '(0, 0)',
  interactable: true,
  layer: 'topmost',
} as const satisfies UIContainerOptions

/** Opens UI objects in containers on the game view's DOM layers, and closes them again. */
export class QEVUISystem extends QEVEngineSystem implements UISystemApi {
  private readonly store = new GameUINodesStore()
  /** In opening order. */
  private readonly containers = new Map<string, UIContainer>()
  /**
   * Modals that got as far as pushing their channel. Only these pop one on closing, so a modal
   * that closes itself during its first hooks takes no channel from somebody else.
   */
  private readonly holdersOfInput = new Set<UIContainer>()
  /** The newest screen that was still coming when it took the keyboard, and what had that before. */
  private comingScreenFocus: { id: string; restoreFocusTo: HTMLElement | null } | undefined
  private readonly loadedUIs = new Map<string, { ui: UIObject; options: UIContainerOptions }>()

  readonly controller: UIContainerControllerApi = {
    store: this.store,
    onNodeChanged: (node) => this.onUINodeChanged(node.id),
  }

  override initialize(): void {
    const scripting = this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem)
    scripting.on('seek-start', {
      key: this,
      callback: () => {
        // This purpose leaves modals open; for other purposes they close, while normal containers
        // stay.
        if (scripting.getActiveSeekPurpose() === 'performance-terminal') return
        for (const modal of this.containersOfType('modal')) this.closeContainer(modal, true, 'seek-start 关 modal')
      },
    })
  }

  override destroy(): void {
    // Counted first, because the steps below empty both maps.
    const [open, loaded] = [this.containers.size, this.loadedUIs.size]
    this.application.getSubSystem(QEVEngineSubSystem.ScriptingSystem).off('seek-start', this)
    this.closeAllContainers()
    this.loadedUIs.clear()
    this.store.clearAll()
    if (open + loaded > 0) log.debug(`已清理 ${open} 个容器和 ${loaded} 个预加载 UI`)
  }

  createChoiceView(data: ChoiceViewProps): UIObject {
    return new UIBuiltin_Choices(data)
  }

  createInputView(inputBoxContext: InputBoxContext): UIObject {
    return new UIBultin_InputBox({ inputBoxContext })
  }

  /**
   * Resolves once the screen has been shown, not when it closes. Being async, it turns a refusal
   * or a failing hook into a rejection.
   */
  async open(ui: UIObject, options: UIContainerOptions = {}): Promise<void> {
    this.createUIContainer(ui, options, null)
  }

  openModal(ui: UIObject, options: UIContainerOptions = {}): Promise<void> {
    // The promise's own resolve serves as the close resolver, so awaiting this call waits for the
    // modal to close. An error thrown inside the executor rejects it.
    return new Promise((resolve) => this.createUIContainer(ui, options, resolve))
  }

  async openStageUI(ui: UIObject, options: StageUIOptions): Promise<void> {
    if (!ui.setStageResolver) throw refusal(`UI ${ui.getID()} 缺少 setStageResolver`)
    ui.setStageResolver(options.stageResolver)
    await this.openModal(ui, options)
  }

  /**
   * Opens a placeholder modal that holds the input until the returned function is called. That
   * function does nothing if the placeholder has already been closed, for instance by
   * closeAllContainers.
   */
  expectModal(sortOrder?: number): () => void {
    const comingScreen = new ComingScreen()
    void this.openModal(comingScreen, { sortOrder, archiveSnapshotExclude: true })
    return () => {
      if (comingScreen.isActive()) comingScreen.close()
    }
  }

  async close(ui: UIObject, destroy = true): Promise<void> {
    const container = this.containers.get(ui.getID())
    if (container) this.closeContainer(container, destroy)
    else errors.error(`容器 ${ui.getID()} 未找到，无法关闭`)
  }

  closeUI(id: string, destroy = true): void {
    const container = this.containers.get(id)
    // A screen that is preloaded but not open passes without a warning.
    if (container) this.closeContainer(container, destroy)
    else if (!this.getLoadedUI(id)) warnings.warn(`无法关闭UI ${id}，未找到该UI`)
  }

  closeAllContainers(): void {
    // Loops over a copy, since closing deletes from the map. A screen that a close hook opens
    // meanwhile is not in the copy and stays open.
    for (const container of [...this.containers.values()]) this.closeContainer(container, true)
  }

  setInteractable(id: string, interactable: boolean): void {
    this.store.setInteractable(id, interactable)
  }

  isUIOpened(id: string): boolean {
    return this.containers.has(id)
  }

  getUIContainer(id: string): UIContainer | undefined {
    return this.containers.get(id)
  }

  hasModalInScreen(): boolean {
    return this.containersOfType('modal').length > 0
  }

  hasInteractiveModal(): boolean {
    return this.store.hasInteractiveModal()
  }

  getTopModalUI(): UIContainer | null {
    return inStackingOrder(this.containersOfType('modal')).at(-1) ?? null
  }

  getAllNormalUI(): UIContainer[] {
    return this.containersOfType('normal')
  }

  watchContainers(listener: () => void): () => void {
    return this.store.subscribe(() => listener())
  }

  loadUI(ui: UIObject, options: UIContainerOptions): void {
    if (this.loadedUIs.has(ui.getID())) throw refusal(`UI ${ui.getID()} 已经被加载`)
    this.loadedUIs.set(ui.getID(), { ui, options })
  }

  getLoadedUI(id: string): { ui: UIObject; options: UIContainerOptions } | undefined {
    if (!this.loadedUIs.has(id)) warnings.warn(`UI ${id} 未被预加载`)
    return this.loadedUIs.get(id)
  }

  private get input() {
    return this.application.getSubSystem(QEVEngineSubSystem.DeviceInputSystem)
  }

  /** With a `closeResolver` the container is modal. */
  private createUIContainer(ui: UIObject, options: UIContainerOptions, closeResolver: (() => void) | null): void {
    const id = ui.getID()
    // Checked before anything is touched, so a refused call leaves the container already open
    // under this id as it was.
    if (this.containers.has(id)) throw refusal(`容器 ${id} 已经被注册`)
    const defaults = DefaultUIContainerOptions
    const { size = defaults.size, position = defaults.position, layer = defaults.layer, sortOrder } = options
    const rect = this.resolveRect(size, position)
    const type = closeResolver ? 'modal' : 'normal'
    const container: UIContainer = {
      id,
      ui,
      size,
      position,
      type,
      layer,
      sortOrder,
      isInitialized: false,
      closeResolver,
    }

    ui.application = this.application
    ui.setActive(true)
    ui.setInteractable(options.interactable ?? defaults.interactable)
    // Registered before the hooks run, because a hook that closes its screen must find it here and
    // present checks the map between its steps.
    this.containers.set(id, container)
    try {
      this.present(container, rect, options.archiveSnapshotExclude === true)
    } catch (error) {
      // Taken away first: closeContainer would otherwise resolve the promise, and the rejection
      // that follows would have no effect.
      container.closeResolver = null
      this.closeContainer(container, true)
      throw error
    }
    log.debug(() => `已打开 ${type} 容器 ${id}`)
  }

  /** Any hook may close the container again; the remaining steps are then left out. */
  private present(container: UIContainer, rect: Rect, archiveSnapshotExclude: boolean): void {
    const { id, ui, layer, sortOrder } = container
    const modal = container.type === 'modal'
    ui.onInit?.()
    ui.emit('init')
    if (!this.isOpen(container)) return
    // Read before the node is shown, since drawing the modal can move the focus into it.
    const restoreFocusTo = modal ? this.focusToRestore() : null
    if (ui instanceof ComingScreen) this.comingScreenFocus = { id, restoreFocusTo }
    const openingId = uuid()
    this.store.showNode({ id, openingId, ui, ...rect, layer, modal, restoreFocusTo, sortOrder, archiveSnapshotExclude })
    // Announced here before the draw, and once more by onUINodeChanged after the first draw, so
    // onShow must bear being run twice.
    announceShown(ui)
    if (!modal || !this.isOpen(container)) return
    this.input.pushChannel('modal')
    // Recorded after the push, so a push that throws leaves no claim to pop.
    this.holdersOfInput.add(container)
  }

  /** Every step runs whatever the others do, or a faulty screen would keep the input for ever. */
  private closeContainer(container: UIContainer, destroy: boolean, action = 'closeUIContainer'): void {
    // Makes a repeated close harmless, including one made from the screen's own close hook.
    if (!this.isOpen(container)) return
    const { id, ui, closeResolver } = container
    const step = (run: () => void) => attempt(run, (error) => warnings.warn(`${action} 失败 id=${id}`, error))
    // Goes first, so that hooks see the screen as closed and may open the same id again.
    this.containers.delete(id)
    step(() => ui.setActive(false))
    step(() => ui.onClose?.())
    step(() => ui.emit('close'))
    // A close hook may have opened the screen again, and the node is then the new container's.
    if (!this.containers.has(id)) step(() => this.store.closeNode(id, destroy))
    // A screen closed without destroying it keeps its keys for the next opening, and so does one
    // that a hook has just reopened.
    if (destroy && !this.containers.has(id)) step(() => this.input.unregisterKeyForUI(ui))
    if (this.holdersOfInput.delete(container)) step(() => this.input.popChannel())
    container.closeResolver = null
    // Comes last, so code waiting on the modal continues with the input already released.
    closeResolver?.()
    log.debug(() => `已关闭容器 ${id}`)
  }

  /** A screen that was awaited gives the keyboard back to where it was before the wait. */
  private focusToRestore(): HTMLElement | null {
    const focused = focusedElement()
    const coming = this.comingScreenFocus
    // If a button had the focus before the wait, the placeholder remembers that button. A modal
    // opening while the focus is on the placeholder inherits the button, not an element that is
    // about to vanish.
    return coming && focused?.getAttribute(UI_MODAL_ID_ATTRIBUTE) === coming.id ? coming.restoreFocusTo : focused
  }

  private onUINodeChanged(id: string): void {
    const container = this.containers.get(id)
    if (!container || container.isInitialized) return
    // Set before the hook runs, so a draw reported again is ignored even if the hook fails.
    container.isInitialized = true
    // This runs inside a React effect, where a failure would take the whole game view off the page.
    attempt(
      () => announceShown(container.ui),
      (error) => {
        errors.error(`容器 ${id} 显示失败，已关闭`, error)
        // The resolver is still in place here, so a modal that fails after its draw resolves its
        // promise, unlike one that fails while opening.
        this.closeContainer(container, true)
      },
    )
  }

  private resolveRect(sizeText: string, positionText: string): Rect {
    const { width, height } = this.application.getUIViewport()
    // The size comes first because the position depends on it: a box 960 wide centred in 1920
    // starts at 480.
    const size = new QEVSize(sizeText).transform(width, height)
    return { ...new QEVPoint(positionText, size).transform(width, height), ...size }
  }

  private isOpen(container: UIContainer): boolean {
    // Compares the object, since the id may by now belong to a newer container.
    return this.containers.get(container.id) === container
  }

  private containersOfType(type: UIContainer['type']): UIContainer[] {
    return [...this.containers.values()].filter((container) => container.type === type)
  }
}

function announceShown(ui: UIObject): void {
  ui.onShow?.()
  ui.emit('show')
}

function focusedElement(): HTMLElement | null {
  if (typeof document === 'undefined') return null
  const { activeElement, body } = document
  // The body has the focus when no element does, so it counts as none.
  return activeElement instanceof HTMLElement && activeElement !== body ? activeElement : null
}

function refusal(message: string): Error {
  errors.error(message)
  return new Error(message)
}
