import type { SubSystem } from './engine'
import type { SeekNotificationParticipant } from './seek'

/** "slot" travels in each save, "shared" lasts across saves, "session" lasts for this launch. */
export type VariablePersistence = 'slot' | 'shared' | 'session'

/** Variable name to value. Names are authored, so records made by the engine have no prototype. */
export type VariableRecord = Record<string, unknown>

export const LOAD_COUNT_VARIABLE = '存档读取次数'
export const PLAY_TIME_VARIABLE = '游玩时长'
export const PLAY_DAYS_VARIABLE = '游玩天数'
/** The code of the game language in use. */
export const I18N_VARIABLE_NAME = 'I18N'
/** The code of the voice language in use, or "" to follow the game language. */
export const I18N_VOICE_VARIABLE_NAME = 'I18N_VOICE'
export const I18N_LANGUAGE_COUNT_VARIABLE_NAME = '可选语言数'
export const I18N_VOICE_LANGUAGE_COUNT_VARIABLE_NAME = '可选配音语言数'
export const RESOURCE_LOADING_PERCENTAGE_VARIABLE = '资源加载进度'
export const CURRENT_SPEAKER_VARIABLE = '当前说话人'

export interface VariableChange {
  /** The canonical name, never an alias. */
  key: string
  oldValue: unknown
  newValue: unknown
}

export type VariableListener = (change: VariableChange) => void

export interface VariableAlias {
  alias: string
  currentName: string
}

export interface SaveSlotOptions {
  /** The slot variables as they were when the running performance segment began. */
  performanceSnapshot?: VariableRecord | null
}

export class SystemVariableReadOnlyError extends Error {
  override readonly name = 'SystemVariableReadOnlyError'

  constructor(readonly variableName: string) {
    super(`系统变量 "${variableName}" 是只读的，不能修改或删除`)
  }
}

/** Every operation resolves aliases first. */
export interface VariableSystemApi extends SubSystem, SeekNotificationParticipant {
  getValue(name: string): unknown
  /** @throws SystemVariableReadOnlyError */
  setValue(name: string, value: unknown): void
  /** Like `setValue`, but leaves variables of the current launch alone and then returns false. */
  setValueFromRestoreReplay(name: string, value: unknown): boolean
  deleteValue(name: string): boolean
  onChange(listener: VariableListener): () => void
  getSnapshot(): VariableRecord
  getSessionSnapshot(): VariableRecord
  exportVariables(): Map<string, unknown>
  importVariables(variables: Map<string, unknown>): void

  /** An unknown scope word counts as "slot". */
  setPersistence(name: string, scope: VariablePersistence | (string & {})): void
  getPersistence(name: string): VariablePersistence
  deletePersistence(name: string): void
  /** The value a variable takes when a loaded save lacks it. Throws a TypeError for one that cannot be saved. */
  setPersistenceDefault(name: string, value: unknown): void
  setSessionDefault(name: string, value: unknown): void
  setLaunchResetDefault(name: string, value: unknown): void
  deleteLaunchReset(name: string): void
  isResetOnLaunch(name: string): boolean
  registerAlias(alias: string, currentName: string): void
  registerAliases(aliases: readonly VariableAlias[]): void
  resolveName(name: string): string
  setSharedPersistenceFallbackToSlot(fallsBack: boolean): void
  clearPersistenceScope(scope: VariablePersistence): void
  resetSessionValues(): void

  /** Reads the values during the call, so later play never leaks into the result. */
  onSaveSlot(options?: SaveSlotOptions): Promise<VariableRecord>
  capturePerformanceSlotSnapshot(): VariableRecord
  isPerformanceSnapshotKey(name: string): boolean
  onLoadSlot(values: VariableRecord): Promise<void>
  restoreSlotSnapshotForTemporarySession(values: VariableRecord): Promise<void>
  onSaveShared(): Promise<VariableRecord>
  onLoadShared(values: VariableRecord): Promise<void>
  /** Gives the shared variables the values that `merge` makes of the present ones. Those it leaves out stay as they are. */
  mergeShared(merge: (values: VariableRecord) => VariableRecord): void

  registerSystemVariable(name: string, initial: unknown): void
  /** The engine's own write, without the read-only check. */
  setSystemValue(name: string, value: unknown): void
  isSystemVariable(name: string): boolean
  getSystemSnapshot(): VariableRecord
}
