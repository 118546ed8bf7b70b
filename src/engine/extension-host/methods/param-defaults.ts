/*
 * Fills gaps in the parameters a method was called with, going by the declarations in the schema.
 * Each declared field takes one of two paths: a plain field gets its default only when its value
 * is undefined, while a list or data field is replaced by a copy, and a list then has its rows
 * completed. A failure to copy or to fill does not stop the work: it goes to the warn callback as
 * a code, and the value is handed on uncompleted.
 */
import { errorMessage } from '@engine/base/errors'
import { isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import { fillListRowDefaults, isUsableListItemDeclaration } from './list-params'

/** A parameter's declaration as the extension's author wrote it. */
type ParamDeclaration = Readonly<UnknownRecord>

type ParamIssueCode =
  'null-as-missing' | 'clone-failed' | 'list-not-array' | 'list-item-invalid' | 'list-fill-failed' | 'data-invalid'

/** `text` continues a sentence that names the method and the parameter. */
export type ParamWarning = (param: string, code: ParamIssueCode, text: string) => void

/** The parameters with the schema's defaults filled in; the very same record when there is nothing to fill. */
export function applyParamDefaults(
  params: UnknownRecord,
  schema: Readonly<UnknownRecord> | undefined,
  warn: ParamWarning = () => {},
): UnknownRecord {
  let prepared = params
  for (const [name, field] of Object.entries(schema ?? {})) {
    const declaration = readRecord(field)
    const value = ownValue(params, name)
    if (isStructuredParamField(declaration)) {
      // Spreading makes a new record, so the caller's params are not written to. A data field with
      // neither a value nor a default ends up present, with undefined as its value.
      prepared = { ...prepared, [name]: prepareStructuredParam(name, declaration, value, warn) }
    } else if (value === undefined && declaration.default !== undefined) {
      prepared = { ...prepared, [name]: declaration.default }
    }
  }
  return prepared
}

function isStructuredParamField(declaration: ParamDeclaration): boolean {
  return declaration.type === 'list' || declaration.type === 'data'
}

function structuredParamDefaultSource(declaration: ParamDeclaration): unknown {
  // A list without a default becomes an empty array, so that leaving it out does not set off the
  // list-not-array warning.
  return declaration.type === 'list' ? (declaration.default ?? []) : declaration.default
}

/** The method gets a copy, so that what it does to the value reaches neither the chapter nor the declared default. */
function prepareStructuredParam(
  name: string,
  declaration: ParamDeclaration,
  value: unknown,
  warn: ParamWarning,
): unknown {
  if (value === null) warn(name, 'null-as-missing', '的值是 null,已按没填处理,改用默认值')
  // Only null and undefined fall back to the default; 0, false and an empty array stay as given.
  const source = value ?? structuredParamDefaultSource(declaration)
  const cloned = tryCloneParamValue(source)
  if (!cloned.ok) warn(name, 'clone-failed', `无法拷贝(${errorMessage(cloned.error)}),已直接使用原值`)
  const copy = cloned.ok ? cloned.value : source
  return declaration.type === 'list' ? prepareRows(name, declaration, copy, warn) : copy
}

export function cloneParamValue(value: unknown): unknown {
  // structuredClone throws on what it cannot copy, such as an object that holds a function. A bare
  // function has another typeof and passes through uncopied.
  return typeof value === 'object' ? structuredClone(value) : value
}

export function tryCloneParamValue(value: unknown): { ok: true; value: unknown } | { ok: false; error: unknown } {
  try {
    return { ok: true, value: cloneParamValue(value) }
  } catch (error) {
    return { ok: false, error }
  }
}

function prepareRows(name: string, declaration: ParamDeclaration, rows: unknown, warn: ParamWarning): unknown {
  if (!Array.isArray(rows)) {
    warn(name, 'list-not-array', '收到的值不是数组,已原样交给方法')
    return rows
  }
  if (!isRecord(declaration.item)) {
    warn(name, 'list-item-invalid', '的行字段声明(item)不是对象,已跳过补齐,原样交给方法')
    return rows
  }
  // Unlike the checks above, this one only warns and goes on to fill the rows.
  if (!isUsableListItemDeclaration(declaration.item)) {
    warn(name, 'list-item-invalid', '的行字段声明(item)里有字段写错,已跳过这些字段,其余照常补齐')
  }
  try {
    return fillListRowDefaults(declaration, rows)
  } catch (error) {
    warn(name, 'list-fill-failed', `补齐行字段时出错(${errorMessage(error)}),已原样交给方法`)
    return rows
  }
}
