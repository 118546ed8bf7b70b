import { getOrCreate } from '@engine/base/maps'
import { deepEqual, dropAbsent, isRecord, type UnknownRecord } from '@engine/base/records'
import { isFilledText } from '@engine/content/members'
import { readJsonText } from '@engine/content/optional-fields'
import { readList } from '@engine/content/read'
import type { VisualUIHost } from '@engine/types/visual-ui-runtime'
import { useMemo, useSyncExternalStore } from 'react'
import { parseDataListSource } from '../document/data-list-source'
import { log } from './log'

type Items = readonly UnknownRecord[]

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
function normalizeDataListItems(entries: readonly unknown[]): Items {
  return entries.map((entry) => (isFilledText(entry) ? { id: entry } : entry)).filter(isRecord)
}

/**
 * The items of a list or of its JSON text, as copies, since the owner of a list may change it in place. An item that
 * stays equal keeps its copy, and an equal list is `shown` itself, so that nothing renders again.
 */
function readDataListItems(value: unknown, shown: Items): Items {
  const items = normalizeDataListItems(readList(readJsonText(value))).map((item, index) => {
    const known = shown[index]
    return known && deepEqual(item, known) ? known : dropAbsent(item)
  })
  return items.length === shown.length && items.every((item, index) => item === shown[index]) ? shown : items
}

/**
 * Variables come with a save, which may be anybody's. An address on another server would tell it of the player as soon as
 * the page shows the item.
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
  let stored = NO_ITEMS
  let items = NO_ITEMS
  const shownItems = new WeakMap<UnknownRecord, UnknownRecord>()
  let mayHaveChanged = false
  return {
    read() {
      const value = host.getVariable(name)
      if (mayHaveChanged || value !== lastValue) {
        const latest = readDataListItems(value, stored)
        const show = (item: UnknownRecord) => getOrCreate(shownItems, item, () => withoutForeignAddresses(item, host))
        if (latest !== stored) items = latest.map(show)
        stored = latest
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
    let records = NO_ITEMS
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
