import { ReactiveStore } from '@engine/base/reactive-store'
import type { UnknownRecord } from '@engine/base/records'

/** Extension id, then full key, to the value that the project's author filled in. */
export type ExtensionSettings = Record<string, UnknownRecord>

/** The page's, not an engine's: what an extension sets outlasts a reload of the story. */
export const extensionSettingsStore = new ReactiveStore<{ data: ExtensionSettings }>({ data: {} })

export function hydrateExtensionSettings(settings: ExtensionSettings): void {
  extensionSettingsStore.update((state) => {
    state.data = structuredClone(settings)
  })
}
