import { deepEqual } from '@engine/base/records'
import type { SaveSlotOptions, VariablePersistence, VariableRecord } from '@engine/types/variables'
import type { KnownVariables } from './known-variables'
import type { LaunchVariables } from './launch-variables'
import { clonePersistableVariableSnapshot } from './persistable-snapshot'
import { cloneSessionVariableValue } from './session-value'
import type { VariableAliases } from './variable-aliases'
import type { VariableValues } from './variable-values'

/** Carries variables into and out of the records of save slots and of the shared profile. */
export class StoredVariables {
  /** Profile entries that no declaration has claimed yet, under the names they were stored with. */
  private readonly pendingShared = new Map<string, unknown>()

  constructor(
    private readonly known: KnownVariables,
    private readonly aliases: VariableAliases,
    private readonly values: VariableValues,
    private readonly launch: LaunchVariables,
  ) {}

  saveSlot({ performanceSnapshot }: SaveSlotOptions): VariableRecord {
    const entries = this.entriesIn('slot')
    if (!performanceSnapshot) return clonePersistableVariableSnapshot(entries, 'slot')

    // Loading plays the segment again from its start, so the save must not hold what the segment has changed.
    const isCaptured = (name: string) => this.known.isPerformanceSnapshotKey(name)
    const others = entries.filter(([name]) => !isCaptured(name))
    return clonePersistableVariableSnapshot([...others, ...this.select(performanceSnapshot, isCaptured)], 'slot')
  }

  capturePerformanceSnapshot(): VariableRecord {
    const entries = this.values.entriesWhere((name) => this.known.isPerformanceSnapshotKey(name))
    return clonePersistableVariableSnapshot(entries, 'slot')
  }

  loadSlot(record: VariableRecord): void {
    const loaded = new Map<string, unknown>()
    for (const [name, value] of this.known.persistenceDefaults) {
      if (this.known.isInScope(name, 'slot')) loaded.set(name, cloneSessionVariableValue(value))
    }
    for (const [name, value] of this.selectScope(record, 'slot')) loaded.set(name, value)
    this.values.replace(this.namesIn('slot'), loaded)
    this.launch.restoreLaunchResetValues('slot')
  }

  /** Unlike a load, this puts back exactly what was captured and fills in no defaults. */
  restoreSlot(record: VariableRecord): void {
    const kept = this.selectScope(record, 'slot')
    for (const name of this.namesIn('slot')) {
      if (!kept.has(name)) this.values.remove(name)
    }
    this.writeAll(kept, 'slot')
  }

  saveShared(): VariableRecord {
    return clonePersistableVariableSnapshot([...this.pendingShared, ...this.entriesIn('shared')], 'shared')
  }

  loadShared(record: VariableRecord): void {
    this.holdUndeclared(record)
    this.writeAll(this.selectScope(record, 'shared'), 'shared')
  }

  /** Only a value that differs is written, so that nobody hears of a change that is none. */
  mergeShared(merge: (record: VariableRecord) => VariableRecord): void {
    const present = this.saveShared()
    // Scripts may change a value in place, so they get one of their own.
    const merged = structuredClone(merge(present))
    this.holdUndeclared(merged)
    for (const [name, value] of this.selectScope(merged, 'shared')) {
      const isOfThisLaunch = this.known.usesLaunchStorage(name)
      if (!isOfThisLaunch && !deepEqual(value, present[name])) this.values.write(name, value)
    }
  }

  /** Removes the profile entries waiting for this variable and returns their value, if there were any. */
  takePendingShared(name: string): unknown {
    const entries = [...this.pendingShared].filter(([storedName]) => this.aliases.resolve(storedName) === name)
    for (const [storedName] of entries) this.pendingShared.delete(storedName)
    return (entries.find(([storedName]) => storedName === name) ?? entries[0])?.[1]
  }

  clearPendingShared(): void {
    this.pendingShared.clear()
  }

  clearScope(scope: VariablePersistence): void {
    if (scope === 'session') {
      this.launch.storage?.deleteWhere((name) => this.known.scopeOf(this.aliases.resolve(name)) === 'session')
    }
    if (scope === 'shared') this.clearPendingShared()
    this.values.replace(this.namesIn(scope), new Map())
  }

  private holdUndeclared(record: VariableRecord): void {
    for (const [storedName, value] of Object.entries(record)) {
      const name = this.aliases.resolve(storedName)
      const isUndeclared = !this.known.isTransient(name) && !this.known.scopes.has(name)
      if (isUndeclared) this.pendingShared.set(storedName, value)
    }
  }

  private writeAll(values: ReadonlyMap<string, unknown>, scope: VariablePersistence): void {
    for (const [name, value] of values) this.values.write(name, value)
    this.launch.restoreLaunchResetValues(scope)
  }

  private namesIn(scope: VariablePersistence): string[] {
    return this.values.namesWhere((name) => this.known.isInScope(name, scope))
  }

  private entriesIn(scope: VariablePersistence): [name: string, value: unknown][] {
    return this.values.entriesWhere((name) => this.known.isInScope(name, scope))
  }

  private selectScope(record: VariableRecord, scope: VariablePersistence): Map<string, unknown> {
    return this.select(record, (name) => this.known.isInScope(name, scope))
  }

  /** The wanted entries under their canonical names; one stored under that name wins over one under an alias. */
  private select(record: VariableRecord, isWanted: (name: string) => boolean): Map<string, unknown> {
    const selected = new Map<string, unknown>()
    for (const [storedName, value] of Object.entries(record)) {
      const name = this.aliases.resolve(storedName)
      if (isWanted(name) && (name === storedName || !Object.hasOwn(record, name))) selected.set(name, value)
    }
    return selected
  }
}
