import { unlessFailing } from '@engine/base/errors'
import { deepEqual, dropAbsent, isRecord, type UnknownRecord } from '@engine/base/records'
import { isFilledText } from '@engine/content/members'
import { readJsonText } from '@engine/content/optional-fields'
import { readList } from '@engine/content/read'
import type { DataListItem, VisualUIHost } from '@engine/types/visual-ui-runtime'
import { useMemo, useSyncExternalStore } from 'react'
import { parseDataListSource } from '../document/data-list-source'
import { log } from './log'

type Items = readonly DataListItem[]

/** The items of one source. `read` returns the same list until they change. */
interface ItemStore {
  read(): Items
  subscribe(onChange: () => void): () => void
}

const JSON_CONTAINER = /^\s*[[{]/
const NO_ITEMS: Items = []
const NO_SOURCE: ItemStore = { read: () => NO_ITEMS, subscribe: () => () => {} }

/** Each source has a store of its own, so the items of one are never shown under another. */
export function useDataList(host: VisualUIHost, source: string): Items {
  const store = useMemo(() => createItemStore(host, source), [host, source])
  return useSyncExternalStore(store.subscribe, store.read)
}

function createItemStore(host: VisualUIHost, text: string): ItemStore {
  const source = parseDataListSource(text)
  if (!source) return NO_SOURCE
  return source.kind === 'ext'
    ? variableItems(host, source.varName)
    : databaseItems(host, source.extensionId, source.alias)
}

/** A glossary's read list may hold bare ids. Each becomes a record, so that widgets meet nothing else. */
function normalizeDataListItems(entries: readonly unknown[]): UnknownRecord[] {
  return entries.map((entry) => (isFilledText(entry) ? { id: entry } : entry)).filter(isRecord)
}

/**
 * The items of a list or of its JSON text, as copies, since the owner of a list may change it in place. An item that
 * stays equal is kept, and an equal list is `shown` itself, so that nothing renders again.
 */
function readDataListItems(
  value: unknown,
  shown: Items,
  fetchableOf: (record: UnknownRecord) => UnknownRecord = (record) => record,
): Items {
  const items = normalizeDataListItems(readList(readJsonText(value))).map((entry, index) => {
    const known = shown[index]
    if (known && deepEqual(entry, known.record)) return known
    const record = dropAbsent(entry)
    return { record, fetchable: fetchableOf(record) }
  })
  return items.length === shown.length && items.every((item, index) => item === shown[index]) ? shown : items
}

/**
 * Variables come with a save, which may be anybody's. An address on another server would tell it of the player as soon as
 * the page fetched what lies there.
 */
function withoutForeignAddresses<Value>(value: Value, host: VisualUIHost): Value
function withoutForeignAddresses(value: unknown, host: VisualUIHost): unknown {
  if (typeof value === 'string') {
    if (host.isForeignAddress(value)) return ''
    // The scenes of an album may be JSON text.
    const inner = JSON_CONTAINER.test(value) ? readJsonText(value) : undefined
    const kept = withoutForeignAddresses(inner, host)
    return deepEqual(kept, inner) ? value : JSON.stringify(kept)
  }
  if (Array.isArray(value)) return value.map((member) => withoutForeignAddresses(member, host))
  if (!isRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [name, withoutForeignAddresses(member, host)]),
  )
}

function variableItems(host: VisualUIHost, name: string): ItemStore {
  let lastValue: unknown
  let items = NO_ITEMS
  let mayHaveChanged = false
  return {
    read() {
      const value = host.getVariable(name)
      if (mayHaveChanged || value !== lastValue) {
        const latest = () => readDataListItems(value, items, (record) => withoutForeignAddresses(record, host))
        // An item that contains itself cannot be copied.
        items = unlessFailing(latest) ?? NO_ITEMS
      }
      mayHaveChanged = false
      lastValue = value
      return items
    },
    subscribe: (onChange) =>
      // Whatever name has changed: an extension may know this variable by another.
      host.subscribeVariables(() => {
        mayHaveChanged = true
        onChange()
      }),
  }
}

function databaseItems(host: VisualUIHost, extensionId: string, alias: string): ItemStore {
  let items = NO_ITEMS
  // Reads may finish out of order. Only the newest one counts, and none after the subscription has ended.
  let currentRead = 0

  async function refresh(onChange: () => void): Promise<void> {
    const read = ++currentRead
    let records: readonly UnknownRecord[] = []
    try {
      records = await host.readDatabaseList(extensionId, alias)
    } catch (error) {
      log.warn(`数据集合 ${extensionId}/${alias} 读取失败`, error)
    }
    if (read !== currentRead) return
    items = readDataListItems(records, items)
    onChange()
  }

  return {
    read: () => items,
    subscribe(onChange) {
      void refresh(onChange)
      const unsubscribe = host.subscribeDatabaseList(extensionId, alias, () => void refresh(onChange))
      return () => {
        currentRead++
        unsubscribe()
      }
    },
  }
}
