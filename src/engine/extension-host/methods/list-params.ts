/*
 * Checks the row declaration of list parameters and fills missing row fields from it.
 * `isUsableListItemDeclaration` judges a declaration as a whole, while `fillListRowDefaults`
 * judges field by field, so one faulty field does not keep the others from being filled.
 * `listItemDefault` supplies the starting value for a field.
 */
import { isFiniteNumber } from '@engine/base/numbers'
import { isPlainRecord, isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { isOneOf, readList, readRecord } from '@engine/content/read'

const LIST_ITEM_FIELD_TYPES = ['string', 'number', 'boolean', 'enum', 'asset', 'character'] as const
export const LIST_ITEM_ASSET_TYPES = ['image', 'audio', 'video', 'any'] as const

function isUsableListItemField(field: unknown): field is UnknownRecord {
  if (!isPlainRecord(field) || !isOneOf(field.type, LIST_ITEM_FIELD_TYPES) || !isOptionalText(field.label)) return false
  switch (field.type) {
    case 'number':
      return isOptionalText(field.unit)
    case 'asset':
      return field.assetType === undefined || isOneOf(field.assetType, LIST_ITEM_ASSET_TYPES)
    case 'enum':
      // An enum without options is unusable, since there would be no first option to start from.
      return Array.isArray(field.options) && field.options.length > 0 && field.options.every(isEnumOption)
    default:
      return true
  }
}

export function isUsableListItemDeclaration(item: unknown): boolean {
  // An item without fields passes, because `every` holds for an empty list.
  return isPlainRecord(item) && Object.values(item).every(isUsableListItemField)
}

export function listItemDefault(field: Readonly<UnknownRecord>): unknown {
  // Only `undefined` counts as no default; a declared `null` or `false` is used as it stands.
  if (field.default !== undefined) return field.default
  switch (field.type) {
    case 'number': {
      // Starts at 0, is raised to `min` and then lowered to `max`, so `max` wins a conflict: `min`
      // 5 with `max` 3 gives 3, and `max` -3 alone gives -3.
      const raised = isFiniteNumber(field.min) ? Math.max(0, field.min) : 0
      return isFiniteNumber(field.max) ? Math.min(raised, field.max) : raised
    }
    case 'boolean':
      return false
    case 'enum':
      return readRecord(readList(field.options)[0]).value ?? ''
    default:
      return ''
  }
}

/** Gives every row the fields it lacks. Faulty field declarations and rows that are no records are passed over. */
export function fillListRowDefaults(declaration: Readonly<UnknownRecord>, rows: unknown): unknown {
  if (!Array.isArray(rows) || !isPlainRecord(declaration.item)) return rows
  const defaults = Object.entries(declaration.item).flatMap(([name, field]) =>
    isUsableListItemField(field) ? [[name, listItemDefault(field)] as const] : [],
  )
  return rows.map((row) => {
    if (!isPlainRecord(row)) return row
    // A field set to `undefined` counts as lacking, while `null` is kept.
    const missing = defaults.filter(([name]) => ownValue(row, name) === undefined)
    // A complete row is passed on as the same object; otherwise a copy gets the missing fields, so
    // the caller's row is not changed.
    return missing.length === 0 ? row : { ...row, ...Object.fromEntries(missing) }
  })
}

function isOptionalText(value: unknown): boolean {
  return value === undefined || typeof value === 'string'
}

function isEnumOption(option: unknown): boolean {
  return isRecord(option) && typeof option.label === 'string' && typeof option.value === 'string'
}
