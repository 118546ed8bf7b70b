import { isRecord, ownValue, PROTOTYPE_KEYS, type UnknownRecord } from '@engine/base/records'

/** The names on a dotted path that an update may write. Throws for one that could reach a prototype or the id. */
export function writablePath(path: string): string[] {
  const names = path.split('.').filter((name) => name !== '')
  if (names[0] === 'id') throw new Error('[database] id 不允许通过 update 修改')
  const refused = names.find((name) => PROTOTYPE_KEYS.has(name))
  if (refused) throw new Error(`[database] 字段路径不允许包含 ${refused}: ${path}`)
  return names
}

/** Walks own members of records only; lists are not indexed. */
export function getField(document: unknown, names: readonly string[]): unknown {
  let value = document
  for (const name of names) value = isRecord(value) ? ownValue(value, name) : undefined
  return value
}

/** Whatever stands in the way and is no record is replaced by one. `names` come from `writablePath`. */
export function setField(record: UnknownRecord, [name, ...rest]: readonly string[], value: unknown): void {
  if (name === undefined) throw new Error('[database] 字段路径不能为空')
  if (rest.length === 0) {
    record[name] = value
    return
  }
  const member = ownValue(record, name)
  const child = isRecord(member) ? member : {}
  record[name] = child
  setField(child, rest, value)
}

export function unsetField(record: UnknownRecord, names: readonly string[]): void {
  const parent = getField(record, names.slice(0, -1))
  const name = names.at(-1)
  if (isRecord(parent) && name !== undefined) delete parent[name]
}
