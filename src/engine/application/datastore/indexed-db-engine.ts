import { createLogger } from '@engine/base/log'
import { type DataStoreKey, isDataStoreKey } from '@engine/types/datastore'
import type { DataStoreSchema, QEVDataStoreEngine } from './datastore-engine'

const log = createLogger('[IndexedDBEngine]')

/** Stored databases carry the version times ten, and one more for each time that a table was added without a new one. */
const NATIVE_VERSIONS_PER_VERSION = 10

const BLOCKED = '游戏已更新，但仍在其他标签页中打开。请关闭那些标签页后重试。'

/** Such a browser also hides which language the player has chosen. */
const REFUSED =
  '请允许此页面保存数据，或在单独的窗口中打开游戏。 · ' +
  'Please allow this page to store data, or open the game in a window of its own.'

/** The browser lets the page's later requests wait behind a blocked one, without a word. */
const blockedNames = new Set<string>()

/** The tables in the browser's database. */
export class IndexedDBEngine implements QEVDataStoreEngine {
  private connection?: IDBDatabase
  private opening?: Promise<IDBDatabase>

  constructor(
    private readonly name: string,
    private readonly version: number,
    private readonly schema: DataStoreSchema,
  ) {}

  async initialize(): Promise<void> {
    const { version } = await this.connect().catch((cause: unknown) => {
      throw isStorageRefused() ? new Error(REFUSED, { cause }) : cause
    })
    log.debug(`数据库连接已建立，版本 ${version / NATIVE_VERSIONS_PER_VERSION}`)
  }

  getAll(table: string): Promise<unknown[]> {
    return this.request(table, 'readonly', (store) => store.getAll())
  }

  async getKeys(table: string): Promise<DataStoreKey[]> {
    const keys = await this.request(table, 'readonly', (store) => store.getAllKeys())
    return keys.filter(isDataStoreKey)
  }

  get(table: string, key: DataStoreKey): Promise<unknown> {
    return this.request(table, 'readonly', (store) => store.get(key))
  }

  async put(table: string, row: unknown, key?: DataStoreKey): Promise<void> {
    await this.request(table, 'readwrite', (store) => store.put(row, key))
  }

  async putBoth(table: string, first: unknown, second: unknown): Promise<void> {
    await this.request(table, 'readwrite', (store) => {
      store.put(first)
      return store.put(second)
    })
  }

  async delete(table: string, key: DataStoreKey): Promise<void> {
    await this.request(table, 'readwrite', (store) => store.delete(key))
  }

  async clear(table: string): Promise<void> {
    await this.request(table, 'readwrite', (store) => store.clear())
  }

  /** With an open connection the request is made before this returns, so it takes the row as it is now. */
  private async request<Result>(
    table: string,
    mode: IDBTransactionMode,
    start: (store: IDBObjectStore) => IDBRequest<Result>,
  ): Promise<Result> {
    const transaction = this.begin(table, mode) ?? (await this.connect()).transaction(table, mode)
    const request = start(transaction.objectStore(table))
    // Before Chromium 129 the answer to a read may come after the end of its transaction.
    const answer = new Promise<Result>((resolve) => {
      request.onsuccess = () => resolve(request.result)
    })
    // Otherwise the browser waits for the page to hear of the request's success, and a page that is closing never does.
    transaction.commit()
    // A write can still fail after its request has succeeded, for want of space.
    await new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error ?? request.error)
    })
    return answer
  }

  /** Returns undefined when there is no connection, or when the browser has dropped it without a word. */
  private begin(table: string, mode: IDBTransactionMode): IDBTransaction | undefined {
    try {
      return this.connection?.transaction(table, mode)
    } catch (error) {
      if (!isNamed(error, 'InvalidStateError')) throw error
      this.connection = undefined
      return undefined
    }
  }

  private async connect(): Promise<IDBDatabase> {
    if (this.connection) return this.connection
    this.opening ??= this.open().finally(() => {
      this.opening = undefined
    })
    return this.opening
  }

  private async open(): Promise<IDBDatabase> {
    const wanted = this.version * NATIVE_VERSIONS_PER_VERSION
    let database = await this.openVersion(wanted).catch((error: unknown) => {
      // A newer release of the game has been here. Its tables still serve this one.
      if (isNamed(error, 'VersionError')) return this.openVersion()
      // After a crash the browser may need a second attempt.
      if (isNamed(error, 'UnknownError')) return this.openVersion(wanted)
      throw error
    })
    if (this.missingTables(database).length > 0) {
      database.close()
      database = await this.openVersion(database.version + 1)
    }

    const forget = () => {
      if (this.connection === database) this.connection = undefined
    }
    database.onclose = forget
    // Another page wants to change or delete the database, and would wait for this one. The next request opens it again.
    database.onversionchange = () => {
      database.close()
      forget()
    }
    this.connection = database
    return database
  }

  private openVersion(version?: number): Promise<IDBDatabase> {
    if (blockedNames.has(this.name)) return Promise.reject(new Error(BLOCKED))
    const request = indexedDB.open(this.name, version)
    request.onupgradeneeded = () => {
      for (const table of this.missingTables(request.result)) {
        request.result.createObjectStore(table, { keyPath: this.schema[table] || null })
      }
    }
    return new Promise((resolve, reject) => {
      request.onsuccess = () => {
        // Nobody waits for it any more, and it would block other pages in its turn.
        if (blockedNames.delete(this.name)) request.result.close()
        else resolve(request.result)
      }
      // A page of an older release keeps the database open, and the browser would wait until that is closed.
      request.onblocked = () => {
        blockedNames.add(this.name)
        reject(new Error(BLOCKED))
      }
      request.onerror = () => {
        blockedNames.delete(this.name)
        reject(request.error)
      }
    })
  }

  private missingTables({ objectStoreNames }: IDBDatabase): string[] {
    return Object.keys(this.schema).filter((table) => !objectStoreNames.contains(table))
  }
}

/** The database's own error can also mean that it is damaged. */
function isStorageRefused(): boolean {
  try {
    return globalThis.localStorage === null
  } catch {
    return true
  }
}

function isNamed(error: unknown, name: string): boolean {
  return error instanceof DOMException && error.name === name
}
