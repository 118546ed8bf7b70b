/**
 * The choices that wait for the player's answer, innermost last: a fragment that a screen has called over one choice may
 * ask another.
 */
export class PendingChoices {
  private ids: string[] = []

  get isWaiting(): boolean {
    return this.ids.length > 0
  }

  /** The choice that the player is asked now. */
  get pendingBranchDecisionId(): string | undefined {
    return this.ids.at(-1)
  }

  /** A choice that a seek has stopped at is offered a second time, when the main list plays it. */
  choiceOffered(id: string): void {
    this.choiceAnswered(id)
    this.ids.push(id)
  }

  choiceAnswered(id: string): void {
    this.ids = this.ids.filter((waiting) => waiting !== id)
  }

  reset(): void {
    this.ids = []
  }
}
