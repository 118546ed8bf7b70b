import { emptyRecord } from '@engine/base/records'
import {
  type SaveSlotOptions,
  SystemVariableReadOnlyError,
  type VariableAlias,
  type VariableListener,
  type VariablePersistence,
  type VariableRecord,
  type VariableSystemApi,
} from '@engine/types/variables'
import { QEVEngineSystem } from '../engine-system'
import { KnownVariables, normalizeVariablePersistence } from './known-variables'
import { LaunchVariables } from './launch-variables'
import { assertPersistableSaveValue } from './persistable-value'
import { SessionVariableStorage } from './session-storage'
import { cloneSessionVariableValue } from './session-value'
import { StoredVariables } from './stored-variables'
import { countPlayedSecond, SYSTEM_VARIABLES } from './system-variables'
import { VariableAliases } from './variable-aliases'
import { VariableValues } from './variable-values'

/** Holds every game variable. Names are resolved here; the helpers behind it deal in canonical names. */
export class QEVVariableSystem extends QEVEngineSystem implements VariableSystemApi {
  private readonly aliases = new VariableAliases()
  private readonly known = new KnownVariables()
  private readonly values = new VariableValues(this.known)
  private readonly launch = new LaunchVariables(this.known, this.aliases, this.values)
  private readonly stored = new StoredVariables(this.known, this.aliases, this.values, this.launch)
  private playTimeTimer: ReturnType<typeof setInterval> | undefined

  override initialize(): void {
    const config = this.application.getConfig()
    this.launch.attach(new SessionVariableStorage(config.gameId, config.variable_session_namespace))
    for (const { name, initial } of SYSTEM_VARIABLES) this.registerSystemVariable(name, initial)
    for (const { name, scope } of SYSTEM_VARIABLES) {
      if (scope) this.setPersistence(name, scope)
    }
    this.launch.hydrate()
    this.startPlayTimeTicker()
  }

  /** Counts for as long as the page runs, also while the game is paused. */
  startPlayTimeTicker(): void {
    if (typeof window === 'undefined') return
    this.playTimeTimer ??= setInterval(() => countPlayedSecond(this), 1000)
  }

  override destroy(): void {
    clearInterval(this.playTimeTimer)
    this.playTimeTimer = undefined
    this.values.destroy()
    this.aliases.clear()
    this.known.clearDefaults()
    this.stored.clearPendingShared()
    this.launch.storage = undefined
  }

  getValue(name: string): unknown {
    return this.values.read(this.resolveName(name))
  }

  setValue(name: string, value: unknown): void {
    this.setSystemValue(this.resolveWritableName(name), value)
  }

  setValueFromRestoreReplay(name: string, value: unknown): boolean {
    const key = this.resolveWritableName(name)
    if (this.known.usesLaunchStorage(key)) return false
    this.values.write(key, value)
    return true
  }

  setSystemValue(name: string, value: unknown): void {
    const key = this.resolveName(name)
    if (this.known.usesLaunchStorage(key)) this.launch.storage?.set(key, value)
    this.values.write(key, value)
  }

  deleteValue(name: string): boolean {
    const key = this.resolveWritableName(name)
    if (!this.values.map.has(key)) return false
    if (this.known.usesLaunchStorage(key)) this.launch.storage?.delete(key)
    this.values.remove(key)
    return true
  }

  onChange(listener: VariableListener): () => void {
    return this.values.changes.subscribe(listener)
  }

  beginSeekNotificationBatch(): void {
    this.values.changes.beginBatch()
  }

  endSeekNotificationBatch(): void {
    this.values.changes.endBatch()
  }

  getSnapshot(): VariableRecord {
    return this.snapshotOf(this.values.map.keys())
  }

  getSystemSnapshot(): VariableRecord {
    return this.snapshotOf(this.known.systemNames)
  }

  getSessionSnapshot(): VariableRecord {
    const snapshot: VariableRecord = emptyRecord()
    for (const [name, value] of this.launch.storage?.entries() ?? []) snapshot[name] = value
    return snapshot
  }

  exportVariables(): Map<string, unknown> {
    return this.values.map
  }

  importVariables(variables: Map<string, unknown>): void {
    this.values.map = variables
  }

  setPersistence(name: string, scope: string): void {
    const key = this.resolveName(name)
    if (this.known.isTransient(key)) return
    const persistence = normalizeVariablePersistence(scope)
    this.known.scopes.set(key, persistence)
    if (!this.known.usesLaunchStorage(key)) this.launch.forget(key)

    const profileValue = this.stored.takePendingShared(key)
    if (persistence === 'session') this.launch.adopt(key)
    if (persistence === 'shared' && profileValue !== undefined) this.values.write(key, profileValue)
  }

