/*
 * Turns the exports of an evaluated program into the lists and optional members that the host
 * reads. Exported values and the contents of exported arrays become one list without repeats, from
 * which the classes are picked, while hooks and records are read by name. A named member of the
 * wrong kind becomes undefined instead of raising an error.
 */
import { isRecord, type UnknownRecord } from '@engine/base/records'
import type { ExtensionModuleExports } from '@engine/types/extension'
import type { ModuleClass } from '../../../sdk/declarations/extension'
import {
  isBlockExtensionSubclass,
  isExtensionModuleSubclass,
  normalizeModuleClass,
} from '../declarations/module-classes'
import { VALID_OVERRIDE_KEYS } from '../manifest/validate-manifest'

/** Sorts a program's exports into what it contributes, and normalises its module classes. The default export is first. */
export function collectExtensionExports(exports: Readonly<UnknownRecord>): ExtensionModuleExports {
  // The default export occurs again among the values; the set keeps its first position, so it
  // stays in front.
  const exported = distinctValues([exports.default, ...Object.values(exports)])
  const modules = exported.filter(isExtensionModuleSubclass)
  for (const moduleClass of modules) normalizeModuleClass(moduleClass)
  const { onRegister, settingsSchema, overrides, visualUI } = exports
  return {
    defaultExport: exports.default,
    ui: modules.filter(showsScreen),
    blocks: exported.filter(isBlockExtensionSubclass),
    modules,
    onRegister: isHook(onRegister) ? onRegister : undefined,
    settingsSchema: isRecord(settingsSchema) ? settingsSchema : undefined,
    overrides: isRecord(overrides) ? replacementViews(overrides) : undefined,
    visualUI: isRecord(visualUI) ? visualUI : undefined,
  }
}

/** Everything in a list and in the lists inside it, once each. A list may contain itself. */
function distinctValues(list: readonly unknown[]): unknown[] {
  const seen = new Set<unknown>()
  const visit = (value: unknown) => {
    if (seen.has(value)) return
    // Must happen before the elements are visited, or a list that contains itself would recurse
    // forever.
    seen.add(value)
    if (Array.isArray(value)) value.forEach(visit)
  }
  list.forEach(visit)
  return [...seen]
}

/**
 * A missing `meta` or `exposeUI` counts as shown; an inherited `render` is enough.
 */
function showsScreen({ meta, prototype }: ModuleClass): boolean {
  return meta?.exposeUI !== false && typeof prototype.render === 'function'
}

function isHook(value: unknown): value is (context: unknown) => unknown {
  return typeof value === 'function'
}

function replacementViews(overrides: UnknownRecord): ExtensionModuleExports['overrides'] {
  const keys = VALID_OVERRIDE_KEYS.filter((key) => typeof overrides[key] === 'function')
  // Without a usable key the result is undefined, not an empty object.
  return keys.length > 0 ? Object.fromEntries(keys.map((key) => [key, overrides[key]])) : undefined
}
