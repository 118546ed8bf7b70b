import { deepEqual, isRecord, ownValue } from '@engine/base/records'
import {
  PLAY_DAYS_VARIABLE,
  PLAY_TIME_VARIABLE,
  type VariableChange,
  type VariableRecord,
  type VariableSystemApi,
} from '@engine/types/variables'
import { assertPersistableSaveValue } from '../variable/persistable-value'
import { log } from './log'
import type { SharedProfileStorage, StoredProfile } from './shared-profile-storage'

const SHARED_PROFILE_SCHEMA_VERSION = 1
const LOCK_NAME = 'qev-shared-profile'
/** Quiet time after the latest change. */
const SHARED_FLUSH_DEBOUNCE_MS = 500
/** Longest delay after the first change of a burst. */
const SHARED_FLUSH_MAX_WAIT_MS = 10_000

/**
 * Keeps the shared variables across saves and launches. It never overwrites a profile that it has not read:
 * the values of a fresh start would take the place of everything the player has unlocked. Another tab may write the
 * profile too, so a write lays only this page's changes over what is stored by then.
 */
export class SharedProfile {
  /** "waiting" until the engine start asks for the load; then "unread" until a read has worked. */
  private state: 'waiting' | 'unread' | 'read' | 'destroyed' = 'waiting'
  private hasHeldWrite = false
  /** A profile that was read but is unusable, until a copy of it has been made. */
  private damaged: StoredProfile | undefined
  /** This page's values as of its last read or write. What differs from them is its own change. */
  private synced: VariableRecord = {}
  /** What its last write stored, the other tabs' values included. */
  private lastStored: VariableRecord | undefined
  private queue: Promise<unknown> = Promise.resolve()
  private debounceTimer: ReturnType<typeof setTimeout> | undefined
  private maxWaitTimer: ReturnType<typeof setTimeout> | undefined
  private readonly unsubscribe: () => void
  private readonly flushNow = () => void this.flush()
  /** A page that is closing may not live to see a read answered, so a change that is still waiting goes without. */
  private readonly flushAtUnload = () => void this.flush({ readsAgain: this.debounceTimer === undefined })

  constructor(
    private readonly storage: SharedProfileStorage,
    private readonly variables: VariableSystemApi,
    private readonly onWriteFailed: (error: unknown) => void,
  ) {
    this.unsubscribe = variables.onChange((change) => this.onVariableChange(change))
    globalThis.window?.addEventListener('beforeunload', this.flushAtUnload)
  }

  /** Never fails: after a read error every write tries the read again first. */
  async load(): Promise<void> {
    if (this.isDestroyed) return
    this.state = 'unread'
    await this.enqueue(() => this.read()).catch(logFailedLoad)
    if (this.hasHeldWrite && !this.isDestroyed) this.scheduleFlush()
  }

  async flush({ readsAgain = true } = {}): Promise<boolean> {
    if (this.isDestroyed) return false
    this.stopTimers()
    this.hasHeldWrite = this.state === 'waiting'
    if (this.hasHeldWrite) return false

    const modifiedTime = Date.now()
    // Each write carries the values of its own request, unless the stored ones have yet to be merged into them.
    const captured = this.state === 'read' ? this.variables.onSaveShared() : undefined
    try {
      await Promise.all([captured, this.enqueue(() => this.write(captured, { modifiedTime, readsAgain }))])
      return !this.isDestroyed
    } catch (error) {
      if (this.isDestroyed) return false
      log.error('[存档系统] 写盘 shared.save 失败:', error)
      this.onWriteFailed(error)
      return false
    }
  }

  async reset(): Promise<void> {
    await this.enqueue(async () => {
      await this.storage.delete()
      if (this.isDestroyed) return
      this.state = 'read'
      this.damaged = undefined
      this.synced = {}
      this.lastStored = undefined
      this.variables.clearPersistenceScope('shared')
    })
    if (!(await this.flush())) throw new Error('跨存档数据已删除，但无法写入新的空快照')
  }

  destroy(): void {
    this.state = 'destroyed'
    this.stopTimers()
    this.unsubscribe()
    globalThis.window?.removeEventListener('beforeunload', this.flushAtUnload)
  }

  private get isDestroyed(): boolean {
    return this.state === 'destroyed'
  }

