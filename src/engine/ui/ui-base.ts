/*
 * Keeps what an open UI object needs besides its picture: an id, its data, a few flags and a
 * private emitter for lifecycle events. Subclasses supply `render`. The setters only store their
 * flag and emit nothing, so whoever changes the state must also call `emit` if handlers should
 * hear of it.
 */
import { NanoEvent } from '@engine/base/nano-event'
import { uuid } from '@engine/base/uuid'
import { type QEVEngine, QEVEngineSubSystem } from '@engine/types/engine'
import type { UILifecycleEvent, UIObject, UIRenderResult } from '@engine/types/ui'

/** The base of everything that a UI container can show. */
export abstract class UIBase<Data = undefined> implements UIObject {
  /**
   * Nothing in this class assigns it. While it is undefined, `close` throws.
   */
  application?: QEVEngine
  protected props?: object
  private readonly event = new NanoEvent<Record<UILifecycleEvent, []>>()
  private active = false
  private interactable = true
  private pointerEventsPassthrough = false

  constructor(
    readonly data: Data,
    readonly id: string = uuid(),
  ) {}

  abstract render(): UIRenderResult

  getID(): string {
    return this.id
  }

  close(destroy = true): void {
    const engine = this.application
    if (!engine) throw new Error(`UI ${this.id} 尚未打开，无法关闭`)
    // The result is not awaited: the keys are unregistered in the same call, even if closing has
    // work left to finish.
    void engine.getSubSystem(QEVEngineSubSystem.UISystem).close(this, destroy)
    engine.getSubSystem(QEVEngineSubSystem.DeviceInputSystem).unregisterKeyForUI(this)
  }

  getProps(): object | undefined {
    return this.props
  }

  setActive(active: boolean): void {
    this.active = active
  }

  isActive(): boolean {
    return this.active
  }

  setInteractable(interactable: boolean): void {
    this.interactable = interactable
  }

  isInteractable(): boolean {
    return this.interactable
  }

  setPointerEventsPassthrough(passthrough: boolean): void {
    this.pointerEventsPassthrough = passthrough
  }

  allowsPointerEventsPassthrough(): boolean {
    return this.pointerEventsPassthrough
  }

  /**
   * Answers false whatever the state; a subclass has to override it to answer otherwise.
   */
  requestEscapeClose(): boolean {
    return false
  }

  on(event: UILifecycleEvent, handler: () => void): void {
    this.event.on(event, handler)
  }

  emit(event: UILifecycleEvent): void {
    this.event.emit(event)
  }
}
