import type { ExtensionSaveField, ExtensionSaveSchema } from '@engine/types/extension'

/** The type of the values that a saved field holds. A list takes its item type from its default. */
type SaveFieldValue<Field extends ExtensionSaveField> = {
  number: number
  string: string
  boolean: boolean
  list: Field['default'] extends readonly never[]
    ? unknown[]
    : Field['default'] extends readonly (infer Item)[]
      ? Item[]
      : unknown[]
}[Field['type']]

/** The saved fields of a module class. Each is the game variable named by the extension id, "." and the field name. */
export interface SaveAccessor<Schema extends ExtensionSaveSchema = ExtensionSaveSchema> {
  /** Returns the field's current value. */
  get<Name extends keyof Schema & string>(field: Name): SaveFieldValue<Schema[Name]>
  /** Writes the field. While a save is being loaded, a "session" field keeps its value. */
  set<Name extends keyof Schema & string>(field: Name, value: SaveFieldValue<Schema[Name]>): void
  /** Always throws. Follow the field's variable with `context.variables.useValue` instead. */
  useValue(field: keyof Schema & string): never
}

/** Declares saved fields for `Extension.withSave`. The host checks them when it loads the extension. */
export function defineSave<Schema extends ExtensionSaveSchema>(schema: Schema): Schema {
  return schema
}
