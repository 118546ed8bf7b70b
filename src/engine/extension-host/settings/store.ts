import { attempt } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { NanoEvent } from '@engine/base/nano-event'
import { deepEqual, ownValue, type UnknownRecord } from '@engine/base/records'

const log = createLogger('[extension-settings]')

/** Extension id, then full key, to the value that the project's author filled in. */
export type ExtensionSettings = Readonly<Record<string, Readonly<UnknownRecord>>>

/** A key that was removed has the value `undefined`. */
type SettingChange = [extensionId: string, key: string, value: unknown]

/** Holds stored values only; defaults are filled in by whoever reads. Records are replaced, never edited. */
class ExtensionSettingsStore {
  private data: ExtensionSettings = {}
  private readonly events = new NanoEvent<{ replaced: []; change: SettingChange }>()

  getState(): { data: ExtensionSettings } {
    return { data: this.data }
  }

  /** Calls the listener after every replacement of the data. Bound, so that React can keep one subscription. */
  readonly subscribe = (listener: () => void): (() => void) => this.events.on('replaced', listener)

  onChange(handler: (...change: SettingChange) => void): () => void {
    return this.events.on('change', (...change) =>
      attempt(
        () => handler(...change),
        (error) => log.error('设置变更回调抛错:', error),
      ),
    )
  }

  /** Tells no change handler, and neither does `reset`. */
  hydrate(data: ExtensionSettings = {}): void {
    this.install(structuredClone(data))
  }

  reset(): void {
    this.install({})
  }

  /** Like `hydrate`, but reports each key that differs. The studio sends its edits this way. */
  applySnapshot(data: ExtensionSettings = {}): void {
    const next = structuredClone(data)
    const changes = changesBetween(this.data, next)
    if (changes.length === 0 && deepEqual(this.data, next)) return
    this.install(next)
    for (const change of changes) this.events.emit('change', ...change)
  }

  /** The record keeps its identity until one of the extension's own settings changes. */
  recordOf(extensionId: string): Readonly<UnknownRecord> | undefined {
    return ownValue(this.data, extensionId)
  }

  get(extensionId: string, key: string): unknown {
    return ownValue(this.recordOf(extensionId), key)
  }

  set(extensionId: string, key: string, value: unknown): void {
    this.install({ ...this.data, [extensionId]: { ...this.recordOf(extensionId), [key]: value } })
    this.events.emit('change', extensionId, key, value)
  }

  snapshot(extensionId: string): UnknownRecord {
    return { ...this.recordOf(extensionId) }
  }

  private install(data: ExtensionSettings): void {
    this.data = data
    this.events.emit('replaced')
  }
}

function changesBetween(current: ExtensionSettings, next: ExtensionSettings): SettingChange[] {
  return Object.keys({ ...current, ...next }).flatMap((extensionId) => {
    const before = ownValue(current, extensionId) ?? {}
    const after = ownValue(next, extensionId) ?? {}
    const isSame = (key: string) =>
      Object.hasOwn(before, key) && Object.hasOwn(after, key) && deepEqual(before[key], after[key])
    return Object.keys({ ...before, ...after })
      .filter((key) => !isSame(key))
      .map((key): SettingChange => [extensionId, key, ownValue(after, key)])
  })
}

/** The page's, not an engine's: what an extension sets outlasts a reload of the story. */
export const useExtensionSettingsStore = new ExtensionSettingsStore()
