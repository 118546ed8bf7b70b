/*
 * Validates the schema that describes a collection's documents and builds a new object from the
 * members it knows, so that unknown ones drop out. The root goes through the same recursive node
 * check as nested nodes, then gains its columns and the two names that point into them. Columns
 * are checked one by one, with one key check shared across the list.
 */
import { isOneOf, readList } from '@engine/content/read'
import type { DatabaseColumn, ExtensionAssetKind, SchemaProperty } from '@engine/types/extension'
import { LIST_ITEM_ASSET_TYPES } from '../methods/list-params'
import { type Check, flag, jsonCopy, listOf, optional, record, recordOf, refuse, text, uniqueText } from './checks'

export const TYPE_NAMES = ['string', 'number', 'boolean', 'object', 'array', 'null'] as const
/**
 * Three of these carry extra rules below: "select" needs options, "asset" alone may have accepts,
 * and imageColumn has to name an "image" column.
 */
export const COLUMN_TYPES = [
  'text',
  'long-text',
  'number',
  'boolean',
  'select',
  'image',
  'asset',
  'color',
  'character',
  'fragment',
] as const

/** The schema of a collection's documents. Only this root node has columns. */
export function rootSchema(value: unknown, path: string): SchemaProperty {
  const raw = record(value, path)
  const type = optional(raw.type, `${path}.type`, schemaType)
  // Joining treats both spellings alike: "object" and ["object"] pass, while ["object", "null"]
  // becomes "object,null" and is refused. A missing type is fine.
  if (type && [type].flat().join() !== 'object') refuse(`${path}.type 必须是 object`)
  const root = {
    ...schemaNode(raw, path),
    columns: optional(raw.columns, `${path}.columns`, columnList),
    titleColumn: optional(raw.titleColumn, `${path}.titleColumn`, text),
    imageColumn: optional(raw.imageColumn, `${path}.imageColumn`, text),
  }
  const { columns, titleColumn, imageColumn } = root
  // Without columns the two names are checked as text only. An empty list does not return here, so
  // any name given with it is refused.
  if (!columns) return root
  const typeOfColumn = (key: string) => columns.find((column) => column.key === key)?.type
  // Column types are non-empty strings, so a missing type means that no column has this key.
  if (titleColumn !== undefined && !typeOfColumn(titleColumn)) refuse(`${path}.titleColumn 必须指向已有列`)
  if (imageColumn !== undefined && typeOfColumn(imageColumn) !== 'image') refuse(`${path}.imageColumn 必须指向图片列`)
  return root
}

/**
 * Calls itself for items and for each of the properties. Absent members stay in the result as
 * undefined.
 */
function schemaNode(value: unknown, path: string): SchemaProperty {
  const raw = record(value, path)
  return {
    type: optional(raw.type, `${path}.type`, schemaType),
    description: optional(raw.description, `${path}.description`, text),
    enum: optional(raw.enum, `${path}.enum`, listOf(primitive)),
    items: optional(raw.items, `${path}.items`, schemaNode),
    properties: optional(raw.properties, `${path}.properties`, recordOf(schemaNode)),
    required: optional(raw.required, `${path}.required`, requiredNames),
    additionalProperties: optional(raw.additionalProperties, `${path}.additionalProperties`, flag),
  }
}

function schemaType(value: unknown, path: string): SchemaProperty['type'] {
  if (isOneOf(value, TYPE_NAMES)) return value
  const names = readList(value)
  // The length test is needed because "every" holds for an empty list.
  if (names.length > 0 && names.every((name) => isOneOf(name, TYPE_NAMES))) return [...names]
  return refuse(`${path} 包含不支持的数据类型`)
}

/**
 * The values an enum may list: null, strings, booleans and finite numbers, but no objects or
 * arrays.
 */
function primitive(value: unknown, path: string): string | number | boolean | null {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return value
  if (typeof value !== 'number') return refuse(`${path} 必须是 JSON 基础值`)
  return Number.isFinite(value) ? value : refuse(`${path} 必须是有限数字`)
}

function requiredNames(value: unknown, path: string): string[] {
  // Blank names are refused, but an empty list passes. Repeats are merged: ["a", "a"] becomes
  // ["a"].
  const isNames = Array.isArray(value) && value.every((name) => typeof name === 'string' && name.trim() !== '')
  return isNames ? [...new Set<string>(value)] : refuse(`${path} 必须是非空字符串数组`)
}

function columnList(value: unknown, path: string): DatabaseColumn[] {
  // Created for each list, so that two collections may both have a column "k".
  const uniqueKey = uniqueText((key) => `${path} 出现重复列 ${key}`)
  return listOf((item, at) => column(item, at, uniqueKey))(value, path)
}

function column(value: unknown, path: string, uniqueKey: Check<string>): DatabaseColumn {
  const raw = record(value, path)
  const key = uniqueKey(raw.key, `${path}.key`)
  // Both spellings are reserved for the system's own id field.
  if (key === 'id' || key === '_id') refuse(`${path}.key 不能使用系统字段 id`)
  const type = text(raw.type, `${path}.type`)
  if (!isOneOf(type, COLUMN_TYPES)) refuse(`${path}.type 不受支持`)
  const checked = {
    key,
    type,
    label: text(raw.label, `${path}.label`),
    description: optional(raw.description, `${path}.description`, text),
    default: optional(raw.default, `${path}.default`, jsonCopy),
    options: optional(raw.options, `${path}.options`, listOf(selectOption)),
  }
  // Tests the raw member, so that even a null is refused on a column of another type.
  if (raw.accepts !== undefined && type !== 'asset') refuse(`${path}.accepts 只适用于资源列`)
  // Covers a missing list as well as an empty one.
  if (type === 'select' && !checked.options?.length) refuse(`${path}.options 至少需要一个选项`)
  return { ...checked, accepts: optional(raw.accepts, `${path}.accepts`, assetKinds) }
}

function selectOption(value: unknown, path: string): { label: string; value: string } {
  const raw = record(value, path)
  return { label: text(raw.label, `${path}.label`), value: text(raw.value, `${path}.value`) }
}

function assetKinds(value: unknown, path: string): ExtensionAssetKind[] {
  const kinds = readList(value)
  if (kinds.length === 0 || !kinds.every((kind) => isOneOf(kind, LIST_ITEM_ASSET_TYPES))) {
    refuse(`${path} 必须是 ${LIST_ITEM_ASSET_TYPES.join(' | ')} 的非空数组`)
  }
  // "any" swallows the other kinds: ["image", "any"] becomes ["any"]. Otherwise only repeats are
  // removed.
  return kinds.includes('any') ? ['any'] : [...new Set(kinds)]
}
