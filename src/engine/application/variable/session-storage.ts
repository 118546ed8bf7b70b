import { isPlainRecord, isRecord } from '@engine/base/records'
import { log } from './log'
import { cloneSessionVariableValue, decodeValue, encodeValue } from './session-value'
import { hasSymbolMembers } from './value-shapes'

const SESSION_VARIABLE_STORAGE_PREFIX = 'qev:session-variables:'

const RECORD_VERSION = 2
/** Holds plain JSON values instead of encoded ones. */
const PLAIN_RECORD_VERSION = 1

type SessionStore = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** What the page knows about one storage key. It outlives engines, so a restarted one loses nothing. */
interface PageMemory {
  readonly values: Map<string, unknown>
  /** The values hold changes that the stored record lacks. */
  isDirty: boolean
  /** The storage has failed for good; the values stay in memory for the rest of the page's life. */
  isDisabled: boolean
}

const pageMemories = new Map<string, PageMemory>()
let anonymousStoreSequence = 0

/** Keeps the variables of the current launch across reloads of the page. */
export class SessionVariableStorage {
  readonly storageKey: string
  private readonly memory: PageMemory
  private readonly missingGameId: boolean
  private storage: SessionStore | undefined
  private warned = false
  private batchDepth = 0
  private batchNeedsFlush = false

  constructor(gameId: string | undefined, namespace = 'player', store = pageSessionStorage()) {
    const id = gameId?.trim() ?? ''
    this.missingGameId = id === ''
    const suffix = this.missingGameId
      ? `anonymous-${++anonymousStoreSequence}`
      : `${encodeURIComponent(namespace.trim() || 'player')}:${encodeURIComponent(id)}`
    this.storageKey = SESSION_VARIABLE_STORAGE_PREFIX + suffix
    this.memory = pageMemories.get(this.storageKey) ?? { values: new Map(), isDirty: false, isDisabled: false }
    if (this.missingGameId) return

    pageMemories.set(this.storageKey, this.memory)
    if (!this.memory.isDisabled) this.storage = store
    if (!this.memory.isDirty) this.loadFromStorage()
  }

  has(name: string): boolean {
    this.warnWithoutGameId()
    return this.memory.values.has(name)
  }

  get(name: string): unknown {
    this.warnWithoutGameId()
    return cloneSessionVariableValue(this.memory.values.get(name))
  }

  entries(): [name: string, value: unknown][] {
    return Array.from(this.memory.values, ([name, value]) => [name, cloneSessionVariableValue(value)])
  }

  hasUnpersistedChanges(): boolean {
    return this.memory.isDirty
  }

  /** An absent value removes the entry. */
  set(name: string, value: unknown): void {
    this.warnWithoutGameId()
    this.hold(name, value)
    this.requestFlush()
  }

  delete(name: string): void {
    if (!this.memory.values.delete(name)) return
    this.warnWithoutGameId()
    this.requestFlush()
  }

  /** Returns the number of entries removed. */
  deleteWhere(matches: (name: string) => boolean): number {
    const names = [...this.memory.values.keys()].filter((name) => matches(name))
    if (names.length === 0) return 0
    this.warnWithoutGameId()
    for (const name of names) this.memory.values.delete(name)
    this.flush()
    return names.length
  }

  /** Turns all the writes of the action into one. */
  batch<T>(action: () => T): T {
    this.batchDepth++
    try {
      return action()
    } finally {
      if (--this.batchDepth === 0 && this.batchNeedsFlush) {
        this.batchNeedsFlush = false
        this.flush()
      }
    }
  }

  /** Throws when the stored record can be neither removed nor emptied: a reload would bring its values back. */
  clear(): void {
    this.warnWithoutGameId()
    this.memory.values.clear()
    this.memory.isDirty = true
    if (!this.storage) return
    try {
      removeOrEmpty(this.storage, this.storageKey)
      this.memory.isDirty = false
    } catch (error) {
      this.disableStorage('清除 sessionStorage 失败', error)
      throw new Error('无法清除本次启动变量的浏览器快照', { cause: error })
    }
  }

  replace(record: Record<string, unknown>): void {
    if (!isPlainRecord(record) || hasSymbolMembers(record)) {
      throw new TypeError('本次启动变量快照必须是仅含字符串键的普通对象')
    }
    this.warnWithoutGameId()
    this.memory.values.clear()
    for (const [name, value] of Object.entries(record)) this.hold(name, value)
    if (this.memory.values.size > 0) this.flush()
    else this.memory.isDirty = !this.removeStoredRecord('清除 sessionStorage 失败')
  }

