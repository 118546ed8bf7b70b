/*
 * Fluent builders collect the options of each settings field and turn them into plain descriptors.
 * `settings` only stores the author's callback. To get a schema, that callback is given the result
 * of `createSettingsBuilder`, and the builders it returns go through `buildSettingsFields`, which
 * calls `build` on each and keeps its key. Array fields do the same for their row fields while
 * they are being constructed.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { ExtensionAssetKind } from '@engine/types/extension'

type SettingsFieldType =
  | 'string'
  | 'number'
  | 'boolean'
  | 'enum'
  | 'shortcut'
  | 'ui-ref'
  | 'fragment-ref'
  | 'asset'
  | 'character'
  | 'color'
  | 'array'

/** One built field. The player reads `default`; the rest describes the field to the studio. */
export interface SettingsFieldDescriptor {
  type: SettingsFieldType
  label: string
  default?: unknown
  description?: string
  enabledWhen?: { key: string; equals: unknown }
  multiline?: true
  min?: number
  max?: number
  step?: number
  options?: { value: string; label: string }[]
  accepts?: ExtensionAssetKind[]
  allowAlpha?: boolean
  itemFields?: SettingsSchema
  itemDefault?: unknown
  maxItems?: number
  addLabel?: string
  emptyHint?: string
  presentation?: UnknownRecord
}

export type SettingsSchema = Record<string, SettingsFieldDescriptor>
/**
 * Asking only for `build` lets every builder subclass fit. The private members of `FieldBuilder`
 * would otherwise shut out any object that does not come from that class.
 */
export type SettingsFields = Record<string, Pick<FieldBuilder, 'build'>>
export type SettingsBuildFunction = (field: SettingsBuilder) => SettingsFields
export type SettingsSchemaSource = SettingsBuildFunction | SettingsSchema

/** Every call but `build` returns the builder, so calls chain. */
export class FieldBuilder {
  /**
   * Holds only what the chained calls have set. `type` and `label` stay apart and are joined in by
   * `build`.
   */
  private readonly members: Partial<SettingsFieldDescriptor> = {}

  constructor(
    private readonly type: SettingsFieldType,
    private readonly label: string,
  ) {}

  describe(description: string): this {
    // An empty text becomes undefined, which `build` drops, so `describe('')` also takes back an
    // earlier description.
    return this.with({ description: description || undefined })
  }

  /** The studio enables the field only while the field `key` beside it holds this value. */
  enabledWhen(key: string, equals: unknown = true): this {
    return this.with({ enabledWhen: { key, equals } })
  }

  build(): SettingsFieldDescriptor {
    // Only undefined is dropped; false, 0, null and an empty string stay. `range(undefined, 10)`
    // therefore yields `max: 10` and no `min` key at all.
    const given = Object.entries(this.members).filter(([, value]) => value !== undefined)
    return { type: this.type, label: this.label, ...Object.fromEntries(given) }
  }

  protected with(members: Partial<SettingsFieldDescriptor>): this {
    // Undefined values are copied too and so clear what an earlier call set: `range(0, 10)`
    // followed by `range(2)` leaves `min: 2` and no `max`.
    Object.assign(this.members, members)
    return this
  }
}

class ValueFieldBuilder<Value> extends FieldBuilder {
  /** The value that is read while the project has none. */
  default(value: Value): this {
    return this.with({ default: value })
  }
}

export class StringFieldBuilder extends ValueFieldBuilder<string> {
  multiline(): this {
    return this.with({ multiline: true })
  }
}

export class NumberFieldBuilder extends ValueFieldBuilder<number> {
  range(min?: number, max?: number): this {
    return this.with({ min, max })
  }

  step(step: number): this {
    return this.with({ step })
  }
}

export class EnumFieldBuilder<Value extends string> extends ValueFieldBuilder<Value> {
  constructor(
    label: string,
    private readonly values: readonly Value[],
  ) {
    super('enum', label)
    // Gives the field its options even if `labels` is never called. It must follow `super`, since
    // `values` is assigned only once that returns.
    this.labels({})
  }

  /** A value without a label is shown as it is. */
  labels(labels: Partial<Record<Value, string>>): this {
    // The own-property check keeps a value such as "constructor" from picking up a member that
    // `labels` inherits from Object.prototype.
    const labelOf = (value: Value) => (Object.hasOwn(labels, value) ? labels[value] : undefined) ?? value
    // Rebuilds the whole list in the order of `values`, so a second call forgets the labels of the
    // first. With values "a" and "b", `labels({ a: 'First' })` shows "First" and "b".
    return this.with({ options: this.values.map((value) => ({ value, label: labelOf(value) })) })
  }
}

