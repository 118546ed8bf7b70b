import { getOrCreate } from '@engine/base/maps'
import { NanoEvent } from '@engine/base/nano-event'

export const CAPTURED_LEVELS = ['log', 'info', 'warn', 'error', 'debug'] as const
export type ExtensionLogLevel = (typeof CAPTURED_LEVELS)[number]

/** Entries kept for each extension. */
export const EXTENSION_LOG_LIMIT = 1000

interface ExtensionLogEntry {
  /** Rises across all extensions. */
  id: number
  extensionId: string
  level: ExtensionLogLevel
  timestamp: number
  message: string
}

const NO_ENTRIES: readonly ExtensionLogEntry[] = []

/** The newest entries. Adding one copies nothing; the list is made when it is read. */
class LogRing {
  private readonly slots: ExtensionLogEntry[] = []
  private nextSlot = 0
  private listed?: readonly ExtensionLogEntry[]

  add(entry: ExtensionLogEntry): void {
    this.slots[this.nextSlot] = entry
    this.nextSlot = (this.nextSlot + 1) % EXTENSION_LOG_LIMIT
    this.listed = undefined
  }

  list(): readonly ExtensionLogEntry[] {
    this.listed ??= [...this.slots.slice(this.nextSlot), ...this.slots.slice(0, this.nextSlot)]
    return this.listed
  }
}

/** What extensions have logged, for a log viewer. */
export class ExtensionLog {
  private readonly rings = new Map<string, LogRing>()
  /** The event's name is the extension id. */
  private readonly changes = new NanoEvent<Record<string, []>>()
  private nextId = 1

  add(extensionId: string, level: ExtensionLogLevel, message: string): void {
    const entry = { id: this.nextId++, extensionId, level, timestamp: Date.now(), message }
    getOrCreate(this.rings, extensionId, () => new LogRing()).add(entry)
    this.changes.emit(extensionId)
  }

  /** Oldest first. The same list is returned until an entry is added, and it never changes. */
  entries(extensionId: string): readonly ExtensionLogEntry[] {
    return this.rings.get(extensionId)?.list() ?? NO_ENTRIES
  }

  /** `listener` is called after each entry of that extension. Returns the function that removes it. */
  subscribe(extensionId: string, listener: () => void): () => void {
    return this.changes.on(extensionId, listener)
  }
}

/** The page's: every engine in it shares the loaded programs. */
export const extensionLog = new ExtensionLog()
