import type { UnknownRecord } from '@engine/base/records'
import type { ExtensionSaveSchema } from '@engine/types/extension'
import type { InternalSystemSlot } from '@engine/types/system-slots'
import type { ReactNode } from 'react'
import type { EngineSDKContext } from '../api/context'
import { type MethodDeclaration, type MethodDefinition, method, type ParamSchema } from './methods'
import type { SaveAccessor } from './save'
import type { SettingsDeclaration, SettingsSchemaSource } from './settings'

/** How a module class presents itself. */
export interface ExtensionMeta {
  /** The id of the class's screen and the prefix of its settings. The class name in kebab case by default. */
  id?: string
  label?: string
  /** Tells the studio that the class works without being called. */
  autonomous?: boolean
  /** The system slots to which the studio offers to bind the class's screen. */
  supportsSlot?: InternalSystemSlot | readonly InternalSystemSlot[]
  /** Keeps the class out of the studio's lists. */
  hidden?: boolean
  /** With false the class cannot be opened as a screen, although it has `render`. */
  exposeUI?: boolean
  /** The category of the class's methods in the studio. */
  category?: string
}

/** What a host gives an instance before it calls it. */
interface ExtensionHostLink {
  id: string
  context: EngineSDKContext
  close(): void
}

/** A React component and the props to draw it with. */
export interface ExtensionView<Props extends object = object> {
  component(props: Props): ReactNode
  props: Props
}

function notAttached(): never {
  throw new Error('扩展尚未挂载到宿主，无法访问 id/context/close')
}

function saveNotAttached(): never {
  throw new Error('扩展尚未挂载到宿主，无法访问 save')
}

/** What module classes and block classes have in common. The host attaches an instance right after constructing it. */
export class ExtensionBase<Data = UnknownRecord, Save extends ExtensionSaveSchema = ExtensionSaveSchema> {
  host?: ExtensionHostLink
  /** The fields declared with `Extension.withSave`. */
  save: SaveAccessor<Save> = { get: saveNotAttached, set: saveNotAttached, useValue: saveNotAttached }

  /** `data` holds the props that a screen was opened with. A method or strategy run has none. */
  constructor(readonly data: Data) {}

  /** The id of the extension. */
  get id(): string {
    return (this.host ?? notAttached()).id
  }

  /** The way to the game. It is not there yet in the constructor. */
  get context(): EngineSDKContext {
    return (this.host ?? notAttached()).context
  }

  /** Closes this screen. Does nothing in a method or strategy run. */
  close(): void {
    const host = this.host ?? notAttached()
    host.close()
  }

  __attachHost(host: ExtensionHostLink): void {
    this.host = host
  }

  __attachSaveProxy(save: SaveAccessor<Save>): void {
    this.save = save
  }
}

/** The base of a module class, which may bring a screen, methods, schedule strategies, settings and saved fields. */
export class Extension<
  Data = UnknownRecord,
  Save extends ExtensionSaveSchema = ExtensionSaveSchema,
> extends ExtensionBase<Data, Save> {
  static readonly extensionKind = 'module'
  declare static meta?: ExtensionMeta
  declare static settings?: SettingsDeclaration
  declare static saveSchema?: ExtensionSaveSchema
  /** Called once when the game starts, before the story. What it registers lasts as long as the game. */
  static onRegister?(context: EngineSDKContext): unknown

  /** Returns a base class whose instances have these fields in `save`. */
  static withSave<Save extends ExtensionSaveSchema>(schema: Save) {
    return class<Data = UnknownRecord> extends Extension<Data, Save> {
      static override saveSchema: ExtensionSaveSchema = schema
    }
  }

  /** Declares a script method in which `this` has the type of this class. */
  static method<Receiver, const Schema extends ParamSchema>(
    this: { prototype: Receiver },
    definition: MethodDefinition<Schema, Receiver>,
  ): MethodDeclaration {
    return method(definition)
  }

  /** A class that has this is a screen. Its components reach the game through `useExtensionContext`. */
  render?(): ExtensionView
  /** Called before the screen is first drawn. */
  onInit?(): void
  /** Called once, after the screen was first drawn. */
  onShow?(): void
  /** Called when the screen closes, whoever closes it. */
  onClose?(): void
}

/** The static side of a module class. The loader fills in the members that follow from `meta` and `settings`. */
export interface ModuleClass {
  new (data?: unknown): Extension<unknown>
  readonly name: string
  readonly prototype: Extension<unknown>
  readonly meta?: ExtensionMeta
  readonly settings?: unknown
  readonly saveSchema?: unknown
  onRegister?(context: EngineSDKContext): unknown
  uiId?: string
  label?: string
  autonomous?: boolean
  supportsSlot?: ExtensionMeta['supportsSlot']
  hiddenInStudio?: unknown
  settingsSchema?: SettingsSchemaSource
}

/** A class that is one block type of its own. It names that type in a static `type`. */
export abstract class BlockExtension extends ExtensionBase<undefined> {
  static readonly extensionKind = 'block'

  constructor() {
    super(undefined)
  }

  /** Runs in normal play. The story waits until the result settles. */
  abstract run(context: EngineSDKContext, params: UnknownRecord): unknown
  /** Runs instead while the story is replayed in silence, as it is when a save is loaded. */
  runImmediately?(context: EngineSDKContext, params: UnknownRecord): unknown
  /** Runs instead in skip mode. */
  skip?(context: EngineSDKContext, params: UnknownRecord): unknown
}

/** The static side of a block class. A class with the same `extensionKind` need not extend `BlockExtension`. */
export interface BlockClass
  extends Partial<
    Pick<MethodDefinition, 'title' | 'description' | 'schema' | 'inspectorLayout' | 'performanceSafe' | 'hidden'>
  > {
  new (): Pick<BlockExtension, 'run' | 'runImmediately' | 'skip'>
  readonly name: string
  readonly type?: string
  readonly category?: string
}

/** Makes the static `meta` of a module class. */
export function meta(fields: ExtensionMeta): ExtensionMeta {
  return fields
}

/** A class decorator that does what a static `meta` does. */
export function extension(fields: ExtensionMeta) {
  return <Class extends { meta?: ExtensionMeta }>(target: Class): Class => Object.assign(target, { meta: fields })
}