  /** Fails only when the storage could not be read. */
  private async read(): Promise<void> {
    const stored = await this.storage.load()
    if (this.isDestroyed) return
    this.state = 'read'
    this.damaged = undefined
    if (!stored) return
    try {
      const { variables, modifiedTime } = checkProfile(stored.decode())
      this.synced = structuredClone(variables)
      await this.variables.onLoadShared(variables)
      log.debug('[存档系统] shared.save 已加载', {
        variables: Object.keys(variables).length,
        modifiedTime: new Date(modifiedTime).toLocaleString(),
      })
    } catch (error) {
      this.damaged = stored
      logFailedLoad(error)
    }
  }

  private async write(
    captured: Promise<VariableRecord> | undefined,
    { modifiedTime, readsAgain }: { modifiedTime: number; readsAgain: boolean },
  ): Promise<void> {
    if (!captured && this.state === 'unread') await this.read()
    const mergeAndSave = async () => {
      const stored = readsAgain ? await this.readAgain() : this.lastStored
      await this.damaged?.copyAside()
      this.damaged = undefined
      const own = await (captured ?? this.variables.onSaveShared())
      if (this.isDestroyed) return
      const variables = stored ? withChanges(stored, { before: this.synced, after: own }) : own
      await this.storage.save({ version: SHARED_PROFILE_SCHEMA_VERSION, variables, modifiedTime })
      this.synced = own
      this.lastStored = variables
    }
    // A page that is closing has no time to wait for its turn.
    await (readsAgain ? withoutOtherTabs(mergeAndSave) : mergeAndSave())
  }

  /** Returns nothing for a profile that is missing or damaged: this page's values then take its place. */
  private async readAgain(): Promise<VariableRecord | undefined> {
    const stored = await this.storage.load()
    try {
      return stored && checkProfile(stored.decode()).variables
    } catch {
      this.damaged = stored
      return undefined
    }
  }

  private enqueue(step: () => Promise<void>): Promise<void> {
    const result = this.queue.then(step)
    // The failure belongs to whoever asked for the step; the steps after it still run.
    this.queue = result.catch(() => {})
    return result
  }

  private onVariableChange({ key }: VariableChange): void {
    if (this.variables.getPersistence(key) !== 'shared') return
    // The play time changes every second, which is not worth a write every second.
    if (key === PLAY_TIME_VARIABLE || key === PLAY_DAYS_VARIABLE) this.armMaxWait()
    else this.scheduleFlush()
  }

  private scheduleFlush(): void {
    clearTimeout(this.debounceTimer)
    this.debounceTimer = setTimeout(this.flushNow, SHARED_FLUSH_DEBOUNCE_MS)
    this.armMaxWait()
  }

  private armMaxWait(): void {
    this.maxWaitTimer ??= setTimeout(this.flushNow, SHARED_FLUSH_MAX_WAIT_MS)
  }

  private stopTimers(): void {
    clearTimeout(this.debounceTimer)
    clearTimeout(this.maxWaitTimer)
    this.debounceTimer = undefined
    this.maxWaitTimer = undefined
  }
}

/** Keeps other tabs from writing between a read and the write that follows. Pages without https have no such locks. */
async function withoutOtherTabs(step: () => Promise<void>): Promise<void> {
  const locks: LockManager | undefined = globalThis.navigator?.locks
  await (locks ? locks.request(LOCK_NAME, step) : step())
}

function withChanges(stored: VariableRecord, { before, after }: { before: VariableRecord; after: VariableRecord }) {
  const merged = new Map(Object.entries(stored))
  for (const name of Object.keys(before)) {
    if (!Object.hasOwn(after, name)) merged.delete(name)
  }
  for (const [name, value] of Object.entries(after)) {
    if (!deepEqual(value, ownValue(before, name))) merged.set(name, value)
  }
  return Object.fromEntries(merged)
}

function checkProfile(stored: unknown): { variables: VariableRecord; modifiedTime: number } {
  const label = 'Invalid shared profile variables'
  if (!isRecord(stored)) throw new TypeError(label)
  const { variables = {}, modifiedTime } = stored
  if (!isRecord(variables)) throw new TypeError(label)
  assertPersistableSaveValue(variables, label)
  return { variables, modifiedTime: Number(modifiedTime) }
}

function logFailedLoad(error: unknown): void {
  log.error('[存档系统] 加载 shared.save 失败:', error)
}
