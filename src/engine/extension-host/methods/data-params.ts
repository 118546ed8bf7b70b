/*
 * Checks parameters declared as `data` and reports those that fail, without changing or
 * withholding them. The exported function walks the schema, so parameters that are not declared go
 * unchecked. Each value yields an issue or nothing, and the issue is turned into the text handed
 * to `warn`.
 */
import { errorMessage } from '@engine/base/errors'
import { ownValue, type UnknownRecord } from '@engine/base/records'
import { readRecord } from '@engine/content/read'
import { type ParamWarning, tryCloneParamValue } from './param-defaults'

type DataParamIssue =
  { code: 'data-null' } | { code: 'data-rejected'; message?: string } | { code: 'data-validate-threw'; message: string }

/** A refusal only warns: the method still runs with the value. */
export function warnInvalidDataParams(
  params: Readonly<UnknownRecord>,
  schema: Readonly<UnknownRecord> | undefined,
  warn: ParamWarning,
): void {
  for (const [name, field] of Object.entries(schema ?? {})) {
    const declaration = readRecord(field)
    // `issue` is `false` for other parameter types and `undefined` for a value that passed, so one
    // truth test covers both.
    const issue = declaration.type === 'data' && runDataParamValidate(declaration, ownValue(params, name))
    if (issue) warn(name, 'data-invalid', `未通过校验(${reasonOf(issue)}),仍按原值执行`)
  }
}

/** The validator gets a copy, so that it cannot change what the method receives. */
function runDataParamValidate(declaration: Readonly<UnknownRecord>, value: unknown): DataParamIssue | undefined {
  // `null` is reported without asking the validator, even if none is declared. `undefined` is not
  // caught here and does reach the validator.
  if (value === null) return { code: 'data-null' }
  if (typeof declaration.validate !== 'function') return undefined
  const cloned = tryCloneParamValue(value)
  try {
    // If the value cannot be copied, the validator gets the original.
    const answer: unknown = declaration.validate(cloned.ok ? cloned.value : value)
    if (answer === true) return undefined
    // Only exactly `true` passes: `1` or a promise is a rejection. A text answer becomes the
    // reason unless it is blank.
    return { code: 'data-rejected', message: typeof answer === 'string' && answer.trim() ? answer : undefined }
  } catch (error) {
    return { code: 'data-validate-threw', message: errorMessage(error) }
  }
}

function reasonOf(issue: DataParamIssue): string {
  switch (issue.code) {
    case 'data-null':
      return '值是 null'
    case 'data-rejected':
      return issue.message ?? '没有通过扩展的校验'
    case 'data-validate-threw':
      return `校验函数抛错:${issue.message}`
  }
}
