import { QEVEngineSubSystem } from '@engine/types/engine'
import type {
  DeviceInputSystemApi,
  InputAction,
  InputActionCallback,
  InputChannelEvents,
  InputChannelType,
  KeyBindings,
} from '@engine/types/input'
import { QEVEngineSystem } from '../engine-system'
import { ActionBindings } from './action-bindings'
import { ActionListeners } from './action-listeners'
import { ChannelStackManager, type TextChannelType } from './channel-stack'
import { HeldKeyGuard } from './held-key-guard'
import { KeyRegistrations } from './key-registrations'
import { log } from './log'
import { CONTROL_SELECTOR, isInside, listenForInput } from './page-input'
import { getEngineRootContainer, listenInContainer } from './root-container'
import { TextChannels } from './text-channels'

/** Hands keys, presses and wheel steps to the text views, to open screens and to the named actions. */
export class QEVDeviceInputSystem extends QEVEngineSystem implements DeviceInputSystemApi {
  private readonly stack = new ChannelStackManager()
  private readonly channels = new TextChannels()
  private readonly keys = new KeyRegistrations()
  private readonly bindings = new ActionBindings()
  private readonly actionListeners = new ActionListeners()
  private readonly heldKeys = new HeldKeyGuard(() => this.stack.top === 'modal')
  /** Event type to a caller's handler to the remover of its listener. */
  private readonly eventListeners = new Map<string, Map<unknown, () => void>>()
  private internalRemovers: (() => void)[] = []
  private rootContainerElement: HTMLElement | undefined
  private destroyed = false

  /** Runs again when the game view has mounted, and then moves its listeners there. */
  override initialize(): void {
    if (this.destroyed) return
    this.bindings.registerBuiltins()
    this.bindings.addAuthorBindings(this.application.getConfig().actionBindings ?? {})
    // The page's input belongs to the game, not to a preview that runs beside it.
    if (typeof document === 'undefined' || this.application.isPreviewEngine) return
    this.listenOn(getEngineRootContainer(this.application.findRootContainerElement()))
  }

  override destroy(): void {
    this.destroyed = true
    this.actionListeners.releaseWaiters()
    this.removeInternalListeners()
    for (const removers of this.eventListeners.values()) for (const remove of removers.values()) remove()
    this.eventListeners.clear()
    if (this.channels.count > 0) log.debug(`销毁完成，清理了 ${this.channels.count} 个频道`)
    this.channels.clear()
    this.rootContainerElement = undefined
  }

  registerDialogueChannel(): void {
    this.registerChannel('dialogue')
  }

  registerParagraphChannel(): void {
    this.registerChannel('paragraph')
  }

  registerEvents(): void {
    this.channels.startTakingPresses()
  }

  on<E extends keyof InputChannelEvents>(
    channel: InputChannelType,
    event: E,
    handler: (event: InputChannelEvents[E]) => void,
  ): (() => void) | undefined {
    return this.channels.on(channel, event, handler)
  }

  pushChannel(channel: InputChannelType): void {
    if (channel === 'modal') this.heldKeys.modalOpened()
    this.stack.push(channel)
  }

  popChannel(): void {
    this.stack.pop()
  }

  getCurrentChannel(): InputChannelType {
    return this.stack.top
  }

  onEventChannelChanged(listener: (channel: InputChannelType) => void): () => void {
    return this.stack.onChanged(listener)
  }

  switchToDialogueChannel(): void {
    this.pushChannel('dialogue')
  }

  switchToParagraphChannel(): void {
    this.pushChannel('paragraph')
  }

  switchToModalChannel(): void {
    this.pushChannel('modal')
  }

  registerKeyEvent(keys: string | readonly string[], ui: object, callback: InputActionCallback): void {
    this.keys.register(keys, ui, callback)
  }

  unregisterKeyEvent(keys: string | readonly string[], ui: object): void {
    this.keys.unregister(ui, keys)
  }

  unregisterKeyForUI(ui: object): void {
    this.keys.unregister(ui)
  }

  addEventListener<T extends keyof HTMLElementEventMap>(
    type: T,
    handler: (event: HTMLElementEventMap[T]) => void,
    options?: boolean | AddEventListenerOptions,
  ): void {
    if (!this.rootContainerElement) {
      log.warn(`容器元素未初始化，无法注册事件: ${type}`)
      return
    }
    const removers = this.eventListeners.get(type) ?? new Map<unknown, () => void>()
    removers.get(handler)?.()
    removers.set(handler, listenInContainer(this.rootContainerElement, type, handler, options))
    this.eventListeners.set(type, removers)
  }

