import { unlessFailing } from '@engine/base/errors'
import { createLogger } from '@engine/base/log'
import { getOrCreate } from '@engine/base/maps'
import { isObject, isRecord, ownValue, type UnknownRecord } from '@engine/base/records'
import { collectExtensionSchema, type SettingsSources } from './schema'

const log = createLogger('[extension-settings]')

type Defaults = ReadonlyMap<string, unknown>

const NO_DEFAULTS: Defaults = new Map()

// Like the stored values that they complete, the defaults belong to the page.
const defaultsByExtensionId = new Map<string, Defaults>()
const defaultsByModule = new WeakMap<SettingsSources, Defaults>()

/** A default that is null or cannot be copied, such as a function, counts as none. */
function collectDefaults(extensionId: string, module: SettingsSources): Defaults {
  try {
    const defaults = new Map<string, unknown>()
    for (const [key, descriptor] of Object.entries(collectExtensionSchema(module).schema)) {
      const copy = isRecord(descriptor) ? unlessFailing(() => structuredClone(ownValue(descriptor, 'default'))) : null
      if (copy !== undefined && copy !== null) defaults.set(key, copy)
    }
    return defaults.size > 0 ? defaults : NO_DEFAULTS
  } catch (error) {
    log.warn(`读取设置清单失败,${extensionId} 的设置在运行时不回退默认值:`, error)
    return NO_DEFAULTS
  }
}

export function registerExtensionSettingsDefaults(extensionId: string, module: SettingsSources | undefined): void {
  const defaults = isObject(module)
    ? getOrCreate(defaultsByModule, module, () => collectDefaults(extensionId, module))
    : NO_DEFAULTS
  defaultsByExtensionId.set(extensionId, defaults)
}

/** A default is copied at every read, so that no caller can change it. */
export function readExtensionSetting(extensionId: string, key: string, stored: unknown): unknown {
  return stored ?? structuredClone(defaultsByExtensionId.get(extensionId)?.get(key)) ?? stored
}

export function readExtensionSettingsSnapshot(
  extensionId: string,
  stored: Readonly<UnknownRecord> | undefined,
): UnknownRecord {
  const completed = [...(defaultsByExtensionId.get(extensionId) ?? NO_DEFAULTS).keys()].map((key) => [
    key,
    readExtensionSetting(extensionId, key, ownValue(stored, key)),
  ])
  return { ...stored, ...Object.fromEntries(completed) }
}
