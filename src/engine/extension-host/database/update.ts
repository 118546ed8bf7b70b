import { isFiniteNumber } from '@engine/base/numbers'
import type { DatabaseDocument, DatabaseUpdate } from '../../../sdk/api/database'
import { copyAsJson, equalAsJson, isDatabaseDocument } from './documents'
import { getField, setField, unsetField, writablePath } from './field-path'

/** Returns the changed copy. Throws when any part of the update cannot be applied. */
export function applyUpdate(document: DatabaseDocument, update: DatabaseUpdate): DatabaseDocument {
  const changed = structuredClone(document)

  /** `change` returns the field's new value, or undefined to leave it missing. */
  function changeFields<Operand>(
    operands: Record<string, Operand> | undefined,
    change: (field: unknown, operand: Operand, path: string) => unknown,
  ): void {
    for (const [path, operand] of Object.entries(operands ?? {})) {
      const names = writablePath(path)
      const value = change(names.length > 0 ? getField(changed, names) : undefined, operand, path)
      if (value !== undefined) setField(changed, names, value)
    }
  }

  changeFields(update.$set, (_, value) => copyAsJson(value))
  for (const path of update.$unset ?? []) unsetField(changed, writablePath(path))
  changeFields(update.$inc, increase)
  changeFields(update.$push, (field, value, path) => [...(listField(field, path, '$push') ?? []), copyAsJson(value)])
  changeFields(update.$pull, (field, value, path) =>
    listField(field, path, '$pull')?.filter((element) => !equalAsJson(element, value)),
  )
  if (!isDatabaseDocument(changed)) throw new Error('[database] 文档 id 必须是非空字符串')
  return changed
}

function increase(field: unknown, step: number, path: string): number {
  if (field !== undefined && typeof field !== 'number') throw new Error(`[database] ${path} 不是数字，不能使用 $inc`)
  // A step written as text would be appended, and turn the number into a text.
  if (!isFiniteNumber(step)) throw new Error(`[database] ${path} 的 $inc 增量必须是有限数字`)
  return (field ?? 0) + step
}

function listField(field: unknown, path: string, operator: '$push' | '$pull'): unknown[] | undefined {
  if (field === undefined || Array.isArray(field)) return field
  throw new Error(`[database] ${path} 不是数组，不能使用 ${operator}`)
}
