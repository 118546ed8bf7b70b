import type { VariablePersistence } from '@engine/types/variables'
import type { KnownVariables } from './known-variables'
import type { SessionVariableStorage } from './session-storage'
import { areSessionVariableValuesEqual, cloneSessionVariableValue } from './session-value'
import type { VariableAliases } from './variable-aliases'
import type { VariableValues } from './variable-values'

/**
 * The variables that last for one launch: those of the scope "session" and the launch-reset ones. A value in the
 * session storage always wins over the launch default, and defaults never reach that storage.
 */
export class LaunchVariables {
  /** Absent until the engine initialises; declarations arrive earlier than that. */
  storage: SessionVariableStorage | undefined

  constructor(
    private readonly known: KnownVariables,
    private readonly aliases: VariableAliases,
    private readonly values: VariableValues,
  ) {}

  /** Takes the storage, moving what an earlier version of the game stored under old names. */
  attach(storage: SessionVariableStorage): void {
    this.storage = storage
    storage.batch(() => {
      for (const [name] of storage.entries()) this.moveStored(name, this.aliases.resolve(name))
    })
  }

  /** Gives every variable declared so far its value for this launch. */
  hydrate(): void {
    const { scopes, launchResetNames } = this.known
    for (const name of new Set([...scopes.keys(), ...launchResetNames])) {
      if (this.known.usesLaunchStorage(name)) this.restore(name)
    }
  }

  /** Undoes what a load did to the launch-reset variables of its scope. */
  restoreLaunchResetValues(scope: VariablePersistence): void {
    for (const name of this.known.launchResetNames) {
      if (this.known.isInScope(name, scope)) this.restore(name)
    }
  }

  /** For a variable that has just been given the scope "session". */
  adopt(name: string): void {
    if (this.storage?.has(name)) this.values.write(name, this.storage.get(name))
    else if (this.values.map.has(name)) this.values.putQuietly(name, this.values.map.get(name))
  }

  recordDefault(name: string, value: unknown): void {
    this.known.launchDefaults.set(name, cloneSessionVariableValue(value))
  }

  /** Declarations are repeated, so this stays silent when the variable already has its value. */
  applyDefault(name: string): void {
    const value = this.launchValueOf(name)
    if (!areSessionVariableValuesEqual(this.values.map.get(name), value)) this.values.write(name, value)
  }

  forget(name: string): void {
    this.known.launchDefaults.delete(name)
    this.storage?.delete(name)
  }

  /** Also drops the stored value when the variable is no longer one of the launch. */
  moveStored(storedName: string, name: string): void {
    const { storage } = this
    if (!storage?.has(storedName)) return
    if (this.known.isDeclaredOutsideLaunchStorage(name)) {
      storage.delete(storedName)
      storage.delete(name)
    } else if (storedName !== name) {
      if (!storage.has(name)) storage.set(name, storage.get(storedName))
      storage.delete(storedName)
    }
  }

  /** The defaults are put in place even when the storage cannot be cleared. */
  reset(): void {
    const isOfLaunch = (name: string) => this.known.usesLaunchStorage(name)
    const defaults = new Map([...this.known.launchDefaults].filter(([name]) => isOfLaunch(name)))
    try {
      this.storage?.clear()
    } finally {
      this.values.replace(this.values.namesWhere(isOfLaunch), defaults)
    }
  }

  private restore(name: string): void {
    const value = this.launchValueOf(name)
    if (value !== undefined) this.values.write(name, value)
  }

  private launchValueOf(name: string): unknown {
    return this.storage?.has(name) ? this.storage.get(name) : this.known.launchDefaults.get(name)
  }
}
