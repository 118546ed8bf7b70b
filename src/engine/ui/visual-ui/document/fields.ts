import { presentMembers, unlessEmpty } from '@engine/content/members'

/** The members that are present; undefined when there are none. */
export function nonEmptyFields<Fields extends object>(fields: Fields): Fields | undefined {
  return unlessEmpty(presentMembers(fields))
}

/** What a parser returns for something it leaves out. */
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
