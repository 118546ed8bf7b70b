import type { Size } from '@engine/base/coordinates'
import type { WindowView } from './window-view'

/** Some keyboards take a few pixels of the width as well. */
const WIDTH_TOLERANCE = { px: 2, share: 0.1 }
/** Without a focused field, a smaller loss of height is a browser bar, not a keyboard. */
const SMALLEST_KEYBOARD_PX = 32

interface FocusState {
  /** A text field inside the stage has the focus. */
  hasFocusedInput: boolean
  /** Such a field had it, and no control outside the stage has taken it since. */
  hasTrackedInput: boolean
  /** Any text field has it, in the stage or not. */
  isTyping: boolean
}

/** Tells a soft keyboard from a resized window, and with it the size for which the stage is laid out. */
export class KeyboardLayout {
  isKeyboardOpen = false
  /** The most that this keyboard has covered. */
  private keyboardInset = 0
  /** The size given to a window that was turned under the keyboard, for as long as it is only a guess. */
  private guessedSize?: Size

  constructor(
    public size: Size,
    private orientationAngle: number | undefined,
    private readonly handlesKeyboard: boolean,
  ) {}

  update(view: WindowView, focus: FocusState): void {
    const { width, height } = view.size
    const isRotated = this.takeRotation(view.orientationAngle)
    const tolerance = Math.max(WIDTH_TOLERANCE.px, this.size.width * WIDTH_TOLERANCE.share)
    if (isRotated && this.handlesKeyboard && (focus.hasFocusedInput || this.isKeyboardOpen)) {
      // The keyboard hides the turned window's height, which is about its former width.
      this.size = { width, height: Math.max(height, this.size.width) }
      this.guessedSize = this.size
    } else if (Math.abs(width - this.size.width) > tolerance || !this.handlesKeyboard) {
      this.size = view.size
      this.isKeyboardOpen = false
    }
    // Zooming shrinks the visible area too.
    if (!view.isZoomed) this.detectKeyboard(view, focus)
    if (!this.isKeyboardOpen && (!focus.isTyping || height >= this.size.height)) this.size = view.size
  }

  private takeRotation(angle: number | undefined): boolean {
    const previous = this.orientationAngle
    this.orientationAngle = angle
    return previous !== undefined && angle !== undefined && Math.abs(angle - previous) % 180 === 90
  }

  private detectKeyboard({ visible, keyboard }: WindowView, focus: FocusState): void {
    const covered = this.size.height - (visible.bottom - visible.top)
    // Beside a browser's bars the window never reaches a guessed height, so then the keyboard ends with its field.
    const mayBeClosing = this.isKeyboardOpen && this.size !== this.guessedSize
    const mayBeOpen = this.handlesKeyboard && (focus.hasTrackedInput || mayBeClosing)
    this.isKeyboardOpen = mayBeOpen && (covered > this.threshold(focus) || keyboard !== undefined)
    this.keyboardInset = this.isKeyboardOpen ? Math.max(this.keyboardInset, covered) : 0
  }

  private threshold({ hasFocusedInput, hasTrackedInput }: FocusState): number {
    if (hasFocusedInput) return 1
    if (this.isKeyboardOpen && hasTrackedInput) return Math.min(SMALLEST_KEYBOARD_PX, this.keyboardInset / 2)
    return SMALLEST_KEYBOARD_PX
  }
}
