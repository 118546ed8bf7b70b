/*
 * Turns the save schemas that an extension's module classes declare into variables named after the
 * extension and the field. An unknown schema is first checked field by field, and the first fault
 * throws. Module registration then hands each field's persistence and default to the variable
 * system. Injecting defaults is a separate step that checks nothing itself and writes only where a
 * variable has no value yet. Both steps build the variable name with the same function, so they
 * address the same variable.
 */
import { assertPersistableSaveValue } from '@engine/application/variable/persistable-value'
import { hasSymbolMembers } from '@engine/application/variable/value-shapes'
import { isPlainRecord, type UnknownRecord } from '@engine/base/records'
import { isOneOf } from '@engine/content/read'
import type { ExtensionModuleClass, ExtensionSaveSchema } from '@engine/types/extension'
import type { VariableSystemApi } from '@engine/types/variables'
import { cloneParamValue } from '../methods/param-defaults'

type VariableScopes = Pick<VariableSystemApi, 'setPersistence' | 'setPersistenceDefault' | 'setSessionDefault'>
type ModuleClasses = { modules: readonly Pick<ExtensionModuleClass, 'saveSchema'>[] }

const FIELD_TYPES = ['number', 'string', 'boolean', 'list']
const PERSISTENCES = ['slot', 'session', 'shared']

/**
 * Extension "shop" and field "gold" give "shop.gold". Registration and injection must agree on
 * this form, or a default would land on a variable whose persistence was never set.
 */
export function saveFieldVariableName(extensionId: string, field: string): string {
  return `${extensionId}.${field}`
}

export function saveSchemaLabel(extensionId: string): string {
  return `扩展 ${extensionId} 的 saveSchema`
}

/** Throws a TypeError that names the first faulty field. */
export function assertSaveSchema(schema: unknown, label = 'saveSchema'): asserts schema is ExtensionSaveSchema {
  // The label grows into a path on the way down: for a field hp, a fault is reported at
  // "saveSchema.hp" or "saveSchema.hp.default".
  assertDefinitionRecord(schema, label)
  for (const [name, field] of Object.entries(schema)) {
    if (name.trim() === '') throw new TypeError(`${label} 不能包含空字段名`)
    assertSaveField(field, `${label}.${name}`)
  }
}

/** Returns the save schemas of the module's classes. Throws for an invalid one. */
export function assertExtensionModuleSaveSchemas(extensionId: string, module: ModuleClasses): ExtensionSaveSchema[] {
  // Classes without a schema drop out, so positions in the result do not match those in
  // module.modules.
  return module.modules
    .map((moduleClass) => saveSchemaOf(extensionId, moduleClass))
    .filter((schema) => schema !== undefined)
}

/** The class's save schema, if it has one. Throws for an invalid one. */
export function saveSchemaOf(
  extensionId: string,
  { saveSchema }: Pick<ExtensionModuleClass, 'saveSchema'>,
): ExtensionSaveSchema | undefined {
  // Null counts as no schema. An empty object does not: it passes the check and comes back as a
  // schema without fields.
  if (saveSchema === undefined || saveSchema === null) return undefined
  assertSaveSchema(saveSchema, saveSchemaLabel(extensionId))
  return saveSchema
}

export function registerSaveSchemaPersistence(
  variables: VariableScopes,
  extensionId: string,
  schema: ExtensionSaveSchema,
): void {
  for (const [field, { persistence, default: value }] of Object.entries(schema)) {
    const name = saveFieldVariableName(extensionId, field)
    // Each field gets one of the two default calls: slot and shared fields before their
    // persistence is set, session fields after it.
    if (persistence !== 'session') variables.setPersistenceDefault(name, value)
    variables.setPersistence(name, persistence)
    if (persistence === 'session') variables.setSessionDefault(name, value)
  }
}

/** All or nothing: one faulty schema leaves every field of the module unregistered. */
export function registerModuleSaveSchemaPersistence(
  variables: VariableScopes,
  extensionId: string,
  module: ModuleClasses,
): void {
  // The array is complete before the loop starts, so a throw comes before the first registration.
  // Checking lazily inside the loop would leave earlier schemas registered.
  for (const schema of assertExtensionModuleSaveSchemas(extensionId, module)) {
    registerSaveSchemaPersistence(variables, extensionId, schema)
  }
}

export function injectSaveSchemaDefaults(
  variables: Pick<VariableSystemApi, 'getValue' | 'setValue'>,
  extensionId: string,
  schema: ExtensionSaveSchema,
): void {
  // Only undefined is filled in, so a value of 0, false or '' that is already there survives.
  for (const [field, definition] of Object.entries(schema)) {
    const name = saveFieldVariableName(extensionId, field)
    // A copy, or a list that the extension adds to in place would become the default of the next game.
    if (variables.getValue(name) === undefined) variables.setValue(name, cloneParamValue(definition.default))
  }
}

function assertSaveField(field: unknown, label: string): void {
  assertDefinitionRecord(field, label)
  if (!isOneOf(field.persistence, PERSISTENCES)) {
    throw new TypeError(`${label}.persistence 必须是 slot、session 或 shared`)
  }
  // typeof calls an array "object", so lists are told apart first. A null default yields "object"
  // and a missing one "undefined", and neither is an allowed type.
  const actual = Array.isArray(field.default) ? 'list' : typeof field.default
  // Comparing the two names alone would let type "object" with default {} through, so the type
  // must also be in the list.
  if (!isOneOf(field.type, FIELD_TYPES) || field.type !== actual) {
    throw new TypeError(`${label}.default 与 type=${String(field.type)} 不匹配（实际为 ${actual}）`)
  }
  assertPersistableSaveValue(field.default, `${label}.default`)
  if (field.label !== undefined && typeof field.label !== 'string') throw new TypeError(`${label}.label 必须是字符串`)
}

function assertDefinitionRecord(value: unknown, label: string): asserts value is UnknownRecord {
  if (!isPlainRecord(value)) throw new TypeError(`${label} 必须是字段定义对象`)
  // Object.entries skips symbol keys, so such a member would otherwise go unnoticed by the checks.
  if (hasSymbolMembers(value)) throw new TypeError(`${label} 不能包含可枚举的 Symbol 字段`)
}
