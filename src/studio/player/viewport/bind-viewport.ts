import { hasCoarsePointer } from '@engine/base/coarse-pointer'
import type { Point, Size } from '@engine/base/coordinates'
import { activeElement, isInStage } from './element-tree'
import { hasArea } from './geometry'
import { KeyboardLayout } from './keyboard-layout'
import { watchField, watchWindow } from './layout-triggers'
import { NO_OFFSET, revealInput } from './reveal-input'
import { isStageInput, isTextInput } from './text-input'
import { readWindowView } from './window-view'

/** A stage that is bound anew under an open keyboard must not take the shrunken window for its size. */
const playerLayouts = new WeakMap<HTMLElement, Size>()

/**
 * Keeps the stage centred in the window and scaled to fit. Under a soft keyboard it keeps its size and moves instead,
 * so that the field being typed in stays in view. The stage must be absolutely placed in a full-page container and
 * have the design size. Returns the unbinder.
 */
export function bindPlayerViewport(stage: HTMLElement, design: Size, handlesKeyboard = hasCoarsePointer()): () => void {
  const binding = new ViewportBinding(stage, design, handlesKeyboard)
  return () => binding.destroy()
}

class ViewportBinding {
  private readonly layout: KeyboardLayout
  private readonly ownStyles: Pick<CSSStyleDeclaration, 'left' | 'top' | 'transform'>
  private readonly stopWatchingWindow: () => void
  /** The field that the keyboard serves. It stays while a button of its dialog has the focus. */
  private trackedInput?: HTMLElement
  private fieldWatch?: { field: HTMLElement; stop: () => void }
  private offset: Point = NO_OFFSET
  private pendingFrame?: number

  constructor(
    private readonly stage: HTMLElement,
    private readonly design: Size,
    handlesKeyboard: boolean,
  ) {
    const { size, orientationAngle } = readWindowView()
    this.layout = new KeyboardLayout(playerLayouts.get(stage) ?? size, orientationAngle, handlesKeyboard)
    const { left, top, transform } = stage.style
    this.ownStyles = { left, top, transform }
    document.addEventListener('focusin', this.trackFocus, true)
    this.stopWatchingWindow = watchWindow(this.requestPass)
    this.pass()
  }

  destroy(): void {
    if (this.pendingFrame !== undefined) cancelAnimationFrame(this.pendingFrame)
    document.removeEventListener('focusin', this.trackFocus, true)
    this.stopWatchingWindow()
    this.watch(undefined)
    Object.assign(this.stage.style, this.ownStyles)
  }

  /** At once, since the focus may have moved on by the next frame. */
  private readonly trackFocus = (event: Event) => {
    const [target] = event.composedPath()
    if (isStageInput(this.stage, target)) this.trackedInput = target
  }

  private readonly requestPass = () => {
    this.pendingFrame ??= requestAnimationFrame(() => this.pass())
  }

  private pass(): void {
    this.pendingFrame = undefined
    const view = readWindowView()
    if (view.size.width <= 0 || view.size.height <= 0) return

    const active = activeElement()
    const focused = isStageInput(this.stage, active) ? active : undefined
    this.trackedInput = focused ?? this.inputStillInUse(active)
    this.layout.update(view, {
      hasFocusedInput: focused !== undefined,
      hasTrackedInput: this.trackedInput !== undefined,
      isTyping: isTextInput(active),
    })
    if (!this.layout.isKeyboardOpen) this.trackedInput = focused

    const field = this.layout.isKeyboardOpen ? this.trackedInput : undefined
    this.watch(field)
    const followsField = field !== undefined && !view.isZoomed
    // First, so that the field is measured where the new layout puts it.
    this.place(followsField ? this.offset : NO_OFFSET)
    if (!followsField || !hasArea(view.visible)) return
    const { offset, isMoving } = revealInput(this.stage, field, view, this.offset)
    this.place(offset)
    if (isMoving) this.requestPass()
  }

  private inputStillInUse(active: Element | null): HTMLElement | undefined {
    const hasLeftStage = active !== null && active !== document.body && !isInStage(this.stage, active)
    const input = this.trackedInput
    return !hasLeftStage && input?.isConnected && isStageInput(this.stage, input) ? input : undefined
  }

  private watch(field: HTMLElement | undefined): void {
    if (this.fieldWatch?.field === field) return
    this.fieldWatch?.stop()
    this.fieldWatch = field && { field, stop: watchField(this.stage, field, this.requestPass) }
  }

  private place(offset: Point): void {
    this.offset = offset
    playerLayouts.set(this.stage, this.layout.size)
    const { width, height } = this.layout.size
    const scale = Math.min(width / this.design.width, height / this.design.height)
    this.stage.style.left = `${width / 2 + offset.x}px`
    this.stage.style.top = `${height / 2 + offset.y}px`
    this.stage.style.transform = `translate(-50%, -50%) scale(${scale})`
  }
}