export class FragmentRefFieldBuilder extends FieldBuilder {
  default(reference: UnknownRecord | null | undefined): this {
    // Spreading null or undefined gives an empty object, so the default is an object whatever is
    // passed.
    return this.with({ default: { ...reference } })
  }

  override build(): SettingsFieldDescriptor {
    const field = super.build()
    // Each build hands out its own shallow copy, so changing the top level of one descriptor's
    // default reaches neither the builder nor another build.
    return isRecord(field.default) ? { ...field, default: { ...field.default } } : field
  }
}

export class AssetFieldBuilder extends FieldBuilder {
  accepts(...kinds: ExtensionAssetKind[]): this {
    // Called without kinds, it removes the restriction rather than storing an empty list.
    return this.with({ accepts: kinds.length > 0 ? kinds : undefined })
  }
}

export class ColorFieldBuilder extends ValueFieldBuilder<string> {
  allowAlpha(allowAlpha = true): this {
    return this.with({ allowAlpha })
  }
}

export class ArrayFieldBuilder extends FieldBuilder {
  constructor(label: string, declareItem: (field: ArrayItemBuilder) => SettingsFields) {
    super('array', label)
    // The row fields are built here, once; later calls on their builders no longer change this
    // array.
    this.with({ itemFields: buildSettingsFields(declareItem(createArrayItemBuilder())) })
  }

  /** What a row holds when it is added. */
  itemDefault(itemDefault: unknown): this {
    return this.with({ itemDefault })
  }

  maxItems(maxItems: number): this {
    return this.with({ maxItems })
  }

  addLabel(text: string): this {
    return this.with({ addLabel: text || undefined })
  }

  emptyHint(text: string): this {
    return this.with({ emptyHint: text || undefined })
  }

  /** The studio shows the rows as a table. */
  table(options: UnknownRecord = {}): this {
    // `options` comes last, so a `mode` in it replaces the one given here.
    return this.with({ presentation: { mode: 'expandable-table', ...options } })
  }
}

/** The fields that a row of an array may have: all but another array. */
export function createArrayItemBuilder() {
  return {
    string: (label: string) => new StringFieldBuilder('string', label),
    number: (label: string) => new NumberFieldBuilder('number', label),
    boolean: (label: string) => new ValueFieldBuilder<boolean>('boolean', label),
    // The const type parameter keeps the literal values, so for "s" and "m" the compiler refuses
    // `default('l')`.
    enum: <const Value extends string>(label: string, values: readonly Value[]) => new EnumFieldBuilder(label, values),
    shortcut: (label: string) => new ValueFieldBuilder<string>('shortcut', label),
    uiRef: (label: string) => new ValueFieldBuilder<string>('ui-ref', label),
    fragmentRef: (label: string) => new FragmentRefFieldBuilder('fragment-ref', label),
    asset: (label: string) => new AssetFieldBuilder('asset', label),
    character: (label: string) => new ValueFieldBuilder<string>('character', label),
    color: (label: string) => new ColorFieldBuilder('color', label),
  }
}
export type ArrayItemBuilder = ReturnType<typeof createArrayItemBuilder>

export function createSettingsBuilder() {
  return {
    ...createArrayItemBuilder(),
    array: (label: string, declareItem: (field: ArrayItemBuilder) => SettingsFields) =>
      new ArrayFieldBuilder(label, declareItem),
  }
}
export type SettingsBuilder = ReturnType<typeof createSettingsBuilder>

export function buildSettingsFields(fields: SettingsFields): SettingsSchema {
  return Object.fromEntries(Object.entries(fields).map(([key, field]) => [key, field.build()]))
}

export interface SettingsDeclaration {
  readonly declarationKind: 'settings'
  readonly build: SettingsBuildFunction
}

/** Makes the static `settings` of a module class: values that the game's author sets, read by `context.settings`. */
export function settings(build: SettingsBuildFunction): SettingsDeclaration {
  return { declarationKind: 'settings', build }
}

/**
 * Goes by the tag alone, so a plain object that carries it is accepted without a look at `build`.
 */
export function isSettingsDeclaration(value: unknown): value is SettingsDeclaration {
  return isRecord(value) && value.declarationKind === 'settings'
}
