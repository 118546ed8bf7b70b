/*
 * Checks a document and returns a list of issues, empty when it passes, instead of throwing at the
 * first one. Independent passes look at the id, at whether the values fit JSON, at the schema and
 * at the table columns, and their issues are joined in that order. A value can thus be reported by
 * more than one pass. Paths grow from `$` during the descent, but column issues carry the column's
 * label.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import type { DatabaseColumn, SchemaProperty } from '@engine/types/extension'
import { isDatabaseDocument } from './documents'

interface DatabaseValidationIssue {
  path: string
  message: string
}

type Issues = DatabaseValidationIssue[]

const ROOT = '$'

export function validateDatabaseDocument(document: unknown, schema?: SchemaProperty): Issues {
  // The passes below list the members of the document, so anything else ends here.
  if (!isRecord(document)) return [{ path: ROOT, message: '文档必须是对象' }]
  return [
    ...(isDatabaseDocument(document) ? [] : [{ path: 'id', message: 'id 必须是非空字符串' }]),
    ...validateJsonValue(document, ROOT),
    ...(schema ? validateSchemaValue(document, schema, ROOT) : []),
    ...validateColumnValues(document, schema?.columns ?? []),
  ]
}

function validateJsonValue(value: unknown, path: string): Issues {
  if (value === null || typeof value === 'string' || typeof value === 'boolean') return []
  // JSON has no NaN or Infinity and would store them as null.
  if (typeof value === 'number') return Number.isFinite(value) ? [] : [{ path, message: '数字必须是有限值' }]
  if (Array.isArray(value)) return value.flatMap((element, index) => validateJsonValue(element, `${path}[${index}]`))
  if (!isRecord(value)) return [{ path, message: '值必须可序列化为 JSON' }]
  // `JSON.stringify` drops undefined members without a word, so they are reported here by name.
  return Object.entries(value).flatMap(([key, member]) =>
    member === undefined
      ? { path: `${path}.${key}`, message: '不允许 undefined' }
      : validateJsonValue(member, `${path}.${key}`),
  )
}

function validateSchemaValue(value: unknown, schema: SchemaProperty, path: string): Issues {
  const allowed: string[] = [schema.type ?? []].flat()
  // `typeof` says "object" for null and for lists too, so both are told apart first.
  const actual = value === null ? 'null' : Array.isArray(value) ? 'array' : typeof value
  // A value of the wrong type gets this one issue, and its enum, members and elements are not
  // looked at.
  if (allowed.length > 0 && !allowed.includes(actual)) {
    return [{ path, message: `类型应为 ${allowed.join(' | ')}，实际为 ${actual}` }]
  }
  const isListed = !schema.enum || schema.enum.some((option) => option === value)
  const issues = isListed ? [] : [{ path, message: '值不在允许的枚举中' }]
  if (isRecord(value)) return issues.concat(validateMembers(value, schema, path))
  const { items } = schema
  if (!items || !Array.isArray(value)) return issues
  return issues.concat(value.flatMap((element, index) => validateSchemaValue(element, items, `${path}[${index}]`)))
}

function validateMembers(record: UnknownRecord, schema: SchemaProperty, path: string): Issues {
  // The id has its own check, so neither `id` nor `_id` is ever reported as missing, at any depth.
  const missing = (schema.required ?? [])
    .filter((name) => name !== 'id' && name !== '_id' && !Object.hasOwn(record, name))
    .map((name) => ({ path: `${path}.${name}`, message: '缺少必填字段' }))
  const unfit = Object.entries(record).flatMap(([name, member]) => {
    if (name === 'id' && path === ROOT) return []
    // Looking up own members only keeps a field named `toString` from finding an inherited
    // function as its schema.
    const memberSchema = ownValue(schema.properties, name)
    if (memberSchema) return validateSchemaValue(member, memberSchema, `${path}.${name}`)
    return schema.additionalProperties === false ? { path: `${path}.${name}`, message: '契约不允许此字段' } : []
  })
  return [...missing, ...unfit]
}

function validateColumnValues(document: UnknownRecord, columns: readonly DatabaseColumn[]): Issues {
  return columns.flatMap((column) => {
    // Missing, null and empty text all count as not filled in and raise no complaint. 0 and false
    // are values and are checked.
    const value = ownValue(document, column.key) ?? ''
    const complaint = value === '' ? undefined : columnComplaint(column, value)
    const name = column.label || column.key
    return complaint ? { path: name, message: `${name}${complaint}` } : []
  })
}

function columnComplaint({ type, options }: DatabaseColumn, value: unknown): string | undefined {
  switch (type) {
    case 'text':
    case 'long-text':
    case 'image':
    case 'asset':
    case 'color':
    case 'character':
      return typeof value === 'string' ? undefined : '应为文字'
    case 'number':
      return isFiniteNumber(value) ? undefined : '应为数字'
    case 'boolean':
      return typeof value === 'boolean' ? undefined : '应为开关'
    case 'select':
      // Without options no value can match, so each filled-in value is refused.
      return options?.some((option) => option.value === value) ? undefined : '不在可选项中'
    case 'fragment':
      return isFragmentReference(value) ? undefined : '应为剧情片段'
  }
}

function isFragmentReference(value: unknown): boolean {
  return isRecord(value) && typeof value.chapterId === 'string' && typeof value.fragmentId === 'string'
}
