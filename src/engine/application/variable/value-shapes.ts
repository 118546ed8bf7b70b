/** Every index from 0 to the last is present, and nothing else is. */
export function isDenseList(list: readonly unknown[]): boolean {
  const keys = Object.keys(list)
  return keys.length === list.length && keys.every((key, index) => key === String(index))
}

export function hasSymbolMembers(value: object): boolean {
  return Object.getOwnPropertySymbols(value).some((key) => Object.prototype.propertyIsEnumerable.call(value, key))
}

export function classNameOf(value: object): string {
  return value.constructor?.name || 'object'
}
