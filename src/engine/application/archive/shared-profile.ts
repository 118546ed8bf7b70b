import { deepEqual, isRecord, ownValue } from '@engine/base/records'
import type { VariableChange, VariableRecord, VariableSystemApi } from '@engine/types/variables'
import { assertPersistableSaveValue } from '../variable/persistable-value'
import { log } from './log'
import { mergeVariables, PLAY_TIME_VARIABLES } from './merge-changes'
import type { SharedProfileStorage, StoredProfile } from './shared-profile-storage'

const SHARED_PROFILE_SCHEMA_VERSION = 1
const LOCK_NAME = 'qev-shared-profile'
/** Quiet time after the latest change. */
const SHARED_FLUSH_DEBOUNCE_MS = 500
/** Longest delay after the first change of a burst. */
const SHARED_FLUSH_MAX_WAIT_MS = 10_000

/** This page's values at one moment, and what they have come from. */
interface Capture {
  own: Promise<VariableRecord>
  before: VariableRecord
}

/** One request to write. */
interface WriteRequest {
  /** For a page that is closing. Other writes take the values in their turn, when those ahead have told what is stored. */
  captured: Capture | undefined
  modifiedTime: number
  overruledBy: Promise<void> | undefined
}

/**
 * Keeps the shared variables across saves and launches. It never overwrites a profile that it has not read:
 * the values of a fresh start would take the place of everything the player has unlocked. Another tab may write the
 * profile too, so a write lays only this page's changes over what is stored by then, and this page takes in the others.
 */
export class SharedProfile {
  /** "waiting" until the engine start asks for the load; then "unread" until a read has worked. */
  private state: 'waiting' | 'unread' | 'read' | 'destroyed' = 'waiting'
  private hasHeldWrite = false
  /** A profile that was read but is unusable, until a copy of it has been made. */
  private damaged: StoredProfile | undefined
  /** What this page and the storage last agreed on. This page's values that differ are its own changes. */
  private synced: VariableRecord = {}
  /** The stored values as far as this page knows them. */
  private lastStored: VariableRecord | undefined
  private queue: Promise<unknown> = Promise.resolve()
  /** The latest write of a closing page, or the latest reset. What was asked for earlier must not be written after it. */
  private overruling: Promise<void> | undefined
  private debounceTimer: ReturnType<typeof setTimeout> | undefined
  private maxWaitTimer: ReturnType<typeof setTimeout> | undefined
  private readonly unsubscribe: () => void
  private readonly flushNow = () => void this.flush()
  private readonly flushAtUnload = () => void this.flush({ isClosing: true })

  constructor(
    private readonly storage: SharedProfileStorage,
    private readonly variables: VariableSystemApi,
    private readonly onWriteFailed: (error: unknown) => void,
  ) {
    this.unsubscribe = variables.onChange((change) => this.onVariableChange(change))
    globalThis.window?.addEventListener('beforeunload', this.flushAtUnload)
    // A player who comes back from another tab finds here what was unlocked there.
    globalThis.document?.addEventListener('visibilitychange', this.flushNow)
  }

  /** Never fails: after a read error every write tries the read again first. */
  async load(): Promise<void> {
    if (this.isDestroyed) return
    this.state = 'unread'
    await this.enqueue(() => this.read()).catch(logFailedLoad)
    if (this.hasHeldWrite && !this.isDestroyed) this.scheduleFlush()
  }

  async flush({ isClosing = false } = {}): Promise<boolean> {
    if (this.isDestroyed) return false
    this.stopTimers()
    this.hasHeldWrite = this.state === 'waiting'
    if (this.hasHeldWrite) return false

    const captured = isClosing && this.state === 'read' ? this.capture() : undefined
    const request = { captured, modifiedTime: Date.now(), overruledBy: this.overruling }
    const writing = isClosing ? this.writeAtOnce(request) : this.enqueue(() => this.write(request))
    try {
      await Promise.all([captured?.own, writing])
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
      this.overruling = Promise.resolve()
      this.variables.clearPersistenceScope('shared')
    })
    if (!(await this.flush())) throw new Error('跨存档数据已删除，但无法写入新的空快照')
  }

  destroy(): void {
    this.state = 'destroyed'
    this.stopTimers()
    this.unsubscribe()
    globalThis.window?.removeEventListener('beforeunload', this.flushAtUnload)
    globalThis.document?.removeEventListener('visibilitychange', this.flushNow)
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
      this.lastStored = this.synced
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

  private async write(request: WriteRequest): Promise<void> {
    if (!request.captured && this.state === 'unread') await this.read()
    await withoutOtherTabs(async () => {
      const stored = await this.readAgain()
      await this.damaged?.copyAside()
      this.damaged = undefined
      const captured = request.captured ?? this.capture()
      const own = await captured.own
      if (this.isDestroyed) return
      if (request.overruledBy !== this.overruling) return this.overruling
      const variables = stored ? mergeVariables({ before: captured.before, own, stored }) : own
      if (stored) this.takeIn(stored)
      await this.save(own, variables, request)
    })
  }

  /**
   * A page that is closing may not live to see a read answered or its turn come, so its changes go over what it knows to
   * be stored. The play time alone is not worth the risk that another tab has stored more by now.
   */
  private async writeAtOnce(request: WriteRequest): Promise<void> {
    const { captured } = request
    const own = await captured?.own
    if (!captured || !own || this.damaged || !this.hasChanged(own)) return this.enqueue(() => this.write(request))
    const { lastStored: stored } = this
    const variables = stored ? mergeVariables({ before: captured.before, own, stored }) : own
    this.overruling = this.save(own, variables, request)
    return this.overruling
  }

  private capture(): Capture {
    return { own: this.variables.onSaveShared(), before: this.synced }
  }

  private async save(own: VariableRecord, variables: VariableRecord, { modifiedTime }: WriteRequest): Promise<void> {
    await this.storage.save({ version: SHARED_PROFILE_SCHEMA_VERSION, variables, modifiedTime })
    // A variable that another tab has removed stays in this page, but is no change of its own.
    this.synced = { ...own, ...variables }
    this.lastStored = variables
  }

  private hasChanged(own: VariableRecord): boolean {
    const names = Object.keys({ ...this.synced, ...own })
    return names.some(
      (name) => !PLAY_TIME_VARIABLES.has(name) && !deepEqual(ownValue(own, name), ownValue(this.synced, name)),
    )
  }

  /** Gives this page what other tabs have stored since it last looked. */
  private takeIn(stored: VariableRecord): void {
    const { synced: before } = this
    if (!deepEqual(stored, this.lastStored)) {
      this.variables.mergeShared((own) => mergeVariables({ before, own, stored }))
    }
    this.synced = { ...before, ...stored }
    this.lastStored = stored
  }

  /** Returns undefined for a profile that is missing or damaged: this page's values then take its place. */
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
    if (PLAY_TIME_VARIABLES.has(key)) this.armMaxWait()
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