  removeEventListener<T extends keyof HTMLElementEventMap>(
    type: T,
    handler: (event: HTMLElementEventMap[T]) => void,
  ): void {
    if (!this.rootContainerElement) return
    const removers = this.eventListeners.get(type)
    if (!removers) {
      log.warn(`未找到事件类型: ${type}`)
      return
    }
    const remove = removers.get(handler)
    if (!remove) {
      log.warn(`未找到要移除的事件监听器: ${type}，请确保传入的 handler 与注册时使用的是同一个函数引用`)
      return
    }
    remove()
    removers.delete(handler)
    if (removers.size === 0) this.eventListeners.delete(type)
  }

  registerAction(action: InputAction): void {
    this.bindings.register(action)
  }

  unregisterAction(id: string): void {
    this.bindings.unregister(id)
    this.actionListeners.forget(id)
  }

  listActions(): InputAction[] {
    return this.bindings.list()
  }

  onAction(id: string, owner: object, callback: InputActionCallback): void {
    if (!this.bindings.has(id)) log.warn(`订阅了未注册的动作: ${id}`)
    this.actionListeners.subscribe(id, owner, callback)
  }

  offAction(id: string, owner: object, callback: InputActionCallback): void {
    this.actionListeners.unsubscribe(id, owner, callback)
  }

  unregisterActionForUI(owner: object): void {
    this.actionListeners.unsubscribeOwner(owner)
  }

  waitForAction(id: string, signal?: AbortSignal): Promise<void> {
    if (this.destroyed) return Promise.resolve()
    if (!this.bindings.has(id)) log.warn(`等待了未注册的动作: ${id}`)
    return this.actionListeners.wait(id, signal)
  }

  dispatchAction(keyName: string, event: Event): void {
    for (const { id } of this.bindings.boundTo(keyName, this.stack.top)) this.actionListeners.fire(id, event)
  }

  rebindAction(id: string, keys: readonly string[]): void {
    this.bindings.rebind(id, keys)
  }

  resetActionBindings(id?: string): void {
    this.bindings.reset(id)
  }

  getActiveKeysForAction(id: string): string[] {
    return [...this.bindings.activeKeys(id)]
  }

  serializeUserBindings(): KeyBindings {
    return this.bindings.serializeUserBindings()
  }

  serializeAuthorBindings(): KeyBindings {
    return this.bindings.serializeAuthorBindings()
  }

  loadUserBindings(bindings: KeyBindings): void {
    this.bindings.loadUserBindings(bindings)
  }

  loadAuthorBindings(bindings: Record<string, unknown>): void {
    this.bindings.loadAuthorBindings(bindings)
  }

  private registerChannel(type: TextChannelType): void {
    const root = this.application.findRootContainerElement()
    this.channels.register(type, root?.querySelector(`.layer-container.${type}`) ?? root)
  }

  private listenOn(container: HTMLElement): void {
    this.removeInternalListeners()
    this.rootContainerElement = container
    this.internalRemovers = [
      this.heldKeys.attach(container),
      listenForInput(container, {
        currentChannel: () => this.stack.top,
        isBoundToAction: (keyName) => this.bindings.boundTo(keyName).length > 0,
        route: (keyName, event) => this.route(keyName, event),
      }),
    ]
  }

  private removeInternalListeners(): void {
    for (const remove of this.internalRemovers.splice(0)) remove()
  }

  /**
   * All receivers are served within one listener. Between two listeners the script would run on, and the press that
   * ended a line would also end the wait that follows it.
   */
  private route(keyName: string, event: Event): void {
    const uiSystem = this.application.getSubSystem(QEVEngineSubSystem.UISystem)
    const { top } = this.stack
    if (top === 'modal') {
      this.keys.deliver(keyName, event, () => {
        const modal = uiSystem.getTopModalUI()
        return modal ? [modal.ui] : []
      })
      // A choice leaves the text in view, and the toolbar by which the player hides both.
      if (uiSystem.getTopModalUI()?.ui.allowsPointerEventsPassthrough() && !isInside(event, CONTROL_SELECTOR)) {
        this.channels.deliverKey(keyName)
      }
    } else {
      this.channels.deliver(top, keyName, event)
      this.keys.deliver(keyName, event, () => uiSystem.getAllNormalUI().map(({ ui }) => ui))
    }
    // The key that closed a modal screen is used up; it must not advance the story below as well.
    if (top !== 'modal' || this.stack.top === 'modal') this.dispatchAction(keyName, event)
  }
}