  getPersistence(name: string): VariablePersistence {
    return this.known.scopeOf(this.resolveName(name))
  }

  deletePersistence(name: string): void {
    const key = this.resolveName(name)
    if (this.known.usesLaunchStorage(key)) this.launch.forget(key)
    this.known.scopes.delete(key)
    this.known.persistenceDefaults.delete(key)
    this.known.launchResetNames.delete(key)
  }

  setPersistenceDefault(name: string, value: unknown): void {
    const key = this.resolveName(name)
    assertPersistableSaveValue(value, `变量 "${key}" 默认值`)
    this.known.persistenceDefaults.set(key, cloneSessionVariableValue(value))
  }

  setSessionDefault(name: string, value: unknown): void {
    const key = this.resolveName(name)
    this.launch.recordDefault(key, value)
    if (this.known.scopeOf(key) === 'session') this.launch.applyDefault(key)
  }

  setLaunchResetDefault(name: string, value: unknown): void {
    const key = this.resolveName(name)
    this.known.launchResetNames.add(key)
    this.launch.recordDefault(key, value)
    this.launch.applyDefault(key)
  }

  deleteLaunchReset(name: string): void {
    const key = this.resolveName(name)
    this.known.launchResetNames.delete(key)
    if (this.known.scopeOf(key) !== 'session') this.launch.forget(key)
  }

  isResetOnLaunch(name: string): boolean {
    return this.known.launchResetNames.has(this.resolveName(name))
  }

  registerAlias(alias: string, currentName: string): void {
    const oldName = alias.trim()
    if (!oldName || !currentName.trim()) return
    const newName = this.aliases.register(oldName, currentName.trim())
    if (newName === undefined) return
    this.known.rename(oldName, newName)
    this.values.rename(oldName, newName)
    this.launch.moveStored(oldName, newName)
  }

  registerAliases(aliases: readonly VariableAlias[]): void {
    const registerAll = () => {
      for (const { alias, currentName } of aliases) this.registerAlias(alias, currentName)
    }
    if (this.launch.storage) this.launch.storage.batch(registerAll)
    else registerAll()
  }

  resolveName(name: string): string {
    return this.aliases.resolve(name)
  }

  registerSystemVariable(name: string, initial: unknown): void {
    const key = this.resolveName(name)
    this.known.systemNames.add(key)
    this.setPersistenceDefault(key, initial)
    this.setSystemValue(key, initial)
  }

  isSystemVariable(name: string): boolean {
    return this.known.systemNames.has(this.resolveName(name))
  }

  setSharedPersistenceFallbackToSlot(fallsBack: boolean): void {
    this.known.sharedFallsBackToSlot = fallsBack
  }

  clearPersistenceScope(scope: VariablePersistence): void {
    this.stored.clearScope(scope)
  }

  resetSessionValues(): void {
    this.launch.reset()
  }

  isPerformanceSnapshotKey(name: string): boolean {
    return this.known.isPerformanceSnapshotKey(this.resolveName(name))
  }

  capturePerformanceSlotSnapshot(): VariableRecord {
    return this.stored.capturePerformanceSnapshot()
  }

  async onSaveSlot(options: SaveSlotOptions = {}): Promise<VariableRecord> {
    return this.stored.saveSlot(options)
  }

  async onLoadSlot(values: VariableRecord): Promise<void> {
    this.stored.loadSlot(values)
  }

  async restoreSlotSnapshotForTemporarySession(values: VariableRecord): Promise<void> {
    this.stored.restoreSlot(values)
  }

  async onSaveShared(): Promise<VariableRecord> {
    return this.stored.saveShared()
  }

  async onLoadShared(values: VariableRecord): Promise<void> {
    this.stored.loadShared(values)
  }

  mergeShared(merge: (values: VariableRecord) => VariableRecord): void {
    this.stored.mergeShared(merge)
  }

  private resolveWritableName(name: string): string {
    const key = this.resolveName(name)
    if (this.known.systemNames.has(key)) throw new SystemVariableReadOnlyError(key)
    return key
  }

  private snapshotOf(names: Iterable<string>): VariableRecord {
    const snapshot: VariableRecord = emptyRecord()
    for (const name of names) snapshot[name] = this.values.read(name)
    return snapshot
  }
}
