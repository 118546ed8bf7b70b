import { IN_MOTION_ATTRIBUTE } from '@engine/types/input'

const IN_MOTION_SELECTOR = `[${IN_MOTION_ATTRIBUTE}]`
const TEXT_FIELD_SELECTOR = 'input, textarea'

/**
 * A key does nothing in a modal screen until it is pressed anew there, and Enter and Space only press the control on
 * which they went down, once it has come in or somebody has typed into it. Otherwise the Enter that ends a line, or a second one pressed in haste,
 * would go on to pick the first option of the choice that follows.
 */
export class HeldKeyGuard {
  /**
   * By the code of each key that counts, what had the focus when it went down. Presses are noted, not releases: a
   * release gets lost when the window is left with the key down.
   */
  private readonly pressedOn = new Map<string, EventTarget | null>()

  constructor(private readonly isModalOpen: () => boolean) {}

  modalOpened(): void {
    this.pressedOn.clear()
  }

  /** Returns the remover. */
  attach(container: HTMLElement): () => void {
    const types = ['keydown', 'keypress', 'keyup'] as const
    for (const type of types) container.addEventListener(type, this.guard, true)
    return () => {
      for (const type of types) container.removeEventListener(type, this.guard, true)
    }
  }

  private readonly guard = (event: KeyboardEvent): void => {
    if (event.type === 'keydown' && !event.repeat) this.note(event)
    if (!this.isModalOpen() || this.isMeant(event)) return
    event.preventDefault()
    // The release must still reach the script runtime, which ends skip mode by it.
    if (event.type !== 'keyup') event.stopImmediatePropagation()
  }

  private note(event: KeyboardEvent): void {
    const { code, target } = event
    const isComing = target instanceof Element && target.closest(IN_MOTION_SELECTOR) !== null
    if (pressesControl(event) && isComing && !this.hasTypedInto(target)) this.pressedOn.delete(code)
    else this.pressedOn.set(code, target)
  }

  private hasTypedInto(control: Element): boolean {
    return control.matches(TEXT_FIELD_SELECTOR) && [...this.pressedOn.values()].includes(control)
  }

  private isMeant(event: KeyboardEvent): boolean {
    const { code, target } = event
    return pressesControl(event) ? this.pressedOn.get(code) === target : this.pressedOn.has(code)
  }
}

/** Enter and Space press the control that has the focus, but a space in a text field is only a letter. */
function pressesControl({ key, target }: KeyboardEvent): boolean {
  return key === 'Enter' || (key === ' ' && !(target instanceof Element && target.matches(TEXT_FIELD_SELECTOR)))
}
