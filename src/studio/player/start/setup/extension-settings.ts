/*
 * Reads the extension settings out of a project's metadata and puts the usable ones into the
 * settings store.
 */
import { isPlainRecord } from '@engine/base/records'
import { type ExtensionSettings, useExtensionSettingsStore } from '@engine/extension-host/settings/store'
import type { ProjectMeta } from '@engine/types/project-meta'

export function hydratePlayerExtensionSettings(meta: ProjectMeta): ExtensionSettings {
  const settings = normalizePlayerExtensionSettings(meta.extensionSettings ?? meta.extensions)
  useExtensionSettingsStore.hydrate(settings)
  return settings
}

function normalizePlayerExtensionSettings(authored: unknown): ExtensionSettings {
  const entries = isPlainRecord(authored) ? Object.entries(authored) : []
  // `{ a: { x: 1 }, b: 3 }` becomes `{ a: { x: 1 } }`: values that aren't plain records drop out,
  // the others are copied one level deep.
  return Object.fromEntries(entries.flatMap(([id, values]) => (isPlainRecord(values) ? [[id, { ...values }]] : [])))
}
