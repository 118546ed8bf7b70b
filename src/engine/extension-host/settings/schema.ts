import {
  buildSettingsFields,
  createSettingsBuilder,
  type SettingsSchemaSource,
} from '../../../sdk/declarations/settings'
import { deriveUIId } from '../screens/ui-class'

const GENERAL_GROUP_LABEL = '通用'

/** The descriptors of a ready-made record are the author's own and may be anything. */
type Descriptors = Readonly<Record<string, unknown>>

interface SettingsOwner {
  readonly name: string
  readonly uiId?: string
  readonly label?: string
  readonly settingsSchema?: SettingsSchemaSource
}

/** The members of a loaded module that declare settings. */
export interface SettingsSources {
  settingsSchema?: Descriptors
  ui: readonly SettingsOwner[]
  modules: readonly SettingsOwner[]
}

interface ExtensionSchema {
  /** By full key. */
  schema: Descriptors
  /** The id of the class that declares a key; `undefined` for a key of the module itself. */
  ownerByKey: Map<string, string | undefined>
  uiLabels: Map<string | undefined, string>
}

/** Runs the author's declarations, so it may throw. */
export function collectExtensionSchema(module: SettingsSources): ExtensionSchema {
  const descriptors = new Map<string, unknown>()
  const ownerByKey: ExtensionSchema['ownerByKey'] = new Map()
  const uiLabels: ExtensionSchema['uiLabels'] = new Map()

  function addGroup(source: SettingsSchemaSource | Descriptors | undefined, label: string, owner?: string): void {
    const fields = typeof source === 'function' ? buildSettingsFields(source(createSettingsBuilder())) : source
    for (const [name, descriptor] of Object.entries(fields ?? {})) {
      const key = owner === undefined ? name : `${owner}.${name}`
      descriptors.set(key, descriptor)
      ownerByKey.set(key, owner)
      uiLabels.set(owner, label)
    }
  }

  addGroup(module.settingsSchema, GENERAL_GROUP_LABEL)
  for (const moduleClass of new Set([...module.ui, ...module.modules])) {
    const owner = moduleClass.uiId ?? (deriveUIId(moduleClass.name) || 'unknown')
    addGroup(moduleClass.settingsSchema, moduleClass.label ?? owner, owner)
  }
  return { schema: Object.fromEntries(descriptors), ownerByKey, uiLabels }
}
