/**
 * A key that is already down when a modal screen opens does nothing in it until it is pressed anew. Otherwise the
 * Enter that ends a line would go on to pick the first option of the choice that follows.
 */
export class HeldKeyGuard {
  /** Presses are noted, not releases: a release gets lost when the window is left with the key down. */
  private readonly pressedSinceOpening = new Set<string>()

  constructor(private readonly isModalOpen: () => boolean) {}

  modalOpened(): void {
    this.pressedSinceOpening.clear()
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
    if (event.type === 'keydown' && !event.repeat) this.pressedSinceOpening.add(event.code)
    if (!this.isModalOpen() || this.pressedSinceOpening.has(event.code)) return
    event.preventDefault()
    // The release must still reach the script runtime, which ends skip mode by it.
    if (event.type !== 'keyup') event.stopImmediatePropagation()
  }
}
