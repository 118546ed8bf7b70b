import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { EngineSDKContext } from '../api/context'

/** One parameter of a method. The player reads the members below; any others are hints for the studio's inspector. */
export interface ParamDeclaration {
  type: 'string' | 'number' | 'boolean' | 'enum' | 'asset' | 'character' | 'color' | 'list' | 'data' | (string & {})
  label?: string
  /** Used when the block leaves the parameter unset. */
  default?: unknown
  /** For "list": the fields of one row. A row that lacks a field gets that field's default. */
  item?: Readonly<Record<string, ParamDeclaration>>
  /** For "data": returns true, or the reason for refusing. A refusal is logged, and the method still runs. */
  validate?(value: unknown): boolean | string
  [hint: string]: unknown
}

export type ParamSchema = Readonly<Record<string, ParamDeclaration>>

interface ParamValuesByType extends Record<'string' | 'enum' | 'asset' | 'character' | 'color', string> {
  number: number
  boolean: boolean
  list: UnknownRecord[]
}

type ParamValue<Declaration extends ParamDeclaration> = Declaration['type'] extends keyof ParamValuesByType
  ? ParamValuesByType[Declaration['type']]
  : unknown

/** What a method receives. Only a list, or a parameter with a default, is sure to be there. */
export type MethodParams<Schema extends ParamSchema> = {
  [Name in keyof Schema]: Schema[Name] extends { default: unknown } | { type: 'list' }
    ? ParamValue<Schema[Name]>
    : ParamValue<Schema[Name]> | undefined
} & UnknownRecord

/** A function that chapters can call. `this` is a fresh instance of the class that declares it. */
export interface MethodDefinition<Schema extends ParamSchema = ParamSchema, Receiver = unknown> {
  /** Chapters call "EXTENSION/ID". The name of the static member in kebab case by default. */
  id?: string
  title: string
  description?: string
  schema?: Schema
  /** How the studio's inspector arranges the parameters. */
  inspectorLayout?: unknown
  /**
   * The type of the result, for methods that the story calls in a condition. Without it, the result is ignored, and so
   * is a value of another type.
   */
  returns?: { type: 'number' | 'string' | 'boolean' | (string & {}) }
  /** Tells the studio that the method may be used inside a performance segment. */
  performanceSafe?: boolean
  /** Keeps the method out of the studio's pickers. */
  hidden?: boolean
  /** For the studio's pickers. */
  selectable?: unknown
  /** Runs in normal play. The story waits until the result settles. */
  run(this: Receiver, context: EngineSDKContext, params: MethodParams<Schema>): unknown
  /** Runs instead while the story is replayed in silence, as it is when a save is loaded. */
  runImmediately?(this: Receiver, context: EngineSDKContext, params: MethodParams<Schema>): unknown
  /** Runs instead in skip mode. */
  skip?(this: Receiver, context: EngineSDKContext, params: MethodParams<Schema>): unknown
}

export interface MethodDeclaration extends MethodDefinition {
  readonly declarationKind: 'method'
}

/** Declares a script method, as a static member of a module class. `Extension.method` also gives `this` its type. */
export function method<const Schema extends ParamSchema, Receiver = unknown>(
  definition: MethodDefinition<Schema, Receiver>,
): MethodDeclaration
export function method(definition: MethodDefinition): MethodDeclaration {
  return { ...definition, declarationKind: 'method' }
}

export function isMethodDeclaration(value: unknown): value is MethodDeclaration {
  return isRecord(value) && value.declarationKind === 'method'
}
