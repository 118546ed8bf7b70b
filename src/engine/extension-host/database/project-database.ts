/*
 * Turns the untyped metadata of a project into bindings and collections, leaving out each part
 * that does not have the expected form. Both maps go through `readMembers`, which calls a reader
 * for each entry and drops the entry when the reader answers undefined. `readCollection` puts
 * together the policy, the documents and the schema, and `readSchema` calls itself for nested
 * items and properties.
 */
import { createLogger } from '@engine/base/log'
import { isObject, isRecord } from '@engine/base/records'
import { isOneOf, readList, readOneOf, readRecord, readText } from '@engine/content/read'
import type { DatabaseColumn, SchemaProperty } from '@engine/types/extension'
import type { DatabaseDocument } from '../../../sdk/api/database'
import { COLUMN_TYPES, TYPE_NAMES } from '../manifest/collection-schema'
import { isDatabaseDocument } from './documents'

const log = createLogger('[database]')

/**
 * The list serves twice: as the check on authored text while the program runs, and as the source
 * of the type below.
 */
const RUNTIME_POLICIES = ['readonly', 'session', 'archive', 'profile'] as const
export type DatabaseRuntimePolicy = (typeof RUNTIME_POLICIES)[number]

interface ProjectCollection {
  runtimePolicy: DatabaseRuntimePolicy
  documents: readonly DatabaseDocument[]
  schema: SchemaProperty
}

/** The keys are authored names: look them up with `ownValue`. */
export interface ProjectDatabase {
  /** By extension id and dependency alias, the key of a collection. */
  bindings: Record<string, Record<string, string>>
  collections: Record<string, ProjectCollection>
}

/** Reads the `projectDatabase` of a project's metadata. What cannot be understood is left out; nothing throws. */
export function readProjectDatabase(value: unknown): ProjectDatabase {
  const { bindings, collections } = readRecord(value)
  // An empty collection key becomes undefined, which drops its alias. The extension keeps its
  // entry even when no alias is left.
  return {
    bindings: readMembers(bindings, (aliases) => readMembers(aliases, (key) => readText(key) || undefined)),
    collections: readMembers(collections, readCollection),
  }
}

function readCollection(value: unknown, key: string): ProjectCollection | undefined {
  if (!isRecord(value)) return undefined
  const authored = readList(value.documents)
  const documents = authored.filter(isDatabaseDocument)
  const skipped = authored.length - documents.length
  if (skipped > 0) log.warn(`collection "${key}" 有 ${skipped} 条文档缺少 id，已跳过`)
  // Columns are taken only from the top of a collection's schema, since `readSchema` does not
  // carry them.
  const columns = readList(readRecord(value.schema).columns).flatMap((column) => readColumn(column) ?? [])
  // Spreading undefined adds nothing, so a collection without a readable schema still gets one
  // that holds just its columns.
  return {
    runtimePolicy: readOneOf(value.runtimePolicy, RUNTIME_POLICIES, 'archive'),
    documents,
    schema: { ...readSchema(value.schema), columns },
  }
}

/** Only what validation uses. */
function readSchema(value: unknown): SchemaProperty | undefined {
  if (!isRecord(value)) return undefined
  // A single type name becomes a list of one, and an empty list later means that no type is
  // demanded. An `enum` that is not a list must stay undefined, because an empty list would admit
  // no value.
  return {
    type: [value.type].flat().filter((name) => isOneOf(name, TYPE_NAMES)),
    enum: Array.isArray(value.enum) ? value.enum.filter((option) => !isObject(option)) : undefined,
    items: readSchema(value.items),
    properties: readMembers(value.properties, readSchema),
    required: readList(value.required).filter((name) => typeof name === 'string'),
    additionalProperties: value.additionalProperties !== false,
  }
}

function readColumn(value: unknown): DatabaseColumn | undefined {
  const { key, label, type, options } = readRecord(value)
  if (typeof key !== 'string' || !isOneOf(type, COLUMN_TYPES)) return undefined
  const choices = readList(options).map(readRecord)
  return {
    key,
    type,
    label: readText(label),
    options: choices.map((choice) => ({ label: readText(choice.label), value: readText(choice.value) })),
  }
}

function readMembers<Member>(
  value: unknown,
  read: (member: unknown, name: string) => Member | undefined,
): Record<string, Member> {
  const entries = Object.entries(readRecord(value)).flatMap(([name, raw]): [string, Member][] => {
    const member = read(raw, name)
    return member === undefined ? [] : [[name, member]]
  })
  // `fromEntries` defines own properties, so an authored name such as `__proto__` becomes an
  // ordinary key and does not replace the prototype.
  return Object.fromEntries(entries)
}
