import {
  CURRENT_SPEAKER_VARIABLE,
  I18N_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME,
  RESOURCE_LOADING_PERCENTAGE_VARIABLE,
  type VariablePersistence,
} from '@engine/types/variables'

/** Never stored, and in no scope. */
const TRANSIENT_NAMES: ReadonlySet<string> = new Set([
  RESOURCE_LOADING_PERCENTAGE_VARIABLE,
  CURRENT_SPEAKER_VARIABLE,
  I18N_LANGUAGE_COUNT_VARIABLE_NAME,
  I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME,
])

export function normalizeVariablePersistence(scope: unknown): VariablePersistence {
  return scope === 'shared' || scope === 'session' ? scope : 'slot'
}

/** What is known about variables apart from their values. All names are canonical. */
export class KnownVariables {
  readonly scopes = new Map<string, VariablePersistence>()
  /** What a variable takes when a loaded save lacks it. */
  readonly persistenceDefaults = new Map<string, unknown>()
  /** What a variable starts each launch with. */
  readonly launchDefaults = new Map<string, unknown>()
  readonly launchResetNames = new Set<string>()
  readonly systemNames = new Set<string>()
  /** Without a shared profile, shared variables travel in the save slots. */
  sharedFallsBackToSlot = false

  scopeOf(name: string): VariablePersistence {
    return this.scopes.get(name) ?? 'slot'
  }

  isTransient(name: string): boolean {
    return TRANSIENT_NAMES.has(name)
  }

  usesLaunchStorage(name: string): boolean {
    return !this.isTransient(name) && (this.scopeOf(name) === 'session' || this.launchResetNames.has(name))
  }

  /** An undeclared name may still turn out to be a session variable, so its stored value must be kept. */
  isDeclaredOutsideLaunchStorage(name: string): boolean {
    return this.scopes.has(name) && !this.usesLaunchStorage(name)
  }

  isInScope(name: string, scope: VariablePersistence): boolean {
    if (this.isTransient(name)) return false
    const declared = this.scopeOf(name)
    return declared === scope || (scope === 'slot' && declared === 'shared' && this.sharedFallsBackToSlot)
  }

  isPerformanceSnapshotKey(name: string): boolean {
    return !this.systemNames.has(name) && !this.isTransient(name) && this.scopeOf(name) === 'slot'
  }

  /** What the new name already has wins. */
  rename(oldName: string, newName: string): void {
    moveEntry(this.scopes, oldName, newName)
    moveEntry(this.launchDefaults, oldName, newName)
    moveEntry(this.persistenceDefaults, oldName, newName)
    if (this.launchResetNames.delete(oldName)) this.launchResetNames.add(newName)
  }

  clearDefaults(): void {
    this.persistenceDefaults.clear()
    this.launchDefaults.clear()
    this.launchResetNames.clear()
  }
}

function moveEntry<T>(map: Map<string, T>, from: string, to: string): void {
  const value = map.get(from)
  if (value !== undefined && !map.has(to)) map.set(to, value)
  map.delete(from)
}
