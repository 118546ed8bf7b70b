import { readNumeric } from '@engine/content/read'

/** Takes the members that are `undefined` out of a record just built, so that optional fields are truly absent. */
export function presentFields<Fields extends object>(fields: Fields): Fields {
  for (const key in fields) if (fields[key] === undefined) delete fields[key]
  return fields
}

/** Like `presentFields`, but nothing when no member is left. */
export function nonEmptyFields<Fields extends object>(fields: Fields): Fields | undefined {
  return Object.keys(presentFields(fields)).length > 0 ? fields : undefined
}

export function nonEmptyList<Item>(items: Item[]): Item[] | undefined {
  return items.length > 0 ? items : undefined
}

export function nonEmptyText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined
}

export function asBoolean(value: unknown): boolean | undefined {
  return typeof value === 'boolean' ? value : undefined
}

export function asNonNegative(value: unknown): number | undefined {
  const number = readNumeric(value)
  return number !== undefined && number >= 0 ? number : undefined
}

/** What a parser answers for something it leaves out. */
export function skipped(warnings: string[], warning: string): undefined {
  warnings.push(warning)
  return undefined
}

/** Reads an optional field. One that is there but unusable is left out with the warning. */
export function optionalField<Value>(
  value: unknown,
  read: (value: unknown) => Value | undefined,
  warning: string,
  warnings: string[],
): Value | undefined {
  if (value === undefined) return undefined
  return read(value) ?? skipped(warnings, warning)
}
