export type EffectChange<Show> = ({ kind: 'show' } & Show) | { kind: 'destroy'; id: string }

export type SeekOperation<Show> = EffectChange<Show> | { kind: 'destroy-all' }

/** What a replay asked of one kind of effect. Only the last change of each id is carried out. */
export class SeekLog<Show extends { id: string }> {
  private changes: EffectChange<Show>[] = []
  private isCleared = false

  /** Every effect from before the seek has to go first. */
  get clearsAll(): boolean {
    return this.isCleared
  }

  record(operation: SeekOperation<Show>): void {
    if (operation.kind === 'destroy-all') {
      this.changes = []
      this.isCleared = true
    } else this.changes.push(operation)
  }

  lastChangeOf(id: string): EffectChange<Show> | undefined {
    return this.changes.findLast((change) => change.id === id)
  }

  /** In the order of recording. A show that fails `canShow` leaves the change before it in force, as it does in play. */
  lastChanges(canShow: (show: Show) => boolean = () => true): EffectChange<Show>[] {
    const last = new Map<string, EffectChange<Show>>()
    for (const change of this.changes) {
      if (change.kind === 'show' && !canShow(change)) continue
      last.delete(change.id)
      last.set(change.id, change)
    }
    return [...last.values()]
  }

  /** Takes back a show that came to nothing. Returns the change of its id that is in force without it. */
  takeBack(failed: EffectChange<Show>): EffectChange<Show> | undefined {
    this.changes = this.changes.filter((change) => change !== failed)
    return this.lastChangeOf(failed.id)
  }
}
