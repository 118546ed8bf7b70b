import type { KnownVariables } from './known-variables'
import { cloneSessionVariableValue } from './session-value'
import { VariableChanges } from './variable-changes'

/**
 * The current values under their canonical names. Values of the current launch are copied on the way in and out,
 * because a change made to the held object would never reach the session storage.
 */
export class VariableValues {
  readonly changes = new VariableChanges()
  map = new Map<string, unknown>()
  /** Per name, the number of its latest change. */
  private readonly revisions = new Map<string, number>()
  private lastRevision = 0

  constructor(private readonly known: KnownVariables) {}

  read(name: string): unknown {
    return this.isolate(name, this.map.get(name))
  }

  namesWhere(matches: (name: string) => boolean): string[] {
    return [...this.map.keys()].filter((name) => matches(name))
  }

  entriesWhere(matches: (name: string) => boolean): [name: string, value: unknown][] {
    return [...this.map].filter(([name]) => matches(name))
  }

  /** Publishes even when the value stays the same. */
  write(name: string, value: unknown): void {
    const oldValue = this.map.get(name)
    this.putQuietly(name, value)
    this.publish(name, oldValue)
  }

  putQuietly(name: string, value: unknown): void {
    this.map.set(name, this.isolate(name, value))
    this.stamp(name)
  }

  remove(name: string): void {
    const oldValue = this.map.get(name)
    this.removeQuietly(name)
    this.publish(name, oldValue)
  }

  /** Publishes nothing. A value that the new name already has wins. */
  rename(oldName: string, newName: string): void {
    if (!this.map.has(oldName)) return
    if (!this.map.has(newName)) this.putQuietly(newName, this.map.get(oldName))
    this.removeQuietly(oldName)
  }

  /**
   * Gives the new values to their names and removes the `outgoing` names that get none. Everything is in place
   * before the first listener runs, and a name that a listener has written meanwhile is not published again.
   */
  replace(outgoing: Iterable<string>, values: ReadonlyMap<string, unknown>): void {
    const replaced = Array.from(new Set([...values.keys(), ...outgoing]), (name) => {
      const oldValue = this.map.get(name)
      if (values.has(name)) this.putQuietly(name, values.get(name))
      else this.removeQuietly(name)
      return { name, oldValue, revision: this.lastRevision }
    })
    for (const { name, oldValue, revision } of replaced) {
      if (this.revisions.get(name) === revision) this.publish(name, oldValue)
    }
  }

  /** The values stay readable, for whoever is torn down after the variables. */
  destroy(): void {
    this.changes.clear()
    this.revisions.clear()
    this.lastRevision = 0
  }

  private removeQuietly(name: string): void {
    this.map.delete(name)
    this.stamp(name)
  }

  private stamp(name: string): void {
    this.revisions.set(name, ++this.lastRevision)
  }

  private publish(key: string, oldValue: unknown): void {
    this.changes.publish({ key, oldValue, newValue: this.map.get(key) }, this.known.usesLaunchStorage(key))
  }

  private isolate(name: string, value: unknown): unknown {
    return this.known.usesLaunchStorage(name) ? cloneSessionVariableValue(value) : value
  }
}