  /** Returns whether the stored record is sure not to hold the names any more. */
  purgeDeclarationKeys(names: Iterable<string>): boolean {
    this.warnWithoutGameId()
    for (const name of names) this.memory.values.delete(name)
    const hasValues = this.memory.values.size > 0
    if (hasValues && this.flush()) return true
    const isRemoved = this.removeStoredRecord('移除包含已删除声明的旧快照失败')
    this.memory.isDirty = hasValues || !isRemoved
    return isRemoved
  }

  private hold(name: string, value: unknown): void {
    if (value === undefined) this.memory.values.delete(name)
    else this.memory.values.set(name, cloneSessionVariableValue(value))
  }

  private loadFromStorage(): void {
    if (!this.storage) return
    let text: string | null
    try {
      text = this.storage.getItem(this.storageKey)
    } catch (error) {
      this.disableStorage('读取 sessionStorage 失败', error)
      return
    }
    try {
      const entries = text ? parseRecord(text) : []
      if (!entries) {
        this.discardCorruptSnapshot('本次启动变量数据格式无效，已忽略旧数据')
        return
      }
      this.memory.values.clear()
      for (const [name, value] of entries) this.hold(name, value)
    } catch (error) {
      this.discardCorruptSnapshot('本次启动变量数据损坏，已忽略旧数据', error)
    }
  }

  private discardCorruptSnapshot(message: string, error?: unknown): void {
    if (!this.removeStoredRecord('移除损坏的 sessionStorage 数据失败')) return
    this.warnOnce(message, error)
    if (this.memory.values.size > 0) this.flush()
  }

  private removeStoredRecord(failureMessage: string): boolean {
    if (!this.storage) return false
    try {
      this.storage.removeItem(this.storageKey)
      return true
    } catch (error) {
      this.disableStorage(failureMessage, error)
      return false
    }
  }

  private requestFlush(): void {
    if (this.batchDepth > 0) this.batchNeedsFlush = true
    else this.flush()
  }

  /** Returns whether the record was stored. After a failure the previous record stays. */
  private flush(): boolean {
    this.memory.isDirty = true
    if (!this.storage) return false
    let text: string
    try {
      text = serializeRecord(this.memory.values)
    } catch (error) {
      this.warnOnce('本次启动变量无法序列化，已保留当前页面内存和上一份成功快照', error)
      return false
    }
    try {
      this.storage.setItem(this.storageKey, text)
    } catch (error) {
      if (isPermanentStorageError(error)) this.disableStorage('写入 sessionStorage 被永久拒绝', error)
      else this.warnOnce('写入 sessionStorage 失败，已保留当前页面内存和上一份成功快照', error)
      return false
    }
    this.memory.isDirty = false
    return true
  }

  private disableStorage(message: string, error: unknown): void {
    this.memory.isDisabled = true
    this.storage = undefined
    this.warnOnce(`${message}，已退回当前页面内存`, error)
  }

  private warnWithoutGameId(): void {
    if (this.missingGameId) this.warnOnce('config.gameId 缺失，本次启动变量只能在当前 Engine 实例中保留')
  }

  private warnOnce(message: string, error?: unknown): void {
    if (this.warned) return
    this.warned = true
    if (error === undefined) log.warn(message)
    else log.warn(message, error)
  }
}

function pageSessionStorage(): SessionStore | undefined {
  try {
    return globalThis.sessionStorage
  } catch {
    // A sandboxed frame, or a browser that blocks site data, refuses even the property.
    return undefined
  }
}

/** A full storage may have room again later; a forbidden one stays forbidden. */
function isPermanentStorageError(error: unknown): boolean {
  return isRecord(error) && (error.name === 'SecurityError' || error.name === 'NotAllowedError')
}

function removeOrEmpty(storage: SessionStore, key: string): void {
  try {
    storage.removeItem(key)
  } catch {
    storage.setItem(key, serializeRecord(new Map()))
  }
}

function serializeRecord(values: ReadonlyMap<string, unknown>): string {
  const encoded = Array.from(values, ([name, value]) => [name, encodeValue(value)])
  return JSON.stringify({ version: RECORD_VERSION, values: Object.fromEntries(encoded) })
}

/** Returns undefined for a record of an unknown form and throws for a damaged one. */
function parseRecord(text: string): [name: string, value: unknown][] | undefined {
  const record: unknown = JSON.parse(text)
  if (!isRecord(record) || !isRecord(record.values)) return undefined
  const entries = Object.entries(record.values)
  if (record.version === PLAIN_RECORD_VERSION) return entries
  if (record.version === RECORD_VERSION) return entries.map(([name, value]) => [name, decodeValue(value)])
  return undefined
}
