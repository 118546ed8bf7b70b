/** While the work of a key is under way, asking again returns its promise instead of starting it twice. */
export class SingleFlight<Key, Result> {
  private readonly running = new Map<Key, Promise<Result>>()

  run(key: Key, start: () => Promise<Result>): Promise<Result> {
    const known = this.running.get(key)
    if (known) return known
    const started = start()
    const forget = () => {
      if (this.running.get(key) === started) this.running.delete(key)
    }
    this.running.set(key, started)
    started.then(forget, forget)
    return started
  }

  /** The work goes on, but the next request starts its own. */
  forget(key: Key): void {
    this.running.delete(key)
  }

  forgetAll(): void {
    this.running.clear()
  }
}
